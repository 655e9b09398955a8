// What the player's troops are busy with: so far those in the hospital.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeFieldTask : public ItemOf<TaskData> {
 public:
  Ptr<Node> btnFocus, btnSpeedUp, btnHealing;
  Ptr<Image> imgGauge, imgIcon;
  Ptr<Text> txtTime, txtHealingCount;
  float totalTaskTime = 0;

  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  void SetHeal();
  void OnClickFocus();
  void OnClickSpeedUp();
  void OnClickHealing();
  void OnRecover(const std::string&, const JSONObject& json);
};

}  // namespace ostravel
