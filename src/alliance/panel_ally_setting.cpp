#include "alliance/panel_ally_setting.h"

#include <utility>

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_ally_flag.h"
#include "chain/popup_select_nft_proj.h"
#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "services/common.h"
#include "services/native_manager.h"
#include "services/utilities.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllySetting, UI, txtTag, txtName, txtDesc, txtCondition, txtLanguage, txtNft, btnTag,
       btnName, btnDesc, btnCondition, btnLanguage, btnDisband, btnEditWelcome, btnNft, btnMark,
       nodeFlag)
FIELDS(PopupEditWelcome, BackPopup, btnSend, txtContent, txtNum)

using Price = Consts::NeedCrystal;
using Rank = Consts::MemberRank;

namespace {

// Whether the player's rank allows a change; otherwise shows a message.
bool CheckRank(int leastRank) {
  const bool may = SessionState<AllianceState>()->AllowsOrRankUnknown(leastRank);
  if (!may) Core::ui()->AddErrorToast("no_alliance_auth");
  return may;
}

}  // namespace

void PanelAllySetting::Start() {
  auto send = [this](APIService::Mutation (*change)(const std::string&)) {
    return Callback<std::string>(this, [this, change](const std::string& text) {
      Change([change, text] { return change(text); });
    });
  };
  AddClick(btnTag, [this, send] {
    if (!CheckRank(Rank::rank_leader)) return;
    AllianceTexts::EditTag(myAllianceInfo->tag, send(APIService::AllianceChangeTag),
                           Price::alliance_change_tag);
  });
  AddClick(btnName, [this, send] {
    if (!CheckRank(Rank::rank_leader)) return;
    AllianceTexts::EditName(myAllianceInfo->name, send(APIService::AllianceChangeName),
                            Price::alliance_change_name);
  });
  AddClick(btnDesc, [this, send] {
    if (!CheckRank(Rank::rank_4)) return;
    AllianceTexts::EditDescription(myAllianceInfo->description,
                                   send(APIService::AllianceChangeDesc));
  });
  AddClick(btnCondition, [this] {
    auto& option = myAllianceInfo->option;
    Change([now = option ? option->allowType : 1] {
      return APIService::AllianceChangeAllowType(3 - now);
    });
  });
  AddClick(btnLanguage, &PanelAllySetting::OnClickLanguage);
  AddClick(btnNft, &PanelAllySetting::ChooseNftCollectionForPortraitBonus);
  AddClick(btnMark, &PanelAllySetting::OnClickMark);
  AddClick(btnDisband, &PanelAllySetting::OnClickDisband);
  AddClick(btnEditWelcome, [] {
    if (CheckRank(Rank::rank_4)) Core::ui()->Open<PopupEditWelcome>();
  });
  myAllianceInfo = SessionState<AllianceState>()->myAllianceInfo;
  ListenSuccess("/alliance/info/my", &PanelAllySetting::ShowCurrentSettings);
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
  SetText(txtLanguage, LanguageName(info->langCode));
  if (info->option)
    SetText(txtCondition,
            Common::GetI2Text("allow_type_" + std::to_string(info->option->allowType)));
  nodeFlag->Set(info);
}

void PanelAllySetting::Change(const std::function<APIService::Mutation()>& what) {
  Mutate(what, &PanelAllySetting::ShowCurrentSettings, &PanelAllySetting::ShowCurrentSettings);
}

void PanelAllySetting::ShowCurrentSettings() {
  myAllianceInfo = SessionState<AllianceState>()->myAllianceInfo;
  Render();
}

void PanelAllySetting::OnClickMark() {
  if (!CheckRank(Rank::rank_leader)) return;
  PopupAllyFlag::MODE = PopupAllyFlag::MODIFY;
  auto popup = Core::ui()->Open<PopupAllyFlag>();
  if (!popup) return;
  popup->Set(myAllianceInfo->flag ? myAllianceInfo->flag : Make<AllianceFlagData>(),
             Callback<Ref<AllianceFlagData>, std::string>(
                 this,
                 [this](const Ref<AllianceFlagData>& flag, const std::string& picture) {
                   Change([flag, picture] {
                     return APIService::AllianceChangeFlag(flag->backShape, flag->patternShape,
                                                           picture);
                   });
                 }),
             Price::alliance_change_flag);
}

void PanelAllySetting::OnClickLanguage() {
  if (!CheckRank(Rank::rank_4)) return;
  if (auto popup = Core::ui()->Open<PopupSelectLanguage>())
    popup->Set(
        Callback<std::string>(this,
                              [this](const std::string& code) {
                                Change([code] { return APIService::AllianceChangeLanguage(code); });
                              }),
        myAllianceInfo->langCode, true);
}

void PanelAllySetting::ChooseNftCollectionForPortraitBonus() {
  if (!CheckRank(Rank::rank_4)) return;
  if (auto popup = Core::ui()->Open<PopupSelectNftProj>())
    popup->Set(Callback<int>(this, [this](int index) {
      selectedIdx = index;
      Change([index] { return APIService::AllianceChangeNft(index); });
    }));
}

void PanelAllySetting::OnClickDisband() {
  if (!CheckRank(Rank::rank_leader)) return;
  if (myAllianceInfo->numMembers > 1) return Core::ui()->AddErrorToast("not_alliance_empty");
  auto destroy = [this] {
    Mutate([] { return APIService::AllianceDestroy(); }, &PanelAllySetting::CloseAllianceWindow,
           &PanelAllySetting::FetchAlliance);
  };
  AskPlayer("", Common::GetI2Text("alliance_disband_desc"), Handler(this, destroy));
}

void PanelAllySetting::CloseAllianceWindow() { Core::ui()->ClosePopup<PopupAlliance>(); }
void PanelAllySetting::FetchAlliance() { APIService::AllianceInfoMy(); }

// --- welcome text

void PopupEditWelcome::Start() {
  txtContent->SetText(std::exchange(AlliancePage::DraftFor("welcome"), {}).Get(0));
  Listen("s/alliance/own", &PopupEditWelcome::Hide);
  AddClick(btnSend, [this] {
    Mutate(
        [this] {
          return APIService::EditAllianceWelcome(StringUtil::ConvertBanWord(GetText(txtContent)));
        },
        &PopupEditWelcome::Close);
  });
  EveryFixedFrame(Handler(this, &PopupEditWelcome::ShowTextLength));
  Core::native()->Call("WebGLInput.setMode", "2");
  // Closes the window if the current text can't be loaded: the player could only overwrite it.
  Query(
      txtContent->node(), [] { return APIService::GetAllianceWelcome(); },
      &PopupEditWelcome::FillWelcomeTextIfEmpty, &PopupEditWelcome::Close);
}

void PopupEditWelcome::NoAniHide() {
  if (GetText(txtContent) != saved) AlliancePage::DraftFor("welcome") = {GetText(txtContent)};
  BackPopup::NoAniHide();
}

void PopupEditWelcome::ShowTextLength() {
  SetText(txtNum, Common::ConvertCommaNumber(AlliancePage::Utf16Length(GetText(txtContent))) + "/" +
                      Common::ConvertCommaNumber(numMax));
}

void PopupEditWelcome::FillWelcomeTextIfEmpty(const JSONObject& json) {
  saved = json["welcome"].Str();
  if (!GetText(txtContent).empty()) return;  // the player has begun to write
  txtContent->SetText(saved);
  txtContent->Focus();
}

}  // namespace ostravel
