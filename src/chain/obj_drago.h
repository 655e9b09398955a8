// A living dragon, put together from its seven parts. Legendary dragons glow.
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
  // What is not in the list, or unknown, is not drawn.
  void SetDragoParts(const List<Ref<DragoPartsData>>& parts);
  void SetDragoParts(int position, const Ref<DragoPartsData>& part);
  void SetFx(int index, const Ref<DragoPartsData>& part, float timeScale);
  std::string GetColorName(int attribute);
  Ptr<objSpineAni> GetFxSpineAni(int index);
};

}  // namespace ostravel
