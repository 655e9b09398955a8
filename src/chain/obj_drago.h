// An animated dragon, composed of its seven parts. Legendary dragons glow.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class objDrago : public UI {
 public:
  Ptr<objSpineAni> spineDrago;
  Ref<DragoData> dragoData;
  List<Ptr<Node>> objFxs;
  List<Ptr<objSpineAni>> spineFxs;

  void SetData(const Ref<DragoData>& data);
  // Missing or unknown parts aren't drawn.
  void SetDragoParts(const List<Ref<DragoPartsData>>& parts);
  void SetDragoParts(int position, const Ref<DragoPartsData>& part);
  void SetFx(int index, const Ref<DragoPartsData>& part, float timeScale);
  std::string GetColorName(int attribute);
  Ptr<objSpineAni> GetFxSpineAni(int index);
};

}  // namespace ostravel
