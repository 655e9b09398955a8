#include "profile/panel_skin_tooltip.h"

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "field/field_menu.h"
#include "net/api_skins.h"
#include "profile/skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PanelSkinTooltip, Over, btnHide, nodeItem, imgGrade, txtSkinNo, txtSkinName, txtSkinEnchant,
       objStats, txtSkinKey, txtSkinValue)
FIELDS(NodeSkinAbility, Item, imgIcon, txtTitle, txtValue)

void PanelSkinTooltip::Wake() {
  AddClick(btnHide, [this] { Hide(); });
}

void PanelSkinTooltip::Enabled() {
  auto menu = FieldMenu::instance;
  if (!menu || !menu->fo) return;
  Query(
      node(), [&] { return APIService::FieldSkinInfo(menu->fo->_id); }, &PanelSkinTooltip::OnInfo);
}

void PanelSkinTooltip::OnInfo(const JSONObject& json) {
  item = Read<ItemData>(json["info"]);
  Render();
}

void PanelSkinTooltip::Render() {
  if (!item) return;
  nodeItem->SetData(item);
  SetImage(imgGrade, Core::res()->GetSkinTitleBG(item->grade));
  const std::string number = Skins::NumberOf(*item),
                    name = Common::GetI2Text("item_" + std::to_string(item->code));
  SetText(txtSkinNo, number.empty() ? name : number);
  SetText(txtSkinName, number.empty() ? "" : name);
  SetText(txtSkinEnchant, Skins::EnchantOf(*item));
  Skins::ShowAbilities(*item, objStats, txtSkinKey, txtSkinValue);
}

void NodeSkinAbility::SetData(const Ref<Record>& record) {
  mData = record.As<Abilities>();
  Render();
}

Ref<Record> NodeSkinAbility::GetData() const { return mData; }

void NodeSkinAbility::Render() {
  if (!mData) return;
  auto res = Core::res();
  if (auto row = Table::GetAbilityData(mData->code))
    SetImage(imgIcon, "Image/Icon/icon_type/" + row->icon_skin);
  SetText(txtTitle, res->GetAbilityName(mData->code));
  SetText(txtValue, res->GetAbilityDesc(mData->type, mData->value, mData->code));
}

}  // namespace ostravel
