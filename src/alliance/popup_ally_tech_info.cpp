#include "alliance/popup_ally_tech_info.h"

#include <algorithm>

#include "alliance/pages.h"
#include "alliance/panel_ally_tech.h"
#include "engine/data/mapper.h"
#include "engine/ui/tween.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tooltips.h"

namespace ostravel {

FIELDS(PopupAllyTechInfo, BackPopup, pnlAction, btnRecommend, txtName, slPoint, txtPoint, slCount,
       txtCount, slLeftTime, txtLeftTime, imgIcon, txtBeforeLv, imgArrow, txtAfterLv, mAbilityInfo,
       slValue, txtValue, panelDonation, txtOngoingDesc, slDonationPoint, txtDonationPointValue,
       panelTime, slTime, txtTime, panelMaxLevelDesc, txtTitleDesc, btnCrystal, txtCrystalValue,
       btnDonation, imgDonation, txtDonationValue, btnDonationAll, imgDonationAll,
       txtDonationAllValue, objPanelSkill, btnOk, objAction)
FIELDS(PanelDonationPoint, UI, txtDonationPoint)

using Status = Consts::ResearchStatus;
using Gift = Consts::DonateType;

constexpr int kAll = -1;  // all remaining donations

void PopupAllyTechInfo::SetInfo(const Ref<JDResearch>& row) {
  mResearchAllyJDData = row.As<JDResearchAlly>();
}

void PopupAllyTechInfo::Start() {
  AddClick(btnRecommend, [this] {
    if (mData && !mData->recommend)
      Mutate([this] { return APIService::AllianceResearchRecommend(techCode); },
             &PopupAllyTechInfo::ShowAsRecommended, &PopupAllyTechInfo::Refetch);
  });
  AddClick(btnCrystal, [this] { Donate(Gift::gold); });
  AddClick(btnDonation, [this] { Donate(Gift::resource); });
  AddClick(btnDonationAll, [this] { Donate(kAll); });
  AddClick(btnOk, &PopupAllyTechInfo::Hide);
  EveryFixedFrame(Handler(this, &PopupAllyTechInfo::ShowCountdownsThenRefetch));
  Listen("s/alliance/own", &PopupAllyTechInfo::Hide);  // the player has left the alliance
  techCode = mResearchAllyJDData->code;
  // Friends donate, too
  WatchQuery(pnlAction, [this] { return APIService::AllianceResearchInfo(techCode); },
             &PopupAllyTechInfo::OnInfo, {"s/alliance/level/update"});
}

void PopupAllyTechInfo::Hide() {
  if (node()->destroyed()) return;
  BackPopup::Hide();
  if (auto* trees = Find<PanelAllyTech>()) trees->Refetch();
}

void PopupAllyTechInfo::OnClickSkill(int code) {
  techCode = code;
  FetchArea(pnlAction);
}

void PopupAllyTechInfo::OnInfo(const JSONObject& json) {
  ending.IgnorePastEnds();
  mData = Read<AllianceResearchInfo>(json);
  const bool full = mData->status == Status::max_level;
  mResearchAllyJDData = Table::GetResearchAllyInfo(techCode, mData->level - (full ? 1 : 0));
  if (mData->task) totalTaskTime = float(mData->task->time);
  Render();
}

// --- drawing

void PopupAllyTechInfo::Render() {
  if (!mData || !mResearchAllyJDData) return;
  SetVisible(pnlAction, true);
  ColorStarIfRecommended();
  SetImage(imgIcon, Core::res()->GetResearchIcon(techCode));
  SetText(txtName, Core::res()->GetResearchName(techCode));
  const int level = mData->level - 1, most = mResearchAllyJDData->max_level;
  SetText(txtBeforeLv, "Lv." + std::to_string(level));
  SetText(txtAfterLv, "Lv." + std::to_string(mData->level));
  SetText(txtValue, std::to_string(level) + "/" + std::to_string(most));
  slValue->SetValue(most > 0 ? float(level) / float(most) : 0);
  Donations(*mData).Show(slPoint, txtPoint, slCount, txtCount);
  RenderAbilities();
  RenderState();
  ShowCountdownsThenRefetch();
}

void PopupAllyTechInfo::ColorStarIfRecommended() {
  for (auto& image : btnRecommend->AllHereOrBelow<Image>())
    SetGrayscale(image->node(), !mData->recommend);
}

void PopupAllyTechInfo::RenderAbilities() {
  auto now = Table::GetResearchAllyInfo(techCode, mData->level - 1);
  auto next = Table::GetResearchAllyInfo(techCode, mData->level);
  if (mData->status == Status::max_level || mData->level == 1 || !next)
    return mAbilityInfo->SetInfo(now->GetAbilities());
  mAbilityInfo->SetInfo(next->GetAbilities());
  mAbilityInfo->SetCurInfo(now->GetAbilities());
}

void PopupAllyTechInfo::RenderState() {
  const int status = mData->status;
  const bool open = status == Status::can_learn || status == Status::can_donation;
  const bool full = status == Status::max_level, learning = status == Status::in_learning;
  if (!open && !full && !learning && status != Status::not_enough_condition) return;
  const bool running =
      learning && mData->task && mData->task->param["current"]["code"].Int() == techCode;
  SetVisible(panelDonation, !full && !running);
  SetVisible(txtOngoingDesc, learning && !running);
  SetVisible(panelTime, running);
  SetVisible(panelMaxLevelDesc, full);
  SetVisible(imgArrow, !full);
  SetVisible(txtAfterLv, !full);
  SetVisible(objAction, open);
  SetVisible(btnOk, full || learning);
  auto missing = status == Status::not_enough_condition ? ShowRequirements() : nullptr;
  SetVisible(objPanelSkill, bool(missing));
  SetVisible(txtTitleDesc, !learning);
  SetText(txtTitleDesc, missing ? Common::GetI2Text("research_waits",
                                                    Core::res()->GetResearchName(missing->code) +
                                                        " Lv." + std::to_string(missing->level))
                                : Common::GetI2Text("research_can_donation"));
  const int need = mResearchAllyJDData->need_rp;
  slDonationPoint->SetValue(need > 0 ? float(mData->point) / float(need) : 0);
  SetText(txtDonationPointValue, Common::ConvertCommaNumber(int64_t(mData->point)) + " / " +
                                     Common::ConvertCommaNumber(int64_t(need)));
  if (open) RenderPricesAndButtons();
}

void PopupAllyTechInfo::RenderPricesAndButtons() {
  SetText(txtCrystalValue, Common::ConvertCommaNumber(int64_t(mData->crystal)));
  const bool asks = mData->needs && !mData->needs->items.empty();
  const int64_t price = asks ? mData->needs->items[0]->amount : 0;
  auto icon = asks ? Core::res()->GetResourceSpr(mData->needs->items[0]->code) : nullptr;
  for (auto& image : {imgDonation, imgDonationAll}) {
    SetVisible(image, bool(icon));
    if (icon) SetImage(image, icon);
  }
  SetText(txtDonationValue, Common::ConvertResourceToString(price));
  SetText(txtDonationAllValue,
          Common::ConvertResourceToString(price * DonationsUntilCompleteOrUsedUp()));
  for (auto& button : {btnDonation, btnDonationAll})
    SetButtonInteractive(button, mData->numDonation > 0);
}

// Limits the donations to what the research still needs. Lucky donations count more, so fewer may
// be enough.
int PopupAllyTechInfo::DonationsUntilCompleteOrUsedUp() const {
  const int missing = mResearchAllyJDData->need_rp - mData->point,
            worth = std::max(1, mResearchAllyJDData->rp_1);
  return std::min(mData->numDonation, std::max(1, (missing + worth - 1) / worth));
}

Ref<NeedsResearch> PopupAllyTechInfo::ShowRequirements() {
  ClearChildren(objPanelSkill);
  Ref<NeedsResearch> missing;
  if (!mData->needs) return missing;
  for (auto& need : mData->needs->pre) {
    Core::res()
        ->Instant<NodeNeedSkill>(objPanelSkill)
        ->SetInfo(need, Callback<int>(this, &PopupAllyTechInfo::OnClickSkill));
    if (!missing && NodeResearch::OwnOrAllianceLevelOf(need->code) < need->level) missing = need;
  }
  return missing;
}

void PopupAllyTechInfo::ShowCountdownsThenRefetch() {
  if (!mData) return;
  const Donations donations(*mData);
  donations.ShowTimeToOneMore(slLeftTime, txtLeftTime);
  if (donations.FiresOnceOnRefillOrResearchEnd(ending, mData->task)) Refetch();
  if (!mData->task || mData->status != Status::in_learning) return;
  const auto left = Data()->GetRemainSec(mData->task->expectedEnded);
  slTime->SetValue(totalTaskTime > 0 ? (totalTaskTime - float(left)) / totalTaskTime : 0);
  SetText(txtTime, Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(left));
}

// --- donations

void PopupAllyTechInfo::Donate(int typeOrAll) {
  auto donate = [this, typeOrAll] {
    if (typeOrAll == kAll) return APIService::AllianceResearchDonateAll(techCode);
    const auto gift = APIService::AllianceResearchDonate(techCode, typeOrAll);
    return typeOrAll == Gift::gold ? gift.AddShownPrice(mData->crystal) : gift;
  };
  // After a refusal, others may have completed the research.
  Mutate(donate, &PopupAllyTechInfo::OnDonated, &PopupAllyTechInfo::Refetch);
}

void PopupAllyTechInfo::OnDonated(const JSONObject& json) {
  Refetch();
  if (const Json price = json["crystal"]) {  // the next donation costs more
    mData->crystal = price.Int();
    RenderPricesAndButtons();
  }
  constexpr int kPlain = 10;
  const int gain = json["gainRP"].Int();
  Core::sound()->Effect(gain == kPlain ? "osv_effect_tech_help" : "osv_effect_tech_bonus");
  auto label = Core::res()->Instant<PanelDonationPoint>(panelDonation);
  label->node()->SetPosition(Vec2{0, -60});
  label->SetPoint(gain);
}

void PopupAllyTechInfo::ShowAsRecommended() {
  mData->recommend = true;
  ColorStarIfRecommended();
}

void PanelDonationPoint::SetPoint(int point) {
  SetText(txtDonationPoint, "+" + std::to_string(point));
  mMoveTime = mFadeTime + 0.2f;
  const Vec3 from = node()->position();
  tween::Move(node(), Vec2{from.x, from.y + 40}, mMoveTime).Ease(Easing::kLinear);
  const float scale = point == 100 ? 2 : point == 50 ? 1.5f : point == 20 ? 1.2f : 1;
  if (scale > 1) tween::Scale(node(), scale, mMoveTime).Ease(Easing::kLinear);
  tween::Fade(node(), 0, mFadeTime)
      .Ease(Easing::kLinear)
      .Delay(0.2f)
      .Then(Handler(static_cast<UI*>(this), &UI::Hide));
}

}  // namespace ostravel
