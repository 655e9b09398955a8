// Sends the march, and finds out whether it has started.
#include <algorithm>

#include "engine/data/mapper.h"
#include "march/popup_field_march.h"
#include "march/popup_rally.h"
#include "net/api_kingdom.h"
#include "net/api_march.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "services/sound_manager.h"
#include "services/utilities.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/profile_records.h"
#include "state/worlds.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

using March = Consts::MarchType;
using Ability = Consts::AbilityCode;

namespace {

List<std::string> OwnMarchIds() {
  List<std::string> all;
  for (auto& task : Data()->fieldTasks) {
    const std::string march = task->param["moId"].Str();
    all.Add(march.empty() ? task->param["rallyMoId"].Str() : march);
  }
  return all;
}

}  // namespace

bool PopupFieldMarch::IsImpossibleMarchError(const JSONObject& json) {
  static const List<std::string> kReasons{
      "cant_find",        "not_exist_fo", "cant_move",    "in_shield",     "protected_site",
      "already_occupied", "own_field",    "nobody_there", "foreign_field", "no_friend",
      "other_hands",      "same_side",    "cant_attack",  "rally_left"};
  return kReasons.Contains(json["err"]["code"].Str());
}

void PopupFieldMarch::Confirm(const std::string& text, Handler yes) {
  question = AskPlayer("", Common::GetI2Text(text), std::move(yes));
}

// Asks for confirmation, since an attack on another player ends the protection of the player's own
// kingdom.
void PopupFieldMarch::AskAndSend(int kind, Handler send) {
  if (IsTapStale()) return;  // the player hasn't seen yet how many are selected
  auto data = Data();
  if (kind != March::battle || Worlds::IsCastleOut() || data->HaveBuff(Ability::ban_shield))
    return send();
  Confirm("confirm_ban_shield", Handler(this, [this, send, shield = data->IsShield()] {
            shield ? Confirm("confirm_attack_in_shield", send) : send();
          }));
}

void PopupFieldMarch::MarchStart() {
  const bool full = maxMarchSize == 0 && march["maxTroops"].Int() > 0;
  if (GetTroopsSelect() == 0) return Core::ui()->AddErrorCode(full ? "exceed_room" : "no_troops");
  if (numMarch > numMarchLimit) return Core::ui()->AddErrorCode("full_task");
  if (obj->level <= 0) {
    On<SentInLesson>::Publish({obj});
    return Close();
  }
  const Handler send(this, [this] {
    Send([this] {
      auto drago = Drago() ? std::optional(DragoId()) : std::nullopt;
      if (rallyData) {
        Core::sound()->Effect("osv_effect_march_attack");
        return APIService::RallyJoin(datas, rallyData->_id, drago);
      }
      return APIService::MarchStart(Data()->kingdom->fieldObjectId, marchType, obj->loc, datas,
                                    drago);
    });
  });
  // Last, since time passes during the other dialogs.
  AskAndSend(rallyData ? rallyData->marchType : marchType, Handler(this, [this, send] {
               ArrivesTooLate() ? Confirm("confirm_rally_too_late", send) : send();
             }));
}

void PopupFieldMarch::OnClickRally() {
  if (!Data()->kingdom->alliance) return Core::ui()->AddErrorToast("not_in_alliance");
  if (GetTroopsSelect() == 0) return Core::ui()->AddErrorCode("no_troops");
  std::string message = StringUtil::ConvertBanWord(GetText(txtMessage));
  std::ranges::replace(message, '\n', ' ');  // the rows of the list have a single line
  AskAndSend(marchType, Handler(this, [this, message] {
               Send([this, message] {
                 Core::sound()->Effect("osv_effect_march_rally");
                 return APIService::RallyStart(Data()->kingdom->fieldObjectId, marchType, obj->loc,
                                               datas, rallyTime, message,
                                               Drago() ? std::optional(DragoId()) : std::nullopt);
               });
             }));
}

void PopupFieldMarch::OnClickRallyTime() {
  if (!Data()->kingdom->alliance) return Core::ui()->AddErrorToast("not_in_alliance");
  if (auto popup = Core::ui()->Popup<PopupRally>())
    popup->SetInfo(rallyTime, Callback<int>(this, [this](int time) {
                     rallyTime = time;
                     SetText(txtRallyTime, Common::GetI2Text("Rally Time", rallyTime));
                   }));
}

void PopupFieldMarch::Send(const std::function<APIService::Mutation()>& order) {
  isSent = true;
  marchesBefore = OwnMarchIds();
  Mutate(order, &PopupFieldMarch::Close, &PopupFieldMarch::OnSendRefused);
}

void PopupFieldMarch::OnSendRefused(const JSONObject& json) {
  if (IsImpossibleMarchError(json)) return Close();
  isSent = false;
  // Offers what is missing. After any other refusal, refetches, since something has changed.
  const std::string code = json["err"]["code"].Str();
  if (!code.empty() && code != "insufficient_actionpoint") FetchMarchInfo();
}

// Closes the window if the player has a new march: the mutation was successful, even if its reply
// was lost.
void PopupFieldMarch::CloseIfSent() {
  if (!isSent) return;
  for (auto& march : OwnMarchIds())
    if (!march.empty() && !marchesBefore.Contains(march)) return Close();
}

}  // namespace ostravel
