// How a march shows on the map that the player sees.
#include "march/march_object.h"

namespace ostravel {

void MarchObject::Render() { Compute(); }
Ptr<MarchView> MarchObject::GetView() { return view; }
void MarchObject::RemoveView() { view = nullptr; }

}  // namespace ostravel
