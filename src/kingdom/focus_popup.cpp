#include "kingdom/focus_popup.h"

#include "engine/ui/template.h"
#include "kingdom/building_info.h"
#include "kingdom/kingdom_control.h"
#include "net/network.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(KingdomFocusPopup, MainPopup, txtTitle, buildingInfo)
OPTIONAL(KingdomFocusPopup, buildingInfo)

void KingdomFocusPopup::SetInfo(int positionCode) {
  position = positionCode;
  if (auto building = GetBuilding())
    SetText(txtTitle, Core::res()->GetBuildingName(building->code));
  if (buildingInfo) buildingInfo->SetInfo(position, false);
}

Ref<Buildings> KingdomFocusPopup::GetBuilding() const { return Data()->GetBuildingInfo(position); }

void KingdomFocusPopup::Wake() {
  if (LeavesRoomForResourceBar()) ShrinkBelowResourceBar();
}

// So that the player sees his resources while he spends them.
void KingdomFocusPopup::ShrinkBelowResourceBar() {
  constexpr float kBar = 96;
  Placement place = node()->placement();
  place.size.y -= kBar;
  place.place.y -= kBar * (1 - place.pivot.y);
  node()->SetPlacement(place);
}

void KingdomFocusPopup::Start() {
  Listen("s/building/update", &KingdomFocusPopup::UpdateInfoIfBuildingChanged);
  if (auto city = KingdomControl::instance) city->Focus(position);
  Render();
}

// An upgrade may end while the window is open.
void KingdomFocusPopup::UpdateInfoIfBuildingChanged() {
  auto now = GetBuilding();
  auto shown = buildingInfo ? buildingInfo->mBuilding : nullptr;
  if (now && shown && (now->level != shown->level || now->state != shown->state))
    UpdateBuildingInfo();
}

void KingdomFocusPopup::UpdateBuildingInfo() { buildingInfo->SetInfo(position, false); }

void KingdomFocusPopup::Hide() {
  if (node()->destroyed()) return;
  // The next such window may have opened before this one was destroyed: then the city shows its
  // building.
  const auto* last = ostravel::Find<KingdomFocusPopup>();
  MainPopup::Hide();
  if (auto city = KingdomControl::instance; city && (!last || last == this)) city->Unfocus(false);
}

void KingdomFocusPopup::ClaimFinishedOnceNothingInDoubt() {
  constexpr float kPause = 1;
  if (Network::IsInDoubt())
    return Core::time()->Invoke(Handler(this, &KingdomFocusPopup::ClaimFinishedOnceNothingInDoubt),
                                kPause);
  auto city = KingdomControl::instance;
  if (auto place = city ? city->FindSlot(position) : nullptr) place->TapBubbleIfShown();
}

void KingdomFocusPopup::NoAniHide() { MainPopup::Hide(); }

}  // namespace ostravel
