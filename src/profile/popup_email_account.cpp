#include "profile/popup_email_account.h"

#include "engine/core/settings.h"
#include "engine/draw/typing.h"
#include "net/api_account.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/login_keys.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupEmailAccount, BackPopup, goLogin, goNew, btnOK, btnLoginAuto, btnNew, btnForgotPassword,
       txtTitle, txtOK, imgLoginAuto, ifLoginEmail, ifLoginPassword, ifNewEmail, ifNewPassword,
       ifNewPasswordAgain)

void PopupEmailAccount::Start() {
  AddClick(btnOK, &PopupEmailAccount::OnClickOK);
  AddClick(btnLoginAuto, &PopupEmailAccount::OnClickLoginAuto);
  AddClick(btnNew, &PopupEmailAccount::GoToNew);
  AddClick(btnForgotPassword, &PopupEmailAccount::OnClickForgotPassword);
  TypingOrder::OnKey.Add(Callback<InputEvent::Key>(this, &PopupEmailAccount::FocusNextFieldOnTab));
  Screen::OnKeyUp.Add(Callback<InputEvent::Key>(this, &PopupEmailAccount::SubmitOnReturn));
  connectMode ? GoToNew() : GoToLogin();
}

// Tab moves to the next field.
void PopupEmailAccount::FocusNextFieldOnTab(InputEvent::Key key) {
  if (key != InputEvent::Key::kTab) return;
  const List<Ptr<Input>> fields =
      isNewAccount ? List<Ptr<Input>>{ifNewEmail, ifNewPassword, ifNewPasswordAgain}
                   : List<Ptr<Input>>{ifLoginEmail, ifLoginPassword};
  for (int i = 0; i + 1 < fields.Count(); i++)
    if (fields[i]->focused()) return fields[i + 1]->Focus();
}

// Return acts like the button, unless it closes a message.
void PopupEmailAccount::SubmitOnReturn(InputEvent::Key key) {
  if (key != InputEvent::Key::kReturn || !FindAllActive<PopupMessage>().empty()) return;
  if (!GetText(isNewAccount ? ifNewPasswordAgain : ifLoginPassword).empty()) OnClickOK();
}

void PopupEmailAccount::GoToNew() {
  SetText(ifNewEmail, GetText(ifLoginEmail));
  SetText(txtTitle, Common::GetI2Text("new account"));
  SetText(txtOK, Common::GetI2Text("new account"));
  SetVisible(goNew, true);
  SetVisible(goLogin, false);
  isNewAccount = true;
  (GetText(ifNewEmail).empty() ? ifNewEmail : ifNewPassword)->Focus();
}

void PopupEmailAccount::GoToLogin() {
  SetText(ifLoginEmail, GetText(ifNewEmail));
  SetText(txtTitle, Common::GetI2Text("login"));
  SetText(txtOK, Common::GetI2Text("login"));
  SetVisible(imgLoginAuto, true);
  SetVisible(goLogin, true);
  SetVisible(goNew, false);
  isNewAccount = false;
  (GetText(ifLoginEmail).empty() ? ifLoginEmail : ifLoginPassword)->Focus();
}

void PopupEmailAccount::OnClickLoginAuto() {
  SetVisible(imgLoginAuto, !imgLoginAuto->node()->active());
}

void PopupEmailAccount::OnClickForgotPassword() {
  Core::native()->Call("system.link", Consts::Connect::URL->s3 + "forgotpassword.html");
}

void PopupEmailAccount::OnClickOK() {
  if (IsLoading()) return;
  if (isNewAccount) {
    if (GetText(ifNewPassword) != GetText(ifNewPasswordAgain))
      return Core::ui()->AddErrorCode("mismatch_password");
    return Mutate(
        [&] { return APIService::EmailJoin(GetText(ifNewEmail), GetText(ifNewPassword)); },
        &PopupEmailAccount::OnAuthJoin);
  }
  // Without this mark, the login isn't stored.
  Data()->keepLogin = imgLoginAuto->node()->active();
  if (!Data()->keepLogin) secrets::Delete(LoginKeys::TokenSecretName());
  Mutate([&] { return APIService::EmailLogin(GetText(ifLoginEmail), GetText(ifLoginPassword)); },
         nullptr, &PopupEmailAccount::OfferVerificationMail);  // the title handles the login itself
}

void PopupEmailAccount::OfferVerificationMail(const JSONObject& json) {
  if (json["err"]["code"].Str() != "need_email_auth") return;
  std::string email = GetText(ifLoginEmail);
  AskPlayer("", Common::GetI2Text("error_need_email_auth"),
            Handler::Detached([email] { APIService::EmailVerifyResend(email); }), 0,
            Common::GetI2Text("resend_verify"));
}

void PopupEmailAccount::OnAuthJoin() {
  auto user = Data()->user;
  TellPlayer("",
             Common::GetI2Text(user && user->isVerified ? "info_email_ready" : "info_email_auth"));
  connectMode ? Close() : GoToLogin();
}

// The address may be linked already, if the reply was lost: checks the current login.
List<APIService::Query> PopupEmailAccount::SendResyncQueries() {
  if (!connectMode) return {};
  return {APIService::Connect()};
}

void PopupEmailAccount::OnResync() {
  auto user = Data()->user;
  if (connectMode && user && user->authType == "email") OnAuthJoin();
}

}  // namespace ostravel
