#include "social/popup_mail_reply.h"

#include "net/api_mail.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/utilities.h"

namespace ostravel {

FIELDS(PopupMailReply, PopupLetter, txtSubject, txtReceiver, txtNum, txtContent)

void PopupMailReply::SetInfo(const std::string& receiver, const std::string& subject,
                             const std::string& text) {
  receiverName = receiver;
  originalSubject = subject;
  originalText = text;
  SetText(txtReceiver, receiver);
  SetText(txtSubject, "RE: " + subject);
}

void PopupMailReply::Start() {
  AddClick(btnSend, &PopupMailReply::Send);
  RestoreAndTrackDraft(receiverName + "\n" + originalSubject, {txtContent});
  Core::native()->Call("WebGLInput.setMode", "2");
  EveryFixedFrame(Handler(this, &PopupMailReply::ShowTextLength));
  ShowTextLength();
}

void PopupMailReply::ShowTextLength() { SetText(txtNum, MailLength(GetText(txtContent))); }

// Appends the quoted letter unchanged.
void PopupMailReply::Send() {
  const std::string line = "\n\n" + std::string(49, '-') + "\n";
  const std::string content = StringUtil::ConvertBanWord(GetText(txtContent)) + line + originalText;
  const std::string subject = StringUtil::ConvertBanWord(GetText(txtSubject));
  Core::sound()->Effect("osv_effect_mail_send");
  // Uses the writer's id, since names may have changed.
  Post(subject, [&] {
    return receiverId.empty() ? APIService::MailSendTo(receiverName, subject, content)
                              : APIService::MailSends(receiverId, subject, content);
  });
}

}  // namespace ostravel
