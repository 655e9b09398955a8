#include "social/popup_location_share.h"

#include "engine/data/text.h"
#include "state/chat_codes.h"
#include "state/field_object.h"

namespace ostravel {

FIELDS(PopupLocationShare, PopupShare)

void PopupLocationShare::SetInfo(const Ref<FieldObject>& fo) {
  loc = {fo->loc.Get(0), fo->loc.Get(1), fo->loc.Get(2)};
  if (fo->IsKingdom())
    strName = "kingdom?" + (fo->occupied ? fo->occupied->GetName() : "");
  else if (fo->IsCharm())
    strName = Format("Lv.{0}?charm_{1}", fo->level, fo->param["charmCode"].Int());
  else
    strName = Format("Lv.{0}?fo_{1}", fo->level, fo->code);
}

PopupShare::Line PopupLocationShare::Message() const {
  Json place = Json::Array();
  for (int one : loc) place.Add(one);
  return {Consts::ChatType::location, strName, Json::Object().Set("loc", place)};
}

}  // namespace ostravel
