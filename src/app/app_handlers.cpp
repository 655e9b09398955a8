// Handlers for accounts, notices to everybody, and the check against bots.
#include "app/popup_notices.h"
#include "engine/core/loop.h"
#include "engine/data/text.h"
#include "net/network.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

void NoticeUpdate(const Ref<NoticeData>& notice) { Data()->NoticeUpdate(notice); }

void ShowNotice(const Ref<NoticeDisplayData>& notice) {
  std::vector<Argument> arguments;
  for (const auto& one : notice->param)
    arguments.emplace_back(one->isI2 ? Common::GetI2Text(one->key) : one->key);
  Core::ui()->AddNotice(Format(Common::GetI2Text(notice->i2Key), arguments));
}

// --- check against bots

void CaptchaSet(const Json& push) {
  Data()->CaptchaSet(ReadRequired<CaptchaData>(push["captcha"]));
}

void CaptchaConfirm(const Json& reply) {
  if (reply["valid"].Bool()) Data()->captcha = nullptr;
}

// Refused requests that wait until the player has passed the check.
List<OnRefusal::Refused> doubted;

void ResendAfterCaptcha(const std::string& token) {
  for (const auto& one : std::exchange(doubted, {})) {
    one.request->captcha = Json::Object().Set("key", one.err["key"]).Set("token", token);
    Network::Resend(one.request);
  }
}

void FailRequestsAwaitingCaptcha(const std::string&) {
  for (const auto& one : std::exchange(doubted, {})) Network::FailSuspended(one.request, one.err);
}

void SuspendIfCaptchaNeeded(const OnRefusal::Refused& refused) {
  if (refused.code != "need_recaptcha") return;
  static double asked = 0;
  // Seconds until the page may open again: many requests may be refused at once, and the game sends
  // some by itself while the player solves the check. A player who has closed the page can repeat
  // his mutation soon.
  const double once = refused.request->isMutation ? 5 : 120;
  Network::KeepPendingUntilResent(refused.request);
  std::erase_if(doubted, [](const auto& one) { return one.request->IsOfOldLogin(); });
  doubted.Add(refused);
  if (doubted.Count() > 1 && clock::RealNow() - asked < once) return;
  asked = clock::RealNow();
  Core::native()->Call("system.show", Consts::Connect::URL->s3 + "recaptcha.html",
                       ResponseHandler::Detached(ResendAfterCaptcha),
                       ResponseHandler::Detached(FailRequestsAwaitingCaptcha));
}
const On<OnRefusal::Refused> captchas{SuspendIfCaptchaNeeded};

void ShowBan(const OnRefusal::Refused& refused) {
  if (auto popup = Core::ui()->Popup<PopupBan>())
    popup->Alert(refused.code, refused.err["ban_round"].Str(), refused.err["ban_recover"].Str());
}

const OnPush pushes[]{{"/notice/update", NoticeUpdate},
                      {"/notice/display", ShowNotice},
                      {"/captcha/set", CaptchaSet}};
const OnReply replies[]{{"/auth/captcha/confirm", CaptchaConfirm},
                        {"/auth/verisoul/confirm", CaptchaConfirm}};
const OnRefusal refusals[]{{"need_recaptcha", [](const auto&) {}},  // see SuspendIfCaptchaNeeded
                           {"mismatch_password"},
                           {"password_length"},
                           {"password_not_correct"},
                           {"invalid_email"},
                           {"no_account"},
                           {"token_fail"},
                           {"duplicated_userKey"},
                           {"google_auth_error"},
                           {"facebook_auth_error"},
                           {"ban_user"},
                           {"ban_user_1", ShowBan},
                           {"ban_user_2", ShowBan},
                           {"ban_user_3", ShowBan},
                           {"ban_user_4", ShowBan},
                           {"ban_user_5", ShowBan},
                           {"ban_user_6", ShowBan},
                           {"ban_user_7", ShowBan},
                           {"ban_user_8", ShowBan},
                           {"ban_user_9", ShowBan},
                           {"ban_user_10", ShowBan}};

}  // namespace
}  // namespace ostravel
