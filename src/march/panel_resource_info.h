// The remaining content of a resource field.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelResourceInfo : public UI {
 public:
  Ref<FieldObject> fo;
  Ref<JDFieldObject> resource;
  Ptr<Text> txtDesc, txtRemain;
  Ptr<Image> imgRemain, imgIcon;

  void Set(const Ref<FieldObject>& object);
  void Render() override;
};

}  // namespace ostravel
