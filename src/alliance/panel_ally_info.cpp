#include "alliance/panel_ally_info.h"

#include "alliance/pages.h"
#include "cards/node_alliance_flag.h"
#include "cards/panel_stat_list.h"
#include "services/common.h"
#include "social/popup_mail_write.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/data_manager.h"
#include "ui/link_text.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAllyInfo, UI, txtName, traContent, txtDescription, txtPower, nodeFlag, btnMail,
       panelStatList)

void PanelAllyInfo::Start() {
  List<std::string> labels;
  for (const char* key : {"Leader", "Member", "alliance_level", "tab_nft"})
    labels.Add(Common::GetI2Text(key));
  panelStatList->Prepare(labels.Count());
  panelStatList->SetLabels(labels);
  panelStatList->SetIcons({"leader", "march_capacity", "level", "nft"});
  for (int row = 0; row < 3; row++) panelStatList->SetTooltip(row, "");
  panelStatList->SetTooltip(3, "pfp_ally_buff_desc");
  auto mine = SessionState<AllianceState>();
  myAllianceInfo = mine->allianceInfo ? mine->allianceInfo : mine->myAllianceInfo;
  AddClick(btnMail, [this] {
    if (auto mail = Core::ui()->Open<PopupMailWrite>()) mail->SetAlliance(myAllianceInfo);
  });
  GetComp<LinkText>(txtDescription->node());
  ListenSuccess("/alliance/info/my", &PanelAllyInfo::OnChanged);
  Render();
}

void PanelAllyInfo::OnChanged() {
  auto own = SessionState<AllianceState>()->myAllianceInfo;
  if (!own || !myAllianceInfo || own->_id != myAllianceInfo->_id) return;
  myAllianceInfo = own;
  Render();
}

void PanelAllyInfo::Render() {
  auto& info = myAllianceInfo;
  if (!info) return;
  SetText(txtName, AlliancePage::NameOf(info->tag, info->name));
  SetText(txtDescription, info->description);
  SetText(txtPower, Common::ConvertCommaNumber(info->power));
  nodeFlag->Set(info);
  const std::string most = std::to_string(info->maxMembers);
  const int project = info->nft ? info->nft->index : 0;
  std::string nft = Common::GetI2Text("nft_proj_" + std::to_string(project));
  if (project != 0) nft += " (" + std::to_string(info->nft->num) + "/" + most + ")";
  panelStatList->SetValues({Json(info->leaderKingdom ? info->leaderKingdom->name : ""),
                            Json(std::to_string(info->numMembers) + "/" + most),
                            Json("Lv." + std::to_string(info->level)), Json(nft)});
  const bool hasReaders = info->numMembers > 1;
  SetVisible(btnMail, hasReaders && info->my && info->my->rank > Consts::MemberRank::rank_3);
}

}  // namespace ostravel
