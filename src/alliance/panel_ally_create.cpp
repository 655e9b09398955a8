#include "alliance/panel_ally_create.h"

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_ally_flag.h"
#include "chain/popup_select_nft_proj.h"
#include "engine/data/mapper.h"
#include "net/api_alliance.h"
#include "net/api_kingdom.h"
#include "services/common.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/session_state.h"
#include "ui/popup_message.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyCreate, UI, txtTag, txtDesc, txtName, txtCondition, txtLanguage, txtNft, btnName,
       btnTag, btnDesc, btnCreate, btnMark, btnCondition, btnLanguage, btnNft, nodeFlag)

namespace {

// The founder's input, kept when the window closes for any reason.
struct Charter : Record {
  std::string name, tag, desc, langCode = "all";
  Ref<AllianceFlagData> flag = Make<AllianceFlagData>();
  int allowType = 1, collection = 0;
};

}  // namespace

void PanelAllyCreate::Start() {
  const auto charter = RetainedState<Charter>();
  flag = charter->flag;
  langCode = charter->langCode;
  allowType = charter->allowType;
  selectedIdx = charter->collection;
  auto text = [this, charter](const Ptr<Node>& button, const Ptr<Text>& label,
                              std::string Charter::*part, auto ask) {
    SetText(label, (*charter).*part);
    auto write = [=](const std::string& words) { SetText(label, (*charter).*part = words); };
    AddClick(button, [=, this] { ask(GetText(label), Callback<std::string>(this, write)); });
  };
  text(btnName, txtName, &Charter::name,
       [](auto now, auto then) { AllianceTexts::EditName(now, then, 0); });
  text(btnTag, txtTag, &Charter::tag,
       [](auto now, auto then) { AllianceTexts::EditTag(now, then, 0); });
  text(btnDesc, txtDesc, &Charter::desc, AllianceTexts::EditDescription);
  AddClick(btnCondition, [this] {
    allowType = 3 - allowType;
    Render();
  });
  AddClick(btnLanguage, &PanelAllyCreate::OnClickLanguage);
  AddClick(btnNft, &PanelAllyCreate::ChooseNftCollectionForPortraitBonus);
  AddClick(btnMark, &PanelAllyCreate::OnClickMark);
  AddClick(btnCreate, &PanelAllyCreate::OnClickCreate);
  Render();
}

void PanelAllyCreate::OnDestroy() {
  auto kingdom = DataManager::instance ? Data()->kingdom : nullptr;
  if (kingdom && flag) {
    const auto charter = RetainedState<Charter>();
    charter->flag = flag;
    charter->langCode = langCode;
    charter->allowType = allowType;
    charter->collection = selectedIdx;
    if (kingdom->alliance) *charter = {};  // the alliance exists now
  }
  UI::OnDestroy();
}

void PanelAllyCreate::Render() {
  if (!flag) return;
  nodeFlag->Set(flag, "");
  SetText(txtLanguage, LanguageName(langCode));
  SetText(txtCondition, Common::GetI2Text("allow_type_" + std::to_string(allowType)));
  SetText(txtNft, Common::GetI2Text("nft_proj_" + std::to_string(selectedIdx)));
}

void PanelAllyCreate::OnClickMark() {
  PopupAllyFlag::MODE = PopupAllyFlag::CREATE;
  auto popup = Core::ui()->Open<PopupAllyFlag>();
  if (!popup) return;
  popup->Set(flag,
             Callback<Ref<AllianceFlagData>, std::string>(
                 this,
                 [this](const Ref<AllianceFlagData>& chosen, const std::string&) {
                   flag = chosen;
                   Render();
                 }),
             0);
}

void PanelAllyCreate::OnClickLanguage() {
  if (auto popup = Core::ui()->Open<PopupSelectLanguage>())
    popup->Set(Callback<std::string>(this,
                                     [this](const std::string& code) {
                                       langCode = code;
                                       Render();
                                     }),
               langCode, true);
}

void PanelAllyCreate::ChooseNftCollectionForPortraitBonus() {
  if (auto popup = Core::ui()->Open<PopupSelectNftProj>())
    popup->Set(Callback<int>(this, [this](int index) {
      selectedIdx = index;
      Render();
    }));
}

void PanelAllyCreate::OnClickCreate() {
  const std::string tag = GetText(txtTag), name = GetText(txtName);
  const int length = AlliancePage::Utf16Length(name);
  if (AlliancePage::Utf16Length(tag) != 4)
    return TellPlayer(Common::GetI2Text("ALLIANCE_TAG"), Common::GetI2Text("info_alliance_tag"));
  if (length < 5 || length > 20)
    return TellPlayer(Common::GetI2Text("ALLIANCE_NAME"), Common::GetI2Text("info_alliance_name"));
  auto found = [this, tag, name] {
    return APIService::AllianceCreate(tag, name, GetText(txtDesc), flag, langCode, allowType,
                                      selectedIdx);
  };
  Mutate(found, &UI::Render);  // PopupAlliance notices that the player leads an alliance
}

}  // namespace ostravel
