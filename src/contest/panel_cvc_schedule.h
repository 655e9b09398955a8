// The days of the war with their sites.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeCVCScheduleDay : public UI {
 public:
  Ptr<Image> imgBg, imgBuilding, imgDesc;
  Ptr<Text> txtDay, txtDesc;
  Ptr<Node> objState;
  int idx = 0, type = 0;
  void SetIdx(int nIdx, int state);
  void Render() override;
};

class NodeCVCScheduleWeek : public UI {
 public:
  Ptr<Image> imgBg;
  int type = 0;
  void SetType(int state);
  void Render() override;
};

class PanelCVCSchedule : public UI {
 public:
  List<Ptr<NodeCVCScheduleWeek>> lstWeek;
  Ptr<Node> panelDays;
  List<Ptr<NodeCVCScheduleDay>> lstDays;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
