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

constexpr int kReach = 16;  // cells to each side

// Whether an object's code is the wanted one. Six digits stand for a family of monsters, and 0 for
// anything.
bool Fits(int wanted, int code) {
  constexpr int kSnapshot = 20000000;
  if (wanted > kSnapshot) return code == wanted;
  return (wanted != Fo::monster && wanted != Fo::bf_monster && wanted != Fo::cvc_monster) ||
         code / 100 == wanted;
}

// Battlefields and the war have fields and monsters of their own.
int CodeHere(int code) {
  const bool war = Worlds::InWar();
  if (!war && !Worlds::InBattlefield()) return code;
  if (code == Fo::monster) return war ? Fo::cvc_monster : Fo::bf_monster;
  if (code < Fo::mine_food || code > Fo::mine_crystal) return code;
  return code - Fo::mine_food + (war ? Fo::cvc_mine_food : Fo::bf_mine_food);
}

// What the lord's people can do to monsters, without his bonuses
double Strength() {
  double sum = 0;
  for (auto& troop : DataManager::instance->kingdom->troops)
    if (auto row = Table::GetTroopByCode(troop->code))
      sum += troop->amount * (row->attack + row->defense + row->hp) / 4.0;
  return sum;
}

// Whether the lord's own troops march there already
bool Awaits(const List<int>& loc) {
  const auto& tasks = DataManager::instance->fieldTasks;
  return std::any_of(tasks.begin(), tasks.end(),
                     [&](const auto& task) { return ReadList<int>(task->param["toLoc"]) == loc; });
}

// Monsters of one kind leave other things at each level.
bool Leaves(const FieldObject& monster, int item) {
  constexpr int kThings = 10;
  auto row = Table::GetMonsterByCode(monster.code, monster.level);
  for (int i = 1; row && i <= kThings; i++)
    if ((*row)["item_" + std::to_string(i)].Int() == item) return true;
  return false;
}

}  // namespace

void PanelFind::Start() {
  const std::pair<Ptr<Node>, int> kinds[] = {{btnFood, Fo::mine_food},
                                             {btnWood, Fo::mine_wood},
                                             {btnStone, Fo::mine_stone},
                                             {btnSilver, Fo::mine_gold},
                                             {btnMonster, Fo::monster}};
  for (const auto& [button, code] : kinds) AddClick(button, [this, code = code] { Find(code, 0); });
  AddClick(btnHide, &PanelFind::Fold);
  AddClick(btnSearch, &PanelFind::Toggle);
  EveryFixedFrame(Handler(this, [this] {
    if (sought && !SocketIOField::instance()->Fills()) std::exchange(sought, {})();
  }));
  EveryFrame(Handler(this, [this] {
    const bool isAlone = FindAll<Popup>().empty() && !DataManager::instance->IsTutorial();
    if (application::BackPressed() && isAlone) Fold();
  }));
}

// The near objects with this level. If none has it, those with the next higher level count. Fields
// where somebody gathers, monsters that don't leave what he seeks or are too strong for him, and
// whatever his troops march to already, count only when all are like that.
List<Ref<FieldObject>> PanelFind::Near(Vec2 centre, int code, int level, int item) {
  List<Ref<FieldObject>> found;
  int lowest = level == 0 ? 0 : INT_MAX;
  for (auto& [id, fo] : Grid::foIdMap) {
    int dx = std::abs(fo->loc.Get(1) - int(centre.x)),
        dy = std::abs(fo->loc.Get(2) - int(centre.y));
    bool here = dx <= kReach && dy <= kReach && !fo->overlap;
    if (!here || !Fits(code, fo->code) || fo->level < level) continue;
    fo->distance = id == kLessonMonster ? 0 : dx + dy;
    lowest = std::min(lowest, fo->level);
    found.Add(fo);
  }
  if (level != 0) std::erase_if(found, [&](const auto& fo) { return fo->level != lowest; });
  auto avoid = [&](auto unwanted) {
    if (!std::all_of(found.begin(), found.end(), unwanted)) std::erase_if(found, unwanted);
  };
  avoid([item](const auto& fo) { return item != 0 && fo->IsMonster() && !Leaves(*fo, item); });
  avoid([](const auto& fo) { return Awaits(fo->loc); });
  avoid([strength = Strength()](const auto& fo) {
    return fo->IsResource() ? fo->IsOccupied()
                            : fo->IsMonster() && fo->param["value"].Double() >= strength;
  });
  std::stable_sort(found.begin(), found.end(),
                   [](const auto& a, const auto& b) { return a->distance < b->distance; });
  return found;
}

// Chooses any of the near objects, so that not all players run to the same one.
void PanelFind::Find(int code, int level, int item) {
  sought = {};
  const int here = CodeHere(code);
  auto found = Near(Grid::center, here, level, item);
  // Monsters of the story live only at home.
  if (found.empty() && here == code && Worlds::IsCastleOut())
    return Core::ui()->AddErrorToast("at_war");
  if (found.empty() && SocketIOField::instance()->Fills()) {
    sought = Handler(this, [=, this] { Find(code, level, item); });
    return;
  }
  if (found.empty())
    return Core::ui()->AddToast(
        Common::GetI2Text("cant_find_fieldobject", Common::GetI2Text("fo_" + std::to_string(here))),
        "Image/Icon/icon100_toastbox_spy");
  // But new players look for the monster of their lesson.
  const bool lesson = found[0]->_id == kLessonMonster;
  if (lesson) Fold();  // nothing lies over the fight
  auto& fo = found[lesson ? 0 : random::Range(0, found.Count())];
  const Vec2 cell{float(fo->loc.Get(1)), float(fo->loc.Get(2))};
  FieldControl::instance->MoveGrid(cell);
  PointAt(cell);
}

// Others may stand close by: for a moment an arrow tells which one was meant.
void PanelFind::PointAt(Vec2 cell) {
  constexpr float kAbove = 130, kSeconds = 5;
  if (arrow) arrow->node()->Destroy();
  arrow = Core::res()->Instant<NodeArrowIndicator>(FieldControl::instance->words);
  arrow->node()->SetPosition(Grid::GetPos(cell) + Vec2{0, kAbove});
  arrow->Show(true);
  Core::time()->Invoke(Handler(arrow.get(), [gone = arrow] { gone->node()->Destroy(); }), kSeconds);
}

}  // namespace ostravel
