// The chests in the treasure house: a free one from time to time, and those in the bag.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

// One kind of chest: silver, gold or platinum.
class ChestInfo : public UI {
 public:
  Ptr<objSpineAni> chest;
  Ptr<Text> txtAmount, txtTime, txtBtnOpen;
  Ptr<Slider> slTime;
  Ptr<Node> panelFree, btnFree, panelOneBoxOpen, btnOneBox, panelTime, panelBoxOpen, btnOpen,
      btnOpenAll;
  Ref<ItemData> chestData;  // the player's chests of this kind, or null
};

class PanelChest : public UI {
 public:
  struct ChestType {
    static constexpr int silver = 0, gold = 1, platinum = 2;
  };
  List<Ptr<ChestInfo>> chestInfo;
  Ptr<Text> txtSilverCount;
  Ptr<Node> panelHide;  // covers everything while a chest opens
  int selectBoxType = 0, openBoxAmount = 0, maxFreeSilverChest = 0;
  bool freeBox = false;

  void RenderChest();
  void SetChestInfo(int type);
  void OnClickFree(int type);
  void OnClickOneBoxOpen(int type);
  void OnClickOneBoxAll(int type);
  void OpenBoxAnimation();
  void OnHide();
  void Start() override;
  void Render() override;

 private:
  void OnOpened(const JSONObject& json);
  void RefetchAfterRefusal(const std::string& path, const JSONObject&);
  void OnItemUpdate() { Render(); }
  bool ShowFreeChest(int type);
  void ShowChestClosed(int type);
};

}  // namespace ostravel
