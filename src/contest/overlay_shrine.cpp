#include "contest/overlay_shrine.h"

#include <algorithm>
#include <cmath>

#include "cards/node_alliance_flag.h"
#include "contest/popup_shrine_battle_info.h"
#include "engine/data/mapper.h"
#include "field/shield_status.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(OverlayShrine, MapLayer, nodeAlly, panelShrine, traArrows1, traArrows2, imgArrow1, imgArrow2)
FIELDS(NodeAlly, Item, imgArea, imgSwordShield, objSpine, txtShrineName, txtShrineState, txtAllyTag,
       txtInSiegeKingdom, imgAllyBg, nodeFlag)
FIELDS(PanelShrine, UI, imgState, txtStateTime, barStateTime, objBtnDesc)

using Type = Consts::ObjectType;

namespace {

constexpr float kScale = 4, kHalf = 4096;  // units for a cell, and half the size of the map
constexpr Vec2 kSign{330, 390};            // size of a site's sign
constexpr int kRed = 0xFF7A5C;

bool IsOurs(const Ref<AllianceData>& holder) {
  const std::string& mine = Data()->kingdom->allianceId;
  return holder && !mine.empty() && holder->_id == mine;
}

Vec2 PlaceOf(const WorldObjectData& site) { return site.GetLoc() * kScale - Vec2{kHalf, kHalf}; }

}  // namespace

// --- the layer

void OverlayShrine::Start() {
  EveryFixedFrame(Handler(this, &OverlayShrine::RefetchIfShieldChanged));
  SetVisible(panelShrine, false);
  WatchQuery(nullptr, [] { return APIService::WorldmapShrines(Worlds::IdInView()); },
             &OverlayShrine::OnShrines,
             {"s/shrine/siege", "s/shrine/siege/first", "s/shrine/siege/final"});
}

void OverlayShrine::RefetchIfShieldChanged() {
  for (auto& site : objects)
    if (ShieldStatus::ConsumeChange(*site->shrine, ending)) return Refetch();
}

void OverlayShrine::OnShrines(const JSONObject& json) {
  ending.IgnorePastEnds();
  for (auto& marker : markers) marker->Destroy();
  markers.clear();
  for (auto& arrows : {traArrows1, traArrows2}) ClearChildren(arrows);
  objects = ReadList<Ref<WorldObjectData>>(json["objects"]);
  std::erase_if(objects, [](const auto& site) {
    return !site || !site->shrine || (site->type != Type::shrine && site->type != Type::council);
  });
  for (auto& site : objects) AddMarker(*site);
  for (auto& site : objects) AddArrows(*site);
  auto open = std::find_if(objects.begin(), objects.end(), [](const auto& site) {
    return site->shrine->fo && site->shrine->fo->IsOpened();
  });
  SetVisible(panelShrine, open != objects.end());
  if (open == objects.end()) return;
  panelShrine->SetData((*open)->shrine->fo);
  panelShrine->node()->SetLast();
}

// A sign covers many cells: a tap anywhere on it shows its site.
bool OverlayShrine::HandleTap(Vec2 place) {
  for (auto& site : objects) {
    const Vec2 off = place - site->GetLoc() * kScale;
    if (std::abs(off.x) > kSign.x / 2 || std::abs(off.y) > kSign.y / 2) continue;
    Core::ui()->Get<PopupWorldMap>()->GoTo(site->GetLoc());
    return true;
  }
  return false;
}

void OverlayShrine::AddMarker(const WorldObjectData& site) {
  Node* marker = nodeAlly->node()->Clone(node());
  marker->SetPosition(PlaceOf(site));
  marker->SetActive(true);
  marker->Get<NodeAlly>()->SetData(site.shrine);
  markers.Add(marker);
}

void OverlayShrine::AddArrows(const WorldObjectData& from) {
  auto row = Table::GetShrineData(from.shrine->code);
  if (!row) return;
  for (int code : row->GetAttack())
    for (auto& to : objects)
      if (code && to->shrine->code == code) AddArrow(from, *to);
}

// The lengths fit sites that are about 220 cells apart.
void OverlayShrine::AddArrow(const WorldObjectData& from, const WorldObjectData& to) {
  const bool ours = IsOurs(to.shrine->siege);
  const Vec2 begin = PlaceOf(from), end = PlaceOf(to), way = begin - end;
  const bool straight = way.x == 0 || way.y == 0;
  Node* arrow = (ours ? imgArrow2 : imgArrow1)->Clone((ours ? traArrows2 : traArrows1).get());
  arrow->SetPosition((begin + end) / 2);
  arrow->SetRotation(std::atan2(way.y, way.x) * 57.29578f);
  const float length = from.type == Type::council ? 160 : straight ? 600 : 860;
  arrow->SetSize({length, arrow->size().y});
  arrow->SetActive(true);
}

// --- a site

// Refetches when a site opens, and once more if the reply came a moment too early.
void NodeAlly::Start() {
  EveryFixedFrame(Handler(this, [this] {
    if (data && data->fo && data->fo->IsInShield() != rests) Render();
  }));
}

void NodeAlly::Render() {
  rests = data->fo && data->fo->IsInShield();
  SetText(txtShrineName, Common::GetI2Text("shrine_" + std::to_string(data->code)));
  const bool open = data->fo && data->fo->IsOpened(), held = open && data->siege,
             resting = open && rests;
  SetVisible(imgAllyBg, held);
  SetVisible(imgSwordShield, !held);
  SetVisible(objSpine, held && !resting);
  if (held) return RenderHolder(!resting);
  SetText(txtShrineState, Common::GetI2Text(open && !resting ? "not in protect" : "in protect"));
  SetImage(imgArea, !open     ? "Image/img/img_shrine_protect"
                    : resting ? "Image/img/img_shrine_unoccupied"
                              : "Image/img/img_shrine_occupion");
  SetImage(imgSwordShield, open ? "Image/Icon/icon80_sword" : "Image/Icon/icon80_shield");
}

void NodeAlly::RenderHolder(bool animate) {
  const bool ours = IsOurs(data->siege);
  nodeFlag->Set(data->siege);
  SetText(txtInSiegeKingdom, data->siege->name);
  SetText(txtShrineState, Common::GetI2Text("Occupied"));
  SetText(txtAllyTag, "[" + data->siege->tag + "]");
  SetImage(imgArea, ours ? "Image/img/img_select_field" : "Image/img/img_shrine_zone");
  if (animate) objSpine->PlayAnimation(ours ? "alliance" : "enemy", true);
}

// --- times

void PanelShrine::Start() {
  AddPopup<PopupShrineBattleInfo>(objBtnDesc);
  EveryFixedFrame(Handler(this, &PanelShrine::ShowShieldOrSiegeTimeLeft));
}

void PanelShrine::SetData(const Ref<FieldObject>& fo) {
  obj = fo;
  startedSiege = ParseTime(obj->param["shield"]["started"].Str()).value_or(Time());
  ShowShieldOrSiegeTimeLeft();
}

int64_t PanelShrine::Left(const char* when) const {
  const std::string date = obj->param["shield"][when].Str();
  // Includes the current second.
  return date.empty() ? 0 : Data()->GetRemainSec(date) + 1;
}

void PanelShrine::ShowShieldOrSiegeTimeLeft() {
  if (!obj) return;
  const bool opened = obj->IsOpened(), resting = opened && obj->IsInShield();
  SetVisible(imgState, opened);
  SetVisible(barStateTime, resting);
  if (!opened) return;
  if (!resting) return ShowSiegeTimeLeft();
  const int64_t protection = Data()->GetRemainSec(startedSiege);
  // 0 while the site is just about to open.
  const int64_t rest = Left("ended") > 0 ? 0 : Left("next");
  const int64_t left = std::max<int64_t>(protection >= 1 ? protection : rest, 0);
  ShowStateText("in protect", left, true, 0xFFFFFF);
  barStateTime->SetValue(ShieldStatus::ElapsedProtectionShare(obj->param["shield"], left));
}

void PanelShrine::ShowSiegeTimeLeft() {
  const bool ours = IsOurs(Read<AllianceData>(obj->param["siege"]));
  ShowStateText(ours ? "Occupied" : "siege", Left("ended"), ours,
                ours ? Common::GetAllianceColor() : kRed);
}

void PanelShrine::ShowStateText(const char* key, int64_t left, bool calm, int color) {
  SetText(txtStateTime, Common::GetI2Text(key) + " <color=#6cff00>" +
                            Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)) +
                            "</color>");
  SetTextColor(txtStateTime, color);
  SetImage(imgState, calm ? "Image/bg/bg_shrine_time_01" : "Image/bg/bg_shrine_time_02");
}

}  // namespace ostravel
