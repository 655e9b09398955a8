// The alliance's wars: rallies, attacks and scouts, from friends and against them. A tap on a
// friend's rally leads to a place in it.
#pragma once

#include "alliance/pages.h"
#include "state/codes.h"
#include "ui/ui.h"

namespace ostravel {

class PreListView;

class PanelAllyBattle : public UI {
 public:
  List<Ptr<Node>> lstCheckbox, lstImgCheck;  // what the player wants to see
  Ptr<PreListView> lstBattle;
  Ptr<Node> objText;
  List<Ref<AllianceBattleData>> filterData;

  void Start() override;
  void Render() override;
  void RenderCheckBox();
  void FilterData();
  void OnClickCheckBox(int index);
  void OnUpdateBattleList();
  void Follow() { Fetch(nullptr); }

 private:
  void Fetch(const Ptr<Node>& area);
  void OnList(const JSONObject& json);
  void OnOver();
  void OnCount();
  NewsCount count{Consts::ReddotIdx::alliance_battle};
  double asked = 0;
  bool known = false;  // the server has told of all wars
};

}  // namespace ostravel
