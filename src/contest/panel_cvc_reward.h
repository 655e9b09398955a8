// The prizes of the war.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelCVCReward : public UI {
 public:
  Ptr<ListView> lstRewards;
  void Start() override;
  void Render() override;
};

class NodeCVCReward : public ItemOf<CvCRewardData> {
 public:
  Ptr<Text> txtTitle;
  Ptr<Image> imgTitle;
  Ptr<ListView> lstRewards;
  void Render() override;
};

}  // namespace ostravel
