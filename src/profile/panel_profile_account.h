// Who is logged in, and with what: guests can link a login that outlives the device.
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

  // Of a login such as "google"; "" for guests, and where none is known.
  static std::string NameOf(const std::string& authType);
  // Back to the title, where nothing on this device remembers the login.
  static void Logout();

 private:
  void Link(const std::string& provider);
  void OnLink(const std::string& path, const JSONObject& json);
  List<Ref<cRequest>> ResyncQueries() override;
};

// Asks twice before all is lost.
class PopupDeleteAccount : public BackPopup {
 public:
  List<Ptr<Node>> panelDesc;
  Ptr<Node> btnDelete, btnConfirm, btnCancel;

  void Start() override;

 private:
  void Ask(bool last);
  void OnDelete(const JSONObject& json);
  void OnConnect(const JSONObject& json);
  List<Ref<cRequest>> ResyncQueries() override;
};

}  // namespace ostravel
