// The bar with the kingdom's resources and crystals.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// One resource and how much of it there is.
class NodeResource : public UI {
 public:
  Ptr<Image> imgResources;
  Ptr<Text> txtResources;
  int mResourceCode = 0;

  void SetInfo(int resourceCode);
  void SetValue(int64_t newVal);
  void MovingResourceEffectStart();  // the resource's icon beats while goods fly to the counter

 private:
  Sequence Pulse();
  std::optional<int64_t> now;  // none before the first amount
  int pulse = 0;
};

class PanelResource : public UI {
 public:
  List<Ptr<NodeResource>> nodeResource;
  Ptr<Node> btnAdd, goResources;
  Ptr<Text> txtCrystal;

  void SetCrystal();  // only the crystals
  Vec3 GetPosResources(int index) const;
  void ShowMovingStart(int index);
  void OnClickResource(int resourceIdx);

  void Start() override;
  void Render() override;
  void OnDestroy() override;

 private:
  void OnKingdomEnter(const std::string&, const JSONObject& json);
  void OnUpdate(const std::string&, const JSONObject&);
  std::optional<int64_t> strNowCrystal;
};

}  // namespace ostravel
