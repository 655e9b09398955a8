// A player who takes part in a rally or helps to hold a building, with his troops. The list around
// the row decides whether he can be sent home or made the leader.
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
  std::string foId;  // where a garrison stands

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

// One of the player's own marches, in the list of all troops.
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

// A row that a tap unfolds: its height in both states, what only shows in the open one, and the
// arrow.
void Fold(Item& row, const Ptr<Node>& lower, const Ptr<Node>& arrow, float folded, float open);
// What a tap on such a row does: it unfolds within sight, or folds again.
void SwitchFold(Item& row);
// Marks all troops as chosen, since their cells show how many are. Returns their number.
int64_t ChooseAll(const List<Ref<TroopsData>>& troops);

}  // namespace ostravel
