// The queries for the current state after replies or pushes were lost. Windows, the reconnect and
// the city share one run of them.
#pragma once

#include "net/api.h"

namespace ostravel {

List<APIService::Query> FetchCoreState();  // kingdom, tasks and bag

}  // namespace ostravel
