#include "march/go_to_march.h"

#include "march/popup_field_march.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

void Go(const Ref<FieldObject>& target, std::function<void(PopupFieldMarch&)> fill) {
  GameSceneManager::Go(
      "Field", Handler::Detached([fill] {
        if (auto march = Core::ui()->Open<PopupFieldMarch>()) fill(*march);
      }),
      Handler::Detached([target] {
        GameSceneManager::CenterOpenMapOn({float(target->loc.Get(1)), float(target->loc.Get(2))});
      }));
}

}  // namespace

void GoToMarch::GoToMapAndOpenHelp(const Ref<FieldObject>& friendly) {
  Go(friendly, [friendly](PopupFieldMarch& march) { march.SetHelp(friendly); });
}

void GoToMarch::GoToMapAndOpenRallyJoin(const Ref<FieldObject>& leader,
                                        const Ref<AllianceBattleData>& rally) {
  Go(leader, [leader, rally](PopupFieldMarch& march) { march.SetRallyJoin(leader, rally); });
}

}  // namespace ostravel
