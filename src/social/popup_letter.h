// Writes a letter, and sends it once.
#pragma once

#include "state/alliance_records.h"
#include "ui/popup.h"

namespace ostravel {

// "1,204/3,000": what a letter may hold, as it is being written.
std::string MailLength(const std::string& text);

class PopupLetter : public BackPopup {
 public:
  Ptr<Node> btnSend;
  List<Ref<AllianceMembersData>> receivers;  // where it goes to chosen members
  void Hide() override;

 protected:
  // What the player had written when its window closed is there again when he begins the same
  // letter.
  void Remember(const std::string& letter, const List<Ptr<Input>>& fields);
  void Post(const std::string& subject, const std::function<Ref<cRequest>()>& letter);

 private:
  void OnMailSend(const JSONObject& json);
  void LookAgain() override;
  void OnSent(const JSONObject& json);
  void Keep() const;
  void Leave();       // it is sent
  std::string begun;  // which letter it is
  List<Ptr<Input>> written;
  std::string posted;  // the subject
  Time since;
  bool sent = false;
};

}  // namespace ostravel
