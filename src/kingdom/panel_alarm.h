// Warns the player that somebody marches to his places: a button at the upper edge. During an
// attack that he has not silenced there are also a red frame and battle music.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class PanelAlarm : public UI {
 public:
  Ptr<Node> btnWarning, btnSupport, goWarningFrame;
  Ptr<objSpineAni> goWarningAni;

  // The height below which the button hides nothing between two places of the screen. While there
  // is no alarm, this is the screen's upper edge.
  static float ClearBelow(float left, float right);
  void SetMode(const std::string& type);  // "attack", "spy" or "support"
  void Start() override;
  void Enabled() override;  // sequences end while an object is hidden
  void Render() override;

 private:
  void OnAlarmUpdate();
  Sequence Flash();
  bool flashing = false;
  static Ptr<PanelAlarm> instance;
};

// One alarm as a row, with a bell that silences it.
class WarningItem : public ItemOf<AlarmData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle, txtInfo, txtTime;
  Ptr<Node> btnIgnor, btnAllow;
  std::string endTime;

  void SetData(const Ref<Record>& record) override;
  void ToggleIgnore();
  void Start() override;
  void Render() override;

 private:
  void Tick();
  void OnAlarmIgnore(const std::string&, const JSONObject& json);
  void OnAlarmIgnoreAll();
};

}  // namespace ostravel
