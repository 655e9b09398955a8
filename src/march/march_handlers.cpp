// Handlers for marches: analytics, and the reasons for refusals.
#include <algorithm>
#include <utility>

#include "engine/core/scenes.h"
#include "field/grid.h"
#include "march/popup_field_march.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "state/city_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/session_state.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Fo = Consts::FoCode;

bool IsContested(int code) { return Fo::IsShrine(code) || Fo::IsCvCFortress(code); }

// The code of the object at the march's target, as far as the map knows it.
int TargetCode(const Ref<cRequest>& request) {
  const Json place = request ? request->param["toLoc"] : Json();
  return Grid::GetMap(place[1].Int(), place[2].Int())->code;
}

void TrackMarchSent(const Json&, const Ref<cRequest>& request) {
  using Type = Consts::MarchType;
  const int type = request ? request->param["marchType"].Int() : 0;
  const int target = TargetCode(request);
  if (type == Type::attack_monster) Tracker::Event("attack_monster");
  if (type == Type::gather) Tracker::Event("march_resource");
  if (type == Type::spy) {
    if (Fo::IsKingdom(target))
      Tracker::Event("spy_kingdom");
    else if (Fo::IsResource(target))
      Tracker::Event("spy_resource");
    else if (IsContested(target))
      Tracker::Event("spy_shrine");
  }
  if (type == Type::battle) {
    if (Fo::IsKingdom(target))
      Tracker::Event("attack_kingdom");
    else if (Fo::IsResource(target))
      Tracker::Event("attack_resource");
  }
}

void TrackRallyStarted(const Json&, const Ref<cRequest>& request) {
  const int target = TargetCode(request);
  if (Fo::IsRareMonster(target))
    Tracker::Event("rally_rare");
  else if (Fo::IsKingdom(target))
    Tracker::Event("rally_kingdom");
  else if (IsContested(target))
    Tracker::Event("rally_shrine");
}

void TrackInvasionStarted(const Json&, const Ref<cRequest>& request) {
  if (Fo::IsMonsterFortress(TargetCode(request))) Tracker::Event("monster_invade");
}

// A monster or field that is gone was taken by others; a player has moved his castle.
void ToastTargetGone(const OnRefusal::Refused& refused) {
  if (refused.request->isQuery && refused.request->IsAbandoned()) return;
  auto march = Core::ui()->Get<PopupFieldMarch>();
  const bool castle = march && march->obj && march->obj->IsKingdom() && march->obj->occupied;
  if (!castle) return Core::ui()->AddErrorToast(refused.code);
  Core::ui()->AddError(Common::GetI2Text("castle_moved", march->obj->occupied->name));
}

struct Warned : Record {
  int attacks = 0;
};

// Also shows a toast: the red frame of an attack is hidden by windows, and missing in the puzzle.
void ToastNewAttackIfFrameHidden(const Json& alarms) {
  const int attacks = alarms["beep"]["attack"].Bool() ? alarms["count"]["attack"].Int() : 0;
  const bool hidden = !FindAllActive<Popup>().empty() || Scenes::Active() == "gameStatic";
  if (attacks > std::exchange(SessionState<Warned>()->attacks, attacks) && hidden)
    Core::ui()->AddToast(Common::GetI2Text("toast_attack_coming"),
                         "Image/Icon/icon100_toastbox_attack");
}

// Music for every scene during an attack: battle music when the player is attacked, the map's when
// he attacks.
std::string MusicIfAttackedOrAttacking() {
  auto data = Data();
  if (!data || !data->alarms) return "";
  if (data->alarms->beep["attack"].Bool()) return "osv_bgm_battle";
  const auto& tasks = data->fieldTasks;
  const bool attacks = std::any_of(tasks.begin(), tasks.end(), [](const auto& task) {
    return task->code == Consts::TaskCode::march &&
           task->param["marchType"].Int() == Consts::MarchType::battle;
  });
  return attacks ? "osv_bgm_field" : "";
}
const bool music = (SoundManager::urgentBgm = MusicIfAttackedOrAttacking, true);
const On<TaskUpdated> updated{[](const TaskUpdated&) { Core::sound()->CheckBgm(0); }};

const OnPush pushes[]{{"/alarm/update", ToastNewAttackIfFrameHidden}};
const OnReply replies[]{{"/field/march/start", TrackMarchSent},
                        {"/field/rally/start", TrackRallyStarted},
                        {"/field/monsterinvade/start", TrackInvasionStarted}};
const OnRefusal refusals[]{{"no_from_kingdom"},
                           {"in_shield"},
                           {"shield_in_attacking"},
                           {"exceed_limit_troops"},
                           {"exceed_room"},
                           {"during_rally"},
                           {"not_exist_fo", ToastTargetGone}};

}  // namespace
}  // namespace ostravel
