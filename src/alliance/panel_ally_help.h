// Members speed up each other's construction and research.
#pragma once

#include "alliance/pages.h"
#include "state/codes.h"
#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

class PanelAllyHelp : public UI {
 public:
  Ptr<ListView> lstItem;
  Ptr<Node> btnHelpAll, goNoHelp;
  Ptr<Text> txtTodayHP, txtExpired;
  Ptr<Slider> barHP;
  List<Ref<HelpItemData>> helpItemList;  // the player's own requests first
  Ref<HelpListData> data;

  void Start() override;
  void Render() override;
  void CountDownDailyLimitThenRefetch();

 private:
  void RefetchIfCountChanged();
  void OnHelpList(const JSONObject& json);
  DotNumber count{Consts::ReddotIdx::alliance_help};
  Expiry ending;
};

class NodeHelpItem : public ItemOf<HelpItemData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Image> imgBG;
  Ptr<Text> txtKingdomName, txtTaskDesc, txtProgress, txtReduceTime;
  Ptr<Slider> barProgress;
  void Render() override;
};

}  // namespace ostravel
