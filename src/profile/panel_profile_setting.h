// Settings for sound, language and notifications, and the field for coupons.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// A switch with a label. A tap anywhere on it changes it.
class PanelOnOff : public UI {
 public:
  static constexpr int UNSELECTED = 0xDCE5F8, DISABLED = 0x27334A, ENABLED = 0xFFFFFF;
  Ptr<Text> txtLabel, txtOn, txtOff;
  Ptr<Image> imgIcon, imgSelected;
  std::string sprOn = "icon20_on", sprOff = "icon20_off";
  bool selected = true;

  void SetData(const std::string& label, bool value, Callback<bool> action);
  void Toggle();
  void Start() override;
  void Render() override;

 private:
  Callback<bool> handler;
};

class PanelProfileSetting : public UI {
 public:
  Ptr<PanelOnOff> goBgm, goEffect, goShader;  // stored on this device
  Ptr<PanelOnOff> goPush, goPushWar, goGift;  // stored with the kingdom
  Ptr<Text> txtLanguage, txtVersion;
  Ptr<Node> btnLanguage, btnCoupon, goCoupon;
  Ptr<Input> inputCoupon;
  std::string code;  // of the language

  void Start() override;
  void Render() override;

 private:
  struct Options {
    bool push = false, war = false, gift = false;
  };
  void FetchOptions();
  void ShowOptions();
  void Change(bool Options::*option, bool value);
  void OnOptions(const JSONObject& json);
  void OnChanged(const JSONObject& json, const Ref<cRequest>& request);
  void ChooseLanguage();
  void SwitchLanguage(std::string chosen);
  void ClaimCoupon();
  void OnCoupon(const JSONObject& json);
  Options shown;         // as shown
  Ref<cRequest> change;  // the last request
};

}  // namespace ostravel
