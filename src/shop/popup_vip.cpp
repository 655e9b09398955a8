#include "shop/popup_vip.h"

#include "cards/node_resource_use.h"
#include "engine/data/mapper.h"
#include "engine/draw/font.h"
#include "engine/ui/tween.h"
#include "net/api_items.h"
#include "net/api_shop.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "shop/popup_items_gain.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/appearance_effect.h"
#include "ui/flying.h"
#include "ui/reddot.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupVip, BackPopup, mPopupBase, dots, btnArrowL, btnArrowLArea, btnArrowR, btnArrowRArea,
       txtLoginDays, imgVip, txtVip, txtTodayPoint, slVipPoint, slDsaPoint, txtPoint, btnVipPoint,
       lstItems, lstAbilities, imgVipBoost, txtVipBoost, btnClaim, objReddot, panelTime, txtTime,
       slTime, goMain, slideLeftEffect, slideRightEffect)
FIELDS(PopupVIPPoint, BackPopup, popupBase, barNeedResource, txtNeedResource, txtVIPLevel, lstView)

namespace {

constexpr int kDsa = 1;  // the tab

Ref<JDAbility> LevelRowOf(bool dsa, int level) {
  if (dsa) return Table::GetDsaLevel(level);
  return Table::GetVIPInfo(level);
}

std::string ColoredText(const char* color, const std::string& text) {
  return std::string("<color=") + color + ">" + text + "</color>";
}

std::string Progress(int64_t have, int64_t need, const char* between) {
  return Common::ConvertCommaNumber(have) + between + Common::ConvertCommaNumber(need);
}

// Hides the levels until the tab's reply has come, since they belong to the other tab.
void SetLevelsVisible(const PopupVip& window, bool known) {
  UI::SetVisible(Ptr<Node>(window.btnVipPoint->parent()), known);
  for (const auto& part : window.goMain->children()) UI::SetVisible(part, known);
}

}  // namespace

bool PopupVip::IsPledgeTab() const { return mPopupBase->GetSelectTabIdx() == kDsa; }

void PopupVip::Start() {
  Listen("s/vip/update", &PopupVip::OnVIPUpdate);
  Listen("s/reddot/update", &PopupVip::RenderTabRedDots);
  ListenSuccess("/kingdom/dsavip/info", &PopupVip::ShowInfoIfPledgeTab);
  for (const char* claim : {"/kingdom/vip/claim", "/kingdom/dsavip/claim"})
    ListenSuccess(claim, &PopupVip::StoreInfoAndShowClaimedGifts);
  AddClick(btnArrowLArea, [this] { TurnPage(-1); });
  AddClick(btnArrowRArea, [this] { TurnPage(1); });
  AddClick(btnVipPoint, &PopupVip::OnClickVipPoint);
  AddClick(btnClaim, &PopupVip::OnClickClaim);
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupVip::ChangeTab));
  EveryFixedFrame(Handler(this, &PopupVip::RenderTime));
  Core::time()->Invoke(Handler(this, &PopupVip::StartArrowAni), 1);
  if (!IsPledgeTab()) SetData(Data()->kingdom->vip);  // the rest comes with the reply
  ChangeTab();
  auto info = [this] { return IsPledgeTab() ? APIService::DsaVIPInfo() : APIService::VIPInfo(); };
  WatchQuery(goMain, info, &PopupVip::OnInfo);
}

void PopupVip::ChangeTab() {
  CancelQueries();
  vipData = nullptr;
  SetLevelsVisible(*this, false);
  SetData(known[IsPledgeTab()]);
  FetchArea(goMain);
}

void PopupVip::OnInfo(const JSONObject& json) {
  SetData(Read<VIPData>(json[IsPledgeTab() ? "dsaVip" : "vip"]));
}

// The reply may also belong to the window for pledging.
void PopupVip::ShowInfoIfPledgeTab(const JSONObject& json) {
  if (IsPledgeTab()) OnInfo(json);
}

// Shows the gifts even if the player has opened the other tab.
void PopupVip::StoreInfoAndShowClaimedGifts(const std::string& path, const JSONObject& json) {
  constexpr const char* kLadders[] = {"vip", "dsaVip"};
  for (int tab = 0; tab < 2; tab++)
    if (auto now = Read<VIPData>(json[kLadders[tab]])) known[tab] = now;
  const auto gifts = std::exchange(claimedItems[path], {});
  auto popup = gifts.empty() ? nullptr : Core::ui()->Popup<PopupItemsGain>();
  if (popup) popup->SetItems(gifts);
}

void PopupVip::OnVIPUpdate() {
  auto now = Data()->kingdom->vip;
  if (IsPledgeTab() || !vipData || !now) return;
  vipData->level = now->level;
  vipData->point = now->point;
  SetData(vipData);
}

void PopupVip::SetData(const Ref<VIPData>& record) {
  if (!record) return;
  known[IsPledgeTab()] = vipData = record;
  SetLevelsVisible(*this, true);
  SetCurrentVIPLevel(record->level);
  Render();
}

// --- a page for each level

void PopupVip::SetCurrentVIPLevel(int level) {
  currentVIPLevel = level;
  loginBonusItems.clear();
  abilities.clear();
  auto row = LevelRowOf(IsPledgeTab(), level);
  if (!row) return;
  auto cell = [&](const char* column, int i) { return (*row)[column + std::to_string(i)]; };
  for (int i = 1; i <= 6 && cell("reward_code_", i).IntOrThrow() != 0; ++i) {
    auto item = Make<ItemData>();
    item->code = cell("reward_code_", i).IntOrThrow();
    item->amount = cell("reward_value_", i).IntOrThrow();
    loginBonusItems.Add(item);
  }
  for (int i = 20; i >= 1; --i) {  // the last ability of a row is the new one, which is shown first
    if (cell("ability_", i).IntOrThrow() == 0) continue;
    auto ability = Make<Abilities>();
    ability->code = cell("ability_", i).IntOrThrow();
    ability->type = cell("ability_type_", i).IntOrThrow();
    ability->value = cell("ability_value_", i).FloatOrThrow();
    abilities.Add(ability);
  }
}

void PopupVip::Render() {
  if (!vipData) return;
  const bool dsa = IsPledgeTab();
  const int64_t days = Data()->kingdom->numSeriesLogin;
  SetVisible(txtLoginDays, !dsa);
  SetText(txtLoginDays, Common::GetI2Text("vip_consecutive") + " " +
                            ColoredText("#0fE31b", Common::ConvertCommaNumber(days)));
  SetText(
      txtTodayPoint,
      dsa ? ColoredText("#0fE31b", Common::GetI2Text("dsa_pledging_lv", vipData->level))
          : Common::GetI2Text("vip_today") + " " +
                ColoredText("#ffff00", Common::ConvertCommaNumber(Table::GetVIPBonus(int(days)))));
  SetText(txtVipBoost,
          Common::GetI2Text(dsa ? "dsa_pledging_boost" : "vip_boost", currentVIPLevel));
  auto style = txtVipBoost->style();
  style.outline_color = dsa ? Color::Rgb(0xC2480F) : Color::Rgb(0xC29A4A);
  txtVipBoost->SetStyle(style);
  SetImage(imgVipBoost, dsa ? "Image/bg/bg_premium_title" : "Image/bg/bg_vip_title");
  SetImage(imgVip, dsa ? "Image/Icon/icon100_dsa" : "Image/Icon/icon100_vip");
  SetText(txtVip, std::to_string(vipData->level));
  SetText(btnVipPoint->HereOrBelow<Text>(),
          Common::GetI2Text(dsa ? "dsa_pledging" : "vip_add_point"));
  lstItems->Set(loginBonusItems);
  lstAbilities->Set(abilities);
  lstAbilities->ScrollToTop();
  RenderProgress();
  RenderClaim();
}

void PopupVip::RenderProgress() {
  const bool dsa = IsPledgeTab();
  SetVisible(slVipPoint, !dsa);
  SetVisible(slDsaPoint, dsa);
  const auto next = LevelRowOf(dsa, vipData->level + 1);
  const int64_t have = dsa ? vipData->pledging : vipData->point,
                need = next ? (*next)[dsa ? "pledging" : "point"].IntOrThrow() : 0;
  SetText(txtPoint, next ? Progress(have, need, "/") : Common::GetI2Text("MAX"));
  (dsa ? slDsaPoint : slVipPoint)->SetValue(need > 0 ? float(have) / float(need) : 1);
}

void PopupVip::RenderClaim() {
  const bool own = currentVIPLevel == vipData->level, claimed = vipData->isClaimed;
  // Until the reply, nobody knows whether today's gift was claimed.
  SetVisible(btnClaim, own && !claimed && vipData->nextRewardDate);
  SetVisible(panelTime, own && claimed);
  SetButtonInteractive(btnClaim, vipData->level > 0);
  SetVisible(objReddot, vipData->level > 0);
  RenderTabRedDots();
  RenderTime();
}

// Shows a red dot on the other tab if something waits there.
void PopupVip::RenderTabRedDots() {
  if (!vipData) return;
  const int all = int(DotCount::Of("vip")), here = vipData->level > 0 && !vipData->isClaimed;
  dots[IsPledgeTab()]->SetCount(std::min(all, here));
  dots[!IsPledgeTab()]->SetCount(all - here);
}

void PopupVip::RenderTime() {
  constexpr int kDay = 86400;
  if (!vipData) return;
  const int64_t left = std::max<int64_t>(0, Data()->GetRemainSec(vipData->nextRewardDate));
  SetText(txtTime, Common::ConvertSecToTimeString(left));
  slTime->SetValue(float(kDay - left) / kDay);
  // a new day: the next gift can be claimed
  if (ending.FiresOnce(vipData->nextRewardDate)) Refetch();
}

// --- paging

void PopupVip::TurnPage(int step) {
  const bool dsa = IsPledgeTab();
  const int first = dsa ? 0 : 1,
            last = first + (dsa ? Table::dsaVipBonus().Count() : Table::vips().Count()) - 1;
  int level = currentVIPLevel + step;
  if (level < first) level = last;
  if (level > last) level = first;
  SetCurrentVIPLevel(level);
  Render();
  ((step < 0) != fonts::IsRightToLeft() ? slideRightEffect : slideLeftEffect)->Play();
}

void PopupVip::StartArrowAni() {
  const float outwards = fonts::IsRightToLeft() ? -40 : 40;
  const auto swing = [](const Ptr<Node>& arrow, float way) {
    const Vec3 at = arrow->position();
    tween::Move(arrow.get(), {at.x + way, at.y}, 1).Ease(Easing::kLinear).Loops(-1, true);
  };
  swing(btnArrowL, -outwards);
  swing(btnArrowR, outwards);
}

// --- buttons

void PopupVip::OnClickVipPoint() {
  if (IsPledgeTab())
    Core::ui()->Open("PopupDsaPledging");
  else
    Core::ui()->Open<PopupVIPPoint>();
}

// Remembers the gifts of this level, since the points may raise the level before the reply.
void PopupVip::OnClickClaim() {
  claimedItems[IsPledgeTab() ? "/kingdom/dsavip/claim" : "/kingdom/vip/claim"] = loginBonusItems;
  Mutate(
      goMain, [this] { return IsPledgeTab() ? APIService::DsaVIPClaim() : APIService::VIPClaim(); },
      &PopupVip::OnInfo);
}

// --- points

void PopupVIPPoint::Start() {
  Data()->usedResourceItemCode = 0;
  for (const char* path : {"/item/list", "/item/use", "/item/buyuse"})
    ListenSuccess(path, &PopupVIPPoint::SetItemList);
  for (const char* push : {"s/item/update", "s/vip/update"})
    Listen(push, &PopupVIPPoint::SetItemList);
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupVIPPoint::SetItemList));
  SetItemList();
  APIService::ItemList();  // refetches, while the known items are shown
}

void PopupVIPPoint::Render() {
  vipData = Data()->kingdom->vip;
  if (!vipData) return;
  SetText(txtVIPLevel, "VIP " + std::to_string(vipData->level));
  auto next = Table::GetVIPInfo(vipData->level + 1);
  const int gained = strNowVal.empty() ? 0 : vipData->point - Json(strNowVal).Int();
  strNowVal = std::to_string(vipData->point);
  if (gained != 0) FloatingText::Show(txtNeedResource, gained);
  SetText(txtNeedResource,
          next ? Progress(vipData->point, next->point, " / ") : Common::GetI2Text("MAX"));
  barNeedResource->SetValue(next && next->point > 0 ? float(vipData->point) / float(next->point)
                                                    : 1);
}

void PopupVIPPoint::SetItemList() {
  Render();
  itemList = NodeResourceUse::ItemsWithAbility(Consts::AbilityCode::vip_point);
  lstView->Renew(itemList);
  auto next = vipData ? Table::GetVIPInfo(vipData->level + 1) : nullptr;
  for (int i = 0; vipData && !next && i < itemList.Count(); ++i)  // later levels would lose points
    lstView->Get<NodeResourceUse>(i)->DisableRow();
  if (int used = std::exchange(Data()->usedResourceItemCode, 0)) usedCode = used;
  for (int i = 0; next && usedCode != 0 && i < itemList.Count(); ++i) {
    if (itemList[i]->code != usedCode) continue;
    lstView->Get<NodeResourceUse>(i)->SetMultiUseInfo(next->point - vipData->point);
  }
}

}  // namespace ostravel
