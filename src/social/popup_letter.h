// Writes a letter, and sends it once.
#pragma once

#include "state/alliance_records.h"
#include "ui/popup.h"

namespace ostravel {

// "1,204/3,000": how long the text is, and how long it may be.
std::string MailLength(const std::string& text);

class PopupLetter : public BackPopup {
 public:
  Ptr<Node> btnSend;
  // The chosen members, for a letter to several members of the alliance.
  List<Ref<AllianceMembersData>> receivers;

 protected:
  // Keeps what the player has written when the window closes, and shows it again when he begins the
  // same letter.
  void Remember(const std::string& letter, const List<Ptr<Input>>& fields);
  void Post(const std::string& subject, const std::function<Ref<cRequest>()>& letter);

 private:
  void OnMailSend(const JSONObject& json);
  void OnResync() override;
  void OnSent(const JSONObject& json);
  void KeepDraft() override;
  void Leave();  // closes the window after sending
  void BeginAnew();
  std::string begun;  // the letter whose draft is kept
  List<Ptr<Input>> written;
  List<std::string> old;  // what an earlier window sent, perhaps
  std::string posted;     // the subject
  Time since;
  bool sent = false;
};

}  // namespace ostravel
