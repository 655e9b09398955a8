// A research in a tree, of the academy or the alliance, and as a condition of another one.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeResearch : public UI {
 public:
  enum class Tree : uint8_t { kNone, kAcademy, kAlliance };
  static constexpr int kRows = 3;      // cells above each other
  static constexpr int kColumn = 425;  // as wide as a cell

  Ptr<Node> objResearch, imgLock, imgSelect;
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtValue;
  Ptr<Slider> slValue;
  // Lines to the research that must be learned before, by where that stands: above, level or below.
  // The lines turn golden once it is learned.
  Ptr<Node> imgLineUp, imgLine, imgLineDown, imgLineUp_On, imgLine_On, imgLineDown_On;

  Tree jdType = Tree::kNone;
  Ref<JDResearch> mResearchJDData;
  Ref<JDResearchAlly> mResearchAllyJDData;
  Ref<Research> mData;  // the learned level; none when nothing is learned yet
  Ref<AllianceResearchData> mAllianceData;

  // Which child of a tree's content shows a row of the table; -1 for a wrong row.
  static int CellOf(const JDResearch& row);
  // The cell that shows a row of the table, in the trees of all groups. `Plant` makes the cell when
  // there is none.
  static Ptr<NodeResearch> In(const List<Ptr<Node>>& trees, const Ref<JDResearch>& row);
  static Ptr<NodeResearch> Plant(const List<Ptr<Node>>& trees, const Ref<JDResearch>& row);
  // Moves a tree so that a column, or none, is in the middle of the view.
  static void ShowColumn(const Ptr<Node>& view, const Ptr<Node>& tree, int column);
  static int LevelOf(int code);  // the level that the kingdom has learned, or its alliance

  void SetJDData(const Ref<JDResearch>& row);
  void SetData(const Ref<Record>& record);
  void SetSelect(bool select);
  void CheckLock();
  void OnClickResearch();
  void Start() override;
  void Render() override;

 private:
  Ref<JDResearch> Row() const;
  Ref<JDResearch> FirstOf(int code) const;
};

// The window about one research of a tree.
struct ResearchWindow {
  virtual ~ResearchWindow() = default;
  virtual void SetInfo(const Ref<JDResearch>& row) = 0;
};

// A research that must be learned before, with a check mark once it is. A tap leads to it.
class NodeNeedSkill : public UI {
 public:
  Ptr<Node> objCheck;
  Ptr<Image> imgSkill;
  Ptr<Text> txtName, txtLv;
  Ref<NeedsResearch> mNeedsResearch;
  Callback<int> mSkillCB;
  void SetInfo(const Ref<NeedsResearch>& data, Callback<int> skillCB);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
