#include "quest/popup_gain_item.h"

#include "cards/node_item.h"
#include "services/common.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupGainItem, BackPopup, imgBg, item, txtItemName, btnOk, itemData)

void PopupGainItem::Start() {
  AddClick(btnOk, [this] { Hide(); });
  item->StopUpdate();
  BackPopup::Start();
}

void PopupGainItem::SetData(const Ref<ItemData>& data) {
  itemData = data;
  Render();
}

void PopupGainItem::Render() {
  if (!itemData) return;
  // For the best grade, keeps the template's background.
  static constexpr const char* kGrounds[] = {"", "magic", "epic", "legend", ""};
  auto row = Table::GetItemByCode(itemData->code);
  const int grade = row ? row->grade : 0;
  if (grade >= 2 && grade <= 4)
    SetImage(imgBg, std::string("Image/bg/bg_pop_") + kGrounds[grade - 1]);
  if (grade >= 1 && grade <= 5) SetVisible(imgBg, grade > 1);
  item->SetData(itemData);
  SetText(txtItemName, Common::GetI2Text("item_" + std::to_string(itemData->code)));
}

}  // namespace ostravel
