// What is true, asked for when answers or pushes got lost. It is one question for the whole game:
// windows, the reconnection and the city join the one that is on its way.
#pragma once

#include "net/api.h"

namespace ostravel {

List<APIService::Sent> FetchCoreState();  // for the kingdom, its tasks and the bag

}  // namespace ostravel
