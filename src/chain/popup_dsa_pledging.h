// Pledges DOV for a higher VIP level.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

struct PledgingInfo : Record {
  int64_t balance = 0;
  int level = 0;
  int64_t pledged = 0, unpledging = 0;  // `unpledging` is being returned to the player
};

class PopupDsaPledging : public BackPopup {
 public:
  Ptr<ListView> lstDsaPledging;
  Ptr<Text> txtDsa, txtPledgedDsa;
  Ptr<Input> inputAmount;
  Ptr<Node> btnMinus, btnPlus, btnUnpledging;
  Ref<PledgingInfo> data;
  int amount = 0;

  void Start() override;
  void Render() override;
  void Hide() override;

 private:
  void Load();
  void OnInfo(const JSONObject& json);
  void StoreTypedAmount(int64_t typed);
  void AskToChangePledge(int sign);
  void OnPledgeChanged(const JSONObject& json);
  void ShowTokensInBag();
  void HighlightOwnLevelAndScrollIfNew();
  void ShowTokensAndRefetchUnpledging();
  int shownLevel = 0;
};

// The confirmation, with the amount.
class PopupDsaPledgingProceed : public BackPopup {
 public:
  Ptr<Text> txtTitle;
  Ptr<NodeItem> nodeItem;
  Ptr<Node> btnProceed;
  Handler handler;

  void SetData(const std::string& title, int amount, Handler yes);
  void Start() override;
};

class NodeDsaVipLevel : public Item {
 public:
  Ptr<Image> imgBgLv, imgBgPledging, imgLine;
  Ptr<Text> txtLv, txtPledging;
  Ref<JDDsaVipBonus> dsaVipBonusData;

  void SetData(const Ref<Record>& record) override;
  using Item::SetSelect;
  void SetSelect();  // marks the player's level
};

}  // namespace ostravel
