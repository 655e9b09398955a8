#include "app/popup_notices.h"

#include "services/common.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupBan, BackPopup, btnOK, txtContent, txtRound, txtUntil, txtRecover)
FIELDS(PopupServerMaintenance, BackPopup, txtDesc)
FIELDS(PopupServerReconnecting, BackPopup)
FIELDS(PopupArabNotice, BackPopup, btnOK)

void PopupBan::Wake() {
  Handler close(static_cast<Popup*>(this), &Popup::Close);
  AddClick(btnBack, close);
  AddClick(btnOK, close);
}

void PopupBan::Alert(const std::string& code, const std::string& round, const std::string& date) {
  SetText(txtContent, Common::GetI2Text("error_" + code));
  if (UIManager::HasErrorText(round)) SetText(txtRound, Common::GetI2Text("error_" + round));
  const auto end = ParseTime(date);
  SetVisible(txtUntil, bool(end));
  if (end) SetText(txtRecover, FormatValue(*end, "yyyy. MM. dd HH:mm:ss"));
}

void PopupServerMaintenance::Render() {
  SetText(txtDesc, Common::GetI2Text("server_maintenance_desc"));
}

void PopupArabNotice::Start() { AddClick(btnOK, Handler(static_cast<Popup*>(this), &Popup::Hide)); }

}  // namespace ostravel
