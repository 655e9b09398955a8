// The bar with the kingdom's resources and crystals.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// A resource and its amount.
class NodeResource : public UI {
 public:
  Ptr<Image> imgResources;
  Ptr<Text> txtResources;
  int mResourceCode = 0;

  void SetInfo(int resourceCode);
  void SetValue(int64_t newVal);
  void MovingResourceEffectStart();  // the icon pulses while pieces fly to it

 private:
  Sequence PulseIconAfterDelay();
  std::optional<int64_t> now;  // no value before the first amount
  int pulse = 0;
};

class PanelResource : public UI {
 public:
  List<Ptr<NodeResource>> nodeResource;
  Ptr<Node> btnAdd, goResources;
  Ptr<Text> txtCrystal;

  void SetCrystal();  // shows only crystals
  Vec3 GetPosResources(int index) const;
  void ShowMovingStart(int index);
  void OnClickResource(int resourceIdx);

  void Start() override;
  void Render() override;
  void OnDestroy() override;

 private:
  void OnUpdate(const std::string&, const JSONObject&);
  std::optional<int64_t> strNowCrystal;
};

}  // namespace ostravel
