#include <cmath>

#include "cards/node_item.h"
#include "chain/obj_drago.h"
#include "chain/popup_drago_resource_mint.h"
#include "engine/data/mapper.h"
#include "kingdom/popup_resource.h"
#include "kingdom/shortfalls.h"
#include "net/api_dragons.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupDragoResourceMintInfo, BackPopup, spineDrago, txtMintTime, btnResources,
       imgChecksResources, txtResources, btnAmount, imgChecksAmount, nodeItems, txtTime, btnMint)

int PopupDragoResourceMintInfo::PackCode(int resource, int size) {
  using Pack = Consts::ItemCode;
  if (size == 0) return Pack::food_10m + 9 * resource;
  return (size == 1 ? Pack::food_50m : Pack::food_100m) + 2 * resource;
}

void PopupDragoResourceMintInfo::Start() {
  for (const char* path : {"/item/use", "/item/buyuse"})
    ListenSuccess(path, &PopupDragoResourceMintInfo::ShowOwnedResources);
  Listen("s/resource/update", &PopupDragoResourceMintInfo::ShowOwnedResources);
  auto choose = [this](const List<Ptr<Node>>& buttons, int& chosen) {
    for (int i = 0; i < buttons.Count(); i++)
      AddClick(buttons[i], [this, &chosen, i] {
        chosen = i;
        Render();
      });
  };
  choose(btnResources, resourceIdx);
  choose(btnAmount, amountIdx);
  AddClick(btnMint, &PopupDragoResourceMintInfo::StartMintingAndClose);
  BackPopup::Start();
  if (dragoData)
    Query(
        btnAmount[0]->parent(), [this] { return APIService::GetDragoMintInfo(dragoData->_id); },
        &PopupDragoResourceMintInfo::OnInfo);
}

void PopupDragoResourceMintInfo::OnInfo(const JSONObject& json) {
  data = Read<DragoMintTimeInfo>(json);
  Render();
}

void PopupDragoResourceMintInfo::ShowOwnedResources() {
  auto& have = Data()->kingdom->resources;
  for (int i = 0; i < txtResources.Count() && i < int(have.size()); i++)
    SetText(txtResources[i], std::to_string(have[i]));
}

void PopupDragoResourceMintInfo::Render() {
  if (dragoData) spineDrago->SetData(dragoData);
  ShowOwnedResources();
  for (int i = 0; i < imgChecksResources.Count(); i++)
    SetVisible(imgChecksResources[i], i == resourceIdx);
  for (int i = 0; i < nodeItems.Count(); i++) {
    SetVisible(imgChecksAmount[i], i == amountIdx);
    nodeItems[i]->ShowWithoutAmount(PackCode(resourceIdx, i));
    const bool known = data && i < data->requireTime.Count();
    SetText(txtTime[i],
            known ? Common::ConvertSecToTimeString3(data->requireTime[i]->mintTimeInSecond) : "");
  }
  const int faster = data ? int(std::lround((data->reducePercentage - 1) * 100)) : 0;
  SetText(txtMintTime, Common::GetI2Text("drago_mint_time", faster));
}

void PopupDragoResourceMintInfo::StartMintingAndClose() {
  if (!data || !dragoData || amountIdx >= data->requireTime.Count()) return;
  const int64_t amount = data->requireTime[amountIdx]->amount;
  if (int64_t(Data()->kingdom->resources[resourceIdx]) >= amount)
    return Mutate(
        [id = dragoData->_id, code = PackCode(resourceIdx, amountIdx)] {
          return APIService::PrepareDragoMint(id, code);
        },
        &PopupDragoResourceMintInfo::ReloadMintsAndClose);
  if (Core::ui()->Get<PopupInsufficientResources>()) return;
  List<int64_t> needed(4, 0);
  needed[resourceIdx] = amount;
  if (auto popup = Core::ui()->Popup<PopupInsufficientResources>())
    popup->SetData(needed, Handler::Detached([needed] {
                     if (auto more = Core::ui()->Popup<PopupResource>()) more->SetData(needed);
                   }));
}

// Closes after a lost reply, too: the window behind shows which dragons are working.
void PopupDragoResourceMintInfo::OnResync() {
  std::exchange(doubted, false) ? Close() : UI::OnResync();
}

void PopupDragoResourceMintInfo::ReloadMintsAndClose() {
  if (auto window = Core::ui()->Get<PopupDragoResourceMint>()) window->Load();
  Close();
}

}  // namespace ostravel
