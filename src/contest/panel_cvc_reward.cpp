#include "contest/panel_cvc_reward.h"

#include <map>

#include "services/common.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"

namespace ostravel {

FIELDS(PanelCVCReward, UI, lstRewards)
FIELDS(NodeCVCReward, Item, txtTitle, imgTitle, lstRewards)

void PanelCVCReward::Start() {
  ListenSuccess("/event/cvc/dashboard", &PanelCVCReward::Render);
  Render();
}

void PanelCVCReward::Render() {
  if (auto board = SessionState<ContestState>()->cvcDashboard) lstRewards->Renew(board->rewards);
}

void NodeCVCReward::Render() {
  static const std::map<std::string, std::string> pictures{
      {"20700101", "icon_build/icon_20700101"},
      {"20700201", "icon_build/icon_20700201"},
      {"20700202", "icon_build/icon_20700202"},
      {"20700301", "icon_build/icon_20700301"},
      {"osva_continent_1", "icon100_cvc_rank1"},
      {"osva_continent_2", "icon100_cvc_rank2"},
      {"osva_continent_3", "icon100_cvc_rank3"},
      {"osva_continent_4", "icon100_cvc_rank4"},
      {"osva_ranking", "icon100_cvc_rank"},
      {"osva_magdar", "icon_build/icon_reward_20200205"}};
  SetText(txtTitle, Common::GetI2Text("cvc_reward_" + data->code));
  if (auto own = pictures.find(data->code); own != pictures.end())
    SetImage(imgTitle, "Image/Icon/" + own->second);
  lstRewards->Set(data->rewards);
}

}  // namespace ostravel
