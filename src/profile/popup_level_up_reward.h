// The lord has risen a level.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupLevelUpReward : public BackPopup, public GlobalMessage {
 public:
  Ptr<Text> txtTitle, txtLevel, txtOk, txtPoint;
  Ptr<Image> imgMain;
  Ptr<Node> objLevelUp, btnOk;
  Ptr<Node> objPoint;  // what the lord can learn now
  Ptr<ListView> lstReward;
  float mFadeTime = 0.3f, mMoveTime = 0.5f;

  void SetLoadLevelup(int level, const List<Ref<ItemData>>& rewards);
  void SetCastleLevelup(int level, const List<Ref<ItemData>>& rewards);
  void Start() override;

 private:
  void ShowRewards(const List<Ref<ItemData>>& rewards);
  Sequence FadeBadge();
  Handler action;  // where the button leads
};

}  // namespace ostravel
