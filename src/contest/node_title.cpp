#include "contest/node_title.h"

#include "cards/node_profile_img.h"
#include "contest/popup_ruler.h"
#include "profile/node_ability.h"
#include "profile/popup_kingdom_profile.h"
#include "services/capitals.h"
#include "services/common.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeTitle, Item, lstItems, imgBG, imgIcon, nodeProfileImg, txtVacancy, txtName, txtTitle,
       panelBottom, btnAppoint)

namespace {

using Code = Consts::ShrineTitleCode;

std::string NameOf(int titleCode) {
  return Common::GetI2Text("title_" + std::to_string(titleCode));
}

// Whether the player may give this title to the target: not to somebody who has it, nor to the
// king. The queen can't appoint another queen, nor herself.
bool CanGrantToTarget(const ShrineTitleData& title, const PopupRuler& window) {
  auto player = Data();
  const std::string& who = window.target->occupied->id;
  if (who == window.kingId || (title.kingdom && title.kingdom->_id == who)) return false;
  return player->IsKing() || (title.code != Code::queen && !player->IsMyKingdom(who));
}

}  // namespace

std::string NodeTitle::TitleInCapitals(int titleCode) { return ToUpperCase(NameOf(titleCode)); }

void NodeTitle::ShowAbilities(const Ptr<ListView>& list, const ShrineTitleData& title) {
  const struct {
    int code, type;
    float value;
  } all[] = {{title.ability_1, title.ability_type_1, title.ability_value_1},
             {title.ability_2, title.ability_type_2, title.ability_value_2},
             {title.ability_3, title.ability_type_3, title.ability_value_3}};
  List<Ref<Abilities>> abilities;
  for (auto& [code, type, value] : all) {
    if (code == 0) continue;
    auto ability = Make<Abilities>();
    ability->code = code;
    ability->type = type;
    ability->value = value;
    abilities.Add(ability);
  }
  list->Renew(abilities);
  for (auto& row : list->items)
    if (auto* ability = dynamic_cast<NodeAbility*>(row.get())) ability->SetValueColor();
}

void NodeTitle::Start() {
  AddClick(btnAppoint, &NodeTitle::ConfirmAppointment);
  AddClick(nodeProfileImg->node(), [this] {
    auto profile = data->kingdom ? Core::ui()->Open<PopupKingdomProfile>() : nullptr;
    if (profile) profile->SetOtherProfile(data->kingdom->_id);
  });
}

void NodeTitle::Render() {
  if (!data) return;
  ShowAbilities(lstItems, *data);
  // touches scroll the page instead
  if (auto scroll = lstItems->GetScrollRect()) scroll->SetEnabled(false);

  const auto& bearer = data->kingdom;
  SetVisible(txtVacancy, !bearer);
  SetVisible(nodeProfileImg, bool(bearer));
  SetVisible(txtName, bool(bearer));
  if (bearer) {
    nodeProfileImg->SetData(bearer->faceCode, bearer->_id, false);
    SetText(txtName, bearer->GetName());
  }

  const bool honour = data->code >= Code::queen && data->code <= Code::alchemist;
  SetText(txtTitle, TitleInCapitals(data->code));
  SetTextColor(txtTitle, honour ? 0xFFE83C : 0xA9B7BF);
  SetImage(imgBG, Core::res()->GetTitleBG(data->code));
  SetVisible(imgIcon, honour);
  if (honour) SetImage(imgIcon, Core::res()->GetTitleIcon(data->code));

  auto player = Data();
  auto window = node()->HereOrAbove<PopupRuler>();
  SetVisible(panelBottom, window && window->target && player->IsKingQueen());
  SetButtonInteractive(btnAppoint, window && window->target && CanGrantToTarget(*data, *window));
}

void NodeTitle::ConfirmAppointment() {
  auto window = Ptr<PopupRuler>(node()->HereOrAbove<PopupRuler>());
  if (!window || !window->target) return;
  AskPlayer("",
            Common::GetI2Text("confirm_title_give", window->target->occupied->GetName(),
                              NameOf(data->code)),
            Handler(window.get(), [window, code = data->code] { window->SendAppointment(code); }));
}

}  // namespace ostravel
