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
#include "ui/popup_message.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyCreate, UI, txtTag, txtDesc, txtName, txtCondition, txtLanguage, txtNft, btnName,
       btnTag, btnDesc, btnCreate, btnMark, btnCondition, btnLanguage, btnNft, nodeFlag)

void PanelAllyCreate::Start() {
  flag = Make<AllianceFlagData>();
  auto into = [this](const Ptr<Text>& label) {
    return Callback<std::string>(this, [label](const std::string& text) { SetText(label, text); });
  };
  AddClick(btnName, [this, into] { AllianceTexts::AskName(GetText(txtName), into(txtName), 0); });
  AddClick(btnTag, [this, into] { AllianceTexts::AskTag(GetText(txtTag), into(txtTag), 0); });
  AddClick(btnDesc, [this, into] { AllianceTexts::AskDesc(GetText(txtDesc), into(txtDesc)); });
  AddClick(btnCondition, [this] {
    allowType = 3 - allowType;
    Render();
  });
  AddClick(btnLanguage, &PanelAllyCreate::OnClickLanguage);
  AddClick(btnNft, &PanelAllyCreate::OnClickNft);
  AddClick(btnMark, &PanelAllyCreate::OnClickMark);
  AddClick(btnCreate, &PanelAllyCreate::OnClickCreate);
  Render();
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

void PanelAllyCreate::OnClickNft() {
  if (auto popup = Core::ui()->Open<PopupSelectNftProj>())
    popup->Set(Callback<int>(this, [this](int index) {
      selectedIdx = index;
      Render();
    }));
}

void PanelAllyCreate::OnClickCreate() {
  const std::string tag = GetText(txtTag), name = GetText(txtName);
  const int length = AlliancePage::Length(name);
  if (AlliancePage::Length(tag) != 4)
    return TellPlayer(Common::GetI2Text("ALLIANCE_TAG"), Common::GetI2Text("info_alliance_tag"));
  if (length < 5 || length > 20)
    return TellPlayer(Common::GetI2Text("ALLIANCE_NAME"), Common::GetI2Text("info_alliance_name"));
  auto found = [this, tag, name] {
    return APIService::AllianceCreate(tag, name, GetText(txtDesc), flag, langCode, allowType,
                                      selectedIdx);
  };
  Act(found, &UI::Render);  // the window knows when its player leads an alliance
}

}  // namespace ostravel
