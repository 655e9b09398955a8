// Rows for the participants of a rally: their troops, and later their share of the loot.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

// A participant; a tap shows his troops. The first one is the leader.
class NodeRallyAllyTroop : public ItemOf<RallyTroopsData> {
 public:
  Ptr<Node> goLower;
  Ptr<ListView> lstTroop;
  Ptr<Text> txtName, txtTroop;
  Ptr<Image> imgUpperBg, imgToggle;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Node> objImgLeader;

  void Select() override;
  void Start() override;
  void Render() override;
};

// A small cell for one kind of his troops.
class NodeAllyBattleTroop : public ItemOf<TroopsData> {
 public:
  Ptr<Text> txtAmount;
  Ptr<Image> imgTroop;

  void Start() override { Render(); }
  void Render() override;
};

class NodeGainItemsInRally : public ItemOf<RallyItemData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName;
  Ptr<ListView> lstItems;

  void Render() override;
};

}  // namespace ostravel
