#include "app/popup_terms.h"

#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTerms, BackPopup, btnCheck, btnDetail, imgChecked, btnGameStart)

void PopupTerms::Start() {
  for (int i = 0; i < btnCheck.Count(); i++) {
    AddButtonArea(btnCheck[i], 100, 20);
    AddClick(btnCheck[i], [this, i] { OnClickCheck(i); });
    AddClick(btnDetail[i], [this, i] { OnClickDetail(i); });
  }
  AddClick(btnGameStart, &PopupTerms::OnClickGameStart);
  UpdateCheckmarksAndStartButton();
}

void PopupTerms::Confirm(Handler h, Handler closing) {
  handler = std::move(h);
  closeHandler = std::move(closing);
}

void PopupTerms::UpdateCheckmarksAndStartButton() {
  for (int i = 0; i < imgChecked.Count(); i++) SetVisible(imgChecked[i], isChecked[i]);
  SetGrayscale(btnGameStart, !(isChecked[0] && isChecked[1]));
}

void PopupTerms::OnClickCheck(int index) {
  isChecked[index] = !isChecked[index];
  UpdateCheckmarksAndStartButton();
}

void PopupTerms::OnClickDetail(int index) {
  static const char* const pages[] = {"terms/terms.html", "terms/privacy.html"};
  if (index == 0 || index == 1)
    Core::native()->Call("system.link", Consts::Connect::URL->s3 + pages[index]);
}

void PopupTerms::OnClickGameStart() {
  if (isChecked[0] && isChecked[1]) {
    isAgreed = true;
    handler();
    return Close();
  }
  AskPlayer("", Common::GetI2Text("warning_check_accept_confirm"), Handler(this, [this] {
              isChecked = {1, 1};
              UpdateCheckmarksAndStartButton();
            }));
}

void PopupTerms::Hide() {
  if (!isAgreed) std::exchange(closeHandler, {})();
  BackPopup::Hide();
}

}  // namespace ostravel
