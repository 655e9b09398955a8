// The wheel of fortune: a free spin from time to time, others for DOV, and one more for sharing it.
#pragma once

#include "state/expiry.h"
#include "ui/popup.h"

namespace ostravel {

class objSpineAni;

class PopupRoulette : public Popup {
 public:
  static constexpr int count = 10;
  static constexpr float unit = 360.f / count;

  Ptr<Node> btnBack, objDsa, btnSpin, btnDsaSpin, goRoulette, btnFacebookShare, btnFacebookConfirm,
      btnTwitterFollow, btnTwitterShare, btnTwitterConfirm, btnDiscordJoin;
  Ptr<Text> txtDsa, txtPrice, txtRemain, txtTime;
  Ptr<objSpineAni> ani;
  Ref<RouletteDashboard> dashboard;
  bool spinned = false;  // the wheel is turning, or is about to
  int target = 0;        // the sector where it stops, clockwise from the top
  Ref<ItemData> item;
  float ta = 0;  // target angle
  Expiry ending;

  void Spin();
  void DsaSpin();
  void UpdateRemainTime();
  void FacebookShare();
  void FacebookConfirm();
  void TwitterShare();
  void TwitterConfirm();
  void TwitterFollow();
  void DiscordJoin();
  static std::string GetUrl();
  static bool CheckShareable(const std::string& network);
  static std::string GetMsg();
  static std::string GetHashtag();
  void Close() override;
  void Disabled() override;
  void Start() override;
  void Render() override;

 private:
  void SendSpin();
  void Check(const std::string& address, const char* network);
  void OnDashboard(const JSONObject& json);
  void OnItemUpdate();
  void TurnWheelToPrize(const JSONObject& json);
  void OnShared(const JSONObject& json);
  void Confirm(const std::string& key, const char* network);
  void ShowPrize();
};

}  // namespace ostravel
