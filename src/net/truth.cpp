#include "net/truth.h"

#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "net/network.h"

namespace ostravel {

List<APIService::Sent> Truth::Ask() {
  using namespace APIService;
  List<Sent> asked;
  for (auto* question : {&EnterKingdom, &TaskAll, &ItemList})
    asked.Add(Network::Shared(question()));
  return asked;
}

}  // namespace ostravel
