// Requests about the lord's masteries and skills. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent MasteryDashboard(const std::string& kingdomId);
Sent MasteryList(int group);
Sent MasteryTrain(int code);
Sent MasteryReset();
Sent SkillList();
Sent SkillUse(int code, const std::optional<std::string>& targetId = {});
Sent SkillCheck(int code);

}  // namespace ostravel::APIService
