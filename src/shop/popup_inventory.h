// The player's bag, to look at items and use them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class FullTabPopup;
class NodeItem;

class PopupInventory : public MainPopup {
 public:
  enum Tab { kResources, kBoosts, kSpeedups, kOthers };
  int firstTab = kResources;  // set by callers to show a certain kind of items
  Ptr<ListView> lstItem;
  Ptr<FullTabPopup> tab;
  Ptr<NodeItem> nodeSelectedItem;
  Ptr<Text> txtSelectedItemName, txtSelectedItemDesc;
  Ptr<Node> btnMinus, btnPlus;
  Ptr<Input> inputField;
  Ptr<Node> btnMax, btnUse, boxUseAll, btnUse2, btnUseAll, btnExchangeOsva, btnExchangeWOsva,
      btnExchangeDsa, contents, boxSelectAmount, goEmptyItems, goMain;
  Ptr<Node> goDetail;  // details of the selected item
  int selectedTabIdx = -1, selectedItemIdx = -1, selectedAmount = 1;
  Ref<ItemData> selectedItemData;

  void OnTutorialItemUpdate() { OnItemUpdate(); }  // an item was used in a lesson
  void Start() override;
  void OnDestroy() override;
  void OnResync() override;

 private:
  // --- the list
  void ClearRedDotIfOthersTabOpen();
  void OnTab();
  void OnSelect();
  void OnItemList() { Show(); }
  void OnItemUpdate();
  void Show() { Show(FilterList(selectedTabIdx + 1)); }  // keeps the selection
  void Show(const List<Ref<ItemData>>& items);
  void AutoSelect();
  static List<Ref<ItemData>> FilterList(int category);
  void SetAmount(int64_t amount);

  // --- using an item
  void OnClickUseItem();
  void OnClickUseItemALL();
  bool OpenLandsForDeed();
  void UseItem();
  void UseWithBuffConfirmation(int64_t amount);
  void UseAndCloseIfSummoning(int64_t amount);
  Handler UseOnYes(int64_t amount,
                   void (PopupInventory::*use)(int64_t) = &PopupInventory::UseAndCloseIfSummoning);
  void Confirm(const std::string& text, Handler action, const std::string& title = "");
  void OnItemUse(const JSONObject& json);
  void OnTeleport(const JSONObject& json);
  void ShowCastleOnMap();
  List<int> home;  // place of the castle when the bag was opened

  // --- withdrawing tokens
  struct Taken {
    std::string itemId;
    int amount = 0;   // DOV
    int network = 0;  // for OSVA; 2 means that the wrapped token arrives
  };
  void OpenOsvaWithdrawal(int network);
  void OpenDstWithdrawal();
  void AskToWithdraw(const JSONObject& json);
  void WithdrawAndClose(const Taken& what, const std::string& wallet);
  Taken taken;
};

// A cell of the bag with a number.
class UIInventory : public Item {
 public:
  int data = 0;
  void SetData(const Ref<Record>& record) override;
};

}  // namespace ostravel
