#include "chain/panel_nft_drago.h"

#include <map>

#include "chain/outside_handlers.h"
#include "chain/outside_pages.h"
#include "engine/data/mapper.h"
#include "net/api_dragons.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(PanelNFTDrago, UI, panelList, panelNone, lst, txtNone, btnGoOpenSea, btnGoDew,
       btnGoMarketplace, panelAction, btnRefresh)
FIELDS(NodeNFTDrago, Item, imgDrago, imgEgg, imgFrame, imgBackground, txtNum, goBoxNum,
       goSelectedFrame, imgStatus, spineStay, goNFTStatus, txtNFTId)

void PanelNFTDrago::Start() {
  Listen("s/wallet/link", &PanelNFTDrago::Load);
  AddClick(btnRefresh, &PanelNFTDrago::Load);
  PollAfterOutsidePages(this, {this, [this] {
                                 Query(
                                     nullptr, [] { return APIService::GetNftDragoList(); },
                                     &PanelNFTDrago::OnList);
                               }});
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("drago")));
  for (auto& [button, page] :
       std::map<Ptr<Node>*, std::string>{{&btnGoOpenSea, "opensea_dragons"},
                                         {&btnGoDew, "dew_dragons"},
                                         {&btnGoMarketplace, "marketplace"}}) {
    AddClick(*button, [page = page] { OutsidePages::Open(page); });
    SetVisible(*button, OutsidePages::Has(page));
  }
}

void PanelNFTDrago::Enabled() {
  SetVisible(panelList, !dragos.empty());
  SetVisible(panelNone, false);
  Load();
}

void PanelNFTDrago::Load() {
  if (node()->ActiveInTree())
    Query(
        Ptr<Node>(panelList->parent()), [] { return APIService::GetNftDragoList(); },
        &PanelNFTDrago::OnList, 1);
}

void PanelNFTDrago::OnList(const JSONObject& json) {
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  SetVisible(panelList, !dragos.empty());
  SetVisible(panelNone, dragos.empty());
  lst->Renew(dragos);
}

// For an egg, nothing about the dragon is shown.
void NodeNFTDrago::Render() {
  if (!data) return;
  auto res = Core::res();
  const bool hatched = data->status == Consts::DragoStatus::drago;
  const int token = data->tokenId;
  SetVisible(imgDrago, hatched);
  SetVisible(imgEgg, !hatched);
  SetImageUrl(hatched ? imgDrago : imgEgg,
              hatched ? res->GetDragoImageUrl(token) : res->GetDragoEggImageUrl(token), true);
  const std::string frames = "Image/Icon/icon_frame/";
  if (hatched) {
    SetImage(imgBackground, res->GetDragoBg(data->grade));
    SetImage(imgFrame, res->GetDragoFrame(data->grade));
  } else {
    SetImage(imgBackground, frames + "bg_drago_egg");
    SetImage(imgFrame, frames + "frame_drago_egg");
  }
  SetVisible(goBoxNum, data->fusion > 0);
  SetText(txtNum, "+" + std::to_string(data->fusion));
  SetVisible(goNFTStatus, true);
  SetText(txtNFTId, "#" + std::to_string(token));
  const int rent = data->rent ? data->rent->status : 0;
  SetVisible(spineStay, rent != 0);
  SetVisible(imgStatus, rent != 0);
  if (rent != 0) SetImage(imgStatus, frames + "drago_stay_" + std::to_string(rent + 1));
  SetVisible(goSelectedFrame, selected());
}

}  // namespace ostravel
