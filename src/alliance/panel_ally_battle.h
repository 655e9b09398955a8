// The alliance's battles: rallies, attacks and scouts of friends and enemies. A tap on a friend's
// rally opens the window to join it.
#pragma once

#include "alliance/pages.h"
#include "state/codes.h"
#include "ui/ui.h"

namespace ostravel {

class PreListView;

class PanelAllyBattle : public UI {
 public:
  List<Ptr<Node>> lstCheckbox, lstImgCheck;  // filter by kind
  Ptr<PreListView> lstBattle;
  Ptr<Node> objText;
  List<Ref<AllianceBattleData>> filterData;

  void Start() override;
  void Render() override;
  void RenderCheckBox();
  void FilterData();
  void OnClickCheckBox(int index);
  void OnUpdateBattleList();

 private:
  void OnList();
  void RemoveEndedAndRefetch();
  void RefetchIfCountChanged();
  DotNumber count{Consts::ReddotIdx::alliance_battle};
  double asked = 0;
  bool known = false;  // the list has been loaded
};

}  // namespace ostravel
