/*
 * Builds the requests for entering the kingdom, finishing a lesson and listing tasks; finishing a
 * lesson also changes the local kingdom record.
 */
#include "net/api_kingdom.h"

#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Query EnterKingdom() { return SendQuery("/kingdom/enter"); }

Mutation EnterKingdomFromTitle() { return SendMutation("/kingdom/enter"); }

Mutation TutorialFinish(const std::string& code) {
  // The lesson leaves the local list before the request goes out, without waiting for a reply, and
  // nothing here puts it back if the request fails. The kingdom record must exist by then.
  Data()->kingdom->tutorials.Remove(code);
  return SendMutation("/kingdom/tutorial/finish", {{"code", code}}, cRequest::kRepeatable);
}

Query TaskAll() { return SendQuery("/kingdom/task/all"); }

}  // namespace ostravel::APIService
