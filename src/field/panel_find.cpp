#include "field/panel_find.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/socket_io_field.h"
#include "kingdom/simulation.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/menu_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelFind, UI, btnHide, btnFood, btnWood, btnStone, btnSilver, btnMonster, btnSearch,
       goContainer)

using Fo = Consts::FoCode;

namespace {

constexpr int kReach = 16;  // search radius in cells

// Whether an object has the wanted code. Six digits stand for a family of monsters, 0 for anything.
bool MatchesSearch(int wanted, int code) {
  constexpr int kFirstFullCode = 20000000;
  if (wanted > kFirstFullCode) return code == wanted;
  return (wanted != Fo::monster && wanted != Fo::bf_monster && wanted != Fo::cvc_monster) ||
         code / 100 == wanted;
}

// Battlefields and wars use codes of their own for fields and monsters.
int CodeInThisWorld(int code) {
  const bool war = Worlds::IsWarInView();
  if (!war && !Worlds::IsBattlefieldInView()) return code;
  if (code == Fo::monster) return war ? Fo::cvc_monster : Fo::bf_monster;
  if (code < Fo::mine_food || code > Fo::mine_crystal) return code;
  return code - Fo::mine_food + (war ? Fo::cvc_mine_food : Fo::bf_mine_food);
}

// The strength of the player's troops against monsters, without bonuses.
double TroopStrength() {
  double sum = 0;
  for (auto& troop : Data()->kingdom->troops)
    if (auto row = Table::GetTroopByCode(troop->code))
      sum += troop->amount * (row->attack + row->defense + row->hp) / 4.0;
  return sum;
}

// Whether the lord's own troops march there already
bool IsMarchTarget(const List<int>& loc) {
  const auto& tasks = Data()->fieldTasks;
  return std::any_of(tasks.begin(), tasks.end(),
                     [&](const auto& task) { return ReadList<int>(task->param["toLoc"]) == loc; });
}

// Whether a monster of this level may drop the item.
bool MayDrop(const FieldObject& monster, int item) {
  constexpr int kThings = 10;
  auto row = Table::GetMonsterByCode(monster.code, monster.level);
  for (int i = 1; row && i <= kThings; i++)
    if ((*row)["item_" + std::to_string(i)].IntOrThrow() == item) return true;
  return false;
}

}  // namespace

void PanelFind::Start() {
  const std::pair<Ptr<Node>, int> kinds[] = {{btnFood, Fo::mine_food},
                                             {btnWood, Fo::mine_wood},
                                             {btnStone, Fo::mine_stone},
                                             {btnSilver, Fo::mine_gold},
                                             {btnMonster, Fo::monster}};
  for (const auto& [button, code] : kinds)
    AddClick(button, [this, code = code] { StartSearch(code, 0); });
  AddClick(btnHide, &PanelFind::Fold);
  AddClick(btnSearch, &PanelFind::Toggle);
  EveryFixedFrame(Handler(this, [this] {
    if (sought && !SocketIOField::instance()->IsLoadingZones()) std::exchange(sought, {})();
  }));
  EveryFrame(Handler(this, [this] {
    const bool isAlone = FindAllActive<Popup>().empty() && !Data()->IsTutorial();
    if (application::BackPressed() && isAlone) Fold();
  }));
}

// Objects near the centre with this level, or else with the next higher one. Occupied fields,
// monsters that drop something else or are too strong, and current targets of the player are only
// returned if there is nothing better.
List<Ref<FieldObject>> PanelFind::FindNear(Vec2 centre, int code, int minLevel, int preferredItem) {
  List<Ref<FieldObject>> found;
  int lowest = minLevel == 0 ? 0 : INT_MAX;
  for (auto& [id, fo] : Grid::foIdMap) {
    int dx = std::abs(fo->loc.Get(1) - int(centre.x)),
        dy = std::abs(fo->loc.Get(2) - int(centre.y));
    bool here = dx <= kReach && dy <= kReach && !fo->overlap;
    if (!here || !MatchesSearch(code, fo->code) || fo->level < minLevel) continue;
    fo->distance = id == kLessonMonster ? 0 : dx + dy;
    lowest = std::min(lowest, fo->level);
    found.Add(fo);
  }
  if (minLevel != 0) std::erase_if(found, [&](const auto& fo) { return fo->level != lowest; });
  auto avoid = [&](auto unwanted) {
    if (!std::all_of(found.begin(), found.end(), unwanted)) std::erase_if(found, unwanted);
  };
  avoid([preferredItem](const auto& fo) {
    return preferredItem != 0 && fo->IsMonster() && !MayDrop(*fo, preferredItem);
  });
  avoid([](const auto& fo) { return IsMarchTarget(fo->loc); });
  avoid([strength = TroopStrength()](const auto& fo) {
    return fo->IsResource() ? fo->IsOccupied()
                            : fo->IsMonster() && fo->param["value"].Double() >= strength;
  });
  std::stable_sort(found.begin(), found.end(),
                   [](const auto& a, const auto& b) { return a->distance < b->distance; });
  return found;
}

// Picks one of them at random, so that not all players choose the same.
void PanelFind::StartSearch(int code, int level, int item) {
  sought = {};
  const int here = CodeInThisWorld(code);
  auto found = FindNear(Grid::center, here, level, item);
  // An object without a code of its own for wars, such as a monster of the story, exists only at
  // home.
  if (found.empty() && here == code && Worlds::IsCastleOut())
    return Core::ui()->AddErrorToast("at_war");
  if (found.empty() && SocketIOField::instance()->IsLoadingZones()) {
    sought = Handler(this, [=, this] { StartSearch(code, level, item); });
    return;
  }
  if (found.empty())
    return Core::ui()->AddToast(
        Common::GetI2Text("cant_find_fieldobject", Common::GetI2Text("fo_" + std::to_string(here))),
        "Image/Icon/icon100_toastbox_spy");
  // A lesson looks for its own monster.
  const bool lesson = found[0]->_id == kLessonMonster;
  if (lesson) Fold();  // the window must not cover the fight
  auto& fo = found[lesson ? 0 : random::Range(0, found.Count())];
  const Vec2 cell{float(fo->loc.Get(1)), float(fo->loc.Get(2))};
  FieldControl::instance->MoveGrid(cell);
  ShowArrowBriefly(cell);
}

// Shows an arrow at the result for a moment, since others may be close to it.
void PanelFind::ShowArrowBriefly(Vec2 cell) {
  constexpr float kAbove = 130, kSeconds = 5;
  if (arrow) arrow->node()->Destroy();
  arrow = Core::res()->Instant<NodeArrowIndicator>(FieldControl::instance->words);
  arrow->node()->SetPosition(Grid::GetPos(cell) + Vec2{0, kAbove});
  arrow->Show(true);
  Core::time()->Invoke(Handler(arrow.get(), [gone = arrow] { gone->node()->Destroy(); }), kSeconds);
}

}  // namespace ostravel
