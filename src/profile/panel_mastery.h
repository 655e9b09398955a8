// A tree of mastery: a finger moves it, two make it larger, and a tap tells what a skill brings.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeMasteryGroup;

class NodeMastery : public UI {
 public:
  int masteryCode = 0;
  Ptr<Image> imgIcon;
  Ptr<Node> imgValueBg;
  Ptr<Text> txtValue;
  Ref<MasterySkillData> data;  // an empty record until the tree's reply
  Ref<JDMastery> jdMasteryData;
  bool isLearnPre = false;  // the player has begun a skill that leads here: the node is lit
  Callback<int> action;

  void SetNode(int group, Callback<int> callback);
  void SetData(const Ref<MasterySkillData>& skill);
  void SetLearnPre();
  List<int> GetPre() const;
  Ref<MasterySkillData> getData() const { return data; }
  bool IsFull() const;
  void Start() override;
  void Render() override;
};

class NodeMasteryLine : public UI {
 public:
  Ptr<Node> imgLine;
  int fromMasteryCode = 0, toMasteryCode = 0;

  void SetLine(const Ptr<NodeMastery>& from, const Ptr<NodeMastery>& to);
  bool CheckLineOn(int code) const { return code == fromMasteryCode; }
  void SetLineOn() { SetVisible(imgLine, true); }
};

class NodeMasteryTooltipDesc : public UI {
 public:
  Ptr<Text> txtDesc_1;
  Ptr<Node> imgArrow;
  Ptr<Text> txtDesc_2;
  void SetInfo(const std::string& now, const std::string& next);
};

class PanelMasteryTooltip : public UI {
 public:
  List<Ptr<NodeMasteryTooltipDesc>> lstDesc;
  Ptr<Node> traBg, arrow, objLine, btnGet;
  Ptr<Text> txtGet;
  Ref<MasteryData> groupData;
  int masteryCode = 0;
  Ptr<NodeMastery> nodeMatery;
  Ref<JDMastery> jdData;
  bool learnable = false;

  void SetInfo(const Ptr<NodeMastery>& skill, int code);
  void SetGroupData(const Ref<MasteryData>& group) { groupData = group; }
  void Start() override;
  void Render() override;

 private:
  bool IsOpen() const;
  void Describe();
  void Place();
  void Watch();
  void OnClickGet();
  double opened = 0;  // a double tap opens it, and closes nothing
};

class PanelMastery : public UI {
 public:
  static const float ZOOM_MIN, ZOOM_MAX;
  static float zoom;  // all trees share the zoom

  Ptr<NodeMasteryGroup> nodeMasterGroup;
  Ptr<Node> container, traLines, traMasteries;
  Ptr<PanelMasteryTooltip> panelMasteryTooltip;
  List<Ptr<NodeMastery>> lstNodeMastery;
  List<Ptr<NodeMasteryLine>> lstLine;
  int group = 0;
  Ref<MasteryData> data;

  void ViewMasteryTooltip(int code);
  Ptr<NodeMastery> GetNodeMastery(int code) const;
  void SetLearnPre(int code);
  void Start() override;
  void Render() override;
  void OnDestroy() override;

 private:
  void AddLines();
  void OnTap(int code);
  void OnMastery(const JSONObject& json);
  void OnDrag();
  void OnZoom();
};

}  // namespace ostravel
