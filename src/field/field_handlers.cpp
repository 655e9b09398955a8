// Handlers for moves of the kingdom, and for bookmarks.
#include "field/field_control.h"
#include "field/grid.h"
#include "field/popup_bookmark.h"
#include "field/socket_io_field.h"
#include "field/ui_field.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Shows the castle's new place after it was moved while the player was in the city.
void OpenMapAtMovedCastle(const Json& push) {
  if (GameSceneManager::GetCurrentScene() == GameSceneManager::SCENE_IDX::field) return;
  auto fo = ReadRequired<FieldObject>(push["fo"]);
  GameSceneManager::Move({float(fo->loc.Get(1)), float(fo->loc.Get(2))});
}

void StoreCastlePlace(const Json& reply) {
  auto loc = ReadList<int>(reply["fo"]["loc"]);
  if (loc.size() >= 3) Data()->kingdom->loc = loc;
}

// Follows the kingdom to its new world, even if the window that moved it is closed.
void CloseWindowsAndShowNewWorld() {
  const auto& loc = Data()->kingdom->loc;
  Core::sound()->Effect("osv_effect_teleport");
  if (auto* screen = Find<UIField>()) {
    screen->OnReturn();  // another world is home now: the map's server sends the new place
  } else {
    Grid::Clear();
    GameSceneManager::Move({float(loc.Get(1)), float(loc.Get(2))});
  }
  Core::ui()->ClearPopups();  // the open windows are about the old world
  Core::ui()->AddToast(Common::GetI2Text("world_change_finished", loc.Get(0)));
}

void StoreCastleMoveAndShowNewWorld(const Json& reply) {
  const int home = Data()->kingdom->worldId;
  Data()->MoveKingdom(reply["fo"], true);
  if (Data()->kingdom->worldId != home) CloseWindowsAndShowNewWorld();
}

// The kingdom may have moved although the reply was lost.
void CloseWindowsAndShowWorldIfChanged(const KingdomEntered&) {
  const int home = Find<UIField>() ? SocketIOField::instance()->home : 0;
  if (home && home != Data()->kingdom->loc.Get(0)) CloseWindowsAndShowNewWorld();
}

// A war is over: its world no longer exists.
void CloseWindowsAndLeaveClosedWorld(const Json& push) {
  auto data = Data();
  auto* screen = Find<UIField>();
  if (!screen || !data->isVisitWorld || data->visitWorldId != push["worldId"].Int()) return;
  screen->OnReturn();
  Core::ui()->ClearPopups();
  Core::ui()->AddToast(Common::GetI2Text("world_change_finished", data->kingdom->loc.Get(0)));
}

// Adds the bookmark here, since the window may be closed before the reply comes.
void StoreBookmark(const Json&, const Ref<cRequest>& request) {
  if (request) PopupBookmarkAdd::AddBookmarkToState(Read<BookmarkData>(request->param));
}

void DeleteBookmark(const Json&, const Ref<cRequest>& request) {
  if (request) PopupBookmarkAdd::RemoveBookmarkFromState(ReadList<int>(request->param["loc"]));
}

void ShowMonsterInvasionStartError(const OnRefusal::Refused& refused) {
  if (auto popup = Core::ui()->Popup<PopupMessage_Img>())
    popup->Confirm(Common::GetI2Text("monster_invasion"),
                   Common::GetI2Text("error_" + refused.code), "Image/img/img_monster_invade_02");
}

void SetMapCenter(const ShowCellRequested& place) {
  const Vec2 cell = Grid::ClampToMap(place.cell);
  if (auto map = FieldControl::instance)
    map->SetGrid(cell);
  else
    Grid::SetCenter(int(cell.x), int(cell.y));
}

void ReturnToHomeWorld(const ShowHomeRequested&) {
  if (auto* screen = Find<UIField>()) screen->OnReturn();
}

const On<KingdomEntered> entered{CloseWindowsAndShowWorldIfChanged};
const On<ShowCellRequested> sought{SetMapCenter};
const On<ShowHomeRequested> home{ReturnToHomeWorld};

const OnPush pushes[]{{"/field/object/update", OpenMapAtMovedCastle},
                      {"/world/close", CloseWindowsAndLeaveClosedWorld, PushChannel::map}};
const OnReply replies[]{{"/field/teleport", StoreCastlePlace},
                        {"/kingdom/world/change", StoreCastleMoveAndShowNewWorld},
                        {"/kingdom/world/immigration", StoreCastleMoveAndShowNewWorld},
                        {"/kingdom/bookmark/add", StoreBookmark},
                        {"/kingdom/bookmark/remove", DeleteBookmark}};
const OnRefusal refusals[]{{"already_done", ShowMonsterInvasionStartError},
                           {"already_started_alliance", ShowMonsterInvasionStartError},
                           {"already_started_fortress", ShowMonsterInvasionStartError},
                           {"not_leader", ShowMonsterInvasionStartError},
                           {"cooltime", ShowMonsterInvasionStartError}};

}  // namespace
}  // namespace ostravel
