// The current login. Guests can link one that isn't bound to the device.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeProfileImg;

class PanelProfileAccount : public UI {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtLevel, txtVipLevel, txtKingdomId, txtLoginId;
  Ptr<Node> panelLogin, btnCopy, btnEmail, btnFacebook, btnFractal, btnCarv, btnGoogle, btnApple,
      btnAppleWeb, btnLogout, btnDelete, btnTerms, btnPrivacy;

  void Start() override;
  void Render() override;

  // The name of a provider such as "google"; "" for guests and unknown ones.
  static std::string NameOf(const std::string& authType);
  // Returns to the title and deletes the stored login.
  static void Logout();

 private:
  void Link(const std::string& provider);
  void OnLink(const std::string& linkOrJoinPath, const JSONObject& json);
  List<APIService::Query> SendResyncQueries() override;
};

// Asks for two confirmations.
class PopupDeleteAccount : public BackPopup {
 public:
  List<Ptr<Node>> panelDesc;
  Ptr<Node> btnDelete, btnConfirm, btnCancel;

  void Start() override;

 private:
  void ShowStep(bool last);
  void OnDelete();
  void OnConnect(const JSONObject& json);
  List<APIService::Query> SendResyncQueries() override;
};

}  // namespace ostravel
