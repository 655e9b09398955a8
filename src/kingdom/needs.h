// What something costs and what it brings, a row for each thing.
#pragma once

#include "net/price.h"
#include "state/codes.h"
#include "ui/menu_rows.h"
#include "ui/tooltips.h"

namespace ostravel {

class NodeBuild;

// Crystals that an action takes without a question.
constexpr int kUnasked = Consts::Global::use_over_crystal - 1;
// Asks about more. Yes hands on the price that the player has read: what has become dearer
// meanwhile is asked about again.
void AskAboutCrystals(int price, Callback<int> spend);

// Asks whether to call a task off. The question goes when the task is done.
void AskToCancel(const Ref<TaskData>& task);

// An order for what the player has read: the goods that it needs and, when it is done at once, the
// crystals.
template <class Info>
APIService::Sent Priced(const APIService::Sent& order, const Info& info, bool instant) {
  return APIService::Priced(order, instant ? info.instantCrystal : 0, info.needs->items);
}

// A resource or item: owned against needed.
class NodeNeedResource : public Item {
 public:
  Ptr<Node> objImgCheck;
  Ptr<Image> imgResource;
  Ptr<Text> txtTitle, txtValue;
  Ref<NeedsItems> mData;
  void SetData(const Ref<Record>& record) override;
  void Render() override;
};

// A building that must have a certain level. A tap leads to the building that must be upgraded, or
// to a free place for a new one.
class NodeNeedBuilding : public Item {
 public:
  Ptr<Node> objImgCheck;
  Ptr<NodeBuild> buildParts;
  Ptr<NodeArrowIndicator> arrow;  // at what holds the player up
  Ptr<Text> txtLv;
  Ref<NeedsBuildings> mData;
  void SetInfo(const Ref<NeedsBuildings>& needs);
  bool IsMet() const;
  void ShowNotEnoughIndicator(bool show);
  void SetData(const Ref<Record>& record) override;
  void Select() override;
  void Start() override;
  void Render() override;
};

// Resources and items; keeps up with what the player owns.
class PanelNeedResource : public UI {
 public:
  Ptr<ListView> lstView;
  List<Ref<NeedsItems>> lst;
  void SetInfo(const List<Ref<NeedsItems>>& needs);
  void Start() override;

 private:
  void OnUpdate(const std::string&, const JSONObject&) { lstView->Set(lst); }
};

// The buildings that are needed, as many as the panel has rows.
class PanelNeedBuilding : public UI {
 public:
  List<Ptr<NodeNeedBuilding>> lstNeedBuildingParts;
  void SetInfo(const List<Ref<NeedsBuildings>>& needs);
  bool ShowNotEnoughIndicator(bool show);  // false where all stand
  bool Refuse();  // points at what must grow first, and says so; false where all stand
};

}  // namespace ostravel
