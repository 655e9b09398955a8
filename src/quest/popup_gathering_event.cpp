#include "quest/popup_gathering_event.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "engine/ui/tween.h"
#include "net/api_quest.h"
#include "quest/popup_quest.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "shop/package_codes.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_time_package.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupGatheringEvent, MainPopup, txtTitle, txtDesc1, txtDesc2, txtRemainTime, txtLv, txtValue,
       txtRemain, txtUnlock, objMain, goPackage, btnAdd, btnUse, btnUseAll, btnUnlock, btnClaimAll,
       traContent, imgBg, imgFlag, mainAni, btnPackage, lightAni, slLv, lstReward)
FIELDS(NodeGatheringReward, Item, imgBg, imgLvBg, txtLv, item, itemPremium, imgCheck, objImgLock,
       objImgSelected, objPanelLocked, imgCheckPremium)

using Code = Consts::EventMastCode;

// The pictures and texts for a season.
struct PopupGatheringEvent::Edition {
  int code, quests, package, piece;
  const char *title, *background, *flag, *button;
  bool below;     // the description is in the second position
  bool capitals;  // for the title
  bool figure, lights;
};

namespace {

constexpr int kFree = 0, kPremium = 1;  // columns of gifts

Ref<ItemData> Copy(const Ref<ItemData>& item) {
  auto copy = Make<ItemData>();
  copy->code = item->code;
  copy->amount = item->amount;
  return copy;
}

bool IsClaimed(const GatheringRewardData& reward, int slot) { return reward.claimed.Get(slot); }

void SetClaimed(GatheringRewardData& reward, int slot, bool claimed) {
  while (reward.claimed.Count() <= slot) reward.claimed.Add(false);
  reward.claimed[slot] = claimed;
}

}  // namespace

const PopupGatheringEvent::Edition* PopupGatheringEvent::CurrentEdition() const {
  using Pkg = Consts::PkgCode;
  using Item = Consts::ItemCode;
  static constexpr Edition kEditions[] = {
      {Code::halloween_piece, Code::halloween, Pkg::halloween, Item::halloween_candy,
       "gather_pumpkin", "Image/img/img_halloween", "Image/img/img_halloween_flag", "btn_80800601",
       true, false, true, false},
      {Code::christmas_piece, Code::christmas, Pkg::christmas, Item::christmas_decoration,
       "gather_christmas_deco", "Image/img/img_christmas", "Image/img/img_christmas_deco",
       "btn_80801601", false, false, false, false},
      {Code::anniversary_piece, Code::anniversary, Pkg::anniversary, Item::anniversary_decoration,
       "gather_anniversary_deco", "Image/img/img_2nd", "Image/img/img_2nd_deco", "btn_80802201",
       false, false, false, true},
      {Code::anniversary_3_piece, Code::anniversary_3, Pkg::anniversary_3,
       Item::anniversary_decoration3, "gather_anniversary_deco", "Image/img/img_3rd",
       "Image/img/img_3rd_deco", "btn_80802201", false, true, false, true},
      {Code::valentine_piece, Code::valentine, Pkg::valentine_day, Item::valentines_chocolate,
       "gather_valentine_deco", "Image/img/img_valentine", "Image/img/img_valentine_deco",
       "btn_80803301", false, true, false, false}};
  for (const Edition& edition : kEditions)
    if (edition.code == eventCode) return &edition;
  return nullptr;
}

Ref<KingdomPkgData> PopupGatheringEvent::SeasonPackage() const {
  auto* edition = CurrentEdition();
  for (auto& offer : SessionState<ShopState>()->popupPkgs)
    if (edition && offer->package && offer->package->code == edition->package) return offer;
  return nullptr;
}

// --- opening

void PopupGatheringEvent::Start() {
  ListenSuccess("/pkg/list", &PopupGatheringEvent::OnPkgList);
  Listen("s/item/update", &PopupGatheringEvent::OnItemUpdate);
  AddClick(btnPackage->node(), [this] {
    auto offer = SeasonPackage();
    if (auto popup = offer ? Core::ui()->Open<PopupTimePackage>() : nullptr) popup->SetInfo(offer);
  });
  AddClick(btnAdd, [this] {
    auto* edition = CurrentEdition();
    if (auto quests = edition ? Core::ui()->Open<PopupQuest>() : nullptr)
      quests->SetEventCode(edition->quests);
  });
  for (auto& [button, amount] : {std::pair{btnUse, 1}, std::pair{btnUseAll, 0}})
    AddClick(button, [this, amount = amount] {
      Mutate([amount] { return APIService::GatheringEventUse(amount); },
             &PopupGatheringEvent::PlaySoundAndShowProgress,
             &PopupGatheringEvent::ReloadAfterRefusal);
    });
  AddClick(btnUnlock, &PopupGatheringEvent::Unlock);
  AddClick(btnClaimAll, [this] {
    getPopup = true;
    Mutate([] { return APIService::GatheringEventClaimAll(); },
           &PopupGatheringEvent::MarkAllClaimedAndShowGains,
           &PopupGatheringEvent::ReloadAfterRefusal);
  });
  EveryFixedFrame(Handler(this, &PopupGatheringEvent::RenderTime));
  Load();
  MainPopup::Start();
}

void PopupGatheringEvent::Load() {
  Query(
      objMain, [] { return APIService::GatheringEventDashboard(); },
      &PopupGatheringEvent::OnDashboard, &PopupGatheringEvent::CloseIfNeverLoaded, data ? 1 : 0);
}

void PopupGatheringEvent::OnDashboard(const JSONObject& json) {
  getPopup = false;
  const bool first = !data;
  auto now = Read<GatheringDashboardData>(json["dashboard"]);
  if (data && now && now->rootEventId != data->rootEventId)
    return Hide();  // the next season has begun
  data = now;
  Render();
  if (first) Core::time()->Invoke(Handler(this, &PopupGatheringEvent::MovingViewLv), 0.1f);
}

// The season may be over.
void PopupGatheringEvent::CloseIfNeverLoaded() {
  getPopup = false;
  if (!data) Hide();
}

// A purchase may have been made, or the season may be over.
void PopupGatheringEvent::ReloadAfterRefusal(const JSONObject& json) {
  getPopup = false;
  if (json["err"]) Load();
}

// --- drawing

void PopupGatheringEvent::Render() {
  auto* edition = CurrentEdition();
  if (edition) RenderLook(*edition);
  auto offer = SeasonPackage();
  hasPackage = bool(offer);
  if (offer) popupEndDate = offer->expired;
  SetVisible(goPackage, hasPackage);
  SetVisible(imgFlag, !hasPackage);
  if (!data) return;
  SetVisible(btnUnlock, !data->unlock || !data->unlock->premium);
  SetRewardItemList();
  CheckIsClaimable();
  RenderData();
  RenderTime();
}

void PopupGatheringEvent::RenderLook(const Edition& edition) {
  if (std::exchange(shownLook, edition.code) == edition.code) return;
  const std::string title = Common::GetI2Text(edition.title);
  SetText(txtTitle, edition.capitals ? ToUpperCase(title) : title);
  auto& desc = edition.below ? txtDesc2 : txtDesc1;
  SetText(desc, Common::GetI2Text(std::string(edition.title) + "_desc"));
  SetVisible(txtDesc1, !edition.below);
  SetVisible(txtDesc2, edition.below);
  SetImage(imgBg, edition.background);
  SetImage(imgFlag, edition.flag);
  if (imgFlag->sprite()) imgFlag->node()->SetSize(imgFlag->ContentSize());
  SetVisible(mainAni, edition.figure);
  if (edition.figure) mainAni->PlayAnimation("idle", true);
  btnPackage->SetSpine("pkg", edition.button, true);
  btnPackage->PlayAnimation("animation", true);
  for (auto& light : lightAni) SetVisible(light, edition.lights);
}

void PopupGatheringEvent::SetRewardItemList() { lstReward->Renew(data->rewards); }

void PopupGatheringEvent::CheckIsClaimable() {
  bool claimable = false;
  for (auto& reward : data->rewards) {
    if (reward->level > data->level) break;
    claimable |= !IsClaimed(*reward, kFree) ||
                 (data->unlock && data->unlock->premium && !IsClaimed(*reward, kPremium));
  }
  SetButtonInteractive(btnClaimAll, claimable);
}

void PopupGatheringEvent::RenderData() {
  SetText(txtLv, "Lv." + std::to_string(data->level));
  if (data->level != beforeLv) {
    if (beforeLv != -1) {
      Core::sound()->Effect("osv_effect_vip_levelup");
      tween::PunchScale(txtLv->node()->parent(), 0.3f, 0.5f);
      if (mainAni->node()->active()) {
        mainAni->PlayAnimation("levelup", false);
        mainAni->AddAnimation("idle", true);
      }
      MovingViewLv();
    }
    beforeLv = data->level;
  }
  SetText(txtRemain, Common::GetI2Text("remain donation", Common::ConvertCommaNumber(data->num)));
  for (auto& button : {btnUse, btnUseAll})
    SetButtonInteractive(button, data->num > 0 && data->totalNeed > 0);
  SetText(txtUnlock, Common::ConvertCommaNumber(data->unlock ? data->unlock->cost : 0) + " " +
                         Common::GetI2Text("gather_unlock"));
  if (data->totalNeed <= 0) {
    SetText(txtValue, Common::GetI2Text("MAX"));
    return slLv->SetValue(1);
  }
  const int done = data->totalNeed - data->need;
  SetText(txtValue,
          Common::ConvertCommaNumber(done) + " / " + Common::ConvertCommaNumber(data->totalNeed));
  slLv->SetValue(float(done) / float(data->totalNeed));
}

void PopupGatheringEvent::RenderTime() {
  auto* edition = CurrentEdition();
  for (auto& event : SessionState<QuestState>()->events)
    if (edition && event->mastCode == edition->quests && ending.FiresOnce(event->endDate))
      return Load();
  if (!hasPackage) return;
  const int64_t left = Data()->GetRemainSec(popupEndDate);
  SetText(txtRemainTime, Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)));
}

// Scrolls to the player's level.
void PopupGatheringEvent::MovingViewLv() {
  if (!data || !traContent->parent()) return;
  const float gap = lstReward->gap, height = traContent->parent()->size().y;
  const float most = std::max(0.f, gap * float(data->rewards.Count()) - height);
  if (height * 0.5f >= gap * float(data->level)) return;
  Placement place = traContent->placement();
  place.place.y = lstReward->originY + std::min(gap * float(data->level) - height * 0.5f, most);
  traContent->SetPlacement(place);
}

// --- pieces and gifts

void PopupGatheringEvent::PlaySoundAndShowProgress(const JSONObject& json) {
  const bool same = data && data->level == json["dashboard"]["level"].Int();
  data = Read<GatheringDashboardData>(json["dashboard"]);
  Core::sound()->Effect("osv_effect_exp_get");
  if (!same) return Render();
  RenderData();
  SetRewardItemList();  // the rows show the new records
}

void PopupGatheringEvent::MarkAndClaimSlot(const Ref<GatheringRewardData>& reward, int slot) {
  SetClaimed(*reward, slot, true);
  Core::sound()->Effect("osv_effect_quest_done");
  Mutate([&] { return APIService::GatheringEventClaim(reward->level, slot); },
         &PopupGatheringEvent::CheckIsClaimable, &PopupGatheringEvent::UnmarkAndReloadAfterRefusal);
}

void PopupGatheringEvent::UnmarkAndReloadAfterRefusal(const JSONObject& json,
                                                      const Ref<cRequest>& request) {
  ReloadAfterRefusal(json);
  if (!data) return;
  const JSONObject asked = request->param;
  for (auto& reward : data->rewards)
    if (reward->level == asked["level"].Int()) SetClaimed(*reward, asked["slot"].Int(), false);
  SetRewardItemList();
  CheckIsClaimable();
}

void PopupGatheringEvent::MarkAllClaimedAndShowGains() {
  getPopup = false;
  if (!data) return;
  List<Ref<ItemData>> gains;
  const bool premium = data->unlock && data->unlock->premium;
  for (auto& reward : data->rewards) {
    if (reward->level > data->level) break;
    for (int i = 0; i < reward->items.Count(); i++) {
      const int slot = i == 0 ? kFree : kPremium;
      if (!IsClaimed(*reward, slot) && (slot == kFree || premium))
        gains.Add(Copy(reward->items[i]));
    }
    SetClaimed(*reward, kFree, true);
    if (premium) SetClaimed(*reward, kPremium, true);
  }
  if (auto popup = Core::ui()->Open<PopupItemsGain>()) popup->SetItems(gains, Handler(this, [] {}));
  SetRewardItemList();
  CheckIsClaimable();
}

void PopupGatheringEvent::Unlock() {
  Mutate([] { return APIService::GatheringEventUnlockPremium(); },
         &PopupGatheringEvent::MarkPremiumUnlocked, &PopupGatheringEvent::ReloadAfterRefusal);
}

void PopupGatheringEvent::ConfirmAndUnlockPremium() {
  if (!data || !data->unlock) return;
  AskPlayer("", Common::GetI2Text("gather_premium_desc"),
            Handler(this, &PopupGatheringEvent::Unlock), data->unlock->cost,
            Common::GetI2Text("ok"));
}

void PopupGatheringEvent::MarkPremiumUnlocked() {
  if (!data) return;
  if (data->unlock) data->unlock->premium = true;
  for (auto& reward : data->rewards) reward->unlocked = true;
  Core::sound()->Effect("osv_effect_tresure_master");
  Render();
}

void PopupGatheringEvent::OnItemUpdate() {
  auto update = Data()->updateItem;
  // The player may gain pieces meanwhile, such as from the offers in this window.
  auto* edition = CurrentEdition();
  if (data && edition && update && update->item && update->item->code == edition->piece) {
    data->num = int(update->item->amount);
    RenderData();
  }
  // The window with the gains shows them already.
  if (getPopup || Core::ui()->Get<PopupItemsGain>()) return;
  if (!update || update->delta <= 0 || !update->item) return;
  // these are always shown by a toast
  if (Consts::ItemCode::IsSeasonEventItem(update->item->code)) return;
  Core::ui()->AddToast(Common::GetI2Text(
      "toast_collect_item", Common::GetI2Text("item_" + std::to_string(update->item->code)),
      Common::ConvertCommaNumber(update->delta)));
}

// --- a level

void NodeGatheringReward::Start() {
  AddClick(item->node(), [this] { OnClickClaim(kFree); });
  for (auto& cell : itemPremium) AddClick(cell->node(), [this] { OnClickClaim(kPremium); });
}

void NodeGatheringReward::Render() {
  constexpr int kReached = 0, kNext = 1, kLater = 2;
  if (!data) return;
  SetText(txtLv, "Lv." + std::to_string(data->level));
  const bool reached = data->status == kReached;
  auto show = [&](const Ptr<NodeItem>& cell, int i, int slot, const Ptr<Node>& check) {
    cell->StopUpdate();
    if (auto gift = data->items.Get(i)) cell->SetData(gift);
    cell->ShowReddot(reached && !IsClaimed(*data, slot));
    SetVisible(check, reached && IsClaimed(*data, slot));
  };
  show(item, 0, kFree, imgCheck);
  for (int i = 0; i < itemPremium.Count(); i++)
    show(itemPremium[i], i + 1, kPremium, imgCheckPremium.Get(i));
  if (data->status >= kReached && data->status <= kLater) {
    SetTextColor(txtLv, reached ? 0x000000 : 0x27334A);
    SetImage(imgLvBg, reached ? "Image/bg/bg_event_type01_on" : "Image/bg/bg_event_type01_off");
    SetImage(imgBg, reached ? "Image/bg/bg_color_05" : "Image/bg/bg_color_03");
    SetVisible(objImgSelected, data->status == kNext);
  }
  SetVisible(objImgLock, !data->unlocked);
  SetVisible(objPanelLocked, !data->unlocked);
}

void NodeGatheringReward::OnClickClaim(int slot) {
  auto* window = node()->HereOrAbove<PopupGatheringEvent>();
  if (!data || !window || IsClaimed(*data, slot)) return;
  if (slot == kPremium && !data->unlocked && data->status == 0)
    return window->ConfirmAndUnlockPremium();
  window->MarkAndClaimSlot(data, slot);
  Render();
}

}  // namespace ostravel
