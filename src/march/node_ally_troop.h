// A row for a player in a rally or garrison, with his troops. The list decides whether he can be
// sent home or made the leader.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeDrago;
class NodeProfileImg;

class NodeAllyTroop : public ItemOf<RallyTroopsData> {
 public:
  Ptr<Node> goLower, btnLeader, btnWithdraw, imgStation;
  Ptr<ListView> lstTroop;
  Ptr<Text> txtName, txtTroop, txtStation, txtTime;
  Ptr<Image> imgUpperBg, imgToggle;
  Ptr<Slider> barTime;
  Ptr<NodeDrago> nodeDrago;
  Ptr<NodeProfileImg> nodeProfileImg;
  std::string foId;  // place of a garrison

  void SetFoId(const std::string& id) { foId = id; }
  void SetLeader(bool visible) { SetVisible(btnLeader, visible); }
  void SetWithdraw(bool visible) { SetVisible(btnWithdraw, visible); }
  void Select() override;
  void Start() override;
  void Render() override;
  void RenderTime();

 private:
  void OnClickLeader();
  void OnClickWithdraw();
};

// A row for one of the player's own marches.
class NodeProfileTroops : public ItemOf<MarchObject> {
 public:
  Ptr<Node> goLower, traImgToggle;
  Ptr<ListView> lstTroop;
  Ptr<Image> imgThumb;
  Ptr<Text> txtName, txtTroop, txtLoc;
  Ptr<NodeDrago> nodeDrago;

  void SetData(const Ref<Record>& record) override;
  void Select() override;
  void Start() override;
  void Render() override;
};

// Sets up a row that a tap expands: its height in both states, the part that only shows when it is
// open, and the arrow.
void Fold(Item& row, const Ptr<Node>& lower, const Ptr<Node>& arrow, float folded, float open);
// Expands such a row and scrolls to it, or closes it.
void ToggleExpanded(Item& row);
// Selects all troops, since their cells show the selected number. Returns the total.
int64_t SelectAll(const List<Ref<TroopsData>>& troops);

}  // namespace ostravel
