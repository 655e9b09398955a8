#include "contest/battle_field_event.h"

#include <algorithm>

#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

int64_t Left(Time until) { return Data()->GetRemainSec(until); }

// Whether troops are out: they wouldn't find a castle that has moved. Shows a message if so.
bool RefuseIfTroopsAreOut() {
  if (Data()->fieldTasks.empty()) return false;
  Core::ui()->AddErrorToast("teleport_in_march");
  return true;
}

void ConfirmWithPicture(const std::string& title, const std::string& text, Handler yes) {
  auto popup = Core::ui()->Popup<PopupMessage_Img>();
  if (!popup) return;
  const std::string name = Common::GetI2Text(title);
  popup->Confirm(name, Common::GetI2Text(text), "Image/img/img_acceleration", std::move(yes), 0,
                 name, "Image/btn/btn80_yellow_m");
}

}  // namespace

void BattleFieldEvent::ShowTimeToStartOrEnd(const BFEventOpenData& event, const Ptr<Text>& time,
                                            const Ptr<Slider>& bar) {
  if (!event.isOpen) return UI::SetText(time, "--");
  const bool before = event.GetStage() == BFEventOpenData::kBefore;
  const int64_t left = std::max<int64_t>(0, Left(before ? event.startDate : event.endDate));
  UI::SetText(time, Common::ConvertSecToTimeString(left));
  if (event.time <= 0) return bar->SetValue(0);
  const float share = float(left) / float(event.time);
  bar->SetValue(std::clamp(before ? 1 - share : share, 0.f, 1.f));
}

void BattleFieldEvent::ConfirmEnteringIfTroopsAreHome(Handler yes) {
  if (!RefuseIfTroopsAreOut())
    ConfirmWithPicture("bf_enter", "alert_join_battlefield", std::move(yes));
}

void BattleFieldEvent::ConfirmLeavingBattlefield(Handler yes, bool evenIfTroopsAreOut) {
  if (evenIfTroopsAreOut || !RefuseIfTroopsAreOut())
    ConfirmWithPicture("bf_return", "alert_return_world", std::move(yes));
}

}  // namespace ostravel
