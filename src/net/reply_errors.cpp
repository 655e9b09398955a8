#include "net/reply_errors.h"

#include "app/popup_notices.h"
#include "app/ui_app.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "kingdom/popup_resource.h"
#include "kingdom/shortfalls.h"
#include "net/connect.h"
#include "net/news.h"
#include "net/socket_io_chat.h"
#include "net/socket_io_field.h"
#include "net/socket_io_kingdom.h"
#include "services/billing_manager.h"
#include "services/common.h"
#include "services/core.h"
#include "services/game_scene_manager.h"
#include "services/native_manager.h"
#include "shop/node_resource_use.h"
#include "shop/popup_buy_blue_crystal.h"
#include "shop/popup_package.h"
#include "shop/popup_payment.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

std::string ErrorText(const std::string& code) { return Common::GetI2Text("error_" + code); }

void Alert(const std::string& text) {
  if (auto popup = Core::ui()->Popup<PopupMessage>()) popup->Alert("", text);
}

void Confirm(const std::string& text, Handler action, const std::string& button = "") {
  if (auto popup = Core::ui()->Popup<PopupMessage>()) popup->Confirm("", text, action, 0, button);
}

using Action = void (*)(const ProcessToken&, const Json& err, const std::string& code);

void ShowAlert(const ProcessToken&, const Json&, const std::string& code) {
  Core::ui()->AddErrorCode(code);
}

void ShowInvasion(const ProcessToken&, const Json&, const std::string& code) {
  if (auto popup = Core::ui()->Popup<PopupMessage_Img>())
    popup->Confirm(Common::GetI2Text("monster_invasion"), ErrorText(code),
                   "Image/img/img_monster_invade_02");
}

void ShowBan(const ProcessToken&, const Json& err, const std::string& code) {
  if (auto popup = Core::ui()->Popup<PopupBan>())
    popup->Alert(code, err["ban_round"].Str(), err["ban_recover"].Str());
}

void ShowWait(const ProcessToken&, const Json& err, const std::string& code) {
  const Json time = err["time"];
  Alert(Common::GetI2Text("error_" + code, time.IsText() ? time.Str() : time.Text()));
}

void ShowPoints(const ProcessToken&, const Json& err, const std::string& code) {
  Alert(Common::GetI2Text("error_" + code, Common::ConvertCommaNumber(err["point"].Long())));
}

void EndLogin(const ProcessToken&, const Json&, const std::string&) { ReplyErrors::EndLogin(); }

void AskCaptcha(const ProcessToken& token, const Json& err, const std::string&) {
  Ref<cRequest> request = token.req;
  Json key = err["key"];
  auto answered = ResponseHandler::Free([request, key](std::string value) {
    Json captcha = Json::Object();
    captcha.Set("key", key).Set("token", value);
    request->param.Set("recaptcha", captcha);
    Network::Send(request->cmd, request->param);
  });
  Core::native()->Call("system.show", Consts::Connect::URL->s3 + "recaptcha.html", answered);
}

void ClosePayment(const ProcessToken& token, const Json&, const std::string& code) {
  if (BillingManager::IsQuestion(token.req->param)) return;
  if (auto payment = Core::ui()->Get<PopupPayment>()) payment->Close();
  Core::ui()->AddErrorCode(code);
}

// What the server was told before is no news: whoever asked again thanks the player.
void TellDelivered(const ProcessToken& token, const Json& err, const std::string& code) {
  const bool again = token.cmd == "/pkg/purchase/consume" ||
                     Core::billing()->IsRepeated(token.req->param["payCode"].Str());
  if (!again) ClosePayment(token, err, code);
}

void OfferCrystals(const ProcessToken&, const Json&, const std::string& code) {
  Confirm(ErrorText(code), Handler::Free([] {
            Core::ui()->ClearPopups();
            Core::ui()->Open<PopupPackage>();
          }));
}

void OfferBlueCrystals(const ProcessToken&, const Json&, const std::string& code) {
  Confirm(ErrorText(code), Handler::Free([] { Core::ui()->Open<PopupBuyBlueCrystal>(); }));
}

void OfferResources(const ProcessToken&, const Json& err, const std::string&) {
  if (Core::ui()->Get<PopupInsufficientResources>()) return;
  auto needed = ReadList<int64_t>(err["insufficientResources"]);
  if (auto popup = Core::ui()->Popup<PopupInsufficientResources>())
    popup->SetData(needed, Handler::Free([needed] {
                     if (auto items = Core::ui()->Popup<PopupResource>()) items->SetData(needed);
                   }));
}

void OfferItems(const ProcessToken&, const Json& err, const std::string&) {
  const Json first = err["insufficientItems"][0];
  if (first["code"].Int() == Consts::ItemCode::dsa)
    return Core::ui()->AddToast(Common::GetI2Text("error_not_enough_dsa"));
  if (auto popup = Core::ui()->Popup<PopupNeedItems>())
    popup->SetInfo(first["code"].Int(),
                   int(std::clamp<int64_t>(first["amount"].Long(), 0, INT32_MAX)));
}

void OfferActionPoints(const ProcessToken&, const Json&, const std::string&) {
  Core::ui()->Popup<PopupActionPoint>();
}

void OfferBuilder(const ProcessToken&, const Json& err, const std::string& code) {
  bool building = err["param"]["code"].Int() == Consts::TaskCode::build;
  if (building && !DataManager::instance->HaveBuff(Consts::AbilityCode::advanced_construction))
    Core::ui()->Popup<PopupNeedGoldenHammer>();
  else
    Core::ui()->AddErrorCode(code);
}

void ShowTransaction(const ProcessToken&, const Json& err, const std::string& code) {
  std::string hash = err["hash"].Str();
  std::erase(hash, '"');
  Confirm(Common::GetI2Text("error_" + code, hash), Handler::Free([hash] {
            // The block explorer's page for a transaction is a setting.
            Core::native()->Call("system.link",
                                 settings::GetText("transaction_page") + UrlEncode(hash));
          }),
          Common::GetI2Text("go_to_see"));
}

const std::map<std::string, Action>& Actions() {
  static const std::map<std::string, Action> actions = [] {
    std::map<std::string, Action> map{{"no_auth", EndLogin},
                                      {"need_cvc_point", ShowPoints},
                                      {"need_recaptcha", AskCaptcha},
                                      {"duplicated_receipt", TellDelivered},
                                      {"fail_verify", ClosePayment},
                                      {"insufficient_crystal", OfferCrystals},
                                      {"insufficient_blue_crystal", OfferBlueCrystals},
                                      {"insufficient_resources", OfferResources},
                                      {"insufficient_items", OfferItems},
                                      {"insufficient_actionpoint", OfferActionPoints},
                                      {"full_task", OfferBuilder},
                                      {"wait_transaction", ShowTransaction}};
    for (const char* code : {"mismatch_password",   "invalid_email",
                             "no_from_kingdom",     "in_shield",
                             "already_joined",      "google_auth_error",
                             "facebook_auth_error", "ban_user",
                             "password_length",     "password_not_correct",
                             "exceed_limit_troops", "exceed_golden_hammer_time",
                             "duplicated_userKey",  "during_rally",
                             "cant_mint_today",     "not_enough_drago_slot",
                             "no_account",          "token_fail",
                             "shield_in_attacking", "invalid_drago_status"})
      map[code] = ShowAlert;
    for (const char* code : {"already_done", "already_started_alliance", "not_leader", "cooltime",
                             "already_started_fortress"})
      map[code] = ShowInvasion;
    for (const char* code : {"not_cooltime_enter_bf", "not_cooltime_leave_bf",
                             "not_cooltime_enter_cvc", "not_cooltime_leave_cvc"})
      map[code] = ShowWait;
    for (int i = 1; i <= 10; i++) map["ban_user_" + std::to_string(i)] = ShowBan;
    return map;
  }();
  return actions;
}

// Many requests at once may be refused for one reason, which players read once.
void TellOnce(const std::string& code, const std::function<void()>& tell) {
  static std::pair<std::string, Ptr<Popup>> told;
  if (told.second && told.first == code) return;
  const auto before = FindAll<Popup>();
  tell();
  for (const auto& popup : FindAll<Popup>())
    if (!before.Contains(popup)) told = {code, popup};
}

}  // namespace

void ReplyErrors::Handle(const ProcessToken& token) {
  const Json err = token.json["err"];
  std::string code = err["code"].Str();
  auto it = Actions().find(code);
  if (it != Actions().end())
    return TellOnce(code, [&, act = it->second] { act(token, err, code); });
  if (auto tell = OnRefusal::Find(code))
    return TellOnce(code, [&] { tell({token.req, err, code}); });
  if (token.cmd == "/auth/connect") return;  // newcomers have no login yet: the title says enough
  // Whoever gave an order hears that nothing comes of it, also where the refusal has no words.
  const bool silent = token.req->isOrder && !UIManager::HasWords(code);
  Core::ui()->AddErrorToast(silent ? "unknown" : code);
}

void ReplyErrors::EndLogin() {
  static Ptr<PopupMessage> alert;
  if (alert) return;
  // They would come back again and again, and their notice would cover the alert.
  SocketIOChat::instance()->Disconnect();
  SocketIOField::instance()->Disconnect();
  SocketIOKingdom::instance()->Disconnect();
  Core::ui()->isServerReconnecting = false;
  // Nor may a scene that is on its way take the alert with it.
  if (UIApp::instance) UIApp::instance->CancelSwitch();
  auto toTitle = Handler::Free([] {
    secrets::Forget("auth_token", DataManager::instance->authToken);
    GameSceneManager::GoTitle();
  });
  alert = Core::ui()->Popup<PopupMessage>();
  if (alert)
    alert->Alert("", ErrorText("no_auth"), toTitle, toTitle);
  else
    toTitle();
}

void ReplyErrors::DemandUpdate(const std::string& url) {
  static Ptr<PopupMessage_Icon> popup;
  if (popup) return;
  popup = Core::ui()->Popup<PopupMessage_Icon>();
  if (!popup) return;
  popup->Alert(Common::GetI2Text("update"), Common::GetI2Text("notice_update_desc"),
               "Image/img/img_update", Handler::Free([url] { Core::native()->OfferUpdate(url); }));
}

}  // namespace ostravel
