// The title screen with the login.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class UITitle : public UI {
 public:
  std::string type;  // the chosen provider
  Ptr<Node> goKakao, goLine, goApple, goAppleWeb, goFacebook, goFractal, goGoogle, goCarv;
  Ptr<Node> goLogin, goGuest, goKakaoGuest, goPanel, panelDefault, panelKakao, goReferral, traLine,
      btnLanguage;
  Ptr<Node> panelDeveloper, btnDeveloperLogin, btnDeveloperStart, btnConsole;
  Ptr<Text> txtReferralCode, txtVersion, txtLanguage;
  Ptr<ListView> lstLogin;

  void Login(const std::string& t);
  void OnLogin(const std::string& token);
  void GuestLogin();
  void EmailLogin();
  void InputReferralCode();
  void OnClickLogin();  // developers only
  void OnClickStart();
  void AgreeAndStart();

  void Start() override;

 private:
  void SendLogin(const std::function<APIService::Mutation()>& makeRequest);
  void EnterKingdomOnceTermsAccepted();
  void EnterKingdom();
  void ShowCurrentLanguage();
  void ChooseLanguage();
  static bool IsDeveloperModeOn();
  void FillDeveloperPanel();
  void SetReferral(const std::string& code);
};

class UILogin : public ItemOf<Value> {
 public:
  Ptr<Text> txtNumber;
  Ptr<Image> imgSelected;
  void Render() override;
  void Start() override;
};

}  // namespace ostravel
