#include "profile/popup_level_up_reward.h"

#include "engine/ui/tween.h"
#include "profile/popup_mastery.h"
#include "services/common.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/list_view.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupLevelUpReward, BackPopup, txtTitle, txtLevel, txtOk, txtPoint, imgMain, objLevelUp,
       btnOk, objPoint, lstReward)

void PopupLevelUpReward::SetLoadLevelup(int level, const List<Ref<ItemData>>& rewards) {
  SetText(txtTitle, Common::GetI2Text("lord_level_up"));
  SetText(txtLevel, Common::GetI2Text("lordLevel", level));
  SetText(txtOk, Common::GetI2Text("mastery_go"));
  SetImage(imgMain, "Image/img/img_lord_001");
  SetButtonImages(btnOk, "Image/btn/btn80_green");
  ShowRewards(rewards);
  auto lord = Data()->kingdom->lord;
  SetVisible(objPoint, lord && lord->point > 0);
  SetText(txtPoint, lord ? lord->point : 0);
  action = Handler::Detached([] {
    auto open = Core::ui()->Get<PopupMastery>();
    if (open && open->isMine) return;  // the player's profile is open
    if (auto mastery = Core::ui()->Open<PopupMastery>()) mastery->SetMastery(Data()->kingdom->_id);
  });
  constexpr float kRise = 40, kGrow = 1.5f;
  Node* badge = objLevelUp.get();
  const Vec3 at = badge->position();
  tween::Move(badge, {at.x, at.y + kRise}, mMoveTime).Ease(Easing::kLinear);
  tween::Scale(badge, kGrow, mMoveTime).Ease(Easing::kLinear);
  Run(WaitAndFadeOutBadge());
}

void PopupLevelUpReward::SetCastleLevelup(int level, const List<Ref<ItemData>>& rewards) {
  SetText(txtTitle, Common::GetI2Text("castle_level_up"));
  SetText(txtLevel, Common::GetI2Text("Level") + " " + std::to_string(level));
  SetText(txtOk, Common::GetI2Text("CLAIM"));
  SetImage(imgMain, "Image/Icon/icon_build/icon_40100101");
  SetButtonImages(btnOk, "Image/btn/btn80_blue");
  ShowRewards(rewards);
  SetVisible(objPoint, false);
}

// Scales the rewards of several levels to the screen's width.
void PopupLevelUpReward::ShowRewards(const List<Ref<ItemData>>& rewards) {
  lstReward->Set(rewards);
  lstReward->ScrollToTop();
}

void PopupLevelUpReward::Start() {
  AddClick(btnOk, [this] {
    auto next = action;
    Close();
    next();
  });
}

Sequence PopupLevelUpReward::WaitAndFadeOutBadge() {
  co_await Seconds(mMoveTime - mFadeTime);
  tween::Fade(objLevelUp.get(), 0, mFadeTime);
  co_await Seconds(mFadeTime);
  SetVisible(objLevelUp, false);
}

}  // namespace ostravel
