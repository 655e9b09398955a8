#include "quest/panel_chest.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "shop/popup_items_gain.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(ChestInfo, UI, chest, txtAmount, txtTime, txtBtnOpen, slTime, panelFree, btnFree,
       panelOneBoxOpen, btnOneBox, panelTime, panelBoxOpen, btnOpen, btnOpenAll)
FIELDS(PanelChest, UI, chestInfo, txtSilverCount, panelHide)

namespace {

using Item = Consts::ItemCode;

struct Kind {
  int item;
  int64_t pause;  // seconds between two free ones
};
constexpr Kind kKinds[] = {
    {Item::silver_chest, 300}, {Item::gold_chest, 172800}, {Item::platinum_chest, 604800}};

Ref<ChestData> FreeChestOf(int type) {
  auto free = Data()->kingdom ? Data()->kingdom->freeChest : nullptr;
  if (!free) return nullptr;
  return type == PanelChest::ChestType::silver ? free->silver
         : type == PanelChest::ChestType::gold ? free->gold
                                               : free->platinum;
}

}  // namespace

void PanelChest::Start() {
  for (const char* news : {"s/item/update", "/item/list", "/kingdom/enter"})
    Listen(news, &PanelChest::OnItemUpdate);
  for (int type = 0; type < chestInfo.Count(); type++) {
    auto& slot = chestInfo[type];
    AddClick(slot->btnFree, [this, type] { OnClickFree(type); });
    for (auto& button : {slot->btnOneBox, slot->btnOpen})
      AddClick(button, [this, type] { OnClickOneBoxOpen(type); });
    AddClick(slot->btnOpenAll, [this, type] { OnClickOneBoxAll(type); });
    ShowChestClosed(type);
  }
  SetVisible(panelHide, false);
  EveryFixedFrame(Handler(this, &PanelChest::RenderChest));
  Render();
}

void PanelChest::Render() {
  for (int type = 0; type < chestInfo.Count(); type++)
    chestInfo[type]->chestData = Data()->GetItemData(kKinds[type].item);
  RenderChest();
}

void PanelChest::RenderChest() {
  maxFreeSilverChest = int(Data()->ApplyBoost(Consts::AbilityCode::daily_free_chest, 0));
  for (int type = 0; type < chestInfo.Count(); type++) SetChestInfo(type);
  auto silver = FreeChestOf(ChestType::silver);
  SetText(txtSilverCount, std::to_string(maxFreeSilverChest - (silver ? silver->num : 0)) + "/" +
                              std::to_string(maxFreeSilverChest));
}

// Shows the free chest of this kind, or the time until the next one. Returns true if it can be
// opened now.
bool PanelChest::ShowFreeChest(int type) {
  auto& slot = chestInfo[type];
  auto free = FreeChestOf(type);
  const int left = type == ChestType::silver ? maxFreeSilverChest - (free ? free->num : 0) : 1;
  const int64_t wait = free ? Data()->GetRemainSec(free->next) : 0;
  const bool ready = left >= 1 && wait <= 0;
  SetVisible(slot->panelTime, left >= 1 && !ready);
  SetVisible(slot->panelFree, ready);
  if (left >= 1 && !ready) {
    const int64_t pause = kKinds[type].pause;
    slot->slTime->SetValue(float(pause - wait) / float(pause));
    SetText(slot->txtTime, Common::ConvertSecToTimeString(wait));
  }
  return ready;
}

void PanelChest::SetChestInfo(int type) {
  auto& slot = chestInfo[type];
  const bool free = ShowFreeChest(type);
  if (slot->chestData) slot->chestData->amount = std::max<int64_t>(0, slot->chestData->amount);
  const int64_t owned = slot->chestData ? slot->chestData->amount : 0;
  // A free chest isn't in the bag, so "X 0" would be misleading.
  SetText(slot->txtAmount, free && !owned ? "" : "X " + std::to_string(owned));
  SetVisible(slot->panelOneBoxOpen, !free && owned < 2);
  SetVisible(slot->panelBoxOpen, !free && owned >= 2);
  SetButtonInteractive(slot->btnOneBox, owned == 1);
}

// --- opening

void PanelChest::OnClickFree(int type) {
  freeBox = true;
  selectBoxType = type;
  openBoxAmount = 1;
  OpenBoxAnimation();
}

void PanelChest::OnClickOneBoxOpen(int type) {
  freeBox = false;
  selectBoxType = type;
  openBoxAmount = 1;
  OpenBoxAnimation();
}

void PanelChest::OnClickOneBoxAll(int type) {
  constexpr int64_t kMost = 40;  // at once
  auto owned = chestInfo[type]->chestData;
  if (!owned) return;
  freeBox = false;
  selectBoxType = type;
  openBoxAmount = int(std::min(owned->amount, kMost));
  OpenBoxAnimation();
}

void PanelChest::OpenBoxAnimation() {
  SetVisible(panelHide, true);
  Core::sound()->Effect(selectBoxType == ChestType::silver ? "osv_effect_silver_chest_open"
                                                           : "osv_effect_gold_chest_open");
  auto& chest = chestInfo[selectBoxType]->chest;
  chest->SetFreeze(false);
  chest->PlayAnimation("boxopen", Handler(this, &PanelChest::OnHide));
}

// Opens the selected chests. The request contains their kind, since the item's record is removed
// with the last one.
void PanelChest::OnHide() {
  ShowChestClosed(selectBoxType);
  Mutate(
      [this] {
        return freeBox ? APIService::ItemFreechest(selectBoxType)
                       : APIService::ItemUse(kKinds[selectBoxType].item, openBoxAmount);
      },
      &PanelChest::OnOpened, &PanelChest::RefetchAfterRefusal);
  SetVisible(panelHide, false);
}

// Closes the chest's picture.
void PanelChest::ShowChestClosed(int type) {
  auto chest = chestInfo[type]->chest;
  chest->SetTimeScale(1);
  chest->PlayAnimation("boxopen", false);
  chest->SetFreeze(true);
}

// If no chest was opened, the free one may have been taken before: fetches the time of the next
// one.
void PanelChest::RefetchAfterRefusal(const std::string& path, const JSONObject&) {
  path == "/item/freechest" ? APIService::EnterKingdom() : APIService::ItemList();
}

void PanelChest::OnOpened(const JSONObject& json) {
  Render();
  auto gains = ReadList<Ref<ItemData>>(json["gainItems"]);
  if (gains.empty()) return;
  if (auto popup = Core::ui()->Open<PopupItemsGain>()) popup->SetItems(gains, Handler(this, [] {}));
}

}  // namespace ostravel
