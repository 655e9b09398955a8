#include "net/api_items.h"

#include "services/core.h"
#include "services/sound_manager.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel::APIService {

Sent ItemList() { return Post("/item/list"); }

Sent ItemUse(int code, int amount, const std::optional<std::string>& param) {
  using Category = Consts::ItemCategory;
  auto row = Table::GetItemByCode(code);
  int category = row ? row->category : Category::primitive;
  if (category == Category::speedup) Core::sound()->Effect("osv_effect_speedup");
  if (category == Category::buff) Core::sound()->Effect("osv_effect_boostup");
  if (category == Category::resources) Core::sound()->Effect("osv_effect_resource_use");
  DataManager::instance->SetUsedItem(code, amount);
  return Order("/item/use", {{"code", code}, {"amount", amount}, {"param", Given(param)}});
}

Sent ItemBuyUse(int code, int amount) {
  return Order("/item/buyuse", {{"code", code}, {"amount", amount}});
}

Sent ItemFreechest(int type) { return Post("/item/freechest", {{"type", type}}); }

Sent UseDevPoint(int landId, int code, int amount) {
  return Post("/item/use/devpoint", {{"landId", landId}, {"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService
