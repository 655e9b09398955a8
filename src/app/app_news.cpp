// Accounts, notices to everybody, and the question whether the player is a person.
#include "app/popup_notices.h"
#include "engine/data/text.h"
#include "net/network.h"
#include "net/news.h"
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

void NoticeUpdate(const Ref<NoticeData>& notice) { DataManager::instance->NoticeUpdate(notice); }

void NoticeDisplay(const Ref<NoticeDisplayData>& notice) {
  std::vector<Argument> arguments;
  for (const auto& one : notice->param)
    arguments.emplace_back(one->isI2 ? Common::GetI2Text(one->key) : one->key);
  Core::ui()->AddNotice(Format(Common::GetI2Text(notice->i2Key), arguments));
}

// --- people and machines

void CaptchaSet(const Json& push) {
  DataManager::instance->CaptchaSet(Needed<CaptchaData>(push["captcha"]));
}

void CaptchaConfirm(const Json& reply) {
  if (reply["valid"].Bool()) DataManager::instance->captcha = nullptr;
}

void AskCaptcha(const OnRefusal::Refused& refused) {
  Ref<cRequest> request = refused.request;
  Json key = refused.err["key"];
  auto answered = ResponseHandler::Free([request, key](std::string value) {
    Json captcha = Json::Object();
    captcha.Set("key", key).Set("token", value);
    request->param.Set("recaptcha", captcha);
    Network::Send(request->cmd, request->param);
  });
  Core::native()->Call("system.show", Consts::Connect::URL->s3 + "recaptcha.html", answered);
}

void ShowBan(const OnRefusal::Refused& refused) {
  if (auto popup = Core::ui()->Popup<PopupBan>())
    popup->Alert(refused.code, refused.err["ban_round"].Str(), refused.err["ban_recover"].Str());
}

const OnPush pushes[]{{"/notice/update", NoticeUpdate},
                      {"/notice/display", NoticeDisplay},
                      {"/captcha/set", CaptchaSet}};
const OnReply replies[]{{"/auth/captcha/confirm", CaptchaConfirm},
                        {"/auth/verisoul/confirm", CaptchaConfirm}};
const OnRefusal refusals[]{{"need_recaptcha", AskCaptcha},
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
