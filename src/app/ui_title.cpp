#include "app/ui_title.h"

#include "app/console.h"
#include "app/popup_notices.h"
#include "app/popup_prompt.h"
#include "app/popup_terms.h"
#include "engine/core/settings.h"
#include "engine/ui/template.h"
#include "net/api_account.h"
#include "net/api_kingdom.h"
#include "net/handlers.h"
#include "net/socket_channel.h"
#include "profile/panel_profile_account.h"
#include "profile/popup_email_account.h"
#include "services/common.h"
#include "services/core.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/version_info.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/app.h"
#include "ui/cloud_cover.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UITitle, UI, goKakao, goLine, goApple, goAppleWeb, goFacebook, goFractal, goGoogle, goCarv,
       goLogin, goGuest, goKakaoGuest, goPanel, panelDefault, panelKakao, goReferral, traLine,
       txtReferralCode, txtVersion, btnLanguage, txtLanguage, lstLogin, panelDeveloper,
       btnDeveloperLogin, btnDeveloperStart, btnConsole)
FIELDS(UILogin, Item, txtNumber, imgSelected)

namespace {

// If the reply that linked a guest's kingdom to another login was lost, a new guest login would
// open an empty kingdom. Tells the player which login to use.
void OfferLinkedLoginOrNewKingdom(const OnRefusal::Refused& refused) {
  const std::string login = refused.err["authType"].Str();
  const std::string name = PanelProfileAccount::NameOf(login);
  const std::string text = Common::GetI2Text("error_other_login", name);
  auto title = Find<UITitle>();
  if (!title || name.empty()) return TellPlayer("", text);
  auto choose = [title, login](int button) {
    if (!title || button < 0) return;
    if (button == 0) return login == "email" ? title->EmailLogin() : title->Login(login);
    LoginKeys::ReplaceGuestKey();
    title->GuestLogin();
  };
  if (auto ask = Core::ui()->Popup<PopupPrompt>())
    ask->Ask(Common::GetI2Text("NOTICE"), text,
             {Common::GetI2Text("login"), Common::GetI2Text("new kingdom")}, choose);
}
const OnRefusal refusal{"other_login", OfferLinkedLoginOrNewKingdom};

}  // namespace

void UITitle::Start() {
  auto data = Data();
  // including the referral code of the last player
  if (data->kingdom) data->deviceInfo = Json::Object();
  data->Clear();
  SocketChannel::DisconnectAll();  // the connections belong to the last player
  Core::sound()->CheckBgm(0);
  data->SetDeviceInfo();
  if (settings::GetInt("ck_referrer") == 0 && data->referrer) {
    data->deviceInfo.Set("referrer", data->referrer);
    settings::SetInt("ck_referrer", 1);
  }
  App::ShowTitle(true);
  CloudCover::PlayOpen();
  App::InitCanvas();
  ListenSuccess("/auth/login", &UITitle::EnterKingdomOnceTermsAccepted);
  const std::pair<Ptr<Node>, const char*> providers[] = {
      {goKakao, "kakao"},       {goLine, "line"},       {goApple, "apple"},   {goAppleWeb, "apple"},
      {goFacebook, "facebook"}, {goFractal, "fractal"}, {goGoogle, "google"}, {goCarv, "carv"}};
  for (auto [button, provider] : providers) AddClick(button, [this, provider] { Login(provider); });
  AddClick(goLogin, &UITitle::EmailLogin);
  AddClick(goGuest, &UITitle::GuestLogin);
  AddClick(goKakaoGuest, &UITitle::GuestLogin);
  AddClick(goReferral, &UITitle::InputReferralCode);
  AddClick(btnLanguage, &UITitle::ChooseLanguage);
  ShowCurrentLanguage();
  std::string campaign = data->referrer["utm_campaign"].Str();
  SetText(txtReferralCode, "-");
  if (CharacterCount(campaign) == 8) SetReferral(campaign);
  SetText(txtVersion, data->version->GetString());
  if (Config::IsArab() && settings::GetInt("arab_notice") == 0) {
    settings::SetInt("arab_notice", 1);
    Core::ui()->Popup<PopupArabNotice>();
  }
  for (auto& hidden : {goApple, goLine, goFractal, panelKakao}) SetVisible(hidden, false);
  SetVisible(panelDeveloper, IsDeveloperModeOn());
  if (IsDeveloperModeOn()) FillDeveloperPanel();
}

void UITitle::Login(const std::string& t) {
  type = t;
  Core::native()->Call(t + ".login", ResponseHandler(this, [this](std::string token) {
                         if (token != "cancel") OnLogin(token);
                       }));
}

void UITitle::OnLogin(const std::string& token) {
  Data()->keepLogin = true;
  SendLogin([&] { return APIService::SocialLogin(type, token); });
}

// Sends a login request. The title also gets the replies to logins by e-mail.
void UITitle::SendLogin(const std::function<APIService::Mutation()>& makeRequest) {
  Mutate(makeRequest);
}

void UITitle::GuestLogin() {
  const std::string key = LoginKeys::GuestKey();
  if (key.empty()) return Core::ui()->AddErrorCode("guest_key");
  Data()->keepLogin = true;
  SendLogin([&] { return APIService::Login("guest", key); });
}

void UITitle::EmailLogin() { Core::ui()->Popup<PopupEmailAccount>(); }

void UITitle::EnterKingdomOnceTermsAccepted() {
  CancelQueries();  // of two logins the last one counts
  auto data = Data();
  if (!data->user)
    return Core::ui()->AddErrorCode("unknown");  // a newer server may use another form
  if (data->user->agree) return EnterKingdom();
  if (Core::ui()->Get<PopupTerms>()) return;  // two logins were chosen quickly: the last one counts
  auto terms = Core::ui()->Popup<PopupTerms>();
  if (!terms) return;
  terms->Confirm(Handler(this,
                         [this] {
                           auto data = Data();
                           if (data->keepLogin)
                             secrets::Set(LoginKeys::TokenSecretName(), data->authToken);
                           EnterKingdom();
                         }),
                 Handler(this, [this] {
                   Data()->authToken.clear();
                   CancelQueries();
                 }));
}

// Enters the kingdom. If the server refuses, the player can try again.
void UITitle::EnterKingdom() { Mutate(APIService::EnterKingdomFromTitle, &UITitle::Render); }

// --- language

void UITitle::ShowCurrentLanguage() {
  int index = Common::LANG_CODES.IndexOf(Common::GetLangCode());
  SetText(txtLanguage, index < 0 ? "English" : Common::LANG_NAMES[index]);
}

void UITitle::ChooseLanguage() {
  auto popup = Core::ui()->Popup<PopupSelectLanguage>();
  if (!popup) return;
  popup->Set(Callback<std::string>(this,
                                   [this](std::string code) {
                                     Common::SetPrefsString("ck_lang", code);
                                     Common::Init();
                                     ShowCurrentLanguage();
                                   }),
             Common::GetLangCode(), false);
}

void UITitle::SetReferral(const std::string& code) {
  Data()->deviceInfo.Set("referral", code);
  SetText(txtReferralCode, code);
}

void UITitle::InputReferralCode() {
  constexpr int kLength = 8;
  auto popup = Core::ui()->Popup<PopupTextInput>();
  if (!popup) return;
  std::string condition = Common::GetI2Text("condition_characters", kLength);
  popup->Show(Common::GetI2Text("change_referral_code"), condition,
              Callback<std::string>(this, [this](std::string code) { SetReferral(code); }),
              [condition](const std::string& code) {
                if (CharacterCount(code) == kLength) return true;
                Core::ui()->AddError(condition);
                return false;
              });
}

// --- for developers, if the setting is on

bool UITitle::IsDeveloperModeOn() { return settings::GetInt("developer") != 0; }

void UITitle::FillDeveloperPanel() {
  List<std::string> players;
  for (int i = 1; i <= 9; i++) players.Add(std::to_string(i));
  lstLogin->SetHandler({});
  lstLogin->Set(Values(players));
  AddClick(btnDeveloperLogin, &UITitle::OnClickLogin);
  AddClick(btnDeveloperStart, &UITitle::OnClickStart);
  AddClick(btnConsole, [] { CheatKeyUtil::GetInstance()->SetVisible(true); });
}

void UITitle::OnClickLogin() {
  if (!IsDeveloperModeOn() || !lstLogin->selectedItem) return;
  const std::string player = lstLogin->selectedItem->GetData<Value>()->value.Str();
  SendLogin([&] { return APIService::Login("guest", player); });
}

void UITitle::OnClickStart() {
  std::string key = settings::GetText("developer_guest");
  if (!IsDeveloperModeOn() || key.empty()) return;
  SendLogin([&] { return APIService::Login("guest", key); });
}

void UITitle::AgreeAndStart() {
  APIService::EnterKingdom();
  HideLoading();
}

void UILogin::Start() { AddClick(node(), &Item::Select); }

void UILogin::Render() {
  SetText(txtNumber, data->value.Str());
  SetVisible(imgSelected, selected());
}

}  // namespace ostravel
