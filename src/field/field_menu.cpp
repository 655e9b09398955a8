#include "field/field_menu.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/ui/double_tap.h"
#include "field/field_control.h"
#include "field/field_menu_rules.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "field/panel_field_task.h"
#include "field/panel_find.h"
#include "field/panel_skill_list.h"
#include "kingdom/panel_alarm.h"
#include "net/api_field.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(FieldMenu, UI, buttons, goName, menuInfoAppearanceEffect, menuBgAppearanceEffect, panelInfo,
       imgPanelName, panelSkillList, panelEmojiTooltip, panelSkinTooltip)

Ptr<FieldMenu> FieldMenu::instance;
Ptr<Node> FieldMenu::march;

FieldMenu::FieldMenu()
    : buttonNames{"Accel",           "Battle",    "Harvest", "Support", "Profile", "Spy",   "Wall",
                  "Teleport",        "Info",      "Buff",    "Monster", "Enter",   "Rally", "Skill",
                  "Return",          "MedalShop", "Skin",    "Title",   "Bounty",  "Ruler", "Emoji",
                  "MonsterInvasion", "Kick",      "SkinInfo"} {}

void FieldMenu::Start() {
  instance = this;
  for (const char* news :
       {"s/field/object/update", "s/task/new", "s/task/update", "s/alliance/own"})
    Listen(news, &FieldMenu::UpdateButtonsOrHideIfVacated);
  Listen("s/alarm/update", &FieldMenu::BringIntoViewNextFrame);
  AddClick(goName, [this] { Hide(); });
  for (int i = 0; i < buttons.Count(); ++i) AddClick(buttons[i], [this, i] { Select(i); });
  EveryFrame(Handler(this, &FieldMenu::KeepMarchCenteredOrHide));
  // A site opens by time alone, without a push.
  EveryFixedFrame(Handler(this, [this] {
    if (fo && fo->param["shield"]) UpdateButtonsOrHideIfVacated();
  }));
  Core::input()->busy = [] { return instance && instance->mo; };
  Hide();
}

void FieldMenu::OnDestroy() {
  UI::OnDestroy();
  if (instance == Ptr<FieldMenu>(this)) instance = nullptr;
}

// --- opening

void FieldMenu::Set(Vec2 grid) {
  StopSequences();
  UnselectTileAndHideTerritory();
  fo = Grid::GetMap(int(grid.x), int(grid.y));
  const bool gathered = fo->IsOccupied() && !Data()->isVisitWorld;
  if (fo->code == 0 || (fo->IsAllianceResource() && !gathered)) return Hide();
  mo = nullptr;
  march = nullptr;
  node()->SetPosition(Grid::GetPos(fo->x(), fo->y()) + MenuRules::MenuOffset(*fo));
  menus = MenuRules::ButtonsFor(*fo);
  if (fo->IsResource() && !Data()->isVisitWorld) {
    selectedTile = fo->tile;
    Query(
        nullptr, [id = fo->_id] { return APIService::FieldObjectInfo(id); },
        &FieldMenu::OnFieldObjectInfo);
  }
  if (fo->tile && fo->tile->words) fo->tile->words->SetLast();  // above those of its neighbours
  panelInfo->Set(fo);
  SetMenuScale();
  Show();
  BringIntoView();
  menuInfoAppearanceEffect->Play();
  menuBgAppearanceEffect->Play();
}

void FieldMenu::Set(const Ref<MarchObject>& m) {
  StopSequences();
  HideShownTerritory();
  mo = m;
  fo = nullptr;
  march = m->GetOrAddFigures();
  following = bool(march);
  if (march) node()->SetPosition(march->position());
  menus = MenuRules::ButtonsFor(*m);
  panelInfo->Set(m);
  SetMenuScale();
  Show();
  menuInfoAppearanceEffect->Play();
  menuBgAppearanceEffect->Play();
}

// Others may come or leave while the menu is open: updates its buttons.
void FieldMenu::UpdateButtonsOrHideIfVacated() {
  if (!fo) return;
  if ((fo->IsResource() || fo->IsAllianceResource()) && !fo->IsOccupied()) return Hide();
  ShowRulerButtons();  // the player may have become king, or no longer be it
  auto now = MenuRules::ButtonsFor(*fo);
  if (now == menus) return;
  StopSequences();
  menus = now;
  panelInfo->Set(fo);
  Render();
}

void FieldMenu::Show() {
  pointer::MarkViewChanged();
  // The buttons of the search would cover the menu.
  if (auto* find = Find<PanelFind>()) find->Fold();
  panelSkillList->HideSKills();
  SetActive(true);
  SetVisible(panelEmojiTooltip, false);
  SetVisible(panelSkinTooltip, false);
  Render();
}

void FieldMenu::Hide() {
  if (node()->active()) pointer::MarkViewChanged();
  UnselectTileAndHideTerritory();
  fo = nullptr;
  mo = nullptr;
  march = nullptr;
  SetActive(false);
}

// x coordinate of the event buttons, from the middle of the screen.
float FieldMenu::ScreenEventButtonsLeft() {
  float left = Screen::Units().x / 2;
  if (auto* panel = FindNode("PanelRight"))
    for (auto& icon : panel->AllHereOrBelow<Button>())
      if (const float edge = icon->node()->WorldRect().x; edge > 0) left = std::min(left, edge);
  return left;
}

// y coordinate of the task list's lower end, or of the screen's upper edge if there are no tasks.
float FieldMenu::TaskListBottom() {
  auto list = PanelFieldTask::instance;
  if (!list || !list->node()->ActiveInTree() || list->lstTasks->GetCount() == 0)
    return Screen::Units().y / 2;
  return list->lstTasks->content->WorldRect().y;
}

// x coordinate at which the portrait and the task list end, for a menu that reaches up to this
// height.
float FieldMenu::LeftLimit(float top) {
  constexpr Vec2 kPortrait{175, 200};
  const Vec2 half = Screen::Units() / 2;
  const float edge = (half.y - top < kPortrait.y ? kPortrait.x : 0) - half.x;
  if (top <= TaskListBottom()) return edge;
  return std::max(edge, PanelFieldTask::instance->lstTasks->content->WorldRect().right());
}

// y coordinate up to which the menu has room. During an attack, the alarm button is below the upper
// edge.
float FieldMenu::UpperLimit(float left, float right) {
  constexpr float kBar = 150;
  return std::min(Screen::Units().y / 2 - kBar, PanelAlarm::TopEdgeBelowAlarm(left, right));
}

// y coordinate at which the panels at the bottom of the screen end.
float FieldMenu::LowerLimit() { return 325 - Screen::Units().y / 2; }

// Moves the map as little as possible, until the whole menu is visible between the panels of the
// main screen. The name is most important.
void FieldMenu::BringIntoView() {
  constexpr float kBelow = 115, kName = 126;       // of the menu
  constexpr float kMargin = 16, kPanelsEnd = 140;  // of the screen
  auto map = FieldControl::instance;
  if (!map) return;
  const float scale = node()->scale().x * Grid::zoom;
  const Vec2 at = map->node()->position().xy() + node()->position().xy() * Grid::zoom;
  const float name = (panelInfo->node()->position().y + kName) * scale;
  const float side = kSide * scale, lowest = LowerLimit() + kBelow * scale;
  const auto highest = [&](float x) { return UpperLimit(x - side, x + side) - name; };
  Vec2 wanted{at.x, std::min(std::max(at.y, lowest), highest(at.x))};
  const float left = LeftLimit(wanted.y + name) + kMargin + side,
              right = ScreenEventButtonsLeft() - kMargin - side;
  wanted.x = std::clamp(at.x, std::min(left, right), std::max(left, right));
  // A menu that is too high is moved to the right of the panels.
  if (highest(wanted.x) < lowest) wanted.x = std::max(wanted.x, kPanelsEnd);
  wanted.y = std::min(wanted.y, highest(wanted.x));  // the alarm may be above it there
  if (wanted != at) map->MovePos(map->node()->position() + Vec3(wanted - at), 0.2f);
}

// An alarm's button may cover the menu's name.
void FieldMenu::BringIntoViewNextFrame() {
  auto look = [this] {
    if (fo && node()->ActiveInTree()) BringIntoView();
  };
  Core::time()->Invoke(Handler(this, look), 0);  // after the button has appeared
}

void FieldMenu::HideFor(const std::string& id) {
  if ((fo && fo->_id == id) || (mo && mo->_id == id)) Hide();
}

// Keeps the view on a march, even while something hides the menu.
void FieldMenu::KeepMarchCenteredOrHide() {
  if (node()->active() && application::BackPressed() && FindAllActive<Popup>().empty())
    return Hide();
  if (!march) {
    if (std::exchange(following, false) && mo) Hide();  // the march has ended or is out of view
    return;
  }
  node()->SetPosition(march->position());
  if (auto map = FieldControl::instance) map->SetPos(-node()->position() * Grid::zoom);
}

// --- drawing

void FieldMenu::Render() {
  if (!fo && !mo) return;
  for (auto& button : buttons) SetVisible(button, false);
  if (node()->ActiveInTree()) Run(SetMenus());
  SetImage(imgPanelName, Core::res()->GetFieldObjectRibbon(fo));
  PlaceHeader();
  ShowRulerButtons();
  territory = fo ? fo->tile : nullptr;
  if (territory) territory->ShowTerritory();
}

// Shows the buttons one after another, in an arc below the object.
Sequence FieldMenu::SetMenus() {
  constexpr float kAll = 0.2f, kRadius = 176, kMiddle = 128;
  constexpr float kStep = std::numbers::pi_v<float> / 6;
  const int count = menus.Count();
  const float first = count < 5 ? 9 * kStep - float(count - 1) * kStep / 2 : 7 * kStep;
  List<Ptr<Node>> arc;
  for (auto& name : menus) {
    const int index = buttonNames.IndexOf(name);
    if (index < 0 || index >= buttons.Count()) continue;
    const float angle = first + float(arc.Count()) * kStep;
    const auto& button = buttons[index];
    button->SetPosition(Vec2{std::cos(angle) * kRadius, std::sin(angle) * kRadius + kMiddle});
    arc.Add(button);
  }
  SeparateNames(arc);
  for (int i = 0; i < arc.Count(); ++i) {
    co_await Seconds(kAll / float(count));
    SetVisible(Ptr<Node>(arc[i]->Child(0)), false);
    SetVisible(arc[i], true);
    Core::sound()->Effect("osv_effect_click");
  }
}

// In some languages names are wider than their buttons. Names that would touch are moved apart,
// away from the middle of the arc, and so is a name beside the next button's picture. Names take
// taps, too, and are no wider than their text, so that they don't cover that picture.
void FieldMenu::SeparateNames(const List<Ptr<Node>>& arc) {
  constexpr float kLine = 30, kGap = 10, kPicture = 46;  // half its height
  auto nameOf = [](const Ptr<Node>& button) { return button->AllHereOrBelow<Text>(true)[0]; };
  auto width = [&](const Ptr<Node>& button) {
    auto name = nameOf(button);
    return std::min(name->node()->size().x, std::ceil(name->PreferredWidth()));
  };
  for (auto& button : arc) {
    nameOf(button)->node()->SetSize({width(button), nameOf(button)->node()->size().y});
    SetPositionX(nameOf(button)->node(), 0);
  }
  for (int i = 1; i < arc.Count(); ++i) {
    const Vec2 left = arc[i - 1]->position().xy(), right = arc[i]->position().xy();
    if (std::abs(right.y - left.y) > kLine) {
      const bool isLeft = left.y > right.y;
      const auto& higher = isLeft ? arc[i - 1] : arc[i];
      const float over = width(higher) / 2 + kPicture - (right.x - left.x);
      if (over > 0) SetPositionX(nameOf(higher)->node(), isLeft ? -over : over);
      continue;
    }
    const float over = (width(arc[i - 1]) + width(arc[i])) / 2 + kGap - (right.x - left.x);
    if (over <= 0) continue;
    const bool leftMoves = left.x<-1, rightMoves = right.x> 1;
    const float way = leftMoves && rightMoves ? over / 2 : over;
    if (leftMoves) SetPositionX(nameOf(arc[i - 1])->node(), -way);
    if (rightMoves) SetPositionX(nameOf(arc[i])->node(), way);
  }
}

// When the map is zoomed out, the menu shrinks less than the map, so that its buttons can still be
// tapped. When it is zoomed in, the menu keeps its size.
void FieldMenu::SetMenuScale() {
  node()->SetScale(1 / (Grid::zoom > 1 ? Grid::zoom : std::sqrt(Grid::zoom)));
  PlaceHeader();
  ShowRulerButtons();
}

// Places the name above the object, which is scaled with the map, but never on the buttons, nor so
// high that the buttons don't fit below. The skin panel begins below the round buttons beside the
// name.
void FieldMenu::PlaceHeader() {
  constexpr float kHighest = 360, kBelowName = 4;
  const float height = MenuRules::HeaderHeightAboveObject(fo.get()),
              above = std::min(height / node()->scale().x, std::max(height, kHighest));
  const float header = std::max(MenuRules::kLowestHeader, above);
  SetPositionY(panelInfo->node(), header);
  SetPositionY(panelSkinTooltip->node(),
               header + kBelowName - panelSkinTooltip->node()->size().y / 2);
}

// Shows the king's and queen's buttons beside the name of a player from their own world.
void FieldMenu::ShowRulerButtons() {
  auto data = Data();
  const int lives = fo && fo->IsKingdom() && fo->occupied ? fo->occupied->worldId : -1;
  const bool subject = lives == 0 || lives == data->kingdom->worldId;
  const bool rules = data->IsKingQueen() && subject && !data->isVisitWorld;
  const bool own = fo && fo->_id == data->kingdom->fieldObjectId;
  const struct {
    const char* name;
    bool shown;
    Vec2 place;  // offset from the header
  } all[] = {{"Title", rules, {-130, -16}},
             {"Bounty", rules && data->IsKing(), {130, -16}},
             {"Kick", rules && data->IsKing() && data->IsInCVC() && !own, {212, -118}}};
  const float header = panelInfo->node()->position().y;
  for (auto& [name, shown, place] : all) {
    auto& button = buttons[buttonNames.IndexOf(name)];
    button->SetPosition(place + Vec2{0, header});
    SetVisible(button, shown);
  }
}

// --- the tile below

void FieldMenu::UnselectTileAndHideTerritory() {
  if (selectedTile) std::exchange(selectedTile, nullptr)->Unselect();
  HideShownTerritory();
}

void FieldMenu::HideShownTerritory() {
  if (territory) std::exchange(territory, nullptr)->HideTerritory();
}

void FieldMenu::OnFieldObjectInfo(const JSONObject& json) {
  auto news = Read<FieldObject>(json["fo"]);
  if (selectedTile && fo && news && news->_id == fo->_id) selectedTile->Select(news);
}

}  // namespace ostravel
