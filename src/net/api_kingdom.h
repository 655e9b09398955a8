// Requests about entering the kingdom, its lessons and its tasks. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query EnterKingdom();
// The same on the title, where a lost request leaves it to the player to try again.
Mutation EnterKingdomOnce();
Mutation TutorialFinish(const std::string& code);
Query TaskAll();

}  // namespace ostravel::APIService
