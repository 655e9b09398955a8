#include "net/api_skills.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent MasteryDashboard(const std::string& kingdomId) {
  return Post("/lord/mastery/dashboard", {{"kingdomId", kingdomId}});
}

Sent MasteryList(int group) { return Post("/lord/mastery", {{"group", group}}); }

Sent MasteryTrain(int code) { return Use(Post("/lord/mastery/train", {{"code", code}})); }

Sent MasteryReset() { return Post("/lord/mastery/reset"); }

Sent SkillList() { return Post("/skill/list"); }

Sent SkillUse(int code, const std::optional<std::string>& targetId) {
  return Post("/skill/use", {{"code", code}, {"targetId", Given(targetId)}});
}

Sent SkillCheck(int code) { return Post("/skill/check", {{"code", code}}); }

}  // namespace ostravel::APIService
