// Login by e-mail, and registration.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupEmailAccount : public BackPopup {
 public:
  Ptr<Node> goLogin, goNew, btnOK, btnLoginAuto, btnNew, btnForgotPassword;
  Ptr<Text> txtTitle, txtOK;
  Ptr<Image> imgLoginAuto;
  Ptr<Input> ifLoginEmail, ifLoginPassword, ifNewEmail, ifNewPassword, ifNewPasswordAgain;
  bool isNewAccount = false, connectMode = false;

  void Connect() { connectMode = true; }  // adds an e-mail login to the current account
  void GoToNew();
  void GoToLogin();
  void OnClickOK();
  void OnClickLoginAuto();
  void OnClickForgotPassword();

  void Start() override;

 private:
  void FocusNextFieldOnTab(InputEvent::Key key);
  void SubmitOnReturn(InputEvent::Key key);
  void OfferVerificationMail(const JSONObject& json);
  void OnAuthJoin();
  List<APIService::Query> SendResyncQueries() override;
  void OnResync() override;
};

}  // namespace ostravel
