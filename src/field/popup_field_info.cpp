#include "field/popup_field_info.h"

#include "engine/data/mapper.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "net/api_field.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupFieldInfo, MainPopup, panelLocation, panelResource, panelEmpty, panelOccupy,
       txtResourceTotal, txtResourceRemain, txtResourceTitle, txtTotalCount, txtPos,
       imgResourceIcon, goNoTroops, btnOk, goScrollView)

void PopupFieldInfo::Start() {
  AddClick(btnOk, [this] { Close(); });
  Listen("s/field/object/update", &PopupFieldInfo::UpdateFromMap);
  Listen("s/field/object/remove", &PopupFieldInfo::RefetchIfNotOnMap);
  Render();
  WatchQuery(
      nullptr, [this] { return APIService::FieldObjectInfo(obj->_id); },
      &PopupFieldInfo::OnFieldObjectInfo, {}, &PopupFieldInfo::CloseIfGone);
}

void PopupFieldInfo::Set(const Ref<FieldObject>& object) {
  obj = object;
  obj->Focus();
  panelLocation->Set(obj);
}

// Troops come and go, and take resources with them.
void PopupFieldInfo::UpdateFromMap() {
  if (!obj) return;
  obj = obj->FromMap();
  Render();
}

// The object may be gone, or only out of view.
void PopupFieldInfo::RefetchIfNotOnMap() {
  if (obj && !Grid::GetMap(obj->_id)) Refetch();
}

void PopupFieldInfo::CloseIfGone(const JSONObject& json) {
  if (json["err"]["code"].Str() == "not_exist_fo") Close();
}

void PopupFieldInfo::OnFieldObjectInfo(const JSONObject& json) {
  auto news = Read<FieldObject>(json["fo"]);
  if (!news) return;
  obj = news;
  Render();
}

int PopupFieldInfo::GetMarchTotal() const {
  int total = 0;
  for (auto& troops : datas) total += int(troops->select);
  return total;
}

void PopupFieldInfo::Render() {
  if (!obj) return;
  SetVisible(goNoTroops, false);
  SetVisible(txtTotalCount, GetMarchTotal() > 0);
  SetText(txtTotalCount,
          Common::GetI2Text("num_troops", Common::ConvertCommaNumber(GetMarchTotal())));
  SetVisible(btnOk, true);
  if (!obj->IsResource()) return;
  SetVisible(panelResource, true);
  SetVisible(panelEmpty, !obj->IsOccupied());
  SetVisible(panelOccupy, obj->IsOccupied());
  SetText(txtResourceTitle, Core::res()->GetFieldObjectName(obj->code, -1) +
                                " <color=#fbf17f>Lv.</color>" + std::to_string(obj->level));
  auto row = Table::GetFieldObjectByCode(obj->code, obj->level);
  if (!row) return;
  SetText(txtResourceTotal, row->production);
  SetText(txtResourceRemain,
          std::to_string(obj->param["value"].Long()) + "/" + std::to_string(row->production));
}

void PopupFieldInfo::Hide() {
  if (node()->destroyed()) return;
  MainPopup::Hide();
  if (obj) obj->FromMap()->Unfocus();
}

}  // namespace ostravel
