#include "chain/popup_land_info.h"

#include "chain/land_actions.h"
#include "chain/land_rows.h"
#include "chain/outside_pages.h"

namespace ostravel {

FIELDS(PopupLandInfo, BackPopup, nodeLand, btnColor, btnModifyComment, btnClaimCoin,
       btnClaimResources, goToLand, txtName, txtDesc, txtDevPoint, txtCoin, txtResources)

void PopupLandInfo::SetData(const Ref<LandInfoData>& land) {
  data = land;
  Render();
}

void PopupLandInfo::Start() {
  AddClick(nodeLand->node(), [this] { LandActions::AskToToggleMain(data); });
  AddClick(btnColor, [this] { LandActions::PickColor(this, data); });
  AddClick(btnModifyComment, [this] { LandActions::EditMotto(this, data); });
  AddClick(btnClaimCoin, [this] { LandActions::OpenWebPage(data); });
  AddClick(btnClaimResources, [this] { LandActions::Collect(this, data); });
  AddClick(goToLand, [this] { LandActions::CloseWindowsAndGoTo(data); });
  SetVisible(btnClaimCoin, OutsidePages::Has("land_page"));
  for (auto& change : Lands::CHANGES) ListenSuccess(change, &PopupLandInfo::Render);
  ListenSuccess("/land/mylands", &PopupLandInfo::Render);
}

void PopupLandInfo::Render() {
  if (!data) return;
  auto& known = *data->attributes;
  nodeLand->SetData(data);
  SetText(txtName, data->landName);
  SetText(txtDevPoint, Lands::Line("land_attr_devpoint", known.devPoint));
  SetText(txtDesc, Lands::Line("Land Comment", known.profile->comment));
  SetText(txtCoin, Lands::OsvaText(known.storage->osva));
  Lands::Show(txtResources, known.storage->resource);
  SetButtonInteractive(btnClaimResources, Lands::IsAnyPositive(known.storage->resource));
}

}  // namespace ostravel
