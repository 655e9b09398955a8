// The bonuses of VIP levels and of pledged DOV, and the daily gifts.
#pragma once

#include <map>

#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class AppearanceEffect;
class PopupBase;
class WGReddot;

class PopupVip : public BackPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  List<Ptr<WGReddot>> dots;  // of the tabs
  Ptr<Node> btnArrowL, btnArrowLArea, btnArrowR, btnArrowRArea;
  Ptr<Text> txtLoginDays;
  Ptr<Image> imgVip;
  Ptr<Text> txtVip, txtTodayPoint;
  Ptr<Slider> slVipPoint, slDsaPoint;
  Ptr<Text> txtPoint;
  Ptr<Node> btnVipPoint;
  Ptr<ListView> lstItems, lstAbilities;
  Ptr<Image> imgVipBoost;
  Ptr<Text> txtVipBoost;
  Ptr<Node> btnClaim, objReddot, panelTime;
  Ptr<Text> txtTime;
  Ptr<Slider> slTime;
  Ptr<Node> goMain;
  Ptr<AppearanceEffect> slideLeftEffect, slideRightEffect;
  Ref<VIPData> vipData;  // of the open tab
  int currentVIPLevel = 0;
  List<Ref<ItemData>> loginBonusItems;
  std::map<std::string, List<Ref<ItemData>>> claimedItems;  // by request
  List<Ref<Abilities>> abilities;

  void Start() override;
  void Render() override;

 private:
  bool IsPledgeTab() const;
  void ChangeTab();
  void OnInfo(const JSONObject& json);
  void ShowInfoIfPledgeTab(const JSONObject& json);
  void StoreInfoAndShowClaimedGifts(const std::string& path, const JSONObject& json);
  void OnVIPUpdate();
  void SetData(const Ref<VIPData>& record);
  void SetCurrentVIPLevel(int level);
  void RenderProgress();
  void RenderClaim();
  void RenderTabRedDots();
  void RenderTime();
  Ref<VIPData> known[2];  // by tab
  Expiry ending;
  void TurnPage(int step);
  void OnClickVipPoint();
  void OnClickClaim();
  void StartArrowAni();
};

// Items that raise the VIP level.
class PopupVIPPoint : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;
  Ptr<Slider> barNeedResource;
  Ptr<Text> txtNeedResource, txtVIPLevel;
  Ptr<ListView> lstView;
  List<Ref<ItemData>> itemList;
  Ref<VIPData> vipData;
  std::string strNowVal;  // the amount that was shown last

  void Start() override;
  void Render() override;
  void OnResync() override { UI::OnResync(); }  // keeps the window open, since the points are known

 private:
  int usedCode = 0;  // the last used item, whose row then offers as many as the next level needs
  void SetItemList();
};

}  // namespace ostravel
