#include "profile/panel_profile_account.h"

#include "alliance/pages.h"
#include "cards/node_profile_img.h"
#include "engine/core/settings.h"
#include "net/api_account.h"
#include "profile/popup_email_account.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelProfileAccount, UI, nodeProfileImg, txtName, txtPower, txtLevel, txtVipLevel,
       txtKingdomId, txtLoginId, panelLogin, btnCopy, btnEmail, btnFacebook, btnFractal, btnCarv,
       btnGoogle, btnApple, btnAppleWeb, btnLogout, btnDelete, btnTerms, btnPrivacy)
FIELDS(PopupDeleteAccount, BackPopup, panelDesc, btnDelete, btnConfirm, btnCancel)

namespace {

const std::map<std::string, const char*> kNames{
    {"apple", "Apple"},   {"line", "Line"},         {"kakao", "Kakao"},     {"email", "Email"},
    {"google", "Google"}, {"facebook", "Facebook"}, {"fractal", "fractal"}, {"carv", "carv"}};

}  // namespace

std::string PanelProfileAccount::NameOf(const std::string& authType) {
  const auto name = kNames.find(authType);
  return name == kNames.end() ? "" : name->second;
}

void PanelProfileAccount::Start() {
  ListenSuccess("/auth/join", &PanelProfileAccount::OnLink);
  const std::pair<Ptr<Node>, const char*> providers[] = {
      {btnFacebook, "facebook"}, {btnFractal, "fractal"}, {btnCarv, "carv"},
      {btnGoogle, "google"},     {btnApple, "apple"},     {btnAppleWeb, "apple"}};
  for (auto [button, provider] : providers) AddClick(button, [this, provider] { Link(provider); });
  AddClick(btnEmail, [] {
    if (auto email = Core::ui()->Open<PopupEmailAccount>()) email->Connect();
  });
  AddClick(btnCopy, [] {
    Core::native()->Call("system.copy", Data()->kingdom->_id);
    Core::ui()->AddToast(Common::GetI2Text("copied"));
  });
  const std::pair<Ptr<Node>, const char*> pages[] = {{btnTerms, "terms/terms.html"},
                                                     {btnPrivacy, "terms/privacy.html"}};
  for (auto [button, page] : pages)
    AddClick(button,
             [page] { Core::native()->Call("system.link", Consts::Connect::URL->s3 + page); });
  AddPopup<PopupDeleteAccount>(btnDelete);
  AddClick(btnLogout, Handler::Detached(&PanelProfileAccount::Logout));
  for (auto& apple : {btnApple, btnAppleWeb}) SetVisible(apple, false);
  Render();
}

void PanelProfileAccount::Render() {
  auto kingdom = Data()->kingdom;
  auto user = Data()->user;
  SetText(txtName, kingdom->name);
  SetText(txtPower, kingdom->power);
  SetText(txtLevel, std::to_string(kingdom->level));
  SetText(txtVipLevel, std::to_string(kingdom->vip ? kingdom->vip->level : 0));
  SetText(txtKingdomId, kingdom->_id);
  nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  const std::string login = NameOf(user->authType);
  SetVisible(panelLogin, login.empty());
  SetVisible(txtLoginId, !login.empty());
  if (!login.empty()) SetText(txtLoginId, login + " : " + user->userKey);
}

void PanelProfileAccount::Link(const std::string& provider) {
  Core::native()->Call(provider + ".login",
                       ResponseHandler(this, [this, provider](const std::string& token) {
                         if (token.empty() || token == "cancel") return;
                         Mutate([&] { return APIService::SocialLink(provider, token); },
                                &PanelProfileAccount::OnLink);
                       }));
}

void PanelProfileAccount::OnLink(const std::string& linkOrJoinPath, const JSONObject&) {
  if (linkOrJoinPath == "/auth/link") TellPlayer("", Common::GetI2Text("info_link_success"));
  Render();
}

// After a lost reply, checks the current login: linking it a second time would open another
// kingdom.
List<APIService::Query> PanelProfileAccount::SendResyncQueries() { return {APIService::Connect()}; }

void PanelProfileAccount::Logout() {
  auto data = Data();
  secrets::DeleteIfEqual(LoginKeys::TokenSecretName(), data->authToken);
  data->deviceInfo = Json::Object();
  Core::native()->Call(data->user->authType + ".logout");
  GameSceneManager::GoTitle();
}

// --- account deletion

void PopupDeleteAccount::Start() {
  AddClick(btnDelete, [this] { ShowStep(true); });
  AddClick(btnCancel, Handler(static_cast<Popup*>(this), &Popup::Close));
  AddClick(btnConfirm,
           [this] { Mutate(APIService::DeleteAccount, &PopupDeleteAccount::OnDelete); });
  Listen("/auth/connect", &PopupDeleteAccount::OnConnect);
  ShowStep(false);
}

void PopupDeleteAccount::ShowStep(bool last) {
  SetVisible(panelDesc[0], !last);
  SetVisible(panelDesc[1], last);
  SetVisible(btnDelete, !last);
  SetVisible(btnConfirm, last);
}

void PopupDeleteAccount::OnDelete() { PanelProfileAccount::Logout(); }

// After a lost reply, the account is deleted if the server no longer knows the login.
List<APIService::Query> PopupDeleteAccount::SendResyncQueries() { return {APIService::Connect()}; }

void PopupDeleteAccount::OnConnect(const JSONObject& json) {
  if (json["err"]["code"].Str() == "not_connected") PanelProfileAccount::Logout();
}

}  // namespace ostravel
