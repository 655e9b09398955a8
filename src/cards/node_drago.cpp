#include "cards/node_drago.h"

#include "chain/popup_drago_info.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeDrago, Item, imgDrago, imgFrame, imgBackground, imgStatus, imgGenesis, spineStay,
       txtUpgrade, txtLv, goLv, goSelectedFrame, goCancel)
OPTIONAL(NodeDrago, goCancel)

void NodeDrago::Start() {
  AddClick(node(), [this] { Select(); });
  if (goCancel) AddClick(goCancel, [this] { OnClickCancel(); });
}

void NodeDrago::SetCancelCallback(Callback<Ref<DragoData>> callback) {
  bCancel = bool(callback);
  cancelCallback = std::move(callback);
  Render();
}

void NodeDrago::SetDragoColor() { SetColor(imgDrago, 0xFFFFFF); }

void NodeDrago::Tooltip() {
  if (!data) return;
  if (auto info = Core::ui()->Open<PopupDragoInfo>()) info->SetDragoInfo(data);
}

void NodeDrago::Render() {
  if (!data) return;
  LoadPictureIfChanged();
  SetImage(imgBackground, Core::res()->GetDragoBg(data->grade));
  SetImage(imgFrame, Core::res()->GetDragoFrame(data->grade));
  SetVisible(imgGenesis, data->IsGenesis());
  ShowStatus();
  SetText(txtUpgrade, "+" + std::to_string(data->fusion));
  SetVisible(txtUpgrade, data->fusion > 0);
  SetText(txtLv, "Lv. " + std::to_string(data->level));
  SetVisible(goCancel, bCancel);
  SetVisible(goSelectedFrame, selected());
}

// Loads the picture once, however often the cell is rendered.
void NodeDrago::LoadPictureIfChanged() {
  const std::string url = Core::res()->GetDragoImageUrl(data->tokenId);
  if (url == pictureUrl) return;
  pictureUrl = url;
  LoadPictureWithRetries();
}

// Shows a placeholder until the picture is loaded. A failed download is retried.
void NodeDrago::LoadPictureWithRetries() {
  constexpr float kAgain = 61;  // seconds; an address that failed isn't tried again for a minute
  came = false;
  SetImage(imgDrago, "img_drago_shade");
  SetVisible(imgDrago, true);
  SetImageUrl(imgDrago, pictureUrl, true, Handler(this, [this, url = pictureUrl] {
                // The cell may show another dragon by now.
                if (url != pictureUrl) return LoadPictureWithRetries();
                came = true;
                SetDragoColor();
              }));
  if (came) return;
  Core::time()->Invoke(Handler(this,
                               [this, turn = ++asked] {
                                 if (turn == asked && !came) LoadPictureWithRetries();
                               }),
                       kAgain);
}

// Shows what the dragon is doing. Own and rented dragons have different signs.
void NodeDrago::ShowStatus() {
  using Lair = Consts::DragoLairStatus;
  const bool rented = data->rent && data->rent->status != Consts::DragoRentStatus::none;
  std::string sign = data->lair || rented ? "stay" : "";
  if (data->lair) {
    const int status = data->lair->status;
    if (status == Lair::mint) sign = "mint";
    if (status == Lair::march) sign = "march";
    if (status == Lair::defense) sign = "def";
  }
  SetVisible(spineStay, sign == "stay");
  SetVisible(imgStatus, !sign.empty());
  if (!sign.empty())
    SetImage(imgStatus, "Image/Icon/icon_frame/drago_" + sign + (rented ? "_2" : "_1"));
}

}  // namespace ostravel
