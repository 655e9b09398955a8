#include "contest/popup_shrine_battle_info.h"

#include "services/common.h"

namespace ostravel {

FIELDS(PopupShrineBattleInfo, BackPopup, txtTitle, txtDesc, goShrines, goWarSites)

void PopupShrineBattleInfo::Start() { FitContentHeight(); }

void PopupShrineBattleInfo::SwitchToWarRules() {
  SetVisible(goShrines, false);
  SetVisible(goWarSites, true);
  SetText(txtTitle, Common::GetI2Text("title_ancient_battlefield"));
  SetText(txtDesc, Common::GetI2Text("cvc_rule_1") + "\n\n" + Common::GetI2Text("cvc_rule_2") +
                       "\n\n" + Common::GetI2Text("cvc_rule_3"));
  FitContentHeight();
}

void PopupShrineBattleInfo::FitContentHeight() {
  Node* content = txtDesc->node()->parent();
  content->SetSize({content->size().x, txtDesc->Measure(content->size().x).y});
}

}  // namespace ostravel
