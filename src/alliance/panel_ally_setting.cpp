#include "alliance/panel_ally_setting.h"

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_ally_flag.h"
#include "chain/popup_select_nft_proj.h"
#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/native_manager.h"
#include "services/utilities.h"
#include "state/alliance_records.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllySetting, UI, txtTag, txtName, txtDesc, txtCondition, txtLanguage, txtNft, btnTag,
       btnName, btnDesc, btnCondition, btnLanguage, btnDisband, btnEditWelcome, btnNft, btnMark,
       nodeFlag)
FIELDS(PopupEditWelcome, BackPopup, btnSend, txtContent, txtNum)

using Price = Consts::NeedCrystal;

void PanelAllySetting::Start() {
  auto send = [this](void (*change)(const std::string&)) {
    return Callback<std::string>(this, [change](const std::string& text) { change(text); });
  };
  AddClick(btnTag, [this, send] {
    AllianceTexts::AskTag(myAllianceInfo->tag, send(APIService::AllianceChangeTag),
                          Price::alliance_change_tag);
  });
  AddClick(btnName, [this, send] {
    AllianceTexts::AskName(myAllianceInfo->name, send(APIService::AllianceChangeName),
                           Price::alliance_change_name);
  });
  AddClick(btnDesc, [this, send] {
    AllianceTexts::AskDesc(myAllianceInfo->description, send(APIService::AllianceChangeDesc));
  });
  AddClick(btnCondition, [this] {
    auto& option = myAllianceInfo->option;
    APIService::AllianceChangeAllowType(3 - (option ? option->allowType : 1));
  });
  AddClick(btnLanguage, &PanelAllySetting::OnClickLanguage);
  AddClick(btnNft, &PanelAllySetting::OnClickNft);
  AddClick(btnMark, &PanelAllySetting::OnClickMark);
  AddClick(btnDisband, &PanelAllySetting::OnClickDisband);
  AddPopup<PopupEditWelcome>(btnEditWelcome);
  myAllianceInfo = DataManager::instance->myAllianceInfo;
  ListenSuccess("/alliance/destroy", &PanelAllySetting::OnDestroyed);
  for (const char* what : {"tag", "name", "desc", "allowType", "language", "flag", "nft"})
    ListenSuccess(std::string("/alliance/change/") + what, &PanelAllySetting::OnChanged);
  Render();
}

void PanelAllySetting::SetFlag(const Ref<AllianceFlagData>& flag) {
  myAllianceInfo->flag = flag;
  Render();
}

void PanelAllySetting::Render() {
  auto& info = myAllianceInfo;
  if (!info) return;
  SetText(txtTag, info->tag);
  SetText(txtName, info->name);
  SetText(txtDesc, info->description);
  SetText(txtNft,
          Common::GetI2Text("nft_proj_" + std::to_string(info->nft ? info->nft->index : 0)));
  SetText(txtLanguage,
          Common::LANG_NAMES_WITH_ALL.Get(Common::LANG_CODES_WITH_ALL.IndexOf(info->langCode)));
  if (info->option)
    SetText(txtCondition,
            Common::GetI2Text("allow_type_" + std::to_string(info->option->allowType)));
  nodeFlag->Set(info);
}

// The server tells neither whose rank the player has nor what changed beside: both stay known.
void PanelAllySetting::OnChanged(const std::string&, const JSONObject& json) {
  auto changed = Read<AllianceInfoData>(json["alliance"]);
  if (!changed) return;
  if (!changed->my) changed->my = myAllianceInfo->my;
  auto data = DataManager::instance;
  myAllianceInfo = data->myAllianceInfo = data->allianceInfo = changed;
  if (auto own = data->kingdom->alliance) {
    own->tag = changed->tag;
    own->name = changed->name;
    own->flag = changed->flag;
  }
  Render();
}

void PanelAllySetting::OnClickMark() {
  PopupAllyFlag::MODE = PopupAllyFlag::MODIFY;
  auto popup = Core::ui()->Open<PopupAllyFlag>();
  if (!popup) return;
  popup->Set(myAllianceInfo->flag ? myAllianceInfo->flag : Make<AllianceFlagData>(),
             Callback<Ref<AllianceFlagData>, std::string>(
                 this,
                 [](const Ref<AllianceFlagData>& flag, const std::string& picture) {
                   APIService::AllianceChangeFlag(flag->backShape, flag->patternShape, picture);
                 }),
             Price::alliance_change_flag);
}

void PanelAllySetting::OnClickLanguage() {
  if (auto popup = Core::ui()->Open<PopupSelectLanguage>())
    popup->Set(Callback<std::string>(
                   this, [](const std::string& code) { APIService::AllianceChangeLanguage(code); }),
               myAllianceInfo->langCode, true);
}

void PanelAllySetting::OnClickNft() {
  if (auto popup = Core::ui()->Open<PopupSelectNftProj>())
    popup->Set(Callback<int>(this, [this](int index) {
      selectedIdx = index;
      APIService::AllianceChangeNft(index);
    }));
}

void PanelAllySetting::OnClickDisband() {
  AlliancePage::Ask("", Common::GetI2Text("alliance_disband_desc"),
                    Handler::Free([] { APIService::AllianceDestroy(); }));
}

void PanelAllySetting::OnDestroyed() { Core::ui()->ClosePopup<PopupAlliance>(); }

// --- the welcome

void PopupEditWelcome::Start() {
  Listen("/alliance/welcome", &PopupEditWelcome::OnText);
  Listen("/alliance/welcome/edit", &PopupEditWelcome::OnSaved);
  AddClick(btnSend, [this] {
    ShowLoading();
    APIService::EditAllianceWelcome(StringUtil::ConvertBanWord(GetText(txtContent)));
  });
  EveryFixedFrame(Handler(this, &PopupEditWelcome::Count));
  Core::native()->Call("WebGLInput.setMode", "2");
  ShowLoading();
  APIService::GetAllianceWelcome();
}

void PopupEditWelcome::Count() {
  SetText(txtNum, Common::ConvertCommaNumber(AlliancePage::Length(GetText(txtContent))) + "/" +
                      Common::ConvertCommaNumber(numMax));
}

void PopupEditWelcome::OnText(const std::string&, const JSONObject& json) {
  HideLoading();
  if (json["result"].Bool()) txtContent->SetText(json["welcome"].Str());
}

void PopupEditWelcome::OnSaved(const std::string&, const JSONObject& json) {
  HideLoading();
  if (json["result"].Bool()) Close();
}

}  // namespace ostravel
