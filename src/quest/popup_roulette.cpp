#include "quest/popup_roulette.h"

#include <cmath>

#include "chain/outside_pages.h"
#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "engine/ui/tween.h"
#include "net/api_quest.h"
#include "quest/popup_gain_item.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "services/version_info.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupRoulette, Popup, btnBack, objDsa, btnSpin, btnDsaSpin, goRoulette, btnFacebookShare,
       btnFacebookConfirm, btnTwitterFollow, btnTwitterShare, btnTwitterConfirm, btnDiscordJoin,
       txtDsa, txtPrice, txtRemain, txtTime, ani)

namespace {

constexpr double kPrice = 10000;  // price of a spin in DOV

}  // namespace

void PopupRoulette::Start() {
  AddClick(btnBack, &PopupRoulette::Close);
  AddClick(btnSpin, &PopupRoulette::Spin);
  AddClick(btnDsaSpin, &PopupRoulette::DsaSpin);
  AddClick(btnFacebookShare, &PopupRoulette::FacebookShare);
  AddClick(btnFacebookConfirm, &PopupRoulette::FacebookConfirm);
  AddClick(btnTwitterShare, &PopupRoulette::TwitterShare);
  AddClick(btnTwitterConfirm, &PopupRoulette::TwitterConfirm);
  AddClick(btnTwitterFollow, &PopupRoulette::TwitterFollow);
  AddClick(btnDiscordJoin, &PopupRoulette::DiscordJoin);
  if (Config::IsKorea()) {
    SetVisible(objDsa, false);
    SetVisible(txtTime, false);
    SetVisible(txtRemain, false);
  } else {
    EveryFixedFrame(Handler(this, &PopupRoulette::UpdateRemainTime));
  }
  SetText(txtPrice, Common::ConvertCommaNumber(kPrice));
  Listen("s/item/update", &PopupRoulette::OnItemUpdate);
  WatchQuery(
      btnSpin->parent(), [] { return APIService::RouletteDashboard(); },
      &PopupRoulette::OnDashboard);
  ani->SetSpine("gui", Config::IsArab() ? "npc_me" : "npc_girl");
  ani->PlayAnimation("animation", true);
}

void PopupRoulette::OnDashboard(const JSONObject& json) {
  if (spinned) return;
  dashboard = Read<RouletteDashboard>(json["dashboard"]);
  Render();
}

// Dragons may bring DOV meanwhile.
void PopupRoulette::OnItemUpdate() {
  auto item = Data()->updateItem->item;
  if (!dashboard || item->code != Consts::ItemCode::dsa) return;
  dashboard->dsa = double(item->amount);
  if (!spinned) Render();
}

void PopupRoulette::Render() {
  if (!dashboard) return;
  UpdateRemainTime();
  SetText(txtDsa, FormatValue(dashboard->dsa, "#,0.#"));
  const bool free = dashboard->freePickRemain;
  if (Config::IsKorea()) {
    SetVisible(btnSpin, true);
    SetVisible(btnDsaSpin, false);
    return SetButtonInteractive(btnSpin, free);
  }
  SetText(txtRemain,
          Common::GetI2Text("remain_number", Common::ConvertCommaNumber(dashboard->remain)));
  SetVisible(btnSpin, free);
  SetVisible(btnDsaSpin, !free);
  if (!free) SetButtonInteractive(btnDsaSpin, dashboard->remain > 0);
}

void PopupRoulette::UpdateRemainTime() {
  if (!dashboard || Config::IsKorea()) return;
  const int64_t left = Data()->GetRemainSec(dashboard->next);
  SetVisible(txtTime, left >= 0);
  SetText(txtTime, Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(left));
  if (!spinned && ending.FiresOnce(dashboard->next)) Refetch();
}

// --- the wheel

void PopupRoulette::Spin() {
  if (spinned || !dashboard) return;
  if (!dashboard->freePickRemain) return Core::ui()->AddErrorCode("no_roulette_spin");
  SendSpin();
}

void PopupRoulette::DsaSpin() {
  if (spinned || !dashboard) return;
  if (dashboard->dsa < kPrice) return Core::ui()->AddErrorCode("not_enough_dsa");
  SendSpin();
}

// The free spin may be used up although its reply was lost: then the next one must not cost DOV
// without a confirmation.
void PopupRoulette::SendSpin() {
  auto dov = Make<NeedsItems>();
  dov->code = Consts::ItemCode::dsa;
  dov->amount = dashboard->freePickRemain ? 0 : int64_t(kPrice);
  Mutate(
      btnSpin->parent(), [dov] { return APIService::RouletteSpin().AddShownPrice(0, {dov}); },
      &PopupRoulette::TurnWheelToPrize, &PopupRoulette::Refetch);
}

void PopupRoulette::TurnWheelToPrize(const JSONObject& json) {
  constexpr float kTurns = 9 * 360, kSeconds = 3;
  target = json["target"].Int();
  item = Read<ItemData>(json["item"]);
  dashboard = Read<RouletteDashboard>(json["dashboard"]);
  spinned = true;  // from now on the window can't be closed until the result is shown
  ta = unit * float(target) + random::Range(1.f, unit - 1);  // never on the edge of a sector
  const float from = std::fmod(goRoulette->rotation().z, 360.f);
  Ptr<Node> wheel = goRoulette;
  Core::sound()->Effect("osv_effect_speedup");
  tween::Number(wheel.get(), from, ta + kTurns, kSeconds,
                [wheel](float angle) { wheel->SetRotation(angle); })
      .Ease(Easing::kOutCubic)
      .Then(Handler(this, &PopupRoulette::ShowPrize));
}

// Shows the prize when the wheel has stopped.
void PopupRoulette::ShowPrize() {
  goRoulette->SetRotation(ta);
  Core::sound()->Effect("osv_effect_tresure_get");
  auto show = [this] {
    spinned = false;
    if (auto gain = item ? Core::ui()->Open<PopupGainItem>() : nullptr) gain->SetData(item);
    Render();
  };
  Core::time()->Invoke(Handler(this, show), 0.5f);
}

void PopupRoulette::Close() {
  if (!spinned) Popup::Close();
}

void PopupRoulette::Disabled() {
  if (goRoulette) tween::Kill(goRoulette.get());
}

// --- sharing

std::string PopupRoulette::GetUrl() {
  const std::string page = OutsidePages::PageAddressPrefix("game_page");
  auto kingdom = Data()->kingdom;
  if (page.empty() || !kingdom) return page;
  return page + (page.find('?') == std::string::npos ? "?" : "") + kingdom->_id;
}

std::string PopupRoulette::GetMsg() {
  constexpr int kTexts = 9;
  return Common::GetI2Text("media_share_text_" + std::to_string(random::Range(1, kTexts + 1)));
}

std::string PopupRoulette::GetHashtag() { return Common::GetI2Text("share_hashtag"); }

// The link needs a page of the game, which an installation may not have.
bool PopupRoulette::CheckShareable(const std::string& network) {
  if (!network.empty() && !GetUrl().empty()) return true;
  Core::ui()->AddToast(Common::GetI2Text("COMING SOON"));
  return false;
}

void PopupRoulette::FacebookShare() {
  if (!CheckShareable("facebook")) return;
  Core::native()->Call("facebook.share", NativeManager::Join({GetUrl(), GetMsg(), GetHashtag()}));
}

void PopupRoulette::TwitterShare() {
  if (!CheckShareable(OutsidePages::PageAddressPrefix("tweet_page"))) return;
  const std::string network = settings::GetText("tweet_page");
  // used for all other networks
  if (network.empty()) return OutsidePages::Open("tweet_page", GetMsg());
  Core::native()->Call("system.link", network + "/intent/tweet?text=" + UrlEncode(GetMsg()) +
                                          "&url=" + UrlEncode(GetUrl()));
}

void PopupRoulette::Confirm(const std::string& key, const char* network) {
  auto send = [this, network](const std::string& address) { Check(address, network); };
  if (auto input = Core::ui()->Open<PopupTextInput>())
    input->Show(Common::GetI2Text(key), Common::GetI2Text(key + "_msg"),
                Callback<std::string>(this, send));
}

void PopupRoulette::FacebookConfirm() { Confirm("facebook_confirm", "facebook"); }
void PopupRoulette::TwitterConfirm() { Confirm("twitter_confirm", "twitter"); }

void PopupRoulette::Check(const std::string& address, const char* network) {
  Mutate([&] { return APIService::RouletteCheck(address, network); }, &PopupRoulette::OnShared);
}

void PopupRoulette::TwitterFollow() {
  Check("", "follow");
  OutsidePages::Open("account_page");
}

void PopupRoulette::DiscordJoin() {
  Check("", "discord");
  OutsidePages::Open("community_page");
}

void PopupRoulette::OnShared(const JSONObject& json) {
  auto now = Read<RouletteDashboard>(json["dashboard"]);
  Core::ui()->AddToast(Common::GetI2Text("roulette_share_confirmed"));
  dashboard = now;
  if (!spinned) Render();
}

}  // namespace ostravel
