#include "profile/popup_treasure_info.h"

#include <algorithm>

#include "cards/treasures.h"
#include "net/api_treasures.h"
#include "profile/popup_treasure_exchange.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeTreasureAbility, Item, goPanelStar, goStars, objStar, txtDesc, btnUpgrade,
       txtUpgradeCost, txtMax)
FIELDS(NodeMasterBonus, Item, objLock, txtDesc, imgSkill, imgSkillUnlock)
FIELDS(PopupTreasureInfo, BackPopup, imgBg, txtName, imgEquip, imgItem, spineEffect, spineStar,
       imgPiece, txtPiece, btnCharge, btnCompose, btnEquip, txtEquip, lstTreasureBoost,
       lstMasterBonus, imgMasterBonusStar)

namespace {
constexpr int kTop = Consts::Global::max_treasure_skill_level;
}

// --- powers

void NodeTreasureAbility::Start() {
  AddClick(btnUpgrade, &NodeTreasureAbility::OnClickUpgrade);
  AddClick(node(), &NodeTreasureAbility::OnClick);
}

int NodeTreasureAbility::Level() const {
  return index < data->skillLevel.Count() ? data->skillLevel[index] : 0;
}

int NodeTreasureAbility::PiecesNeeded() const {
  auto row = data->jdItem();
  return row ? Table::GetNeedPiece(row->grade, Level()) : 0;
}

void NodeTreasureAbility::Render() {
  auto power = data ? Treasures::PassiveSkillOf(data->jdItem(), index) : nullptr;
  if (!power) return;
  constexpr int kWhite = 0xFFFFFF, kGrey = 0x959595;
  const int level = Level();
  SetVisible(goPanelStar, level < kTop);
  SetVisible(objStar, level >= kTop);
  for (int i = 0; i < goStars.Count(); i++) SetVisible(goStars[i], i < level);
  SetText(txtDesc,
          Treasures::Describe(*power, Treasures::ValueAtLevel(*power, std::max(level, 1))));
  SetTextColor(txtDesc, level > 0 ? kWhite : kGrey);
  const bool owned = data->amount > 0;
  SetVisible(btnUpgrade, owned && level < kTop);
  SetVisible(txtMax, owned && level >= kTop);
  if (!owned) return;
  SetText(txtUpgradeCost, PiecesNeeded());
  SetGrayscale(btnUpgrade, data->piece < PiecesNeeded());
}

void NodeTreasureAbility::OnClick() {
  if (data) Treasures::ShowLevelsTooltip(node(), data->jdItem(), index);
}

void NodeTreasureAbility::OnClickUpgrade() {
  if (!data) return;
  if (data->piece < PiecesNeeded()) return Core::ui()->AddErrorToast("not_enough_pieces");
  Core::sound()->Effect("osv_effect_tresure_upgrade");
  Mutate([this] { return APIService::TreasureSkillUpgrade(data->_id, index); },
         &NodeTreasureAbility::RefreshFromState);
}

void NodeTreasureAbility::RefreshFromState() {
  if (!data) return;
  if (auto own = Data()->GetTreasureData(data->code)) data = own;
  Render();
}

// --- bonuses of the stars

void NodeMasterBonus::Start() {
  for (Node* part : {txtDesc->node(), imgSkill->node(), imgSkillUnlock->node()})
    AddClick(part, [this] {
      if (data) Treasures::ShowSkillTooltip(txtDesc->node(), data->jdItem(), index);
    });
}

void NodeMasterBonus::Render() {
  const auto bonuses = Treasures::BonusesOf(data ? data->jdItem() : nullptr);
  if (index >= bonuses.Count()) return;
  auto& bonus = *bonuses[index];
  const bool skill = Treasures::IsLordSkill(bonus), open = data->amount > 0 && index < data->level;
  if (skill)
    for (auto& icon : {imgSkill, imgSkillUnlock})
      SetImage(icon, "Image/Icon/icon_skill/icon_" + std::to_string(bonus.code));
  SetVisible(imgSkill, skill);
  SetVisible(imgSkillUnlock, !open);
  SetVisible(objLock, !open);
  SetText(txtDesc, Treasures::Describe(bonus, open));
  SetTextColor(txtDesc, open ? 0xFFFF00 : 0xA3A7AE);
}

// --- the card

void PopupTreasureInfo::Start() {
  Listen("s/item/update", &PopupTreasureInfo::OnItemUpdate);
  AddClick(btnCharge, &PopupTreasureInfo::OpenPieceExchange);
  AddClick(btnCompose, [this] {
    Mutate([this] { return APIService::TreasureCompose(data->code); }, &PopupTreasureInfo::Render);
  });
  AddClick(btnEquip, &PopupTreasureInfo::EquipOrUnequipAndClose);
  Render();
}

void PopupTreasureInfo::Render() {
  auto row = data ? data->jdItem() : nullptr;
  if (!row) return;
  Treasures::Show(row, imgBg, imgItem, spineEffect);
  SetImage(imgPiece,
           "Image/Icon/icon_item/icon_" + std::to_string(Treasures::ShardCodeOf(row->grade)));
  const List<Ref<ItemData>> rows(size_t(Treasures::SkillSlotCount(row->grade)), data);
  lstTreasureBoost->Renew(rows);
  lstMasterBonus->Renew(rows);
  for (int i = 0; i < imgMasterBonusStar.Count(); i++) {
    SetVisible(imgMasterBonusStar[i]->parent(), i <= row->grade);  // with its background
    SetAlpha(imgMasterBonusStar[i], i < data->level ? 1 : 0.01f);
  }
  SetText(txtName, Core::res()->GetItemName(row));
  const bool owned = data->amount > 0;
  SetVisible(btnEquip, owned);
  SetVisible(btnCompose, !owned);
  SetVisible(imgEquip, owned && Treasures::IsEquipped(data->code));
  SetVisible(spineStar, false);
  owned ? ShowOwnedPiecesAndEquipButton(row->grade) : ShowPiecesToCompose(row->grade);
}

void PopupTreasureInfo::ShowOwnedPiecesAndEquipButton(int colorGrade) {
  if (!strNowVal.empty()) FloatingText::Show(txtPiece, data->piece - std::stoi(strNowVal));
  strNowVal = std::to_string(data->piece);
  SetText(txtPiece, strNowVal);
  SetTextColor(txtPiece, Common::GetGradeColor(colorGrade));
  const bool worn = Treasures::IsEquipped(data->code);  // at the time of the tap
  SetText(txtEquip, Common::GetI2Text(worn ? "UNEQUIP" : "EQUIP"));
  SetButtonImages(btnEquip, worn ? "Image/btn/btn80_red" : "Image/btn/btn80_green");
}

void PopupTreasureInfo::ShowPiecesToCompose(int grade) {
  const int need = Table::GetNeedPiece(grade, 0);
  SetTextColor(txtPiece, 0xFFFFFF);
  SetText(txtPiece,
          "<color=#9fff00>" + std::to_string(data->piece) + "</color> / " + std::to_string(need));
  SetButtonInteractive(btnCompose, data->piece >= need);
}

// Animates a new treasure or star before the card shows its bonus. The power that completed the
// star is shown complete at once.
void PopupTreasureInfo::OnItemUpdate() {
  if (!data) return;
  const int before = data->level;
  const bool missed = data->amount <= 0;
  if (auto own = Data()->GetTreasureData(data->code)) data = own;
  const bool made = missed && data->amount > 0,
             risen = data->level > before && data->level <= imgMasterBonusStar.Count();
  if (made || !risen)
    Render();
  else
    lstTreasureBoost->Renew(List<Ref<ItemData>>(size_t(lstTreasureBoost->items.Count()), data));
  if (!made && !risen) return;
  SetVisible(spineStar, true);
  spineStar->node()->SetWorldPosition(made ? imgItem->node()->WorldPosition()
                                           : imgMasterBonusStar[data->level - 1]->WorldPosition());
  spineStar->PlayAnimation("animation", Handler(this, &PopupTreasureInfo::Render));
}

void PopupTreasureInfo::EquipOrUnequipAndClose() {
  const bool equip = !Treasures::IsEquipped(data->code);
  Core::sound()->Effect(equip ? "osv_effect_tresure_equip" : "osv_effect_tresure_unequip");
  Mutate([&] { return APIService::TreasureEquip(data->_id, equip); }, &PopupTreasureInfo::Close);
}

void PopupTreasureInfo::OpenPieceExchange() {
  if (auto exchange = Core::ui()->Open<PopupTreasureExchange>()) exchange->SetInfo(data);
}

}  // namespace ostravel
