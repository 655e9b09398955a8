// Reports of scouts about a kingdom, field, shrine or building, with the troops inside.
#pragma once

#include "social/mail_sides.h"

namespace ostravel {

class PanelMailSpy : public PanelMailPart {
 public:
  Ptr<PanelMailKingdomSide> user;
  Ptr<Text> txtDurability, txtAttack, txtDefense;
  void Render() override;
};

class PanelMailSpyTroopsInfo : public PanelMailPart {
 public:
  Ptr<Text> txtTroopTitle, txtEnemyTotal;
  Ptr<ListView> lstEnemyTroops;
  void Render() override;

 private:
  void Show(const char* title, const List<Ref<TroopsData>>& troops, int64_t total);
};

class PanelMailSpyBoosts : public PanelMailPart {
 public:
  List<Ptr<ListView>> lstBoosts;
  void Render() override;
};

class PanelMailSpyFieldResource : public PanelMailPart {
 public:
  Ptr<PanelMailKingdomSide> user;
  Ptr<PanelMailResourceSide> resource;
  void Render() override;
};

// A site held by an alliance or continent, with the leader of its garrison.
class PanelMailSpyTitle : public PanelMailPart {
 public:
  Ptr<Text> txtLocation, txtLeaderName, txtLeaderPower, txtAllianceName, txtPower, txtWorldName;
  Ptr<NodeProfileImg> nodeLeaderProfile;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Image> imgWorld;  // for continents, which have no flag
  Ptr<Node> goLeader, goNoLeader, goWorld, goNoWorld;
  void Start() override;

 protected:
  virtual List<int> GetLocation() const = 0;
  void ShowHolder(const Ref<AllianceData>& holder, int64_t power);
  void ShowGarrisonLeader(
      const Ref<MailKingdomData>& leader);  // null: shows that there is no leader
};

class PanelMailSpyShrineTitle : public PanelMailSpyTitle {
 public:
  Ptr<Image> imgShrine;
  Ptr<Text> txtShrineNameInLeader, txtShrineNameInNoLeader, txtWorldPower;
  Ptr<Node> goInSiege, goNotSiege;
  void Render() override;

 protected:
  List<int> GetLocation() const override;
};

class PanelMailSpyBuildingTitle : public PanelMailSpyTitle {
 public:
  Ptr<Image> imgBuilding;
  Ptr<Text> txtBuildingNameInLeader, txtBuildingNameInNoLeader;
  Ptr<Node> goAlliance;
  void Render() override;

 protected:
  List<int> GetLocation() const override;
};

}  // namespace ostravel
