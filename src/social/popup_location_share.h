// Tells others in the chat about a place on the map.
#pragma once

#include "social/popup_share.h"

namespace ostravel {

class PopupLocationShare : public PopupShare {
 public:
  std::string strName;  // what stands at the place, written so that the chat's rows can read it
  List<int> loc;        // world, x, y

  void SetInfo(const Ref<FieldObject>& fo);

 protected:
  Line Told() const override;
};

}  // namespace ostravel
