#include "shop/popup_items_gain.h"

#include <algorithm>
#include <tuple>

#include "cards/node_item.h"
#include "engine/ui/layout.h"
#include "profile/popup_treasure_spec.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "ui/appearance_effect.h"
#include "ui/flying.h"
#include "ui/popup_toast.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Group = Consts::ItemGroup;
using ItemType = Consts::ItemType;

int TypeOf(const Ref<ItemData>& item) {
  auto row = item->jdItem();
  return row ? row->item_type : ItemType::primitive;
}

// Combines equal items, except skins, which all differ. Doesn't change the records of the reply.
List<Ref<ItemData>> MergeItemsAndSplitSkins(const List<Ref<ItemData>>& items) {
  List<Ref<ItemData>> merged;
  for (const auto& item : items) {
    if (TypeOf(item) == ItemType::skin) {
      constexpr int kMostSkins = 1000;
      Ref<ItemData> one = new ItemData(*item);
      one->amount = 1;
      merged.insert(merged.end(), size_t(std::clamp<int64_t>(item->amount, 1, kMostSkins)), one);
      continue;
    }
    auto same = std::find_if(merged.begin(), merged.end(),
                             [&](const Ref<ItemData>& other) { return other->code == item->code; });
    if (same == merged.end()) {
      merged.Add(new ItemData(*item));
      continue;
    }
    (*same)->amount += item->amount;
    (*same)->treasureAmount = true;  // the item's cell shows the amount
  }
  return merged;
}

// Sorts the best items first: within a grade treasures, then pieces of treasures, then others.
void Sort(List<Ref<ItemData>>& items) {
  using Key = std::tuple<int, bool, bool, int>;
  std::vector<std::pair<Key, Ref<ItemData>>> keyed;
  for (auto& item : items) {
    auto row = item->jdItem();
    const int type = TypeOf(item);
    const int grade = type == ItemType::skin || !row ? item->grade : row->grade;
    const bool piece = Common::GetItemGroup(item->code) % 10 == Group::treasure_piece % 10;
    keyed.emplace_back(Key{-grade, type != ItemType::treasure, !piece, item->code}, item);
  }
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (size_t i = 0; i < keyed.size(); i++) items[int(i)] = keyed[i].second;
}

}  // namespace

FIELDS(PopupItemsGain, BackPopup, txtTitle, txtMsg, btnYes, panelMsg, lstItems)

void PopupItemsGain::Start() {
  AddClick(btnYes, &PopupItemsGain::OnConfirm);
  lstItems->SetHandler(Handler(this, &PopupItemsGain::OnClickTreasure));
}

void PopupItemsGain::SetItems(const List<Ref<ItemData>>& gains, Handler h, bool gainAnimation) {
  SetText(txtTitle, Common::GetI2Text("ITEMS GAIN"));
  SetVisible(panelMsg, false);
  items = gains;
  handler = std::move(h);
  revealing = gainAnimation;
  Show();
}

void PopupItemsGain::ViewItems(const List<Ref<ItemData>>& content, const std::string& message) {
  SetText(txtTitle, Common::GetI2Text("reward_list"));
  SetText(txtMsg, message);
  SetVisible(panelMsg, !message.empty());
  SetButtonImages(btnYes, "Image/btn/btn80_gray");  // the window only shows the contents
  items = content;
  handler = {};
  revealing = false;
  Show();
}

void PopupItemsGain::Show() {
  // Toasts would cover the gains.
  for (auto& toast : FindAllActive<PopupToast>())
    if (!dynamic_cast<PopupError*>(toast.get())) toast->Hide();
  items = MergeItemsAndSplitSkins(items);
  Sort(items);
  lstItems->Set(List<Ref<Record>>());
  FitWindow();
  if (revealing) {
    revealing = Run(RevealItems());
    return;
  }
  for (auto& item : items) AddRow(item);
}

// Fits the window's height to its items, up to the height in its template. A few items are centred.
void PopupItemsGain::FitWindow() {
  constexpr int kAcross = 5;
  auto* grid = lstItems->content->Get<Grid>();
  grid->columns = std::clamp(items.Count(), 1, kAcross);
  const int lines = std::max(1, (items.Count() + kAcross - 1) / kAcross);
  const float needed = grid->padding.top + grid->padding.bottom +
                       float(lines) * (grid->cell.y + grid->gap.y) - grid->gap.y;
  const Vec2 size = node()->size();
  if (height == 0) height = size.y;
  node()->SetSize({size.x, height});
  LayOutAllNow();
  const float spare = lstItems->node()->size().y - needed;
  node()->SetSize({size.x, height - std::max(0.f, spare)});
}

Sequence PopupItemsGain::RevealItems() {
  for (int i = 0; i < items.Count(); i++) {
    co_await Seconds(0.05f);
    const bool treasure = Common::GetItemGroup(items[i]->code) == Group::treasure;
    Core::sound()->Effect(treasure ? "osv_effect_tresure_get" : "osv_effect_package_chest_open");
    AddRow(items[i]);
    co_await Seconds(0.025f);
    lstItems->ScrollToBottom();
  }
  revealing = false;
}

void PopupItemsGain::AddRow(const Ref<ItemData>& item) {
  auto object = Core::res()->Instant("NodeItem180", false);
  auto cell = dynamic_cast<NodeItem*>(lstItems->AddItem(object, item).get());
  cell->GainAni(true);
  cell->StopUpdate();
  auto* effect = object->GetOrAdd<AppearanceEffect>();
  effect->kind = "scale";
  effect->value = 0.5f;
  effect->onEnablePlay = false;
  effect->Play();
}

void PopupItemsGain::OnClickTreasure() {
  auto item = lstItems->selectedItem->GetData<ItemData>();
  if (!item || TypeOf(item) != ItemType::treasure) return;
  if (auto treasure = Core::ui()->Open<PopupTreasureSpec>()) treasure->SetInfo(item);
}

void PopupItemsGain::OnConfirm() {
  if (revealing) {  // the first tap shows all items at once
    StopSequences();
    SetItems(items, handler, false);
    lstItems->ScrollToTop();
    return;
  }
  if (handler) {
    constexpr int kIcons = 5;
    handler();
    for (int i = 0; i < items.Count(); i++)
      On<GoodsWon>::Publish({lstItems->items[i]->node()->WorldPosition(), items[i]->code, kIcons});
  }
  Hide();
}

}  // namespace ostravel
