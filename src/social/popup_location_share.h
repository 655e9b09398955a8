// Tells others in the chat about a place on the map.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupLocationShare : public BackPopup {
 public:
  Ref<FieldObject> fo;

  void SetInfo(const Ref<FieldObject>& place) { fo = place; }
};

}  // namespace ostravel
