#include "social/popup_mail_share.h"

#include "state/chat_codes.h"

namespace ostravel {

FIELDS(PopupMailShare, PopupShare)

void PopupMailShare::SetInfo(const std::string& id, const std::string& subject) {
  mailId = id;
  mailSubject = subject;
}

// Reports can't be shared in the world's channel.
bool PopupMailShare::Offers(const ChannelData& channel) const {
  return channel.chatChannel != Consts::ChatChannel::world;
}

PopupShare::Line PopupMailShare::Message() const {
  return {Consts::ChatType::mail, mailSubject, Json::Object().Set("mailId", mailId)};
}

}  // namespace ostravel
