#include "state/item_sound.h"

#include "services/core.h"
#include "services/sound_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

void ItemSound::PlayUse(int itemCode) {
  using Category = Consts::ItemCategory;
  auto row = Table::GetItemByCode(itemCode);
  const int category = row ? row->category : Category::primitive;
  if (category == Category::speedup) Core::sound()->Effect("osv_effect_speedup");
  if (category == Category::buff) Core::sound()->Effect("osv_effect_boostup");
  if (category == Category::resources) Core::sound()->Effect("osv_effect_resource_use");
}

}  // namespace ostravel
