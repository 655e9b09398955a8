// The checks against bots.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

// Opens a page with the check, and then asks the server for the result.
class PopupVerisoul : public BackPopup {
 public:
  Ptr<Node> btnLink, btnConfirm;
  void Start() override;

 private:
  void OpenIdentityPage(const std::string& cmd, const JSONObject& json);
  void OnConfirm(const JSONObject& json);
};

// A picture of four digits to type.
class PopupRecaptcha : public BackPopup {
 public:
  static constexpr int LENGTH = 4;
  Ptr<ListView> lstDigit;
  Ptr<Image> imgCaptcha;
  Ptr<Node> btnConfirm;  // needed if the request after the fourth digit was lost
  Ptr<Text> txtInput, txtTime;
  std::string value;

  void OnClickKey(int index);

  void Start() override;
  void FixedFrame() override;

 private:
  void Load();
  void Confirm();
  void OnConfirm(const JSONObject& json);
};

class ItemCaptchaKey : public ItemOf<Value> {
 public:
  Ptr<Text> txtKey;
  void Render() override;
  void Select() override;
};

}  // namespace ostravel
