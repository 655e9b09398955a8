#include "profile/skins.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"

namespace ostravel {

List<Ref<ItemData>> Skins::Read(const Json& reply) {
  struct Ranked {
    int grade;
    int64_t number;
    Ref<ItemData> skin;
  };
  const std::string worn = reply["equipped"]["_id"].Str();
  List<Ranked> ranked;
  for (auto& skin : ReadList<Ref<ItemData>>(reply["skins"])) {
    if (!skin) continue;
    skin->equipped = !worn.empty() && skin->_id == worn;
    ranked.Add({skin->grade, Json(skin->nftId).Long(), skin});
  }
  std::stable_sort(ranked.begin(), ranked.end(), [](const Ranked& a, const Ranked& b) {
    return std::pair(a.grade, a.number) > std::pair(b.grade, b.number);
  });
  List<Ref<ItemData>> skins;
  for (auto& one : ranked) skins.Add(one.skin);
  return skins;
}

void Skins::ShowAbilities(const ItemData& skin, const List<Ptr<Node>>& rows,
                          const List<Ptr<Text>>& names, const List<Ptr<Text>>& values) {
  auto res = Core::res();
  for (int i = 0; i < rows.Count(); ++i) {
    const bool shown = i < skin.abilities.Count() && skin.abilities[i].Count() >= 3;
    UI::SetVisible(rows[i], shown);
    if (!shown) continue;
    const auto& power = skin.abilities[i];
    const int code = int(power[0]);
    UI::SetText(names[i], res->GetAbilityName(code));
    UI::SetText(values[i], res->GetAbilityDesc(int(power[1]), power[2], code));
  }
}

std::string Skins::NumberOf(const ItemData& skin) {
  return skin.nftId.empty() || skin.nftId == "0" ? ""
                                                 : Common::GetI2Text("skin_number", skin.nftId);
}

std::string Skins::EnchantOf(const ItemData& skin) {
  return skin.skinEnchantLevel > 0 ? "+" + std::to_string(skin.skinEnchantLevel) : "";
}

}  // namespace ostravel
