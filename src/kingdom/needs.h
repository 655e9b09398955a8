// Rows for the costs and requirements of something.
#pragma once

#include "net/api.h"
#include "state/codes.h"
#include "ui/menu_rows.h"
#include "ui/tooltips.h"

namespace ostravel {

class NodeBuild;

// Crystals that may be spent without confirmation.
constexpr int kUnasked = Consts::Global::use_over_crystal - 1;
// Asks for confirmation above that. Passes on the price that the player has seen: if it rises
// meanwhile, the player is asked again.
void AskAboutCrystals(int price, Callback<int> spend);

// Asks whether to cancel a task. The dialog closes when the task is complete.
void AskToCancel(const Ref<TaskData>& task);

// Adds to a mutation the price that the player has seen: the goods, and crystals if it is done at
// once.
template <class Info>
APIService::Mutation AddShownPrice(const APIService::Mutation& mutation, const Info& info,
                                   bool instant) {
  return mutation.AddShownPrice(instant ? info.instantCrystal : 0, info.needs->items);
}

// A resource or item: owned and needed amount.
class NodeNeedResource : public Item {
 public:
  Ptr<Node> objImgCheck;
  Ptr<Image> imgResource;
  Ptr<Text> txtTitle, txtValue;
  Ref<NeedsItems> mData;
  void SetData(const Ref<Record>& record) override;
  void Render() override;
};

// A required building with its level. A tap shows the building to upgrade, or a free place for a
// new one.
class NodeNeedBuilding : public Item {
 public:
  Ptr<Node> objImgCheck;
  Ptr<NodeBuild> buildParts;
  Ptr<NodeArrowIndicator> arrow;  // at the unmet requirement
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

// Resources and items, updated with the player's goods.
class PanelNeedResource : public UI {
 public:
  Ptr<ListView> lstView;
  List<Ref<NeedsItems>> lst;
  void SetInfo(const List<Ref<NeedsItems>>& needs);
  void Start() override;

 private:
  void OnUpdate(const std::string&, const JSONObject&) { lstView->Set(lst); }
};

// The required buildings, as many as the panel has rows.
class PanelNeedBuilding : public UI {
 public:
  List<Ptr<NodeNeedBuilding>> lstNeedBuildingParts;
  void SetInfo(const List<Ref<NeedsBuildings>>& needs);
  bool ShowNotEnoughIndicator(bool show);  // false if all requirements are met
  bool WarnIfBuildingsMissing();  // shows and tells which requirement isn't met; false if all are
};

}  // namespace ostravel
