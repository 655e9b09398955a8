#include "ui/reddot.h"

#include <algorithm>
#include <limits>

#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

using Idx = Consts::ReddotIdx;

struct Source {
  std::vector<int> entries;  // of the server's list, added up
  bool alliance = false;     // only for members of one
};

const std::map<std::string, Source, std::less<>>& Sources() {
  static const std::map<std::string, Source, std::less<>> all{
      {"quest_main", {{Idx::quest_main}}},
      {"quest_daily", {{Idx::quest_daily}}},
      {"quest_event", {{Idx::quest_event}}},
      {"quest_event_bf", {{Idx::quest_event_bf}}},
      {"quest", {{Idx::quest_main, Idx::quest_daily, Idx::quest_event}}},
      {"message_personal", {{Idx::message_personal}}},
      {"message_report", {{Idx::message_report}}},
      {"message_system", {{Idx::message_system}}},
      {"message_alliance", {{Idx::message_alliance}}},
      {"message",
       {{Idx::message_personal, Idx::message_report, Idx::message_system, Idx::message_alliance}}},
      {"ALLIANCE_HELP", {{Idx::alliance_help}, true}},
      {"ALLIANCE_BATTLE", {{Idx::alliance_battle}, true}},
      {"ALLIANCE_TECH", {{Idx::alliance_donate}, true}},
      {"ALLIANCE_GIFT", {{Idx::alliance_gift}, true}},
      {"ALLIANCE_APPLICATION_LIST", {{Idx::alliance_request}, true}},
      {"alliance",
       {{Idx::alliance_help, Idx::alliance_battle, Idx::alliance_donate, Idx::alliance_gift,
         Idx::alliance_request, Idx::alliance_poll},
        true}},
      {"GOVERNANCE", {{Idx::alliance_poll}}},
      {"GOVERNANCE_SUB1", {{Idx::alliance_poll}}},
      {"vip", {{Idx::vip_bonus}}},
      {"vip_bonus", {{Idx::vip_bonus}}},
      {"package_subscription", {{Idx::pkg_subscription}}},
      {"package_limited", {{Idx::pkg_limited}}},
      {"package", {{Idx::pkg_subscription, Idx::pkg_limited}}},
  };
  return all;
}

// The open list of wars, which knows better than the last count.
Ptr<ListView> OpenWars() {
  const Class* type = Class::Named("PanelAllyBattle");
  const Field* field = type ? type->Find("lstBattle") : nullptr;
  if (!field || !field->type->target) return nullptr;
  for (Component* panel : Living(*type))
    if (panel->ActiveAndEnabled())
      return dynamic_cast<ListView*>(field->type->target(field->In(dynamic_cast<void*>(panel))));
  return nullptr;
}

}  // namespace

FIELDS(WGReddot, Item, goVisible, id, txtCount, isForceInput)

void WGReddot::Start() {
  Listen("s/reddot/update", &WGReddot::OnUpdate);
  Listen("s/pkgitem/new", &WGReddot::OnUpdate);
  Listen("s/reddot/list", &WGReddot::OnUpdate);
  if (!isForceInput) Render();
}

void WGReddot::SetCount(int count) {
  customCount = count;
  Render();
}

int WGReddot::Count() const {
  auto data = DataManager::instance;
  if (id == "custom" || id == "quest_event_node") return customCount;
  if (id == "inventory" || id == "inventory_others") return data->newItem;
  auto it = Sources().find(id);
  if (it == Sources().end()) return 0;
  auto kingdom = data->kingdom;
  if (it->second.alliance && !(kingdom && kingdom->alliance)) return 0;
  if (id == "vip_bonus" && kingdom && kingdom->vip && kingdom->vip->isClaimed) return 0;
  if (id == "ALLIANCE_BATTLE")
    if (auto wars = OpenWars()) return wars->GetCurrentCount();
  int64_t count = 0;
  for (int entry : it->second.entries) count += data->reddots.Get(entry);
  return int(std::clamp<int64_t>(count, 0, std::numeric_limits<int>::max()));
}

void WGReddot::Render() {
  if (DataManager::instance->reddots.empty()) return;  // the server hasn't told yet
  isForceInput = false;
  int count = Count();
  SetText(txtCount, count > 99 ? "99+" : std::to_string(count));
  const float high = node()->size().y;
  node()->SetSize({std::max(high, txtCount->PreferredWidth() + 18), high});
  SetVisible(goVisible, count > 0);
}

}  // namespace ostravel
