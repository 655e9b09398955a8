// What the city makes of the server's news, and the ways to what its builders miss.
#include <algorithm>

#include "kingdom/kingdom_control.h"
#include "kingdom/popup_resource.h"
#include "kingdom/shortfalls.h"
#include "net/api_kingdom.h"
#include "net/news.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// A house that was done before the city could hear of it would stay a site, and so would one that
// was given up before it stood.
void AskForMissed(const Json&) {
  auto data = DataManager::instance;
  if (!data->kingdom || !KingdomControl::instance) return;
  auto missed = [&](const auto& building) {
    return building->state == Consts::BuildingState::in_construct &&
           !data->GetBuildTask(building->position);
  };
  const auto& buildings = data->kingdom->buildings;
  if (std::any_of(buildings.begin(), buildings.end(), missed)) APIService::EnterKingdom();
}

void Harvest(const Json& reply) {
  auto city = KingdomControl::instance;
  if (!city) return;
  for (const auto& one : ReadList<Ref<Harvested>>(reply["harvested"]))
    if (DataManager::instance->GetBuildingInfo(one->position))
      city->SetHarvestInfo(one->position, one->harvested);
}

// --- refusals

using Refused = OnRefusal::Refused;

void OfferResources(const Refused& refused) {
  if (Core::ui()->Get<PopupInsufficientResources>()) return;
  auto needed = ReadList<int64_t>(refused.err["insufficientResources"]);
  if (auto popup = Core::ui()->Popup<PopupInsufficientResources>())
    popup->SetData(needed, Handler::Free([needed] {
                     if (auto items = Core::ui()->Popup<PopupResource>()) items->SetData(needed);
                   }));
}

void OfferActionPoints(const Refused&) { Core::ui()->Popup<PopupActionPoint>(); }

void OfferBuilder(const Refused& refused) {
  const bool building = refused.err["param"]["code"].Int() == Consts::TaskCode::build;
  if (building && !DataManager::instance->HaveBuff(Consts::AbilityCode::advanced_construction))
    Core::ui()->Popup<PopupNeedGoldenHammer>();
  else
    OnRefusal::Alert(refused);
}

const OnReply replies[]{{"/kingdom/task/all", AskForMissed},
                        {"/kingdom/task/cancel", AskForMissed},
                        {"/kingdom/resource/harvest", Harvest}};
const OnRefusal refusals[]{{"insufficient_resources", OfferResources},
                           {"insufficient_actionpoint", OfferActionPoints},
                           {"full_task", OfferBuilder},
                           {"exceed_golden_hammer_time"}};

}  // namespace
}  // namespace ostravel
