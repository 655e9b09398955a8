#include "state/march_limit.h"

#include <cmath>

#include "state/ability_codes.h"
#include "state/data_manager.h"

namespace ostravel {

int MarchLimit() {
  return int(std::floor(Data()->ApplyBoost(Consts::AbilityCode::march_limit, 0)));
}

}  // namespace ostravel
