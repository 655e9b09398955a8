// All treasures of the game with the player's pieces, and the slots for worn ones.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeItem;
class PanelAbilityInfo;

// A slot: used, free, or locked.
class NodeEquipItem : public ItemOf<EquippedTreasureData> {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Node> goBG, goLock;
  Ptr<Text> txtLockLv;

  void SetData(const Ref<Record>& record) override;
  void SetLock(bool lock);
  void Start() override;
  void Render() override;

  // Fills a list with a row for each slot; locked ones come last.
  static void Fill(const Ptr<ListView>& list, const List<Ref<EquippedTreasureData>>& places);
};

class PanelTreasure : public UI {
 public:
  List<Ptr<Node>> objTabText, objTab;  // pages of slots
  Ptr<ListView> lstItems, lstEquippedTreasures;
  Ptr<PanelAbilityInfo> abilityInfo;
  List<Ref<ItemData>> itemList;
  List<Ref<EquippedTreasureData>> equippedList;
  int tabIdx = 0;

  void RefreshTreasureList(bool resetScroll);
  void OnClickTreasureTab(const Ptr<Node>& tab);
  void Start() override;

 private:
  void SelectPageTab(int page);
  void SendPageSwitch();
  void RefreshListAndReselectPage();
  void OnPageSwitched(const JSONObject& json, const Ref<cRequest>& request);
  void OnChanged() { RefreshTreasureList(true); }
  void OnItemUpdate();
  static void OpenCard(const Ref<ItemData>& treasure);
  int turning = -1;  // the requested page, until its reply comes
};

}  // namespace ostravel
