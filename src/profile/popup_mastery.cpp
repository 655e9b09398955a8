#include "profile/popup_mastery.h"

#include "engine/data/mapper.h"
#include "net/api_skills.h"
#include "profile/panel_mastery.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_package.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMasteryGroup, UI, imgOn, imgBg, txtTitle, txtValue, click, masteryGroup)
FIELDS(PopupMastery, MainPopup, panelPoint, txtPoint, btnReset, panelMasteryGroup, panelMastry,
       lstNodeMasterGroup, panelCrystal, btnAddCrystal, txtCrystal)

// --- groups

void NodeMasteryGroup::SetMasteryGroup(int group, Callback<int> callback) {
  masteryGroup = group;
  click = bool(callback);
  clickCallback = std::move(callback);
  Render();
}

void NodeMasteryGroup::SetNumPoint(int points) {
  numPoint = points;
  Render();
}

void NodeMasteryGroup::Start() {
  if (click) AddClick(node(), [this] { clickCallback(masteryGroup); });
}

void NodeMasteryGroup::Render() {
  const std::string group = std::to_string(masteryGroup);
  SetImage(imgBg, "Image/img/img_mastery_" + group);
  SetText(txtTitle, Common::GetI2Text("mastery_" + group));
  SetText(txtValue, numPoint > 0 ? Common::ConvertCommaNumber(numPoint) : "-");
  SetVisible(imgOn, numPoint > 0);
}

// --- the window

void PopupMastery::SetMastery(const std::string& id) {
  kingdomId = id;
  isMine = id == Data()->kingdom->_id;
}

void PopupMastery::Start() {
  constexpr int kFirst = 11;
  Listen("s/crystal/update", &PopupMastery::Render);
  AddClick(btnReset, &PopupMastery::OnClickReset);
  AddClick(btnAddCrystal, [] {
    if (!Core::ui()->Get<PopupPackage>()) Core::ui()->Open<PopupPackage>();
  });
  // For other players, only the totals are known.
  const Callback<int> open(this, &PopupMastery::OpenMastery);
  for (int i = 0; i < lstNodeMasterGroup.Count(); i++)
    lstNodeMasterGroup[i]->SetMasteryGroup(kFirst + i, isMine ? open : Callback<int>());
  ClearMastery();
  // Only the player's own points can be reset.
  SetVisible(panelPoint, isMine);
  SetVisible(panelCrystal, isMine);
  Render();
  // A new level may bring points.
  WatchQuery(panelMasteryGroup, [this] { return APIService::MasteryDashboard(kingdomId); },
             &PopupMastery::OnDashboard, {"s/lord/level/update"});
}

void PopupMastery::TrainMastery(int masteryCode) {
  Mutate([&] { return APIService::MasteryTrain(masteryCode); }, &PopupMastery::OnDashboard);
}

void PopupMastery::OnDashboard(const JSONObject& json) {
  const int spent = SpentPoints();
  data = Read<MasteryDashboardData>(json["dashboard"]);
  Render();
  if (SpentPoints() < spent) ClearMastery();  // the points were reset
}

void PopupMastery::Render() {
  SetText(txtCrystal, Data()->kingdom->crystal);
  SetText(txtPoint, Common::ConvertCommaNumber(GetPoint()));
  SetButtonInteractive(btnReset, SpentPoints() > 0);
  for (auto& tile : lstNodeMasterGroup) {
    int points = 0;
    if (data)
      for (auto& group : data->groups)
        if (group->group == tile->masteryGroup) points = group->numPoint;
    tile->SetNumPoint(points);
  }
}

int PopupMastery::GetPoint() const {
  if (data) return data->point;
  auto lord = Data()->kingdom->lord;
  return lord ? lord->point : 0;
}

int PopupMastery::SpentPoints() const {
  int sum = 0;
  if (data)
    for (auto& group : data->groups) sum += group->numPoint;
  return sum;
}

void PopupMastery::OpenMastery(int group) {
  SetVisible(panelMasteryGroup, false);
  auto tree = Core::res()->Instant("PanelMastery_" + std::to_string(group), panelMastry);
  curMastery = tree->HereOrBelow<PanelMastery>();
}

void PopupMastery::ClearMastery() {
  ClearChildren(panelMastry);
  SetVisible(panelMasteryGroup, true);
}

void PopupMastery::Close() {
  if (panelMasteryGroup->active()) return MainPopup::Close();
  auto& tooltip = curMastery->panelMasteryTooltip;
  tooltip->node()->active() ? SetVisible(tooltip, false) : ClearMastery();
}

// --- reset

void PopupMastery::OnClickReset() {
  constexpr int kWater = Consts::ItemCode::reset_mastery;
  auto ask = Core::ui()->Popup<PopupMessage_Img>();
  if (!ask) return;
  const std::string title = Common::GetI2Text("mastery_reset"),
                    text = Common::GetI2Text("mastery_refund") + "\n <b><color=#0a7a70>" +
                           std::to_string(SpentPoints()) + "</color></b>",
                    picture = "Image/img/img_mastery_reset";
  auto style = ask->txtContent->style();
  style.marks = true;  // safe, since the text contains nothing that players wrote
  ask->txtContent->SetStyle(style);
  const Handler reset(this,
                      [this] { Mutate(APIService::MasteryReset, &PopupMastery::OnDashboard); });
  if (Data()->GetNumItem(kWater) > 0)
    ask->ConfirmWithItem(title, text, picture, reset, kWater);
  else
    ask->Confirm(title, text, picture, reset, Consts::NeedCrystal::mastery_reset);
}

}  // namespace ostravel
