// Reports about contested sites: shrines and buildings.
#pragma once

#include "social/mail_parts_battle.h"

namespace ostravel {

class PanelMailShrineBattle : public PanelMailPlaceBattle {
 public:
  List<Ptr<PanelMailShrineSide>> shrines;
  List<Ptr<Node>> goKingdoms, goShrines;
  void Render() override;
};

class PanelMailBuildingBattleTitle : public PanelMailPlaceBattle {
 public:
  List<Ptr<PanelMailBuildingSide>> buildings;
  List<Ptr<Node>> goKingdoms, goBuildings;
  void Render() override;
};

class PanelMailShrineBattleTroops : public PanelMailBattleTroops {};
class PanelMailBuildingBattleDashboard : public PanelMailBattleTroops {};

// Shrines of one rank, each with its alliance.
class PanelMailShrineResultGroup : public UI {
 public:
  Ptr<Node> traPanelList;
  Ptr<ListView> lstView;
  List<Ref<ShrineData>> data;
  void SetData(const List<Ref<ShrineData>>& shrines);
};

// The new king and the holders of all shrines after the sieges.
class PanelMailShrineResult : public PanelMailPart {
 public:
  Ptr<NodeProfileImg> kingProfileImg;
  Ptr<Text> txtKingVacancy, txtKingTitle, txtKingName;
  List<Ptr<PanelMailShrineResultGroup>> panelMailShrineResultGroups;
  void Render() override;

 private:
  void ShowKing(const Ref<KingdomData>& king);
};

}  // namespace ostravel
