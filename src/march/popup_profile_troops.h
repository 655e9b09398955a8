// All troops of the player: together, at home, and on their marches.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelStatList;

class PopupProfileTroops : public BackPopup {
 public:
  Ptr<ListView> lstTab, lstAllTroops, lstTroops;
  Ptr<PanelStatList> lstTotal;
  Ref<ProfileTroopsData> troops;

  void Start() override;
  void Render() override;

 private:
  void OnTroops(const JSONObject& json);
};

}  // namespace ostravel
