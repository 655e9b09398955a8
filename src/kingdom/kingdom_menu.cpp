#include "kingdom/kingdom_menu.h"

#include "engine/ui/double_tap.h"
#include "engine/ui/layout.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/appearance_effect.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(KingdomMenu, UI, txtName, txtLevel, goName, menuNameAppearanceEffect, menuBgAppearanceEffect)

using Code = Consts::BuildingCode;

namespace {

// An action for a building: its text, its picture, and the window that opens.
struct Deed {
  const char *name, *picture, *window;
  const char* text = name;
};
constexpr Deed kDeeds[] = {
    {"Alliance", "btn120_alliance", "PopupAlliance"},
    {"Boost", "btn120_boost", "PopupBoost"},
    {"Caravan", "btn120_caravan", "PopupCaravan"},
    {"Defense", "btn120_defense", "PopupWall"},
    {"Harvest", "btn120_harvest_food", nullptr},
    {"Healing", "btn120_healing", "PopupHospital"},
    {"Info", "btn120_info", "PopupBuildingInfo"},
    {"Profile", "btn120_profile", "PopupKingdomStatus", "Status"},
    {"Reinforcement", "btn120_reinforcement", "PopupHallOfAlliance"},
    {"Research", "btn120_research", "PopupResearch"},
    {"Search", "btn120_search", "PopupSearch"},
    {"Shop", "btn120_shop", "PopupShop"},
    {"Train", "btn120_train", "PopupTrainTroops"},
    {"Treasure", "btn120_treasure", "PopupTreasureHouse"},
    {"Upgrade", "btn120_upgrade", "PopupBuildingLevelUp"},
    {"VIPShop", "btn120_vipshop", "PopupVIPShop"},
    {"DragoNest", "btn120_nest", "PopupDragoNest"},
    {"DragoManage", "btn120_dragons", "PopupDragoManage"},
    {"DragoStaking", "btn120_staking", nullptr},
    {"DragoMint", "btn120_mint", "PopupDragoResourceMint"},
};

constexpr float kRadius = 176;  // of the circle of buttons

}  // namespace

const List<std::string> KingdomMenu::buttonNames = [] {
  List<std::string> names;
  for (const Deed& deed : kDeeds) names.Add(deed.name);
  return names;
}();

// Creates all buttons in advance, so that the first tap shows them in the same frame.
void KingdomMenu::Wake() {
  for (const Deed& deed : kDeeds) {
    const int i = buttons.Count();
    auto button = Core::res()->Instant("KingdomMenuButton", node());
    button->name = "buttons[" + std::to_string(i) + "]";
    SetImage(button, std::string("Image/btn/") + deed.picture);
    SetText(button->HereOrBelow<Text>(), Common::GetI2Text(deed.text));
    AddClick(button, [this, i] { Select(i); });
    buttons.Add(button);
  }
}

void KingdomMenu::Start() {
  AddClick(goName, [this] { Hide(); });
  for (const char* news : {"s/building/update", "s/task/update", "s/task/new"})
    Listen(news, &KingdomMenu::UpdateButtons);
}

// Updates the buttons when a task ends or the building changes.
void KingdomMenu::UpdateButtons() {
  if (!node()->active() || !mBuilding || !mBuilding->IsBuilding()) return;
  const auto now = MenusOf(*mBuilding->buildingInfo);
  const std::string level = "Lv." + std::to_string(mBuilding->buildingInfo->level);
  if (now == menus && GetText(txtLevel) == level) return;
  menus = now;
  Render();
}

void KingdomMenu::Set(const Ptr<objBuilding>& building, float zoom) {
  if (node()->active() && mBuilding == building) return Hide();
  mBuilding = building;
  menus.clear();
  if (!building->IsBuilding()) {
    Hide();
    CityWindow::Open("PopupGround", building->positionCode);
    return;
  }
  menus = MenusOf(*building->buildingInfo);
  pointer::MarkViewChanged();
  SetActive(true);
  Render();
  SetMenuScale(zoom);
  LayOutAllNow();  // the name's width counts
  menuNameAppearanceEffect->Play();
  menuBgAppearanceEffect->Play();
}

List<std::string> KingdomMenu::MenusOf(const Buildings& building) {
  auto data = Data();
  bool site = building.state == Consts::BuildingState::in_construct;
  std::string grow = site ? "Boost" : "Upgrade";
  // While people learn or train inside, offers to speed that up, even during an upgrade.
  auto working = [&](int task, const char* work) -> List<std::string> {
    if (data->IsTask(task)) return {"Info", "Boost", work};
    if (site) return {"Info", "Boost"};
    return {"Info", "Upgrade", work};
  };
  switch (building.code) {
    case Code::castle:
      return {"Info", grow, "Profile"};
    case Code::watchtower:
      if (data->IsTask(Consts::TaskCode::search)) return {"Info", grow};
      return {"Info", grow, "Search"};
    case Code::treasurehouse:
      return {"Info", grow, "Treasure"};
    case Code::arcademy:
      return working(Consts::TaskCode::research, "Research");
    case Code::hospital:
      return {"Info", grow, "Healing"};
    case Code::hallofalliance:
      return {"Info", grow, "Alliance", "Reinforcement"};
    case Code::wall:
      return {"Info", grow, "Defense"};
    case Code::tradingpost:
      return {"Info", grow, "Caravan", "VIPShop", "Shop"};
    case Code::dragonest:
      if (data->IsReviewActive()) return {"Info", grow, "DragoNest", "DragoManage", "DragoMint"};
      return {"Info", grow, "DragoNest"};
    case Code::barrack:
      return working(Consts::TaskCode::train, "Train");
    case Code::farm:
    case Code::lumbercamp:
    case Code::quarry:
    case Code::goldmine:
      if (building.level == 0) return {"Info", grow};  // a building site has no functions
      return {"Info", grow, "Harvest"};
    default:
      return {"Info", grow};
  }
}

void KingdomMenu::Render() {
  if (!mBuilding || !mBuilding->buildingInfo) return;
  for (auto& button : buttons) SetVisible(button, false);
  auto building = mBuilding->buildingInfo;
  if (auto harvest = Core::res()->GetKingdomMenuHarvestIcon(building->code))
    SetImage(Ptr<Image>(buttons[buttonNames.IndexOf("Harvest")]->Get<Image>()), harvest);
  SetText(txtName, ToUpperCase(Core::res()->GetBuildingName(building->code)));
  SetText(txtLevel, "Lv." + std::to_string(building->level));
  Run(FanOutButtons());
}

Rect KingdomMenu::ButtonBounds() const {
  constexpr float kName = 150, kFan = 165;  // to the end of a name
  float scale = node()->scale().x, half = std::max(goName->size().x / 2, kFan);
  float right = menus.Count() > 3 ? kRadius + 56 + kName : half;
  float top = goName->position().y + goName->size().y, bottom = -kRadius - 84;
  return {-half * scale, bottom * scale, (half + right) * scale, (top - bottom) * scale};
}

Sequence KingdomMenu::FanOutButtons() {
  constexpr float kAll = 0.2f, kFirst = 240, kStep = 30;
  int mine = ++shown;
  for (int k = 0; k < menus.Count(); ++k) {
    co_await Seconds(kAll / float(menus.Count()));
    if (mine != shown) co_return;
    int button = buttonNames.IndexOf(menus[k]);
    if (button < 0 || button >= buttons.Count()) continue;
    float angle = (kFirst + kStep * float(k)) * 3.14159265f / 180;
    Vec2 way{std::cos(angle), std::sin(angle)};
    buttons[button]->SetPosition(way * kRadius);
    PlaceLabel(buttons[button], way);
    SetVisible(buttons[button], true);
    Core::sound()->Effect("osv_effect_click");
  }
}

// Places a label below its button, or beside it if the next button is below. The label takes taps,
// too, and is no wider than its text.
void KingdomMenu::PlaceLabel(const Ptr<Node>& button, Vec2 way) {
  Text* label = button->HereOrBelow<Text>();
  if (!label) return;
  float half = std::min(std::ceil(label->PreferredWidth()), label->node()->size().x) / 2;
  label->node()->SetSize({2 * half, label->node()->size().y});
  label->node()->SetPosition(way.x > 0.8f ? Vec2{54 + half, 0} : Vec2{way.x * 36, -57});
}

// Keeps the menu readable at any zoom. The building's name is above its roof.
void KingdomMenu::SetMenuScale(float zoom) {
  if (zoom <= 1) SetScale(node(), 1 / std::sqrt(zoom));
  if (mBuilding) goName->SetPosition(Vec2{0, (mBuilding->HeightWithSign() + 18) / node()->scale().x});
}

// Moves the menu into view where the city can't be moved any further.
void KingdomMenu::MoveMenuBy(Vec2 offset, float nameDrop) {
  const float scale = node()->scale().x;
  node()->SetPosition(node()->position() + Vec3(offset));
  // the highlight stays on the building
  menuBgAppearanceEffect->node()->SetPosition(offset / -scale);
  goName->SetPosition(goName->position() - Vec3{0, nameDrop / scale});
}

void KingdomMenu::Select(int button) {
  if (!mBuilding || !mBuilding->buildingInfo) return Hide();
  const Deed& deed = kDeeds[button];
  const std::string name = deed.name;
  auto building = mBuilding;
  Hide();
  pointer::MarkViewChanged();
  if (name == "Harvest") return building->OnClickHarvest();
  auto info = building->buildingInfo;
  if (name == "Upgrade" && !Table::GetBuildingInfo(info->code, info->level + 1))
    return Core::ui()->AddErrorToast("max_level");
  if (!deed.window) return Core::ui()->AddToast(Common::GetI2Text("COMING SOON"));
  CityWindow::Open(deed.window, building->positionCode);
}

}  // namespace ostravel
