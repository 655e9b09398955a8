// Shows a new level of the lord with its rewards.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupLevelUpReward : public BackPopup, public GlobalMessage {
 public:
  Ptr<Text> txtTitle, txtLevel, txtOk, txtPoint;
  Ptr<Image> imgMain;
  Ptr<Node> objLevelUp, btnOk;
  Ptr<Node> objPoint;  // new points for masteries
  Ptr<ListView> lstReward;
  float mFadeTime = 0.3f, mMoveTime = 0.5f;

  void SetLoadLevelup(int level, const List<Ref<ItemData>>& rewards);
  void SetCastleLevelup(int level, const List<Ref<ItemData>>& rewards);
  void Start() override;

 private:
  void ShowRewards(const List<Ref<ItemData>>& rewards);
  Sequence WaitAndFadeOutBadge();
  Handler action;  // action of the button
};

}  // namespace ostravel
