#include "net/api_kingdom.h"

#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Query EnterKingdom() { return PostQuery("/kingdom/enter"); }

Mutation EnterKingdomOnce() { return PostMutation("/kingdom/enter"); }

Mutation TutorialFinish(const std::string& code) {
  Data()->kingdom->tutorials.Remove(code);
  return PostMutation("/kingdom/tutorial/finish", {{"code", code}}, cRequest::kRepeatable);
}

Query TaskAll() { return PostQuery("/kingdom/task/all"); }

}  // namespace ostravel::APIService
