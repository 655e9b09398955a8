// The dialog for a rally's waiting time.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupRally : public BackPopup {
 public:
  using OKCallback = Callback<int>;
  List<Ptr<Image>> btnCheckBoxes;
  List<Ptr<Node>> goCheckBtns;
  Ptr<Node> btnOK;
  int selected = 0, rallyTime = 5;
  OKCallback cbOK;

  void SetInfo(int time, OKCallback callback);
  void OnSelect(int index);
  void OnClickOK();
  void Start() override;
};

}  // namespace ostravel
