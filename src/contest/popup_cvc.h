// The war of continents: rules, days and prizes.
#pragma once

#include "state/expiry.h"
#include "ui/popup.h"

namespace ostravel {

class FullTabPopup;

class PopupCVC : public BackPopup {
 public:
  Ptr<FullTabPopup> tab;
  List<Ptr<Node>> goTabs;
  int selectedTabIndex = 0;
  void Start() override;

 private:
  void OnTab();
  void Load(const Ptr<Node>& area);
  void RefetchIfPhaseEnded();
  Expiry ending;
};

}  // namespace ostravel
