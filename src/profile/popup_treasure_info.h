// The card of one of the player's treasures: it is made here, worn and raised.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class objSpineAni;

// A power, which grows in five steps. The row's place in the list is its slot.
class NodeTreasureAbility : public ItemOf<ItemData> {
 public:
  Ptr<Node> goPanelStar;
  List<Ptr<Node>> goStars;
  Ptr<Node> objStar;  // one sign in place of all five stars, at the highest level
  Ptr<Text> txtDesc;
  Ptr<Node> btnUpgrade;
  Ptr<Text> txtUpgradeCost;
  Ptr<Node> txtMax;

  void Start() override;
  void Render() override;

 private:
  int Level() const;
  int Cost() const;
  void OnClick();
  void OnClickUpgrade();
  void OnRaised();
};

// What a star brings.
class NodeMasterBonus : public ItemOf<ItemData> {
 public:
  Ptr<Node> objLock;
  Ptr<Text> txtDesc;
  Ptr<Image> imgSkill, imgSkillUnlock;

  void Start() override;
  void Render() override;
};

class PopupTreasureInfo : public BackPopup {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtName;
  Ptr<Node> imgEquip;
  Ptr<Image> imgItem;
  Ptr<objSpineAni> spineEffect, spineStar;
  Ptr<Image> imgPiece;
  Ptr<Text> txtPiece;
  Ptr<Node> btnCharge, btnCompose, btnEquip;
  Ptr<Text> txtEquip;
  Ptr<ListView> lstTreasureBoost, lstMasterBonus;
  List<Ptr<Node>> imgMasterBonusStar;
  Ref<ItemData> data;
  std::string strNowVal;  // the pieces that were shown last

  void SetInfo(const Ref<ItemData>& treasure) { data = treasure; }
  void Start() override;
  void Render() override;

 private:
  void ShowOwned(int grade);
  void ShowPieces(int grade);
  void OnItemUpdate();
  void OnClickEquip();
  void OnEquipped(const JSONObject& json);
  void OnClickCharge();
};

}  // namespace ostravel
