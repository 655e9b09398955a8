#include "field/field_control.h"

#include "field/grid.h"

namespace ostravel {

FIELDS(FieldControl, Page)

Ptr<FieldControl> FieldControl::instance;

void FieldControl::SetGrid(Vec2 cell) { Grid::SetCenter(int(cell.x), int(cell.y)); }
void FieldControl::SetZoom(Vec2, float, float, bool) {}
void FieldControl::PrepareTiles() {}

}  // namespace ostravel
