// Shares a report with the alliance or a friend in the chat.
#pragma once

#include "social/popup_share.h"

namespace ostravel {

class PopupMailShare : public PopupShare {
 public:
  std::string mailId, mailSubject;

  void SetInfo(const std::string& id, const std::string& subject);

 protected:
  bool Offers(const ChannelData& channel) const override;
  Line Message() const override;
};

}  // namespace ostravel
