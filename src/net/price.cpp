// Mutations whose price changed after the player had read it.
#include "net/api.h"
#include "net/core_state.h"
#include "net/handlers.h"
#include "services/message.h"
#include "services/on.h"
#include "state/codes.h"
#include "state/core_records.h"

namespace ostravel {
namespace {

// The push that changed the price may have been lost.
void ShowErrorAndRefetchState(const OnRefusal::Refused& refused) {
  FetchCoreState();
  On<Message>::Publish({Message::kError, refused.code});
}

const OnRefusal refusals[]{{"price_changed", ShowErrorAndRefetchState}};

}  // namespace

APIService::Mutation APIService::Mutation::AddShownPrice(int64_t crystals,
                                                         const List<Ref<NeedsItems>>& goods) const {
  if (!*this) return *this;
  JSONObject& price = get()->price;
  price = Json::Object().Set(std::to_string(Consts::ResourceCode::crystal), crystals);
  for (const auto& one : goods) price.Set(std::to_string(one->code), one->amount);
  return *this;
}

}  // namespace ostravel
