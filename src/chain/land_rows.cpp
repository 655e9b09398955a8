#include "chain/land_rows.h"

#include "chain/land_actions.h"
#include "chain/outside_pages.h"
#include "chain/popup_dev_point.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "ui/menu_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeNFTLand, Item, imgBg, imgColor, imgStar, btnMainLand, txtDevPoint, txtDevRank, txtNum)
FIELDS(NodeProfileLand, Item, imgBg, imgColor, imgStar, btnMainLand, btnModifyColor,
       btnModifyComment, btnDevPoint, goToLand, btnClaimCoin, btnClaimResources, btnContribute,
       txtDevRank, txtName, txtDesc, txtDevPoint, txtCoin, txtResources, arrow)

void NodeNFTLand::Start() {
  AddClick(node(), [this] {
    if (listView) Select();
  });
  AddClick(btnMainLand, [this] { LandActions::AskToToggleMain(data); });
  for (auto& change : Lands::CHANGES) ListenSuccess(change, &NodeNFTLand::Render);
}

void NodeNFTLand::Render() {
  if (!data) return;
  auto& known = *data->attributes;
  SetImage(imgBg, Lands::Picture(known.devRank) + "_1");
  SetText(txtNum, Lands::Number(data->landId));
  SetText(txtDevPoint, known.devPoint);
  SetText(txtDevRank, known.devRank);
  SetColor(imgColor, ColorUtil::GetColor(int(known.profile->color)));
  SetVisible(imgStar, data->isMainLand);
}

void NodeProfileLand::Start() {
  AddClick(btnMainLand, [this] { LandActions::AskToToggleMain(data); });
  AddClick(btnModifyColor, [this] { LandActions::PickColor(this, data); });
  AddClick(btnModifyComment, [this] { LandActions::EditMotto(this, data); });
  AddClick(btnDevPoint, [this] {
    if (auto* profile = node()->HereOrAbove<PopupKingdomProfile>()) profile->arrowType = 0;
    if (auto popup = Core::ui()->Open<PopupDevPoint>()) popup->SetData(data);
  });
  AddClick(btnClaimCoin, [this] { LandActions::OpenWebPage(data); });
  AddClick(btnClaimResources, [this] { LandActions::Collect(this, data); });
  AddClick(btnContribute, [this] { LandActions::Contribute(this, data); });
  AddClick(goToLand, [this] { LandActions::CloseWindowsAndGoTo(data); });
  SetVisible(btnClaimCoin, OutsidePages::Has("land_page"));
  for (auto& change : Lands::CHANGES) ListenSuccess(change, &NodeProfileLand::Render);
}

void NodeProfileLand::Render() {
  if (!data) return;
  auto& known = *data->attributes;
  SetImage(imgBg, Lands::Picture(known.devRank));
  SetColor(imgColor, ColorUtil::GetColor(int(known.profile->color)));
  SetVisible(imgStar, data->isMainLand);
  SetText(txtName, data->landName);
  SetText(txtDevRank, "Lv." + std::to_string(known.devRank));
  SetText(txtDevPoint, Lands::Line("land_attr_devpoint", known.devPoint));
  SetText(txtDesc, Lands::Line("Land Comment", known.profile->comment));
  SetText(txtCoin, Lands::DaiText(known.storage->token, 5));
  Lands::Show(txtResources, known.storage->resource);
  SetButtonInteractive(btnClaimResources, Lands::IsAnyPositive(known.storage->resource));
  SetVisible(btnContribute, !data->contributed);
  const auto* profile = node()->HereOrAbove<PopupKingdomProfile>();
  arrow->Show(profile && profile->arrowType == PopupKingdomProfile::DEEDS && index == 0);
}

}  // namespace ostravel
