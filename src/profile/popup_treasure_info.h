// The card of a treasure, to make, wear and upgrade it.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class objSpineAni;

// A row for a power with five steps. Its index is the power's slot.
class NodeTreasureAbility : public ItemOf<ItemData> {
 public:
  Ptr<Node> goPanelStar;
  List<Ptr<Node>> goStars;
  Ptr<Node> objStar;  // shown at the highest level, in place of five stars
  Ptr<Text> txtDesc;
  Ptr<Node> btnUpgrade;
  Ptr<Text> txtUpgradeCost;
  Ptr<Node> txtMax;

  void Start() override;
  void Render() override;

 private:
  int Level() const;
  int PiecesNeeded() const;
  void OnClick();
  void OnClickUpgrade();
  void RefreshFromState();
};

// A row for the bonus of a star.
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
  std::string strNowVal;  // last rendered number of pieces

  void SetInfo(const Ref<ItemData>& treasure) { data = treasure; }
  void Start() override;
  void Render() override;

 private:
  void ShowOwnedPiecesAndEquipButton(int colorGrade);
  void ShowPiecesToCompose(int grade);
  void OnItemUpdate();
  void EquipOrUnequipAndClose();
  void OpenPieceExchange();
};

}  // namespace ostravel
