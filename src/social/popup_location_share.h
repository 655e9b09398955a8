// Shares a place on the map in the chat.
#pragma once

#include "social/popup_share.h"

namespace ostravel {

class PopupLocationShare : public PopupShare {
 public:
  std::string strName;  // name of the object, in the form that the chat's rows read
  List<int> loc;        // world, x, y

  void SetInfo(const Ref<FieldObject>& fo);

 protected:
  Line Message() const override;
};

}  // namespace ostravel
