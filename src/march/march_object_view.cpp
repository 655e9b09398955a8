// How a march shows on the map: the figures that it borrows while it is in view.
#include "field/grid.h"
#include "march/march_object.h"
#include "march/move_map.h"

namespace ostravel {

void MarchObject::Render() {
  Compute();
  auto figures = GetView();
  if (!figures) return;
  figures->node()->SetActive(IsVisible() && Grid::bound.IsIn(GetPos().xy()));
}

Ptr<MarchView> MarchObject::GetView() {
  if (!view && MoveMap::instance) view = MoveMap::instance->GenerateMarch(Ref<MarchObject>(this));
  return view;
}

void MarchObject::RemoveView() {
  if (auto old = std::exchange(view, nullptr)) old->Remove();
}

}  // namespace ostravel
