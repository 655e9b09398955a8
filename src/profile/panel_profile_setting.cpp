#include "profile/panel_profile_setting.h"

#include "alliance/pages.h"
#include "engine/data/mapper.h"
#include "engine/draw/font.h"
#include "net/api_account.h"
#include "net/network.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/sound_manager.h"
#include "services/version_info.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelOnOff, UI, txtLabel, txtOn, txtOff, imgIcon, imgSelected, sprOn, sprOff)
FIELDS(PanelProfileSetting, UI, goBgm, goEffect, goShader, goPush, goPushWar, goGift, txtLanguage,
       txtVersion, btnLanguage, btnCoupon, goCoupon, inputCoupon)

// --- a switch

void PanelOnOff::Start() { AddClick(node(), Handler(this, &PanelOnOff::Toggle), false); }

void PanelOnOff::SetData(const std::string& label, bool value, Callback<bool> action) {
  SetText(txtLabel, Common::GetI2Text(label));
  selected = value;
  handler = std::move(action);
  Render();
}

void PanelOnOff::Toggle() {
  selected = !selected;
  handler(selected);
  Render();
}

void PanelOnOff::Render() {
  SetTextColor(txtOn, selected ? ENABLED : DISABLED);
  SetTextColor(txtOff, selected ? DISABLED : ENABLED);
  SetTextColor(txtLabel, selected ? ENABLED : UNSELECTED);
  SetImage(imgIcon, selected ? sprOn : sprOff);
  const bool left = selected != fonts::IsRightToLeft();
  imgSelected->node()->SetAnchors({left ? 0 : 0.5f, 0}, {left ? 0.5f : 1, 1});
}

// --- the page

void PanelProfileSetting::Start() {
  Listen("/kingdom/option/set", &PanelProfileSetting::OnChanged);
  auto on = [](const char* key, int otherwise) { return Common::GetPrefsInt(key, otherwise) == 1; };
  goBgm->SetData("BGM", on("ck_bgm", 1),
                 Callback<bool>::Detached([](bool value) { Core::sound()->SetBgm(value); }));
  goEffect->SetData("SOUND EFFECT", on("ck_effect", 1),
                    Callback<bool>::Detached([](bool value) { Core::sound()->SetEffect(value); }));
  goShader->SetData("GRAPHIC EFFECT", on("ck_shader", 0), Callback<bool>::Detached([](bool value) {
                      Common::SetPrefsInt("ck_shader", value);
                    }));
  AddClick(btnLanguage, &PanelProfileSetting::ChooseLanguage);
  AddClick(btnCoupon, &PanelProfileSetting::ClaimCoupon);
  inputCoupon->OnReturn.Add(
      Callback<std::string>(this, [this](const std::string&) { ClaimCoupon(); }));
  SetVisible(goCoupon, !Data()->review);
  code = Common::GetLangCode();
  Render();
  // Hidden until the settings are loaded.
  for (auto& row : {goPush, goPushWar, goGift}) SetVisible(row, false);
  FetchOptions();
}

void PanelProfileSetting::FetchOptions() {
  Query(nullptr, APIService::GetOption, &PanelProfileSetting::OnOptions);
}

void PanelProfileSetting::Render() {
  const int language = Common::LANG_CODES.IndexOf(code);
  SetText(txtLanguage, language < 0 ? code : Common::LANG_NAMES[language]);
  SetText(txtVersion, Common::GetI2Text("game_version", Data()->version->GetString()));
}

// --- notifications while the game is closed

void PanelProfileSetting::OnOptions(const JSONObject& json) {
  if (Network::IsStillPending(change)) return;
  const Json option = json["option"];
  shown = {option["push"].Int() == 1, option["push_war"].Int() == 1, option["gift"].Int() == 1};
  ShowOptions();
}

void PanelProfileSetting::ShowOptions() {
  auto show = [this](const Ptr<PanelOnOff>& row, const char* label, bool Options::*option) {
    SetVisible(row, true);
    row->SetData(label, shown.*option,
                 Callback<bool>(this, [this, option](bool value) { Change(option, value); }));
  };
  show(goPush, "PUSH", &Options::push);
  show(goPushWar, "PUSH_WAR", &Options::war);
  show(goGift, "GIFT_SHOW", &Options::gift);
}

// Sends a changed setting. The player may change it again before the reply, so this isn't a
// mutation: only the last request counts.
void PanelProfileSetting::Change(bool Options::*option, bool value) {
  shown.*option = value;
  change = APIService::SetOption(shown.push, shown.war, shown.gift);
}

// If the last change is refused, shows the server's settings.
void PanelProfileSetting::OnChanged(const JSONObject& json, const Ref<cRequest>& request) {
  if (request == change && !json["result"].Bool()) FetchOptions();
}

// --- language

void PanelProfileSetting::ChooseLanguage() {
  if (auto popup = Core::ui()->Open<PopupSelectLanguage>())
    popup->Set(Callback<std::string>(this, &PanelProfileSetting::SwitchLanguage), code, false);
}

// Restarts all screens in the new language, and returns to this page.
void PanelProfileSetting::SwitchLanguage(std::string chosen) {
  if (chosen == code) return;
  code = chosen;
  Common::SetPrefsString("ck_lang", code);
  Common::Init();
  Render();
  GameSceneManager::ReloadScene(Handler::Detached([] {
    if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetFirstTabToSettings();
  }));
}

// --- coupons

void PanelProfileSetting::ClaimCoupon() {
  Mutate([this] { return APIService::ClaimCoupon(GetText(inputCoupon)); },
         &PanelProfileSetting::OnCoupon);
}

void PanelProfileSetting::OnCoupon(const JSONObject& json) {
  SetText(inputCoupon, "");
  const std::string text = Common::GetI2Text("info_claim_coupon");
  const auto gains = ReadList<Ref<ItemData>>(json["gainItems"]);
  if (gains.empty()) return TellPlayer("", text);
  if (auto popup = Core::ui()->Open<PopupItemsGain>()) popup->ViewItems(gains, text);
}

}  // namespace ostravel
