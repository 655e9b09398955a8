#include "state/social_records.h"

namespace ostravel {

FIELDS(MailData, Root, _id, to, mailOutboxId, type, status, receiveDate, readDate, subject, from,
       content, translatedContent, param, sent, like, bookmarked, selected)
FIELDS(ChannelData, Root, _id, title, channel, chatChannel, time, faceCode, kingdomId, flag)
FIELDS(ChatLogAllianceData, Root, _id, tag)
FIELDS(ChatParamData, Root, name, loc, mailId, type)
FIELDS(ChatLogData, Root, _id, type, from, fromId, faceCode, channel, text, translatedText,
       alliance, param, registered)

}  // namespace ostravel
