// Base of the windows to write letters: keeps drafts, and sends each letter only once.
#pragma once

#include "state/alliance_records.h"
#include "ui/popup.h"

namespace ostravel {

// "1,204/3,000": current and largest length.
std::string MailLength(const std::string& text);

class PopupLetter : public BackPopup {
 public:
  Ptr<Node> btnSend;
  // The receivers, for a letter to several members of the alliance.
  List<Ref<AllianceMembersData>> receivers;

 protected:
  // Keeps the text when the window closes, and restores it for the same letter.
  void RestoreAndTrackDraft(const std::string& letter, const List<Ptr<Input>>& fields);
  void Post(const std::string& subject, const std::function<APIService::Mutation()>& letter);

 private:
  void MarkNotSent() { since = {}; }
  void OnResync() override;
  void FinishIfListedAsSent(const JSONObject& sentList);
  void KeepDraft() override;
  void Leave();  // closes the window after sending
  void ClearSentLetterIfUnchanged();
  std::string begun;  // id of the draft
  List<Ptr<Input>> written;
  List<std::string> old;  // text that an earlier window may have sent
  std::string posted;     // subject of the letter that may have been sent
  Time since;
  bool sent = false;
};

}  // namespace ostravel
