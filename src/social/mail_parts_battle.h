// Reports of battles: who fought whom and where, what it cost both, and what made the difference.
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

// What a battle cost one side.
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

// Dragons that marched along stand before the troops.
void ShowDragons(const Ptr<ListView>& troops, const List<Ref<DragoData>>& dragos,
                 const Ref<DragoData>& drago);

// The blessings of both sides, side by side. Arrows tell where the player has more or less.
class PanelMailBoosts : public PanelMailPart {
 public:
  List<Ptr<ListView>> lstBoosts;  // the player's, then the opponent's
  void CompareValue();
  void SortValue();
  void Render() override;
};

// A list of [ability, kind, value] entries as UIBoost rows take it.
List<Ref<Value>> BoostRows(const List<List<float>>& boosts);

// A lord's skill that was used on somebody.
class PanelMailAttackSkill : public PanelMailPart {
 public:
  Ptr<NodeSkill> nodeSkill;
  Ptr<Text> txtName, txtDesc;
  void Render() override;

 protected:
  virtual bool TellsDuration() const { return false; }
};

class PanelMailDebuff : public PanelMailAttackSkill {
 protected:
  bool TellsDuration() const override { return true; }
};

class PanelMailWallInfo : public PanelMailPart {
 public:
  Ptr<Text> txtDurability;
  void SetData(const Ref<MailParam>& param) override;
};

// What each player of a rally brought home; the reader comes first.
class PanelMailItemInRally : public PanelMailPart {
 public:
  Ptr<ListView> lstItem;
  void Render() override;
};

// A battle for a place: on one side the player's kingdom, on the other the place that he attacked,
// or the kingdom that attacked his place. The template has a kingdom and a place on both sides;
// which of them show depends on the side on which the player fought.
class PanelMailPlaceBattle : public PanelMailPart {
 public:
  List<Ptr<Image>> imgArrow;
  Ptr<Image> imgAttack, imgDefense;
  List<Ptr<PanelMailKingdomSide>> kingdoms;
  Ptr<PanelMailKingdomSide> attacker;

 protected:
  void ShowSides(const List<Ptr<Node>>& ofKingdom, const List<Ptr<Node>>& ofPlace);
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
  List<Ref<EquippedTreasureData>> Places(int side) const;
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
