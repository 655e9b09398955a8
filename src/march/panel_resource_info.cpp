#include "march/panel_resource_info.h"

#include "services/common.h"
#include "services/core.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PanelResourceInfo, UI, txtDesc, txtRemain, imgRemain, imgIcon)

void PanelResourceInfo::Set(const Ref<FieldObject>& object) {
  fo = object;
  Render();
}

void PanelResourceInfo::Render() {
  if (!fo) return;
  resource = Table::GetFieldObjectByCode(fo->code, fo->level);
  const int64_t left = fo->param["value"].Long(), whole = resource ? resource->production : left;
  SetText(txtDesc, Common::GetI2Text("fo_desc_" + std::to_string(fo->code)));
  SetText(txtRemain, Common::ConvertCommaNumber(left) + "/" + Common::ConvertCommaNumber(whole));
  SetGauge(imgRemain, whole > 0 ? float(left) / float(whole) : 0);
  const int index = fo->IsAllianceResource() ? fo->code % 100 - 7 : fo->code % 10 - 1;
  SetImage(imgIcon, Core::res()->GetResourceSpr(index));
}

}  // namespace ostravel
