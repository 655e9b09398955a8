#include "social/mail_parts_battle.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "march/node_march_troop.h"
#include "profile/popup_treasure_spec.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "social/popup_mail_troops_detail.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelMailKingdom, PanelMailPart, imgArrow, imgAttack, imgDefense, user, enemy)
FIELDS(PanelMailBattleTroopsSide, UI, btnMore, goWall, imgResult, txtTroops, txtWounded, txtDeath,
       txtSurvived, txtDurability, txtPowerLost, txtTroopsLost)
FIELDS(PanelMailBattleTroops, PanelMailPart, user, enemy)
FIELDS(PanelMailTroopsInfo, PanelMailPart, lstUserTroops, lstEnemyTroops, txtUserTotal,
       txtEnemyTotal)
FIELDS(PanelMailBoosts, PanelMailPart, lstBoosts)
FIELDS(PanelMailAttackSkill, PanelMailPart, nodeSkill, txtName, txtDesc)
FIELDS(PanelMailDebuff, PanelMailAttackSkill)
FIELDS(PanelMailWallInfo, PanelMailPart, txtDurability)
FIELDS(PanelMailItemInRally, PanelMailPart, lstItem)
FIELDS(PanelMailPlaceBattle, PanelMailPart, imgArrow, imgAttack, imgDefense, kingdoms, attacker)
FIELDS(PanelMailFieldResource, PanelMailPlaceBattle, resources, panelKingdoms, panelResources)
FIELDS(PanelMailTreasureList, PanelMailPart, lstvMyTreasures, lstvEnemyTreasures)
FIELDS(PanelMailMastery, PanelMailPart, lstMyMasteryroup, lstEnemyMasteryroup, txtMyLordLevelTitle,
       txtMyLordLevel, txtEnemyLordLevelTitle, txtEnemyLordLevel)

namespace {

// "37200 -4800", with the losses in red.
std::string RemainingWithLoss(int before, int after) {
  if (before == after) return std::to_string(after);
  return std::to_string(after) + " <color=#951f19>-" + std::to_string(before - after) + "</color>";
}

}  // namespace

void PanelMailKingdom::Render() {
  ShowAttackDirection(imgAttack, imgDefense, imgArrow);
  user->Render(this, data->kingdoms.Get(data->my));
  enemy->Render(this, data->kingdoms.Get(data->enemy()));
}

// --- losses

void PanelMailBattleTroopsSide::SetData(const Ref<MailParam>& param, int which) {
  data = param;
  side = which;
  Render();
}

void PanelMailBattleTroopsSide::Start() {
  AddClick(btnMore, [this] {
    if (auto detail = Core::ui()->Open<PopupMailTroopsDetail>())
      detail->SetData(data->battleResult, side);
  });
}

// An attacker always has troops, but a castle may have none.
bool PanelMailBattleTroopsSide::IsKnown() const {
  const auto result = data->battleResult;
  if (!result || result->deltaTroops.Count() <= side) return false;
  return side == 1 || !result->deltaTroops[side].empty();
}

void PanelMailBattleTroopsSide::Render() {
  const bool known = IsKnown();
  for (Node* child : std::vector<Node*>(node()->children())) child->SetActive(known);
  if (!known) return;
  const bool won = side == data->battleResult->winner;
  SetImage(imgResult, Core::res()->GetBattleResult(side == 0, won));
  ShowLosses();
  ShowWall();
}

// If no attacker came back, the defender's losses aren't known.
void PanelMailBattleTroopsSide::ShowLosses() {
  const auto result = data->battleResult;
  const auto sum = result->SumTroops(side);
  const bool secret = side == 1 && side == result->winner && sum->amount == 0;
  SetVisible(btnMore, !secret);
  const std::pair<Ptr<Text>, int> values[] = {{txtTroops, sum->amount},
                                              {txtWounded, sum->wounded},
                                              {txtDeath, sum->dead},
                                              {txtSurvived, sum->select},
                                              {txtPowerLost, result->deltaPower.Get(side)},
                                              {txtTroopsLost, sum->dead + sum->wounded}};
  for (const auto& [text, value] : values) SetText(text, secret ? "???" : std::to_string(value));
}

void PanelMailBattleTroopsSide::ShowWall() {
  const List<int> wall = data->battleResult->GetWallInfo(side);
  SetVisible(goWall, wall.Count() == 2);
  if (wall.Count() == 2) SetText(txtDurability, RemainingWithLoss(wall[0], wall[1]));
}

void PanelMailBattleTroops::SetData(const Ref<MailParam>& param) {
  user->SetData(param, param->my);
  enemy->SetData(param, param->enemy());
  SetActive(bool(param->battleResult));
}

// --- troops

List<Ref<TroopsData>> PanelMailTroopsInfo::GetList(const List<Ref<MailTroopsData>>& side) {
  List<Ref<TroopsData>> list;
  for (const auto& one : side)
    for (const auto& troop : one ? one->troops : List<Ref<TroopsData>>()) {
      troop->select = troop->amount;
      list.Add(troop);
    }
  return list;
}

int64_t PanelMailTroopsInfo::GetTotal(const List<Ref<MailTroopsData>>& side) {
  int64_t total = 0;
  for (const auto& troop : GetList(side)) total += troop->amount;
  return total;
}

void ShowDragons(const Ptr<ListView>& troops, const List<Ref<DragoData>>& dragos,
                 const Ref<DragoData>& dragoIfListEmpty) {
  const List<Ref<DragoData>> all = dragos.empty() ? List<Ref<DragoData>>{dragoIfListEmpty} : dragos;
  for (int i = all.Count() - 1; i >= 0; i--) {
    if (!all[i] || all[i]->_id.empty()) continue;
    auto card = Core::res()->Instant("NodeMailDrago", troops->content);
    card->Get<NodeDrago>()->SetData(all[i]);
    card->SetSiblingIndex(0);
  }
}

namespace {

// Hides the frame of a side without data.
void ShowColumnIfKnown(const Node* content, bool known) {
  UI::SetAlpha(Ptr<Node>(content->parent()), known);
}

}  // namespace

void PanelMailTroopsInfo::ShowSide(const Ptr<ListView>& list, const Ptr<Text>& total,
                                   int side) const {
  const List<Ref<MailTroopsData>> troops = data->troops.Get(side);
  ShowColumnIfKnown(list->node(), !troops.empty());
  list->Set(GetList(troops));
  HideOwnBonusesInTooltips(list);
  if (troops.empty()) return;
  if (const auto first = troops[0]) ShowDragons(list, first->dragos, first->drago);
  SetText(total, punctuation::Labeled(Common::GetI2Text("TROOPS_TOTAL"),
                                      Common::ConvertCommaNumber(GetTotal(troops))));
}

void PanelMailTroopsInfo::Render() {
  ShowSide(lstUserTroops, txtUserTotal, data->my);
  ShowSide(lstEnemyTroops, txtEnemyTotal, data->enemy());
  SetActive(!data->troops.empty());
}

// --- buffs

List<Ref<Value>> BoostRowsOfOneSide(const List<List<float>>& boosts) {
  List<Ref<Value>> rows;
  for (const auto& boost : boosts) {
    Json entry = Json::Array();
    for (float value : boost) entry.Add(Json(double(value)));
    rows.Add(Make<Value>(entry));
  }
  return rows;
}

namespace {

using Boosts = List<List<float>>;

const List<float>* FindBoost(const Boosts& boosts, float ability) {
  for (const auto& boost : boosts)
    if (boost.Get(0) == ability) return &boost;
  return nullptr;
}

// Returns 1 if the own bonus is better, -1 if the enemy's is, and 0 if they are equal. Of two
// negative ones, the lower is better.
float CompareMagnitudes(float mine, float theirs) {
  if (mine == theirs) return 0;
  return mine != 0 && (mine > theirs) == (mine > 0) ? 1 : -1;
}

}  // namespace

// Adds missing buffs to the other side with a value of 0.
void PanelMailBoosts::CompareValue() {
  if (data->boosts.Get(data->my).empty() || data->boosts.Get(data->enemy()).empty()) return;
  Boosts &mine = data->boosts[data->my], &theirs = data->boosts[data->enemy()];
  for (auto& boost : mine) {
    if (boost.Count() != 3) continue;  // has been compared already
    const auto* other = FindBoost(theirs, boost[0]);
    const float mark = other ? CompareMagnitudes(boost[2], other->Get(2)) : 1;
    if (!other) theirs.Add({boost[0], boost[1], 0});
    boost.Add(mark);
  }
  for (const auto& boost : theirs)
    if (!FindBoost(mine, boost.Get(0))) mine.Add({boost.Get(0), boost.Get(1), 0, -1});
}

void PanelMailBoosts::SortValue() {
  using Key = std::tuple<bool, int, int>;
  for (auto& boosts : data->boosts) {
    std::vector<std::pair<Key, List<float>>> keyed;
    for (const auto& boost : boosts) {
      const auto row = Table::GetAbilityData(int(std::floor(boost.Get(0))));
      keyed.emplace_back(row ? Key{false, row->sub, row->order} : Key{true, 0, 0}, boost);
    }
    std::stable_sort(keyed.begin(), keyed.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    for (size_t i = 0; i < keyed.size(); i++) boosts[int64_t(i)] = keyed[i].second;
  }
}

void PanelMailBoosts::Render() {
  CompareValue();
  SortValue();
  const Boosts mine = data->boosts.Get(data->my), theirs = data->boosts.Get(data->enemy());
  lstBoosts[0]->Set(BoostRowsOfOneSide(mine));
  lstBoosts[1]->Set(BoostRowsOfOneSide(theirs));
  ShowColumnIfKnown(lstBoosts[0]->node(), !mine.empty());
  ShowColumnIfKnown(lstBoosts[1]->node(), !theirs.empty());
  SetActive(!mine.empty() || !theirs.empty());
}

// --- skills

void PanelMailAttackSkill::Render() {
  const auto skill = data->skill;
  SetActive(bool(skill));
  if (!skill) return;
  nodeSkill->SetData(skill);
  SetText(txtName, Core::res()->GetSkillName(skill->code));
  const auto row = Table::GetASkillInfo(skill->code, skill->level);
  std::string text;
  for (const auto& ability : row ? row->GetAbilities() : List<Ref<Abilities>>()) {
    std::string value = Core::res()->GetAbilityDesc(ability->type, ability->value, ability->code);
    value.erase(0, value.find_first_not_of(' '));
    std::string effect = Core::res()->GetAbilityName(ability->code) + " " + value;
    if (HasDuration()) effect += "/" + Common::ConvertSecToTimeString4(row->duration);
    text = text.empty() ? effect : punctuation::Listed(text, effect);
  }
  SetText(txtDesc, text);
}

// --- walls, shares

void PanelMailWallInfo::SetData(const Ref<MailParam>& param) {
  const auto wall = param->oldDurability;
  SetActive(bool(wall));
  if (wall) SetText(txtDurability, RemainingWithLoss(wall->oldDurability, wall->newDurability));
}

void PanelMailItemInRally::Render() {
  auto shares = data->rallyItems;
  std::stable_partition(shares.begin(), shares.end(), [](const Ref<RallyItemData>& share) {
    return share && share->kingdom && share->kingdom->_id == Data()->kingdom->_id;
  });
  lstItem->Set(shares);
  SetActive(!shares.empty());
}

// --- fields

void PanelMailPlaceBattle::ShowSides(const List<Ptr<Node>>& kingdomOfSide,
                                     const List<Ptr<Node>>& placeOfSide) {
  ShowAttackDirection(imgAttack, imgDefense, imgArrow);
  const auto enemy = data->my == 0 ? nullptr : data->kingdoms.Get(0);
  for (int side = 0; side < 2; side++) {
    SetVisible(kingdomOfSide[side], side == data->my);
    SetVisible(placeOfSide[side], side != data->my && !enemy);
  }
  SetVisible(attacker, bool(enemy));
  if (enemy) attacker->Render(this, enemy);
  kingdoms[data->my]->Render(this, data->kingdom);
}

void PanelMailFieldResource::Render() {
  ShowSides(panelKingdoms, panelResources);
  resources[data->enemy()]->Render(this, data->fo);
}

// --- treasures

void PanelMailTreasureList::Start() {
  lstvMyTreasures->SetHandler(Handler(this, &PanelMailTreasureList::OnSelectMy));
  lstvEnemyTreasures->SetHandler(Handler(this, &PanelMailTreasureList::OnSelectEnemy));
}

void PanelMailTreasureList::OpenSelected(const Ptr<ListView>& list) {
  const auto place =
      list->selectedItem ? list->selectedItem->GetData<EquippedTreasureData>() : nullptr;
  if (!place || !place->item) return;
  if (auto spec = Core::ui()->Open<PopupTreasureSpec>()) spec->SetInfo(place->item);
}

List<Ref<EquippedTreasureData>> PanelMailTreasureList::TreasureSlots(int side) const {
  constexpr int kPlaces = 6;
  const List<Ref<EquippedTreasureData>> worn = data->treasures.Get(side);
  List<Ref<EquippedTreasureData>> places;
  for (int i = 0; i < kPlaces; i++) {
    places.Add(worn.Get(i) ? worn[i] : Make<EquippedTreasureData>());
    if (!worn.Get(i)) places[i]->slot = i;
  }
  return places;
}

void PanelMailTreasureList::Render() {
  lstMyEquipped = TreasureSlots(data->my);
  lstEnemyEquipped = TreasureSlots(data->enemy());
  lstvMyTreasures->Set(lstMyEquipped);
  lstvEnemyTreasures->Set(lstEnemyEquipped);
  ShowColumnIfKnown(lstvMyTreasures->node(), data->treasures.Count() > data->my);
  ShowColumnIfKnown(lstvEnemyTreasures->node(), data->treasures.Count() > data->enemy());
  SetActive(!data->treasures.empty());
}

// --- masteries

void PanelMailMastery::Wake() {
  constexpr int kFirst = 11;
  for (const auto& tiles : {lstMyMasteryroup, lstEnemyMasteryroup})
    for (int i = 0; i < tiles.Count(); i++) tiles[i]->SetMasteryGroup(kFirst + i, {});
}

void PanelMailMastery::ShowSide(const Ref<MasteryMailData>& mastery,
                                const List<Ptr<NodeMasteryGroup>>& tiles, const Ptr<Text>& title,
                                const Ptr<Text>& level) {
  const bool known = mastery && mastery->level != 0;
  SetText(title, known ? Common::GetI2Text("lordLevel", "") : "");
  SetText(level, known ? std::to_string(mastery->level) : "");
  ShowColumnIfKnown(tiles[0]->node()->parent(), known);
  for (const auto& tile : tiles) {
    SetVisible(tile, known);
    if (!known) continue;
    int points = 0;
    for (const auto& group : mastery->groups)
      if (group && group->group == tile->masteryGroup) {
        points = group->numPoint;
        break;
      }
    tile->SetNumPoint(points);
  }
}

void PanelMailMastery::Render() {
  ShowSide(data->masteries.Get(data->my), lstMyMasteryroup, txtMyLordLevelTitle, txtMyLordLevel);
  ShowSide(data->masteries.Get(data->enemy()), lstEnemyMasteryroup, txtEnemyLordLevelTitle,
           txtEnemyLordLevel);
  SetActive(!data->masteries.empty());
}

}  // namespace ostravel
