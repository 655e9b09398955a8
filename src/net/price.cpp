#include "net/price.h"

#include "net/core_state.h"
#include "net/network.h"
#include "net/news.h"
#include "services/message.h"
#include "services/on.h"
#include "state/codes.h"
#include "state/core_records.h"

namespace ostravel {
namespace {

// The push that changed the price may have been lost.
void ShowNewPrice(const OnRefusal::Refused& refused) {
  FetchCoreState();
  On<Message>::Publish({Message::kError, refused.code});
}

const OnRefusal refusals[]{{"price_changed", ShowNewPrice}};

}  // namespace

APIService::Sent APIService::Priced(const Sent& queued, int64_t crystals,
                                    const List<Ref<NeedsItems>>& goods) {
  if (!queued) return queued;
  queued->price = Json::Object().Set(std::to_string(Consts::ResourceCode::crystal), crystals);
  for (const auto& one : goods) queued->price.Set(std::to_string(one->code), one->amount);
  return queued;
}

}  // namespace ostravel
