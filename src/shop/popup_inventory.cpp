#include "shop/popup_inventory.h"

#include <algorithm>

#include "cards/node_item.h"
#include "cards/treasures.h"
#include "chain/popup_exchange.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "field/popup_move_kingdom.h"
#include "kingdom/simulation.h"
#include "net/api_items.h"
#include "net/api_tokens.h"
#include "net/request.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "shop/popup_items_gain.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/goods_state.h"
#include "state/item_codes.h"
#include "state/item_sound.h"
#include "state/march_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupInventory, MainPopup, lstItem, tab, nodeSelectedItem, txtSelectedItemName,
       txtSelectedItemDesc, btnMinus, btnPlus, inputField, btnMax, btnUse, boxUseAll, btnUse2,
       btnUseAll, btnExchangeOsva, btnExchangeWOsva, btnExchangeDsa, contents, boxSelectAmount,
       goEmptyItems, goMain, goDetail)
FIELDS(UIInventory, Item, data)

using Ability = Consts::AbilityCode;
using Code = Consts::ItemCode;

namespace {

int AbilityOf(const Ref<ItemData>& item) {
  auto row = item ? Table::GetItemByCode(item->code) : nullptr;
  return row ? row->ability_1 : 0;
}

bool IsChest(int code) {
  return code == Code::silver_chest || code == Code::gold_chest || code == Code::platinum_chest;
}

// Whether an attack on another player is on its way or being prepared.
bool IsAttacking() {
  return std::ranges::any_of(Data()->fieldTasks, [](const Ref<TaskData>& task) {
    return task->code != Consts::TaskCode::march_return &&
           task->param["marchType"].Int() == Consts::MarchType::battle;
  });
}

bool IsTeleport(int code) {
  return code == Code::random_teleport || code == Code::target_teleport ||
         code == Code::alliance_teleport || code == Code::continent_teleport;
}

// The text for items that are used elsewhere.
const char* WhereToUse(const JDItem& row) {
  if (row.category == Consts::ItemCategory::speedup) return "inventory_speedup_hint";
  return row.code == Treasures::ShardCodeOf(row.grade) ? "inventory_shard_hint" : nullptr;
}

bool HasItemBuff(int ability) {
  constexpr int kByItem = 1;
  for (auto& buff : Data()->kingdomBuffs)
    if (buff->buffType == kByItem && !buff->ability.empty() && !buff->ability[0].empty() &&
        int(buff->ability[0][0]) == ability)
      return true;
  return false;
}

void ToastUsedAmount(const ItemUpdate& update) {
  Core::ui()->AddToast(Common::GetI2Text(
      "toast_use_item", Common::GetI2Text("item_" + std::to_string(update.item->code)),
      Common::ConvertCommaNumber(int64_t(-update.delta))));
}

// Whether the item summons monsters: the bag closes at once, so that the player sees them arrive.
bool SummonsMonsters(const ItemUpdate& update) {
  return update.delta < 0 && AbilityOf(update.item) == Ability::recall_monster;
}
const On<ItemUpdated> called{[](const ItemUpdated& news) {
  if (SummonsMonsters(*news.update)) ToastUsedAmount(*news.update);
}};

}  // namespace

void PopupInventory::Start() {
  home = Data()->kingdom->loc;
  Listen("/item/list", &PopupInventory::OnItemList);
  Listen("s/item/update", &PopupInventory::OnItemUpdate);
  AddClick(btnMinus, [this] { SetAmount(selectedAmount - 1); });
  AddClick(btnPlus, [this] { SetAmount(selectedAmount + 1); });
  AddClick(btnMax, [this] { SetAmount(INT32_MAX); });
  for (auto& button : {btnUse, btnUse2}) AddClick(button, &PopupInventory::OnClickUseItem);
  AddClick(btnUseAll, &PopupInventory::OnClickUseItemALL);
  if (btnExchangeOsva) AddClick(btnExchangeOsva, [this] { OpenOsvaWithdrawal(1); });
  if (btnExchangeWOsva) AddClick(btnExchangeWOsva, [this] { OpenOsvaWithdrawal(2); });
  if (btnExchangeDsa) AddClick(btnExchangeDsa, &PopupInventory::OpenDstWithdrawal);
  BindNumberField(inputField, {this, &PopupInventory::SetAmount});
  lstItem->SetHandler(Handler(this, &PopupInventory::OnSelect));
  tab->lstTab->SetHandler(Handler(this, &PopupInventory::OnTab));
  tab->Init(Common::GetI2Text("INVENTORY"), {"RESOURCES", "BOOSTS", "SPEEDUPS", "OTHERS"});
  if (firstTab) tab->lstTab->Select(firstTab);
  MainPopup::Start();
  if (auto lesson = FindLessonComponent<TutorialInventory>())
    lesson->OnItemUpdate.Add(Handler(this, &PopupInventory::OnTutorialItemUpdate));
  else  // shows the known items at once
    Query(SessionState<GoodsState>()->known ? nullptr : lstItem->node(), APIService::ItemList,
          &UI::Render, &UI::Render);
}

void PopupInventory::OnDestroy() {
  Data()->newGainItems.clear();
  MainPopup::OnDestroy();
}

// --- the list

List<Ref<ItemData>> PopupInventory::FilterList(int category) {
  List<Ref<ItemData>> list;
  for (auto& item : Data()->items)
    if (auto row = Table::GetItemByCode(item->code); row && row->category == category)
      list.Add(item);
  return list;
}

// Marks the items of the open tab as seen.
void PopupInventory::ClearRedDotIfOthersTabOpen() {
  if (tab->lstTab->selectedIndex != kOthers) return;
  Data()->newItem = 0;
  EventManager::TriggerEvent("s/pkgitem/new", "/pkgitem/new");
}

void PopupInventory::OnTab() {
  const int chosen = tab->lstTab->selectedIndex;
  ClearRedDotIfOthersTabOpen();
  if (chosen == selectedTabIdx) return;
  selectedTabIdx = chosen;
  selectedItemIdx = -1;
  selectedItemData = nullptr;
  auto lesson = FindLessonComponent<TutorialInventory>();
  lesson ? Show(lesson->GetItemList(chosen + 1)) : Show();
  lstItem->ScrollToTop();
}

void PopupInventory::Show(const List<Ref<ItemData>>& items) {
  lstItem->Renew(items);
  // Keeps the selected item at its new index, or selects the next one if it is used up.
  for (int i = 0; selectedItemData && i < items.Count(); ++i)
    if (items[i]->code == selectedItemData->code && items[i]->_id == selectedItemData->_id)
      selectedItemIdx = i;
  AutoSelect();
}

void PopupInventory::AutoSelect() {
  const bool any = !lstItem->datas.empty();
  selectedItemIdx = any ? std::clamp(selectedItemIdx, 0, lstItem->datas.Count() - 1) : -1;
  for (auto& button : {btnMinus, btnPlus, btnMax, btnUse, btnUse2, btnUseAll})
    SetButtonInteractive(button, any);
  SetVisible(goEmptyItems, !any && SessionState<GoodsState>()->known);
  SetVisible(nodeSelectedItem, any);
  SetVisible(goDetail, any);
  if (any) return lstItem->Select(selectedItemIdx);
  selectedItemData = nullptr;
  SetText(txtSelectedItemName, "");
  SetText(txtSelectedItemDesc, "");
  SetText(inputField, "");
}

void PopupInventory::OnSelect() {
  auto item = lstItem->selectedItem ? lstItem->selectedItem->GetData<ItemData>() : nullptr;
  if (!item || item->amount <= 0) return SetText(inputField, "0");
  // An amount chosen for one item must not be used for another, such as the next one when the first
  // is used up.
  if (!selectedItemData || selectedItemData->code != item->code) {
    selectedAmount = 1;
    inputField->FinishEditing();
  }
  selectedItemData = item;
  selectedItemIdx = lstItem->selectedIndex;
  nodeSelectedItem->SetData(item);
  auto row = Table::GetItemByCode(item->code);
  const bool usable = row->canuse == 1, several = usable && row->multiuse == 1;
  SetVisible(boxSelectAmount, several);
  SetVisible(boxUseAll, several);
  SetVisible(btnUse, usable && !several);
  for (auto& button : {btnExchangeOsva, btnExchangeWOsva, btnExchangeDsa})
    SetVisible(button, false);
  SetText(txtSelectedItemName, Core::res()->GetItemName(row));
  std::string text = Core::res()->GetItemDesc(row);
  if (const char* hint = usable ? nullptr : WhereToUse(*row))
    text += "\n\n" + Common::GetI2Text(hint);
  SetText(txtSelectedItemDesc, text);
  SetAmount(several ? selectedAmount : 1);
}

void PopupInventory::SetAmount(int64_t amount) {
  if (!selectedItemData) return SetText(inputField, "0");
  const int64_t most = std::clamp<int64_t>(selectedItemData->amount, 1, INT32_MAX);
  selectedAmount = int(std::clamp<int64_t>(amount, 1, most));
  SetText(inputField, std::to_string(selectedAmount));
}

void PopupInventory::OnItemUpdate() {
  auto update = Data()->updateItem;
  // The window with the gains shows them already.
  const bool told = bool(Core::ui()->Get<PopupItemsGain>());
  if (update && update->delta < 0 && !told && !SummonsMonsters(*update)) ToastUsedAmount(*update);
  ClearRedDotIfOthersTabOpen();
  Show();
}

// --- using an item

void PopupInventory::Confirm(const std::string& text, Handler action, const std::string& title) {
  AskPlayer(title, text, action);
}

void PopupInventory::OnClickUseItem() {
  if (!selectedItemData || IsTapStale()) return;
  if (auto lesson = FindLessonComponent<TutorialInventory>())
    return lesson->ClickUseItem(selectedItemData->code);
  if (OpenLandsForDeed()) return;
  const bool onMap = GameSceneManager::GetCurrentScene() == GameSceneManager::SCENE_IDX::field;
  const int code = selectedItemData->code;
  switch (code) {
    case Code::random_teleport:
      if (Data()->HaveBuff(Ability::ban_teleport))
        return Core::ui()->AddErrorToast("teleport_in_banteleport");
      if (!Data()->fieldTasks.empty()) return Core::ui()->AddErrorToast("teleport_in_march");
      AskPlayer("", Common::GetI2Text("confirm_random_teleport"), Handler(this, [this] {
                  Mutate([] { return APIService::SendMutation("/field/teleport"); },
                         &PopupInventory::OnTeleport);
                }));
      return;
    case Code::target_teleport:
    case Code::alliance_teleport:
      // On battlefields, the player's side has land; in the war of all continents, nobody has.
      if (code == Code::alliance_teleport && Data()->kingdom->loc.Get(0) >= Worlds::kFirstWar)
        return Core::ui()->AddErrorToast("at_war");
      if (code == Code::alliance_teleport && !Worlds::IsCastleOut() &&
          Data()->kingdom->allianceId.empty())
        return Core::ui()->AddErrorToast("not_in_alliance");
      if (!onMap) return TellPlayer("", Common::GetI2Text("alert_advanced_teleport"));
      Hide();
      return GameSceneManager::Go("Field", Handler::Detached([code] {
                                    if (auto place = Core::ui()->Open<PopupMoveKingdom>())
                                      code == Code::target_teleport ? place->SetTeleportType(0)
                                                                    : place->SetAllianceTeleport();
                                  }),
                                  {});
    case Code::continent_teleport:
      if (Worlds::IsCastleOut()) return Core::ui()->AddErrorToast("at_war");
      return GameSceneManager::Go("Field", Handler::Detached([] {
                                    if (Core::ui()->Open("PopupWorldMap"))
                                      Core::ui()->Open("PopupServerList");
                                  }),
                                  {});
    case Code::messenger_scroll:
      Core::ui()->Open("PopupMessengerScroll");
      return;
  }
  UseItem();
}

// A deed develops a plot: opens the player's plots to choose one.
bool PopupInventory::OpenLandsForDeed() {
  if (AbilityOf(selectedItemData) != Ability::dev_point || !Data()->IsReviewActive()) return false;
  if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetFirstTabToUseDeeds();
  return true;
}

void PopupInventory::UseItem() {
  const int ability = AbilityOf(selectedItemData);
  if (ability == Ability::kingdom_shield) {
    if (Worlds::IsCastleOut()) return Core::ui()->AddErrorToast("at_war");
    if (Data()->HaveBuff(Ability::ban_shield))
      return Core::ui()->AddErrorToast("shield_in_banshield");
    if (IsAttacking()) return Core::ui()->AddErrorToast("shield_in_attacking");
    return Confirm(Common::GetI2Text("use_item_shield_desc"),
                   UseOnYes(selectedAmount, &PopupInventory::UseWithBuffConfirmation));
  }
  if (ability == Ability::package_item)
    return Confirm(Common::GetI2Text("info_unlock_package"), UseOnYes(selectedAmount));
  UseWithBuffConfirmation(selectedAmount);
}

// The same buff again only extends the first one, so the player is asked.
void PopupInventory::UseWithBuffConfirmation(int64_t amount) {
  if (selectedTabIdx == kBoosts && HasItemBuff(AbilityOf(selectedItemData)))
    return Confirm(Common::GetI2Text("confirm_duplicated_kingdom_buff"), UseOnYes(amount));
  UseAndCloseIfSummoning(amount);
}

// The action for "Yes" in a confirmation: uses the item if it is still selected. After "No", the
// amount stays.
Handler PopupInventory::UseOnYes(int64_t amount, void (PopupInventory::*use)(int64_t)) {
  return Handler(this, [this, amount, use, code = selectedItemData->code] {
    if (selectedItemData && selectedItemData->code == code) (this->*use)(amount);
  });
}

void PopupInventory::UseAndCloseIfSummoning(int64_t amount) {
  if (!selectedItemData) return;
  SetAmount(amount);
  const bool calls = AbilityOf(selectedItemData) == Ability::recall_monster;
  ItemSound::PlayUse(selectedItemData->code);
  APIService::Mutation order;
  Mutate(
      contents, [&] { return order = APIService::ItemUse(selectedItemData->code, selectedAmount); },
      &PopupInventory::OnItemUse);
  // The summoned monsters appear on the map, behind this window.
  if (calls && order && order->isMutation) Close();
}

void PopupInventory::OnClickUseItemALL() {
  constexpr int kMostChests = 40, kMany = 30;
  if (!selectedItemData || IsTapStale()) return;
  if (auto lesson = FindLessonComponent<TutorialInventory>())
    return lesson->ClickUseItem(selectedItemData->code);
  if (IsTeleport(selectedItemData->code) || OpenLandsForDeed()) return;
  const int ability = AbilityOf(selectedItemData);
  if (ability == Ability::kingdom_shield && Data()->HaveBuff(Ability::ban_shield))
    return Core::ui()->AddErrorToast("shield_in_banshield");
  const int64_t all = IsChest(selectedItemData->code)
                          ? std::min<int64_t>(selectedItemData->amount, kMostChests)
                          : selectedItemData->amount;
  if (ability == Ability::package_item)
    return Confirm(Common::GetI2Text("info_unlock_package"), UseOnYes(all));
  if (selectedTabIdx == kBoosts) return UseWithBuffConfirmation(all);
  if (all < kMany) return UseAndCloseIfSummoning(all);
  Confirm(Common::GetI2Text("over_use_items", Common::ConvertCommaNumber(all)), UseOnYes(all),
          Common::GetI2Text("WARNING"));
}

void PopupInventory::OnItemUse(const JSONObject& json) {
  Show();
  if (json["fo"]) return OnTeleport(json);  // the item has moved the castle
  auto gains = ReadList<Ref<ItemData>>(json["gainItems"]);
  if (gains.empty()) return;
  APIService::ItemList();
  if (auto popup = Core::ui()->Popup<PopupItemsGain>()) popup->SetItems(gains);
}

void PopupInventory::OnTeleport(const JSONObject& json) {
  const auto loc = ReadList<int>(json["fo"]["loc"]);
  if (loc.Count() < 3) return;
  Data()->kingdom->loc = loc;
  ShowCastleOnMap();
}

// Shows the castle's new place.
void PopupInventory::ShowCastleOnMap() {
  Hide();
  GameSceneManager::Move(Data()->kingdom->GetLoc());
}

// Stays open, unless an item has moved the castle and only the reply was lost.
void PopupInventory::OnResync() {
  Data()->kingdom->loc == home ? UI::OnResync() : ShowCastleOnMap();
}

// --- withdrawing tokens

void PopupInventory::OpenOsvaWithdrawal(int network) {
  if (!selectedItemData) return;
  taken = {selectedItemData->_id, 0, network};
  Mutate([] { return APIService::NftOsvaTakeTry(); }, &PopupInventory::AskToWithdraw);
}

void PopupInventory::OpenDstWithdrawal() {
  if (!selectedItemData) return;
  taken = {selectedItemData->_id, selectedAmount, 0};
  Mutate([this] { return APIService::NftDstTakeTry(taken.amount); },
         &PopupInventory::AskToWithdraw);
}

// Sends the confirmed amount, whatever is selected meanwhile.
void PopupInventory::AskToWithdraw(const JSONObject& json) {
  const double hundredths = taken.network ? json["amount"].Double() : taken.amount;
  auto take = [this, confirmed = taken](const std::string& id) { WithdrawAndClose(confirmed, id); };
  auto choose = [this, take] { Core::wallet()->Select(Callback<std::string>(this, take)); };
  if (auto popup = Core::ui()->Open<PopupExchange>())
    popup->SetData(hundredths / 100, json["publicKey"].Str(), Handler(this, choose),
                   taken.network > 0, taken.network == 2);
}

void PopupInventory::WithdrawAndClose(const Taken& what, const std::string& wallet) {
  Mutate(
      [&] {
        return what.network ? APIService::NftOsvaTake(wallet, what.itemId, what.network)
                            : APIService::NftDstTake(wallet, what.itemId, what.amount);
      },
      &PopupInventory::Close);
}

void UIInventory::SetData(const Ref<Record>& record) {
  if (auto value = record.As<Value>()) data = value->value.Int();
}

}  // namespace ostravel
