// Parts of battle reports: the sides, their losses, and their bonuses.
#pragma once

#include "cards/node_drago.h"
#include "cards/node_skill.h"
#include "profile/popup_mastery.h"
#include "social/mail_sides.h"

namespace ostravel {

class PanelMailKingdom : public PanelMailPart {
 public:
  List<Ptr<Image>> imgArrow;
  Ptr<Image> imgAttack, imgDefense;
  Ptr<PanelMailKingdomSide> user, enemy;
  void Render() override;
};

// The losses of one side.
class PanelMailBattleTroopsSide : public UI {
 public:
  Ptr<Node> btnMore, goWall;
  Ptr<Image> imgResult;
  Ptr<Text> txtTroops, txtWounded, txtDeath, txtSurvived, txtDurability, txtPowerLost,
      txtTroopsLost;
  Ref<MailParam> data;
  int side = 0;

  void SetData(const Ref<MailParam>& param, int which);
  void Start() override;
  void Render() override;

 private:
  bool IsKnown() const;
  void ShowLosses();
  void ShowWall();
};

class PanelMailBattleTroops : public PanelMailPart {
 public:
  Ptr<PanelMailBattleTroopsSide> user, enemy;
  void SetData(const Ref<MailParam>& param) override;
};

class PanelMailTroopsInfo : public PanelMailPart {
 public:
  Ptr<ListView> lstUserTroops, lstEnemyTroops;
  Ptr<Text> txtUserTotal, txtEnemyTotal;
  static List<Ref<TroopsData>> GetList(const List<Ref<MailTroopsData>>& side);
  static int64_t GetTotal(const List<Ref<MailTroopsData>>& side);
  void Render() override;

 private:
  void ShowSide(const Ptr<ListView>& list, const Ptr<Text>& total, int side) const;
};

// Adds dragons before the troops.
void ShowDragons(const Ptr<ListView>& troops, const List<Ref<DragoData>>& dragos,
                 const Ref<DragoData>& dragoIfListEmpty);

// The buffs of both sides. Arrows show where the player has more or less.
class PanelMailBoosts : public PanelMailPart {
 public:
  List<Ptr<ListView>> lstBoosts;  // of the player, then of the opponent
  void CompareValue();
  void SortValue();
  void Render() override;
};

// Converts [ability, kind, value] entries for UIBoost rows.
List<Ref<Value>> BoostRowsOfOneSide(const List<List<float>>& boosts);

// A lord's skill that was used against somebody.
class PanelMailAttackSkill : public PanelMailPart {
 public:
  Ptr<NodeSkill> nodeSkill;
  Ptr<Text> txtName, txtDesc;
  void Render() override;

 protected:
  virtual bool HasDuration() const { return false; }
};

class PanelMailDebuff : public PanelMailAttackSkill {
 protected:
  bool HasDuration() const override { return true; }
};

class PanelMailWallInfo : public PanelMailPart {
 public:
  Ptr<Text> txtDurability;
  void SetData(const Ref<MailParam>& param) override;
};

// The loot of each participant of a rally; the reader comes first.
class PanelMailItemInRally : public PanelMailPart {
 public:
  Ptr<ListView> lstItem;
  void Render() override;
};

// A battle for a place: the player's kingdom on one side, and on the other the place that he
// attacked, or the kingdom that attacked his place. The template has a kingdom and a place on both
// sides, of which one is shown.
class PanelMailPlaceBattle : public PanelMailPart {
 public:
  List<Ptr<Image>> imgArrow;
  Ptr<Image> imgAttack, imgDefense;
  List<Ptr<PanelMailKingdomSide>> kingdoms;
  Ptr<PanelMailKingdomSide> attacker;

 protected:
  void ShowSides(const List<Ptr<Node>>& kingdomOfSide, const List<Ptr<Node>>& placeOfSide);
};

class PanelMailFieldResource : public PanelMailPlaceBattle {
 public:
  List<Ptr<PanelMailResourceSide>> resources;
  List<Ptr<Node>> panelKingdoms, panelResources;
  void Render() override;
};

class PanelMailTreasureList : public PanelMailPart {
 public:
  Ptr<ListView> lstvMyTreasures, lstvEnemyTreasures;
  List<Ref<EquippedTreasureData>> lstMyEquipped, lstEnemyEquipped;
  void Start() override;
  void Render() override;

 private:
  void OnSelectMy() { OpenSelected(lstvMyTreasures); }
  void OnSelectEnemy() { OpenSelected(lstvEnemyTreasures); }
  static void OpenSelected(const Ptr<ListView>& list);
  List<Ref<EquippedTreasureData>> TreasureSlots(int side) const;
};

class PanelMailMastery : public PanelMailPart {
 public:
  List<Ptr<NodeMasteryGroup>> lstMyMasteryroup, lstEnemyMasteryroup;
  Ptr<Text> txtMyLordLevelTitle, txtMyLordLevel, txtEnemyLordLevelTitle, txtEnemyLordLevel;
  void Wake() override;
  void Render() override;

 private:
  static void ShowSide(const Ref<MasteryMailData>& mastery,
                       const List<Ptr<NodeMasteryGroup>>& tiles, const Ptr<Text>& title,
                       const Ptr<Text>& level);
};

}  // namespace ostravel
