// How an object shows on the map that the player sees.
#include "field/field_object.h"
#include "field/grid.h"

namespace ostravel {

void FieldObject::Update() {}
void FieldObject::UpdateTile() {}
void FieldObject::AttachTile() {}
void FieldObject::Show() {}
void FieldObject::Hide() {}
void FieldObject::Render() {}
void FieldObject::RemoveTile() {}
void FieldObject::Focus() {}
void FieldObject::Unfocus() {}
void FieldObject::ZoomFocus() {}
void FieldObject::Teleport() {}
void FieldObject::Summon() {}
void FieldObject::Debuff(int) {}
void FieldObject::ActiveSkill(int, int) {}

}  // namespace ostravel
