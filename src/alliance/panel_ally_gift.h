// Gifts for all members: from hunts, and from friends who bought something.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class PanelAllyGift : public UI {
 public:
  Ptr<Image> imgBox;
  Ptr<Text> txtLv, txtPoint, txtMonsterGift, txtPurchaseGift, txtMGCnt, txtPGCnt;
  Ptr<Slider> slPoint;
  Ptr<Node> objClaimAll, objClear, btnMonsterGift, btnPurchaseGift;
  Ptr<ListView> lstGifts;
  int tabIdx = 0;

  void Start() override;
  void Render() override;

 private:
  void ShowTabAndRefetch(int tab);
  void OnList(const JSONObject& json);
  void ShowGiftsOfSelectedTab();
  void PlaySoundAndRefetch();
  void PlayExpSoundAndShowLevel();
  void RefetchIfGiftExpired();
  List<Ref<AllienceGift>> gifts;
  Time nextEnd;  // expiry of the next gift
  Expiry ending;
};

class NodeAllyGift : public ItemOf<AllienceGift> {
 public:
  Ptr<Image> imgBox;
  Ptr<Text> txtItemName, txtFromUser, txtRemainTime;
  Ptr<Node> objBtnOpen, goOpen, goNotOpen;
  Ptr<ListView> lstItems;
  void Start() override;
  void Render() override;

 private:
  void UpdateCountdown();
  void OnClaimed(const JSONObject& json);
  void RefetchPage();
};

}  // namespace ostravel
