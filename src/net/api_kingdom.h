// Requests about entering the kingdom, its lessons and its tasks. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent EnterKingdom();
Sent TutorialFinish(const std::string& code);
Sent TaskAll();

}  // namespace ostravel::APIService
