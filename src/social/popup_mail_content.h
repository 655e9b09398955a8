// A mail that another player has shared in the chat.
#pragma once

#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class PanelMailMain;

class PopupMailContent : public BackPopup {
 public:
  Ptr<PanelMailMain> panelMailMain;
  std::string mailId, teller;  // set by the caller
  Ref<MailData> currentMailData;

  void SetMailId(const std::string& id) { mailId = id; }
  void SetTeller(const std::string& name) { teller = name; }  // for another player's report
  void ShowMail(const Ref<MailData>& mail);
  void Start() override;

 private:
  void OnMailRead(const JSONObject& json);
};

}  // namespace ostravel
