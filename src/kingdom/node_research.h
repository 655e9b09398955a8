// A research in a tree of the academy or the alliance, and as a requirement.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeResearch : public UI {
 public:
  enum class Tree : uint8_t { kNone, kAcademy, kAlliance };
  static constexpr int kRows = 3;      // rows of cells
  static constexpr int kColumn = 425;  // width of a cell

  Ptr<Node> objResearch, imgLock, imgSelect;
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtValue;
  Ptr<Slider> slValue;
  // Lines to the required research, which is above, on the same level or below. They are golden
  // once it is learned.
  Ptr<Node> imgLineUp, imgLine, imgLineDown, imgLineUp_On, imgLine_On, imgLineDown_On;

  Tree jdType = Tree::kNone;
  Ref<JDResearch> mResearchJDData;
  Ref<JDResearchAlly> mResearchAllyJDData;
  Ref<Research> mData;  // null if no level is learned
  Ref<AllianceResearchData> mAllianceData;

  // Index of the cell for a row of the table, or -1 for an invalid row.
  static int CellIndexOf(const JDResearch& row);
  // The cell for a row of the table, in the trees of all groups. `GetOrAddCell` creates it if it is
  // missing.
  static Ptr<NodeResearch> FindCell(const List<Ptr<Node>>& trees, const Ref<JDResearch>& row);
  static Ptr<NodeResearch> GetOrAddCell(const List<Ptr<Node>>& trees, const Ref<JDResearch>& row);
  // Scrolls a tree so that a column is in the middle of the view.
  static void ScrollToColumn(const Ptr<Node>& view, const Ptr<Node>& tree, int column);
  static int OwnOrAllianceLevelOf(int code);  // the level of the kingdom or its alliance

  void SetJDData(const Ref<JDResearch>& row);
  void SetData(const Ref<Record>& record);
  void SetSelect(bool select);
  void CheckLock();
  void OnClickResearch();
  void Start() override;
  void Render() override;

 private:
  Ref<JDResearch> Row() const;
  Ref<JDResearch> FirstLevelOf(int code) const;
};

// Registers the window about a research of this tree.
struct ResearchWindow {
  virtual ~ResearchWindow() = default;
  virtual void SetInfo(const Ref<JDResearch>& row) = 0;
};

// A required research, with a check mark if it is learned. A tap shows it.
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
