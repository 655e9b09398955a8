// Requests about the lord's masteries and skills. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query MasteryDashboard(const std::string& kingdomId);
Query MasteryList(int group);
Mutation MasteryTrain(int code);
Mutation MasteryReset();
Query SkillList();
Mutation SkillUse(int code, const std::optional<std::string>& targetId = {});
Query SkillCheck(int code);

}  // namespace ostravel::APIService
