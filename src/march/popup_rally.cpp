#include "march/popup_rally.h"

#include "state/march_codes.h"

namespace ostravel {

FIELDS(PopupRally, BackPopup, btnCheckBoxes, goCheckBtns, btnOK)

namespace {
using Wait = Consts::RallyTime;
const List<int> kTimes{Wait::min_5, Wait::min_10, Wait::min_15, Wait::min_30};
}  // namespace

void PopupRally::SetInfo(int time, OKCallback callback) {
  if (int index = kTimes.IndexOf(time); index >= 0) selected = index;
  rallyTime = time;
  cbOK = std::move(callback);
}

void PopupRally::Start() {
  for (int i = 0; i < btnCheckBoxes.Count(); i++)
    AddClick(btnCheckBoxes[i]->node(), [this, i] { OnSelect(i); });
  AddClick(btnOK, &PopupRally::OnClickOK);
  OnSelect(selected);
}

void PopupRally::OnSelect(int index) {
  selected = index;
  for (int i = 0; i < btnCheckBoxes.Count(); i++) {
    SetVisible(goCheckBtns[i], i == index);
    SetImage(btnCheckBoxes[i], i == index ? "Image/bg/bg_color_06" : "Image/bg/bg_color_05");
  }
  rallyTime = kTimes.Get(index);
}

void PopupRally::OnClickOK() {
  cbOK(rallyTime);
  Hide();
}

}  // namespace ostravel
