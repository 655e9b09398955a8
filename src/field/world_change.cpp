#include "field/world_change.h"

#include "engine/data/mapper.h"
#include "field/grid.h"
#include "field/socket_io_field.h"
#include "field/ui_field.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

bool OnMap() { return GameSceneManager::GetCurrentScene() == GameSceneManager::SCENE_IDX::field; }

void PublishAndToastArrival(int world) {
  Core::sound()->Effect("osv_effect_teleport");
  On<ArrivedInWorld>::Publish({});
  Core::ui()->AddToast(Common::GetI2Text("world_change_finished", std::to_string(world)));
}

// Opens a world. Closes the clouds only if it isn't shown yet: otherwise nothing would open them
// again.
void SwitchMapToWorld(int world) {
  auto data = Data();
  auto* screen = Find<UIField>();
  const bool isOwn = world == WorldChange::Home();
  if (isOwn && data->isVisitWorld && screen) return screen->OnReturn();
  if (!isOwn && world != data->visitWorldId) {
    if (UIApp::instance) UIApp::instance->FadeInCloud();
    SocketIOField::instance()->VisitWorld(world);
  }
  if (screen) screen->VisitMode(world);
}

// A running war can be watched from home, a battlefield only from inside.
bool CanBeVisited(int world) {
  if (world < Worlds::kFirstBattlefield) return true;
  auto war = SessionState<ContestState>()->cvcEventOpen;
  return world >= Worlds::kFirstWar && war && war->GetStage() == BFEventOpenData::kRunning;
}

// Waits until the zones are loaded and the clouds are open, then tells the player if the object is
// gone.
void ToastIfGoneOnceLoaded(Vec2 cell) {
  constexpr float kPause = 0.5f;
  static Ref<HandlerData> waits;
  auto look = [cell] {
    const bool covered = UIApp::instance && UIApp::instance->clouding;
    if (!OnMap() || covered || SocketIOField::instance()->IsLoadingZones()) return;
    Core::time()->ClearInterval(waits);
    const bool isThere = Grid::center == cell;  // otherwise the player has moved the map
    if (isThere && Grid::GetMap(int(cell.x), int(cell.y))->code == 0)
      Core::ui()->AddErrorToast("not_exist_fo");
  };
  Core::time()->ClearInterval(waits);
  waits = Core::time()->Interval(Handler::Detached(look), kPause);
}

}  // namespace

// The castle's world, also during a visit.
int WorldChange::Home() { return Data()->kingdom->loc.Get(0); }

void WorldChange::ProcessEnterBF(const JSONObject& reply) {
  const auto loc = ReadList<int>(reply["fo"]["loc"]);
  if (loc.size() < 3) return;
  // If the map isn't open, it will request the new world itself.
  if (!OnMap())
    return GameSceneManager::Go("Field",
                                Handler::Detached([loc] { PublishAndToastArrival(loc[0]); }), {});
  if (UIApp::instance) UIApp::instance->FadeInCloud();
  if (Data()->isVisitWorld) {
    Data()->LeaveWorld();
    if (auto* screen = Find<UIField>()) screen->NormalMode();
  }
  SocketIOField::instance()->EnterBF();
  GameSceneManager::Move({float(loc[1]), float(loc[2])});
  PublishAndToastArrival(loc[0]);
  Core::ui()->ClearPopups();  // the open windows are about the old world
}

void WorldChange::OpenMapIfMoved(int before) {
  // while the map is open, it changes to the new world by itself
  if (before != Home() && !OnMap()) GameSceneManager::GoField();
}

bool WorldChange::Show(const List<int>& loc) {
  if (loc.Count() < 3) return false;
  const int world = loc[0];
  const Vec2 cell{float(loc[1]), float(loc[2])};
  if (world <= 0 || world == Worlds::IdInView()) {
    Data()->isVisitWorld ? GameSceneManager::CenterOpenMapOn(cell) : GameSceneManager::Move(cell);
    return true;
  }
  if (world != Home() && !CanBeVisited(world)) {
    Core::ui()->AddErrorToast("cant_move");
    return false;
  }
  auto visit = Handler::Detached([world, cell] {
    SocketIOField::instance()->place = cell;
    SwitchMapToWorld(world);
  });
  OnMap() ? visit() : GameSceneManager::Go("Field", visit, {});
  return true;
}

bool WorldChange::GoToObject(const List<int>& loc) {
  if (!Show(loc)) return false;
  ToastIfGoneOnceLoaded({float(loc[1]), float(loc[2])});
  return true;
}

void WorldChange::VisitWorld(int worldId, Handler close) {
  if (!OnMap()) {
    return GameSceneManager::Go("Field",
                                Handler::Detached([worldId] { SwitchMapToWorld(worldId); }), {});
  }
  SwitchMapToWorld(worldId);
  close();
}

}  // namespace ostravel
