#include "social/mail_parts_siege.h"

#include "services/common.h"
#include "social/panel_mail_main.h"
#include "state/contest_records.h"
#include "state/core_records.h"

namespace ostravel {

FIELDS(PanelMailShrineBattle, PanelMailPlaceBattle, shrines, goKingdoms, goShrines)
FIELDS(PanelMailBuildingBattleTitle, PanelMailPlaceBattle, buildings, goKingdoms, goBuildings)
FIELDS(PanelMailShrineBattleTroops, PanelMailBattleTroops)
FIELDS(PanelMailBuildingBattleDashboard, PanelMailBattleTroops)
FIELDS(PanelMailShrineResultGroup, UI, traPanelList, lstView)
FIELDS(PanelMailShrineResult, PanelMailPart, kingProfileImg, txtKingVacancy, txtKingTitle,
       txtKingName, panelMailShrineResultGroups)

void PanelMailShrineBattle::Render() {
  ShowSides(goKingdoms, goShrines);
  shrines[data->enemy()]->Render(this, data->shrine);
}

void PanelMailBuildingBattleTitle::Render() {
  ShowSides(goKingdoms, goBuildings);
  buildings[data->enemy()]->Render(this, data->building, data->enemy());
}

// --- results

void PanelMailShrineResultGroup::SetData(const List<Ref<ShrineData>>& shrines) {
  data = shrines;
  lstView->Set(data);
  Render();
}

void PanelMailShrineResult::ShowKing(const Ref<KingdomData>& king) {
  constexpr int kKing = 101;
  SetText(txtKingTitle, Common::GetI2Text("title_" + std::to_string(kKing)));
  SetVisible(txtKingVacancy, !king);
  SetVisible(kingProfileImg, bool(king));
  SetVisible(txtKingName, bool(king));
  if (!king) return;
  SetText(txtKingName, king->GetName());
  const std::string face = king->alliance ? king->alliance->leaderKingdomId : king->_id;
  kingProfileImg->SetData(king->faceCode, face, false);
}

// This part replaces the letter's text.
void PanelMailShrineResult::Render() {
  const auto result = data->shrineResult;
  SetActive(bool(result));
  if (!result) return;
  ShowKing(result->king.Get(0));
  const List<Ref<ShrineData>> groups[] = {result->congress, result->shrineA, result->shrineB,
                                          result->shrineC};
  for (int i = 0; i < 4; i++) {
    const auto& panel = panelMailShrineResultGroups[i];
    panel->SetData(groups[i]);
    SetVisible(Ptr<Node>(panel->node()->parent()), !groups[i].empty());  // with its heading
  }
  if (auto* letter = node()->parent()->HereOrBelow<PanelMailContent>()) letter->node()->Destroy();
}

}  // namespace ostravel
