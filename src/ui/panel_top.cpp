#include "ui/panel_top.h"

namespace ostravel {

FIELDS(PanelTop, UI, panelResource)
FIELDS(PanelResource, UI)

void PanelTop::Restore() {}
void PanelResource::SetCrystal() {}

}  // namespace ostravel
