// Rows and cells in reports: shrines, goods, troops, places and rankings.
#pragma once

#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

// A shrine and its alliance.
class NodeMailAlly : public ItemOf<ShrineData> {
 public:
  Ptr<Node> panelAlly;
  Ptr<Image> imgOutLine;
  Ptr<Text> txtShrineName, txtAllyName, txtAllyTag;
  Ptr<NodeAllianceFlag> nodeFlag;
  void Render() override;
};

// A continent after the war, with the prizes for its players.
class NodeMailCvCResult : public ItemOf<BFResultData> {
 public:
  Ptr<Text> txtRank, txtContinent;
  Ptr<Image> imgRank, bgContinent, imgBG, imgBonus;
  Ptr<ListView> lstBaseRewards, lstBonusRewards;
  void Render() override;
};

class NodeMailItem : public ItemOf<ItemData> {
 public:
  Ptr<Image> imgIcon, imgBackground, imgFrame;
  Ptr<Text> txtSize, txtValue;
  void Start() override;  // a tap shows the item's description
  void Render() override;
};

// An object that scouts have found; a tap shows it on the map.
class NodeMailSearchResult : public ItemOf<FieldObject> {
 public:
  Ptr<Text> txtTitle, txtLocation, txtDistance;
  Ptr<Image> imgMonster, imgResource;
  Ptr<Node> btnGo;
  void Start() override;
  void Render() override;
};

// All troops of a participant.
class NodeMailTroops : public ItemOf<MailTroopsData> {
 public:
  Ptr<ListView> lstTroops;
  void Render() override;
};

// A resource by its index; hidden if there is none of it.
class UIResource : public UI {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtValue;
  void SetData(int type, int64_t amount);
};

class NodeMailAllyMemberRanking : public UI {
 public:
  Ref<EventRankingItem> data;
  Ptr<Image> imgBG, imgRank;
  Ptr<Text> txtRank, txtName, txtPoint;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<ListView> lstRewards;
  void SetData(const Ref<EventRankingItem>& item);  // null for the player without a rank
  void Render() override;

 private:
  bool IsPlayerOrHisAlliance() const;
};

}  // namespace ostravel
