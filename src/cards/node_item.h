// An item's cell, used everywhere: in the bag, in shops, among rewards.
#pragma once

#include "engine/ui/layout.h"
#include "ui/list_view.h"

namespace ostravel {

// The time that an item saves or lasts, or the resources in it: "5m", "10k"; "" for others.
std::string ItemValueText(const JDItem& row);

class NodeItem : public ItemOf<ItemData> {
 public:
  Ref<JDItem> jdItem;
  Ptr<Node> objGainAni;
  Ptr<Image> imgItem;
  Ptr<Node> imgLockBg;
  Ptr<Image> imgFrame, imgBackground;
  Ptr<Node> imgEquip, imgUpgrade;
  Ptr<Text> txtNum, txtAmount;
  Ptr<Image> goSelectedFrame;
  Ptr<Node> goBoxNum, goBoxGrade, goBoxPiece, goBoxStatsBG, goBoxStats;
  Ptr<Row> skinStats;
  Ptr<Node> goEnchant;
  Ptr<Text> txtEnchant;
  Ptr<Node> goReddot, goNft;
  Ptr<Text> txtNumPiece;
  List<Ptr<Image>> imgStars, imgStats;
  Ptr<Node> goChoose, goCancel;

  void SetData(const Ref<Record>& record) override;
  void Render() override;
  bool Filter(const std::any& category) override;
  void Tooltip() override;
  void Start() override;

  void ShowWithoutAmount(int code);
  void GainAni(bool treasure);  // animates a rare gain
  void UpgradeVisible(bool visible) { bUpgradeVisible = visible; }
  void SetChooseImage(bool chosen);
  void StopUpdate();  // a reward, which changes of the bag don't affect
  void SetCancelCallback(Callback<Ref<ItemData>> callback);
  void ShowReddot(bool show) { SetVisible(goReddot, show); }

 private:
  void OnClickCancel() { cancelCallback(data); }
  void OnItemUpdate(const std::string&, const JSONObject&);
  void RenderNoSkinCell();  // the cell for "no skin"
  bool HasPiecesToMakeOrImprove() const;
  void RenderTreasure();
  void RenderSkin();
  void RenderPiece();
  void RenderPlainItem();
  void ShowOrHideSkinStats();
  void ShowNumberUnlessEmpty(const std::string& text);
  void ShowPieces(const std::string& text);
  bool stopUpdate = false, bUpgradeVisible = false, bCancel = false;
  Callback<Ref<ItemData>> cancelCallback;
};

// An item in the bag, marked as new until the player has seen it.
class NodeItemInven : public NodeItem {
 public:
  Ptr<Node> goGain;
  void Render() override;
  void Select() override;
};

}  // namespace ostravel
