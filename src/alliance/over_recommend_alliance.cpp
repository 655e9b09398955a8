#include "alliance/over_recommend_alliance.h"

#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "net/api_alliance.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(OverRecommendAlliance, Popup, nodeProfielImg, txtName, nodeFlag, btnJoin, btnView, btnClose)

void OverRecommendAlliance::Start() {
  AddClick(btnJoin, [this] {
    if (!data) return Close();
    Mutate([this] { return APIService::AllianceJoin(data->_id); }, &OverRecommendAlliance::OnJoin,
           &OverRecommendAlliance::Close);
  });
  AddClick(btnView, [this] {
    if (!data) return;
    if (auto window = Core::ui()->Open<PopupAlliance>()) window->SetAllianceId(data->_id);
  });
  Listen("s/alliance/join", &OverRecommendAlliance::ToastJoinedAndClose);
  AddClick(btnClose, [this] { Close(); });
  Render();
}

void OverRecommendAlliance::OnJoin(const JSONObject& json) {
  if (json["alliance"]) return ToastJoinedAndClose();
  Core::ui()->AddToast(Common::GetI2Text("alliance_join_request"));
  Close();
}

// Called for the reply and for the push.
void OverRecommendAlliance::ToastJoinedAndClose() {
  if (node()->destroyed()) return;
  const auto& alliance = Data()->kingdom->alliance;
  const std::string name = alliance ? alliance->name : data->name;
  Core::ui()->AddToast(Common::GetI2Text("alliance_joined", name),
                       "Image/Icon/icon100_toastbox_alliance");
  Close();
}

void OverRecommendAlliance::Render() {
  if (!data) return;
  nodeFlag->Set(data);
  auto leader = data->leaderKingdom;
  SetText(txtName, "[" + data->tag + "] " + (leader ? leader->name : ""));
  if (leader) nodeProfielImg->SetData(leader->faceCode, leader->_id, false);
}

}  // namespace ostravel
