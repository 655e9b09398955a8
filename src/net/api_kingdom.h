// Requests about entering the kingdom, its lessons and its tasks. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query EnterKingdom();
// Enters the kingdom from the title. If the reply is lost, the player can try again there.
Mutation EnterKingdomFromTitle();
Mutation TutorialFinish(const std::string& code);
Query TaskAll();

}  // namespace ostravel::APIService
