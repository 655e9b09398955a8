#include "ui/main_background.h"

namespace ostravel {

FIELDS(MainBackground, UI, imgBlur, imgBack, btnBack)
FIELDS(MaskBackground, UI, mask)

void MainBackground::Set(const Ptr<Popup>& popup) {
  window = popup;
  AddButtonArea(btnBack, 20, 20);
  AddClick(btnBack, Handler(popup.get(), &Popup::Close));
  const char* picture =
      dynamic_cast<FocusPopup*>(popup.get()) ? "Image/bg/bg_dark" : "Image/bg/bg_dark_70";
  SetImage(imgBack, picture);
  SetImage(imgBlur, picture);
}

void MaskBackground::Show(const ViewBounds& bounds) {
  mask->SetSize(bounds.size() + Vec2{100, 100});
  mask->SetWorldPosition(bounds.center);
}

}  // namespace ostravel
