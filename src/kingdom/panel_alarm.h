// Warns the player of marches on his places, with a button at the upper edge. An attack that isn't
// muted also brings a red frame and battle music.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class PanelAlarm : public UI {
 public:
  Ptr<Node> btnWarning, btnSupport, goWarningFrame;
  Ptr<objSpineAni> goWarningAni;

  // The y coordinate below which the button covers nothing between two x coordinates. Without an
  // alarm, the upper edge of the screen.
  static float TopEdgeBelowAlarm(float left, float right);
  void SetMode(const std::string& type);  // "attack", "spy" or "support"
  void Start() override;
  void Enabled() override;  // restarts the sequences, which end while an object is hidden
  void Render() override;

 private:
  void OnAlarmUpdate();
  Sequence FlashFrame();
  bool flashing = false;
  static Ptr<PanelAlarm> instance;
};

// An alarm as a row, with a bell to mute it.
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
  void UpdateCountdownOrHide();
  void OnAlarmIgnore(const JSONObject& json, const Ref<cRequest>& request);
  void OnAlarmIgnoreAll();
};

}  // namespace ostravel
