#include "kingdom/kingdom_control.h"

namespace ostravel {

FIELDS(KingdomControl, Page)

Ptr<KingdomControl> KingdomControl::instance;

void KingdomControl::SetBuildingInfo(int) {}
void KingdomControl::SetHarvestInfo(int, int) {}

}  // namespace ostravel
