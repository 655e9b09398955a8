#include "profile/panel_mastery.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "cards/treasures.h"
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/ui/layout.h"
#include "net/api_skills.h"
#include "profile/popup_mastery.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/core_records.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/appearance_effect.h"
#include "ui/popup_container.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMastery, UI, masteryCode, imgIcon, imgValueBg, txtValue)
FIELDS(NodeMasteryLine, UI, imgLine)
FIELDS(NodeMasteryTooltipDesc, UI, txtDesc_1, imgArrow, txtDesc_2)
FIELDS(PanelMasteryTooltip, UI, lstDesc, traBg, arrow, objLine, btnGet, txtGet)
FIELDS(PanelMastery, UI, nodeMasterGroup, container, traLines, traMasteries, panelMasteryTooltip)

const float PanelMastery::ZOOM_MIN = 0.62092125f, PanelMastery::ZOOM_MAX = 1.6105102f;
float PanelMastery::zoom = 1;

namespace {

// The number at the end of an object's name, after `start`.
std::string NameSuffix(const Node* object, std::string_view start) {
  return object && object->name.starts_with(start) ? object->name.substr(start.size()) : "";
}

int ParseNumber(const std::string& digits) {
  int value = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), value);
  return value;
}

constexpr int kGrey = 0x4B4B4B;

}  // namespace

// --- a skill

void NodeMastery::SetNode(int group, Callback<int> callback) {
  masteryCode = ParseNumber(std::to_string(group) + NameSuffix(node(), "NodeMastery_"));
  jdMasteryData = Table::GetMasteryData(masteryCode);
  if (!data) data = Make<MasterySkillData>();
  action = std::move(callback);
  Render();
}

void NodeMastery::SetData(const Ref<MasterySkillData>& skill) {
  data = skill;
  Render();
}

void NodeMastery::SetLearnPre() {
  isLearnPre = true;
  Render();
}

List<int> NodeMastery::GetPre() const {
  return jdMasteryData ? jdMasteryData->GetPre() : List<int>();
}

bool NodeMastery::IsFull() const { return jdMasteryData && data->point >= jdMasteryData->level; }

void NodeMastery::Start() {
  AddClick(node(), [this] {
    if (!Core::input()->IsDisable()) action(masteryCode);
  });
  auto* effect = node()->GetOrAdd<AppearanceEffect>();
  effect->kind = "scale";
  effect->value = 0.5f;
  effect->onEnablePlay = false;
  effect->Play(random::Range(0.f, 0.2f));
}

void NodeMastery::Render() {
  if (!jdMasteryData) return;
  if (jdMasteryData->asset != "0") {
    SetImage(imgIcon, "Image/Icon/icon_mastery/" + jdMasteryData->asset);
    if (auto picture = imgIcon->sprite()) imgIcon->node()->SetSize(picture->size);
  }
  const bool lit = data->point > 0 || isLearnPre;
  SetColor(imgIcon, lit ? 0xFFFFFF : kGrey);
  SetText(txtValue, std::to_string(data->point) + "/" + std::to_string(jdMasteryData->level));
  SetVisible(imgValueBg, true);
  constexpr float kLower[] = {-38, -65, -96};
  if (int grade = jdMasteryData->grade; grade >= 1 && grade <= 3)
    SetPositionY(imgValueBg, kLower[grade - 1]);
}

// --- connecting lines

void NodeMasteryLine::SetLine(const Ptr<NodeMastery>& from, const Ptr<NodeMastery>& to) {
  fromMasteryCode = from->masteryCode;
  toMasteryCode = to->masteryCode;
  // In the tree's own coordinates, since it may be scaled.
  const Vec2 a = from->node()->position().xy(), b = to->node()->position().xy(), way = a - b;
  node()->SetRotation(std::atan2(way.y, way.x) * 180 / 3.1415927f);
  node()->SetPosition(Vec3((a + b) / 2, node()->position().z));
  node()->SetSize({way.Length(), node()->size().y});
}

// --- the tree

void PanelMastery::Start() {
  const Node* holder = node();
  while (holder && NameSuffix(holder, "PanelMastery_").empty()) holder = holder->parent();
  group = ParseNumber(NameSuffix(holder, "PanelMastery_"));
  nodeMasterGroup->SetMasteryGroup(group, {});
  for (Node* child : traMasteries->children()) {
    auto* skill = child->Get<NodeMastery>();
    if (!skill) continue;
    lstNodeMastery.Add(skill);
    skill->SetNode(group, Callback<int>(this, &PanelMastery::OpenTooltipUnlessOpen));
  }
  if (!lstNodeMastery.empty()) lstNodeMastery[0]->SetLearnPre();
  SetVisible(panelMasteryTooltip, false);
  AddLines();
  SetScale(container, zoom);
  Core::input()->OnDrag.Add(Handler(this, &PanelMastery::OnDrag));
  Core::input()->OnZoom.Add(Handler(this, &PanelMastery::OnZoom));
  ListenSuccess("/lord/mastery/train", &PanelMastery::OnMastery);
  Query(
      container, [this] { return APIService::MasteryList(group); }, &PanelMastery::OnMastery);
}

void PanelMastery::OnDestroy() {
  UI::OnDestroy();
  auto input = Core::input();
  if (!input) return;
  input->OnDrag.Remove(Handler(this, &PanelMastery::OnDrag));
  input->OnZoom.Remove(Handler(this, &PanelMastery::OnZoom));
}

void PanelMastery::AddLines() {
  for (auto& skill : lstNodeMastery)
    for (int code : skill->GetPre()) {
      auto from = GetNodeMastery(code);
      if (!from) continue;
      auto line = Core::res()->Instant<NodeMasteryLine>(traLines);
      line->SetLine(from, skill);
      lstLine.Add(line);
    }
}

Ptr<NodeMastery> PanelMastery::GetNodeMastery(int code) const {
  for (auto& skill : lstNodeMastery)
    if (skill->masteryCode == code) return skill;
  return nullptr;
}

void PanelMastery::SetLearnPre(int code) {
  for (auto& skill : lstNodeMastery)
    if (skill->GetPre().Contains(code)) skill->SetLearnPre();
}

void PanelMastery::OnMastery(const JSONObject& json) {
  auto told = Read<MasteryData>(json["mastery"]);
  if (!told || (told->group && told->group != group)) return;
  data = told;
  panelMasteryTooltip->SetGroupData(data);
  Render();
}

void PanelMastery::Render() {
  if (!data) return;
  int sum = 0;
  for (auto& learnt : data->skills) {
    auto skill = GetNodeMastery(learnt->code);
    if (!skill) continue;
    SetLearnPre(learnt->code);
    skill->SetData(learnt);
    sum += learnt->point;
    if (!skill->IsFull()) continue;
    for (auto& line : lstLine)
      if (line->CheckLineOn(learnt->code)) line->SetLineOn();
  }
  nodeMasterGroup->SetNumPoint(sum);
}

void PanelMastery::ViewMasteryTooltip(int code) {
  panelMasteryTooltip->SetInfo(GetNodeMastery(code), code);
}

// The tap that closes a skill's tooltip doesn't open it again.
void PanelMastery::OpenTooltipUnlessOpen(int masteryCode) {
  if (!panelMasteryTooltip->node()->active()) ViewMasteryTooltip(masteryCode);
}

void PanelMastery::OnDrag() {
  constexpr float kLeft = 400;
  if (!PopupContainer::IsInFront(node())) return;
  const Vec2 size = container->size(),
             next = container->position().xy() + Core::input()->GetDrag().xy();
  const float half = size.y / 2;
  container->SetPosition(
      Vec2{next.x < kLeft ? kLeft : std::min(next.x, size.x), std::clamp(next.y, -half, half)});
}

void PanelMastery::OnZoom() {
  const float change = Core::input()->GetZoom();
  const float next = std::clamp(change * zoom, ZOOM_MIN, ZOOM_MAX);
  if (change == 0 || next == zoom || !PopupContainer::IsInFront(node())) return;
  // Keeps the point between the fingers in place.
  const Vec3 fingers = Core::input()->GetZoomPosition(), place = container->WorldPosition();
  SetScale(container, next);
  container->SetWorldPosition(fingers + (place - fingers) * (next / zoom));
  zoom = next;
}

// --- effects of a skill

void NodeMasteryTooltipDesc::SetInfo(const std::string& now, const std::string& next) {
  constexpr float kLine = 38;
  SetVisible(node(), true);
  node()->SetSize({node()->size().x, next.empty() ? kLine : 2 * kLine});
  SetText(txtDesc_1, now);
  SetText(txtDesc_2, next);
  SetVisible(txtDesc_2, !next.empty());
  SetVisible(imgArrow, !next.empty());
}

void PanelMasteryTooltip::SetInfo(const Ptr<NodeMastery>& skill, int code) {
  nodeMatery = skill;
  masteryCode = code;
  opened = clock::RealNow();
  Render();
}

void PanelMasteryTooltip::Start() {
  AddClick(btnGet, &PanelMasteryTooltip::OnClickGet);
  EveryFrame(Handler(this, &PanelMasteryTooltip::FollowSkillUntilTap));
}

void PanelMasteryTooltip::Render() {
  jdData = Table::GetMasteryData(masteryCode);
  if (!jdData || !nodeMatery) return SetVisible(node(), false);
  SetVisible(node(), true);  // hidden rows keep the height of their template
  ShowAbilities();
  const bool full = nodeMatery->IsFull();
  learnable = IsUnlocked() && !full;
  SetText(txtGet, Common::GetI2Text(full ? "mastery_completed" : "mastery_get"));
  SetGrayscale(btnGet, !learnable);
  LayOutAllNow();
  objLine->SetSize({traBg->size().x - 40, objLine->size().y});
  PositionAtSkill();
}

void PanelMasteryTooltip::ShowAbilities() {
  auto res = Core::res();
  const int points = nodeMatery->getData()->point;
  for (auto& row : lstDesc) SetVisible(row, false);
  const auto abilities = jdData->GetAbilities();
  for (int i = 0; i < std::min(abilities.Count(), lstDesc.Count()); i++) {
    auto& one = abilities[i];
    auto of = [&](int count) {
      return res->GetAbilityDesc(one->type, one->value * float(count), one->code);
    };
    const bool grows = points > 0 && points < jdData->level;
    lstDesc[i]->SetInfo(
        Treasures::NameAndValue(res->GetAbilityName(one->code), of(std::max(points, 1))),
        grows ? of(points + 1) : "");
  }
}

// Whether the skill can be learned: one of the skills before it must be complete.
bool PanelMasteryTooltip::IsUnlocked() const {
  const auto before = jdData->GetPre();
  if (before.empty()) return true;
  if (!groupData) return false;
  for (auto& skill : groupData->skills) {
    auto row = Table::GetMasteryData(skill->code);
    if (row && before.Contains(skill->code) && skill->point == row->level) return true;
  }
  return false;
}

// Places the tooltip above the skill, or below it near the screen's upper edge. Near the sides, the
// tooltip moves inwards and its arrow stays at the skill.
void PanelMasteryTooltip::PositionAtSkill() {
  constexpr float kHeader = 112, kEdge = 16, kNumber = 30;
  const float away = 50 + (jdData->grade == 3 ? 55.f : jdData->grade == 2 ? 35.f : 0);
  const Vec3 place = nodeMatery->node()->WorldPosition();
  const Vec2 half = Screen::Units() / 2, size = traBg->size();
  const bool below = place.y + away + size.y > half.y - kHeader - kEdge;
  node()->SetWorldPosition(place + Vec3(0, below ? -away - kNumber : away, 0));
  const float room = std::max(0.f, half.x - kEdge - size.x / 2);
  traBg->SetPosition(Vec2{std::clamp(place.x, -room, room) - place.x, below ? -size.y : 0});
  arrow->SetRotation(below ? 180.f : 0);
  arrow->SetPosition(Vec2{0, below ? -3.f : 3.f});
}

void PanelMasteryTooltip::FollowSkillUntilTap() {
  if (!node()->active() || !jdData) return;
  constexpr double kDoubleTap = 0.4;  // seconds
  const bool isSeen = clock::RealNow() > opened + kDoubleTap;
  if (isSeen && Core::input()->IsTouchEnd()) return SetVisible(node(), false);
  PositionAtSkill();
}

void PanelMasteryTooltip::OnClickGet() {
  if (!learnable) {
    if (!nodeMatery->IsFull()) Core::ui()->AddToast(Common::GetI2Text("mastery_closed"));
    return;
  }
  auto* window = node()->HereOrAbove<PopupMastery>();
  if (!window) return;
  if (window->GetPoint() <= 0)
    return Core::ui()->AddToast(Common::GetI2Text("mastery_point_not_enought"));
  window->TrainMastery(masteryCode);
}

}  // namespace ostravel
