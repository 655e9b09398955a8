#include "net/api_kingdom.h"

#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Sent EnterKingdom() { return Post("/kingdom/enter"); }

Sent TutorialFinish(const std::string& code) {
  DataManager::instance->kingdom->tutorials.Remove(code);
  return Post("/kingdom/tutorial/finish", {{"code", code}});
}

Sent TaskAll() { return Post("/kingdom/task/all"); }

}  // namespace ostravel::APIService
