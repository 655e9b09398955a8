#include "net/api_skills.h"

namespace ostravel::APIService {

Query MasteryDashboard(const std::string& kingdomId) {
  return PostQuery("/lord/mastery/dashboard", {{"kingdomId", kingdomId}});
}

Query MasteryList(int group) { return PostQuery("/lord/mastery", {{"group", group}}); }

Mutation MasteryTrain(int code) {
  return PostMutation("/lord/mastery/train", {{"code", code}}, cRequest::kConsumes);
}

Mutation MasteryReset() { return PostMutation("/lord/mastery/reset"); }

Query SkillList() { return PostQuery("/skill/list"); }

Mutation SkillUse(int code, const std::optional<std::string>& targetId) {
  return PostMutation("/skill/use", {{"code", code}, {"targetId", OptionalText(targetId)}});
}

Query SkillCheck(int code) { return PostQuery("/skill/check", {{"code", code}}); }

}  // namespace ostravel::APIService
