// A tree of masteries, which can be moved and zoomed. A tap shows the effects of a skill.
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
  Ref<MasterySkillData> data;  // an empty record until the tree is loaded
  Ref<JDMastery> jdMasteryData;
  bool isLearnPre = false;  // highlighted, because a skill that leads here has been started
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
  bool IsUnlocked() const;
  void ShowAbilities();
  void PositionAtSkill();
  void FollowSkillUntilTap();
  void OnClickGet();
  double opened = 0;  // time, to tell a double tap from a tap that closes
};

class PanelMastery : public UI {
 public:
  static const float ZOOM_MIN, ZOOM_MAX;
  static float zoom;  // shared by all trees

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
  void OpenTooltipUnlessOpen(int masteryCode);
  void OnMastery(const JSONObject& json);
  void OnDrag();
  void OnZoom();
};

}  // namespace ostravel
