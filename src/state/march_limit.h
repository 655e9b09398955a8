// How many marches the lord may have out at once.
#pragma once

namespace ostravel {

int MarchLimit();

}  // namespace ostravel
