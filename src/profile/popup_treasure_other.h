// The treasures that another player wears.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelAbilityInfo;
class PopupBase;

class PopupTreasureOther : public BackPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  Ptr<ListView> lstEquippedTreasures;
  Ptr<PanelAbilityInfo> abilityInfo;
  List<Ref<EquippedTreasureData>> equippedList;
  std::string kingdomId;

  void SetKingdomId(const std::string& id) { kingdomId = id; }
  void Start() override;
  void Render() override;

 private:
  void OnSelect();
  void OnTreasures(const JSONObject& json);
};

}  // namespace ostravel
