#include "alliance/over_recommend_alliance.h"

#include "alliance/node_alliance_flag.h"
#include "alliance/popup_alliance.h"
#include "net/api_service.h"
#include "profile/node_profile_img.h"
#include "state/core_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(OverRecommendAlliance, Popup, nodeProfielImg, txtName, nodeFlag, btnJoin, btnView, btnClose)

void OverRecommendAlliance::Start() {
  AddClick(btnJoin, [this] {
    if (data) APIService::AllianceJoin(data->_id);
    Close();
  });
  AddClick(btnView, [this] {
    if (!data) return;
    if (auto window = Core::ui()->Open<PopupAlliance>()) window->SetAllianceId(data->_id);
  });
  Listen("s/alliance/join", &OverRecommendAlliance::Close);
  AddClick(btnClose, [this] { Close(); });
  Render();
}

void OverRecommendAlliance::Render() {
  if (!data) return;
  nodeFlag->Set(data);
  auto leader = data->leaderKingdom;
  SetText(txtName, "[" + data->tag + "] " + (leader ? leader->name : ""));
  if (leader) nodeProfielImg->SetData(leader->faceCode, leader->_id, false);
}

}  // namespace ostravel
