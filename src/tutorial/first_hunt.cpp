// The first lesson's monster, and the march on it: both exist only in this client.
#include "engine/core/settings.h"
#include "field/grid.h"
#include "field/monster_tile.h"
#include "field/socket_io_field.h"
#include "kingdom/simulation.h"
#include "march/popup_field_march.h"
#include "net/api_kingdom.h"
#include "services/core.h"
#include "services/on.h"
#include "services/time_manager.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/tutorial_control.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using State = Consts::MarchState;
constexpr int kWay = 3, kFight = 5;  // seconds

Ref<ItemData> NewItem(int code, int amount) {
  auto item = Make<ItemData>();
  item->code = code;
  item->amount = amount;
  return item;
}

// A free place for the monster, two cells up and to the right of the castle if possible.
Vec2 FreePlaceNear(int x, int y) {
  constexpr int kFarthest = 8;
  for (int far = 2; far <= kFarthest; far++)
    for (int up = far; up >= -far; up--)
      for (int right = far; right >= -far; right--) {
        const bool ring = std::max(std::abs(up), std::abs(right)) == far;
        if (ring && Grid::IsOnMap(x + right, y + up) && !Grid::FindAt(x + right, y + up))
          return {float(x + right), float(y + up)};
      }
  return {float(x + 2), float(y + 2)};
}

const On<SentInLesson> sent{[](const SentInLesson& now) {
  if (auto lesson = FindLessonComponent<TutorialControl>()) lesson->ProcessMarch(now.target);
}};

}  // namespace

void TutorialControl::PlaceMonster() {
  auto row = Table::monsters().Get(0);
  const auto& home = Data()->kingdom->loc;
  monster = Make<FieldObject>();
  monster->_id = kLessonMonster;
  monster->code = row->code;
  const Vec2 den = FreePlaceNear(home.Get(1), home.Get(2));
  monster->loc = {0, int(den.x), int(den.y)};
  monster->param = Json::Object().Set("value", row->hp);
  Grid::SetMap(monster);
  monster->Summon();
  monster->Update();
}

void TutorialControl::ProcessMarch(const Ref<FieldObject>& target) {
  if (Grid::marchIdMap.contains(MARCH)) return;
  monster = target;
  March(State::march, 0, kWay);
  Core::time()->Invoke(Handler(this, &TutorialControl::ReportHuntAndMarchBack), kWay);
  Core::time()->Invoke(Handler(this, &TutorialControl::CompleteHuntAndShowLoot), kWay + kFight);
  Core::time()->Invoke(Handler(this, &TutorialControl::EndMarch), kWay + kFight + kWay);
}

// Starts a stage of the march, which takes `seconds` including `fight` seconds for the fight.
void TutorialControl::March(int state, int fight, int seconds) {
  auto kingdom = Data()->kingdom;
  auto march = Make<MarchObject>();
  march->_id = MARCH;
  march->kingdom = kingdom;
  march->kingdomId = kingdom->_id;
  march->fromLoc = kingdom->loc;
  march->toLoc = monster->loc;
  march->targetMonsterId = kLessonMonster;
  march->marchType = Consts::MarchType::attack_monster;
  march->state = state;
  march->attackTime = fight;
  march->time = march->distance = seconds;
  march->startTime = march->endTime = Data()->GetServerTime();
  march->endTime.ms += int64_t(seconds) * 1000;
  SocketIOField::instance()->ProcessMarchObject(march);
}

void TutorialControl::ReportHuntAndMarchBack() {
  APIService::TutorialFinish(kLessonMonster);
  March(State::returning, kFight, kFight + kWay);
}

void TutorialControl::CompleteHuntAndShowLoot() {
  monster->teleport = true;  // plays the animation of its defeat
  Grid::RemoveMap(monster);
  // The server gives the prize for the report, once. Saved, so that a player who quits now needn't
  // hunt again.
  settings::SetText(HUNTED, Data()->kingdom->_id + code);
  auto row = Table::monsters().Get(0);
  List<Ref<ItemData>> loot;
  for (auto [code, count] : {std::pair{row->item_1, row->count_1},
                             {row->item_2, row->count_2},
                             {row->item_3, row->count_3}})
    if (code) loot.Add(NewItem(code, count));
  if (auto window = Core::ui()->Popup<PopupItemsGain>())
    window->SetItems(loot, Handler(this, [] {}));
}

void TutorialControl::EndMarch() { March(State::finished, 0, 0); }

void TutorialControl::CancelHunt() {
  for (auto step : {&TutorialControl::ReportHuntAndMarchBack,
                    &TutorialControl::CompleteHuntAndShowLoot, &TutorialControl::EndMarch})
    Core::time()->ClearInvoke(Handler(this, step));
  auto march = Grid::marchIdMap.find(MARCH);
  if (march != Grid::marchIdMap.end()) Ref<MarchObject>(march->second)->Remove();
  if (auto prey = std::exchange(monster, nullptr)) Grid::RemoveMap(prey);
}

}  // namespace ostravel
