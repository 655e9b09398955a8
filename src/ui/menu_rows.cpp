#include "ui/menu_rows.h"

#include "engine/ui/template.h"
#include "engine/ui/tween.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/link_text.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeHead, Item, txtTitle, txtTitleSelect, objSelect)
FIELDS(NodeMyTeamMenu, Item, txtTitle, imgSelected, imgIcon)
FIELDS(NodeLinkMenu, Item, txtLink, btnCopy)
FIELDS(NodeDigit, Item, txtDigit)
FIELDS(NodeArrowIndicator, UI, imgArrow)
FIELDS(NodeCondition, UI, imgBack, imgCheck, txtDesc, check)
FIELDS(NodeCollection, UI, panelItems, panelRewards, btnClaim)
OPTIONAL(NodeMyTeamMenu, imgSelected, imgIcon)

void NodeHead::SetData(const Ref<Record>& d) {
  ability = d.As<Abilities>();
  Render();
}

void NodeHead::Render() {
  SetVisible(objSelect, false);
  SetText(txtTitle, Core::res()->GetAbilityName(ability->code));
}

void NodeHead::SetSelect() {
  SetVisible(objSelect, true);
  SetText(txtTitleSelect, GetText(txtTitle));
}

void NodeMyTeamMenu::Start() { AddClick(node(), &Item::Select); }

void NodeMyTeamMenu::Render() {
  SetText(txtTitle, Common::GetI2Text(data->value.Str()));
  SetTextColor(txtTitle, 0);
}

void NodeLinkMenu::Start() {
  AddClick(node(), &NodeLinkMenu::Link);
  AddClick(btnCopy, &NodeLinkMenu::Copy);
}

void NodeLinkMenu::Render() { SetText(txtLink, data->value); }

void NodeLinkMenu::Link() { WebLink::Open(data->value.Str()); }

void NodeLinkMenu::Copy() {
  Core::native()->Call("system.copy", data->value.Str());
  Core::ui()->AddToast(Common::GetI2Text("copied"));
}

void NodeDigit::Start() { AddClick(node(), &Item::Select); }

void NodeDigit::Render() { SetText(txtDigit, data->value.Str()); }

void NodeArrowIndicator::Start() {
  Node* arrow = imgArrow->node();
  const Vec3 at = arrow->position();
  tween::Move(arrow, {at.x, at.y - 40}, 0.4f).Ease(Easing::kLinear).Loops(-1, true);
}

void NodeArrowIndicator::Show(bool show) { SetVisible(imgArrow, show && !Data()->IsTutorial()); }

void NodeCondition::Start() { SetVisible(imgCheck, false); }

void NodeCondition::Check() {
  check = !check;
  SetVisible(imgCheck, check);
}

void NodeCondition::SetDisable(bool b) {
  SetVisible(imgCheck, b);
  SetColor(imgBack, b ? Color() : Color::Rgb(0x7D7D7D));
}

void NodeCondition::NoCondition(bool b) {
  SetVisible(imgCheck, b);
  SetTextColor(txtDesc, Color::Rgb(b ? 0 : 0x6B4A3A));
}

}  // namespace ostravel
