#include "app/billing_manager.h"

namespace ostravel {

void BillingManager::Init() {}

}  // namespace ostravel
