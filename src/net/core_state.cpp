#include "net/core_state.h"

#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "net/network.h"

namespace ostravel {

List<APIService::Query> FetchCoreState() {
  using namespace APIService;
  List<Query> asked;
  for (auto* query : {&EnterKingdom, &TaskAll, &ItemList}) asked.Add(Network::Coalesce(query()));
  return asked;
}

}  // namespace ostravel
