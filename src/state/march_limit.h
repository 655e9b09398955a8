// The number of marches that the player may have at the same time.
#pragma once

namespace ostravel {

int MarchLimit();

}  // namespace ostravel
