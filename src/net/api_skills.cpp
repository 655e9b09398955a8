/*
 * Sends mastery and skill requests, reading through SendQuery and changing through SendMutation,
 * and returns the resulting object to the caller.
 */
#include "net/api_skills.h"

namespace ostravel::APIService {

Query MasteryDashboard(const std::string& kingdomId) {
  return SendQuery("/lord/mastery/dashboard", {{"kingdomId", kingdomId}});
}

Query MasteryList(int group) { return SendQuery("/lord/mastery", {{"group", group}}); }

// The one mutation here that passes cRequest::kConsumes; the others keep SendMutation's default,
// so don't drop it when copying.
Mutation MasteryTrain(int code) {
  return SendMutation("/lord/mastery/train", {{"code", code}}, cRequest::kConsumes);
}

Mutation MasteryReset() { return SendMutation("/lord/mastery/reset"); }

Query SkillList() { return SendQuery("/skill/list"); }

// OptionalText turns the optional into a member value.
Mutation SkillUse(int code, const std::optional<std::string>& targetId) {
  return SendMutation("/skill/use", {{"code", code}, {"targetId", OptionalText(targetId)}});
}

Query SkillCheck(int code) { return SendQuery("/skill/check", {{"code", code}}); }

}  // namespace ostravel::APIService
