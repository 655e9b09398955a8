#include "ui/main_background.h"

namespace ostravel {

FIELDS(MainBackground, UI, imgBlur, imgBack, btnBack)

void MainBackground::Set(const Ptr<Popup>& popup) {
  AddButtonArea(btnBack, 20, 20);
  AddClick(btnBack, Handler(popup.get(), &Popup::Close));
  const char* picture =
      dynamic_cast<FocusPopup*>(popup.get()) ? "Image/bg/bg_dark" : "Image/bg/bg_dark_70";
  SetImage(imgBack, picture);
  SetImage(imgBlur, picture);
}

}  // namespace ostravel
