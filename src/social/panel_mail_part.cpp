#include "social/panel_mail_part.h"

#include "engine/ui/template.h"
#include "field/world_change.h"
#include "services/utilities.h"
#include "social/popup_mail.h"
#include "state/core_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelMailPart, UI)
FIELDS(PanelMailKingdomSide, UI, nodeProfileImg, txtName, txtPower, txtLocation)
OPTIONAL(PanelMailKingdomSide, nodeProfileImg)

void PanelMailPart::RefetchLetter() {
  if (auto box = Core::ui()->Get<PopupMail>()) box->RefetchLetter();
}

void PanelMailPart::SetData(const Ref<MailParam>& param) {
  data = param;
  Render();
}

void PanelMailPart::ShowAttackDirection(const Ptr<Image>& imgAttack, const Ptr<Image>& imgDefense,
                                        const List<Ptr<Image>>& imgArrow) const {
  const bool attacked = data->my == 0;
  SetVisible(imgAttack, attacked);
  SetVisible(imgDefense, !attacked);
  for (int side = 0; side < imgArrow.Count(); side++) {
    SetVisible(imgArrow[side], side == data->my);
    if (imgArrow[side]) imgArrow[side]->node()->SetRotation(side == 0 ? 0 : 180);
  }
}

void GoToLocation(const List<int>& loc) {
  if (WorldChange::GoToObject(loc)) Core::ui()->ClearPopups();
}

void PanelMailKingdomSide::Render(const Ptr<UI>& owner, const Ref<MailKingdomData>& kingdom) {
  for (Node* child : std::vector<Node*>(node()->children())) child->SetActive(bool(kingdom));
  if (!kingdom) return;
  SetText(txtName, kingdom->GetName());
  SetText(txtPower, std::to_string(kingdom->power));
  SetText(txtLocation, StringUtil::Loc2XY(kingdom->loc));
  if (nodeProfileImg) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  if (loc.empty() && txtLocation)
    owner->AddClick(txtLocation->node(), [this] { GoToLocation(loc); });
  loc = kingdom->loc;
}

}  // namespace ostravel
