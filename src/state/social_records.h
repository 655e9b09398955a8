// Mails and chat.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct MailData : Record {
  std::string _id, to, mailOutboxId;
  int type = 0, status = 0;
  Time receiveDate, readDate;
  Json subject, from;
  std::string content, translatedContent;
  Json param;
  bool sent = false, like = false, bookmarked = false, selected = false;
};

struct ChannelData : Record {
  std::string _id, title, channel;
  int chatChannel = 0;
  Time time;
  int faceCode = 0;
  std::string kingdomId;
  Ref<AllianceFlagData> flag;
};

struct ChatLogAllianceData : Record {
  std::string _id, tag;
};

struct ChatParamData : Record {
  std::string name;
  List<int> loc;
  std::string mailId;
  int type = 0;
};

struct ChatLogData : Record {
  std::string _id;
  int type = 1;
  std::string from, fromId;
  int faceCode = 0;
  std::string channel, text, translatedText;
  Ref<ChatLogAllianceData> alliance;
  Ref<ChatParamData> param;
  Time registered;
};

}  // namespace ostravel
