#include "contest/popup_cvc_world_map.h"

#include <algorithm>

#include "contest/cvc_overlay_object.h"
#include "engine/data/mapper.h"
#include "net/api_war.h"
#include "services/common.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"

namespace ostravel {

FIELDS(NodeCVCOpen, UI, imgBg, txtOpen, txtTime, panelTime, slTime)
FIELDS(PopupCVCWorldMap, MapPopup, btnOverlays, goSelects, goZone, goOverlayObject, txtContinents,
       cvcOpen)

namespace {

constexpr float kHalf = 1536, kCell = 1.536f;
constexpr float kBright = 0.46875f, kFaint = 0.09765625f;  // brightness of the light under a site

}  // namespace

PopupCVCWorldMap::PopupCVCWorldMap() : MapPopup(kCell, {kHalf, kHalf}, 0.35f, 0.6125f) {}

void PopupCVCWorldMap::Start() {
  MapPopup::Start();
  zoom = ZOOM_MIN;
  ListenSuccess("/field/worldmap/objects", &PopupCVCWorldMap::OnObjects);
  AddClick(map, Handler(this, &PopupCVCWorldMap::OnMapClick), false, false);
  for (int i = 0; i < btnOverlays.Count(); i++) AddClick(btnOverlays[i], [this, i] { Toggle(i); });
}

void PopupCVCWorldMap::Toggle(int index) {
  shows[index] = !shows[index];
  for (int i = 0; i < goSelects.Count(); i++) SetVisible(goSelects[i], shows[i]);
  SetVisible(goZone, shows[0]);
  SetVisible(goOverlayObject, shows[1]);
}

std::vector<Node*> PopupCVCWorldMap::TappableMarks() const {
  return goOverlayObject->Get<CVCOverlayObject>()->container->children();
}

// The gauge needs the start of the season.
void PopupCVCWorldMap::OnObjects(const JSONObject& json) {
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& object) { return !object; });
  if (SessionState<ContestState>()->cvcDashboard) return Render();
  Query(
      {}, [] { return APIService::CVCDashboard(); }, &PopupCVCWorldMap::Render,
      &PopupCVCWorldMap::Render);
}

void PopupCVCWorldMap::Render() {
  using Type = Consts::ObjectType;
  for (auto& object : objects) {
    const int slot = Type::cvc_gate_5 - object->type;
    if (slot < 0 || slot >= cvcOpen.Count()) continue;
    // Each position shows the site that opens next.
    if (checkTime[slot] && cvcOpen[slot]->data->loc != object->loc) continue;
    cvcOpen[slot]->SetData(object);
    checkTime[slot] = 1;
  }
  const List<int>& worlds = Data()->bfWorlds;
  for (int i = 0; i < txtContinents.Count(); i++)
    SetText(txtContinents[i], i < worlds.Count() ? std::to_string(worlds[i]) : "");
}

// --- when a site opens

void NodeCVCOpen::Start() {
  SetVisible(panelTime, false);  // until it is known
  SetAlpha(imgBg->node(), kFaint);
  EveryFixedFrame(Handler(this, &NodeCVCOpen::Render));
}

void NodeCVCOpen::Render() {
  constexpr int kGreen = 0xA9DC66, kGrey = 0xC9BCD6;
  if (!data || !data->open) return;
  remainTime = std::max<int64_t>(Data()->GetRemainSec(data->open->started), 0);
  const bool waits = remainTime > 0, over = !waits && data->open->ended.ms != 0 &&
                                            Data()->GetRemainSec(data->open->ended) <= 0;
  SetAlpha(imgBg->node(), waits || over ? kFaint : kBright);
  SetVisible(txtOpen, !waits);
  SetVisible(panelTime, waits);
  if (!waits) {
    SetText(txtOpen, Common::GetI2Text(over ? "cvc_closed" : "cvc_open"));
    return SetTextColor(txtOpen, over ? kGrey : kGreen);
  }
  SetText(txtTime, Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(remainTime));
  auto board = SessionState<ContestState>()->cvcDashboard;
  const double whole = board && board->cvc ? data->open->started - board->cvc->started : 0;
  slTime->SetValue(whole > 0 ? std::min(1.f, float(remainTime) / float(whole)) : 1);
}

}  // namespace ostravel
