// The collection of a season: pieces raise the level, and levels have gifts.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;
class objSpineAni;

class PopupGatheringEvent : public MainPopup {
 public:
  Ptr<Text> txtTitle, txtDesc1, txtDesc2, txtRemainTime, txtLv, txtValue, txtRemain, txtUnlock;
  Ptr<Node> objMain, goPackage, btnAdd, btnUse, btnUseAll, btnUnlock, btnClaimAll, traContent;
  Ptr<Image> imgBg, imgFlag;
  Ptr<objSpineAni> mainAni, btnPackage;
  List<Ptr<objSpineAni>> lightAni;
  Ptr<Slider> slLv;
  Ptr<PreListView> lstReward;

  int eventCode = 0;  // master code of the season's pieces
  Ref<GatheringDashboardData> data;
  int beforeLv = -1;      // last rendered level
  bool getPopup = false;  // a window will show the gains
  bool hasPackage = false;
  Time popupEndDate;

  void SetGatherEventCode(int code) { eventCode = code; }
  void MarkAndClaimSlot(const Ref<GatheringRewardData>& reward, int slot);
  void ConfirmAndUnlockPremium();
  void CheckIsClaimable();
  void SetRewardItemList();
  void MovingViewLv();
  void RenderData();
  void RenderTime();
  void Start() override;
  void Render() override;

 private:
  struct Edition;
  const Edition* CurrentEdition() const;
  Ref<KingdomPkgData> SeasonPackage() const;
  void RenderLook(const Edition& edition);
  void Load();
  void OnDashboard(const JSONObject& json);
  void PlaySoundAndShowProgress(const JSONObject& json);
  void UnmarkAndReloadAfterRefusal(const JSONObject& json, const Ref<cRequest>& request);
  void MarkAllClaimedAndShowGains();
  void MarkPremiumUnlocked();
  void OnPkgList() { Render(); }
  void OnItemUpdate();
  void ReloadAfterRefusal(const JSONObject& json);
  void CloseIfNeverLoaded();
  void Unlock();
  int shownLook = 0;
  Expiry ending;
};

// The gifts of a level: one for everybody, and two for the premium pass.
class NodeGatheringReward : public ItemOf<GatheringRewardData> {
 public:
  Ptr<Image> imgBg, imgLvBg;
  Ptr<Text> txtLv;
  Ptr<NodeItem> item;
  List<Ptr<NodeItem>> itemPremium;
  Ptr<Node> imgCheck, objImgLock, objImgSelected, objPanelLocked;
  List<Ptr<Node>> imgCheckPremium;

  void OnClickClaim(int slot);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
