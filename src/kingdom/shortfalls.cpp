#include "kingdom/shortfalls.h"

#include "kingdom/popup_resource.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/item_sound.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeInsufficientResource, Item, imgResource, txtResource, itemData)
FIELDS(PopupInsufficientResources, BackPopup, btnYes, lstResources)
FIELDS(PopupNeedGoldenHammer, BackPopup, btnItems, btnCrystals, txtItems, txtCrystals, btnOK)

void NodeInsufficientResource::SetData(const Ref<Record>& record) {
  itemData = record.As<ItemData>();
  SetImage(imgResource, Core::res()->GetResourceSpr(itemData->code));
  SetText(txtResource, Common::ConvertCommaNumber(itemData->amount));
}

void PopupInsufficientResources::Start() {
  Listen("s/resource/update", &PopupInsufficientResources::ListMissingOrClose);
  AddClick(btnYes, &PopupInsufficientResources::OnConfirm);
}

void PopupInsufficientResources::SetData(const List<int64_t>& needed, Handler h) {
  insufficientResources = needed;
  handler = std::move(h);
  if (ListMissing()) return;
  // The server has less than this device shows: fetches the kingdom.
  Query(lstResources->node(), APIService::EnterKingdom,
        &PopupInsufficientResources::ListMissingOrClose,
        &PopupInsufficientResources::ListMissingOrClose);
}

void PopupInsufficientResources::ListMissingOrClose() {
  if (!ListMissing()) Close();  // nothing is missing any more
}

bool PopupInsufficientResources::ListMissing() {
  const auto& needed = insufficientResources;
  List<Ref<ItemData>> missing;
  for (int i = 0; i < needed.Count(); ++i) {
    auto item = Make<ItemData>();
    item->code = i;
    item->amount = needed[i] - Data()->kingdom->resources.Get(i);
    if (needed[i] > 0 && item->amount > 0) missing.Add(item);
  }
  lstResources->Set(missing);
  return !missing.empty();
}

void PopupInsufficientResources::OnConfirm() {
  Handler action = handler;
  Hide();
  action();
}

void PopupNeedGoldenHammer::Start() {
  constexpr int kFirst = Consts::ItemCode::golden_hammer_1;
  for (int i = 0; i < btnItems.Count(); ++i) {
    int code = kFirst + i, owned = Data()->GetNumItem(code);
    auto row = Table::GetItemByCode(code);
    SetVisible(btnItems[i], owned > 0);
    SetVisible(btnCrystals[i], owned == 0);
    SetText(txtItems[i], "x " + std::to_string(owned));
    SetText(txtCrystals[i], Common::ConvertCommaNumber(row ? row->cost : 0));
    AddClick(btnItems[i], [this, code] {
      ItemSound::PlayUse(code);
      APIService::ItemUse(code, 1);
      Close();
    });
    AddClick(btnCrystals[i], [this, code] {
      APIService::ItemBuyUse(code, 1);
      Close();
    });
  }
  AddClick(btnOK, [this] { Close(); });
}

void PopupNeedGoldenHammer::CloseWhenBuilderFree() {
  for (const char* news : {"/kingdom/task/all", "s/task/update"})
    Listen(news, &PopupNeedGoldenHammer::OnTasks);
}

void PopupNeedGoldenHammer::OnTasks() {
  if (!Data()->IsTask(Consts::TaskCode::build)) Close();
}

}  // namespace ostravel
