#include "kingdom/node_research.h"

#include <algorithm>

#include "engine/draw/font.h"
#include "engine/ui/tween.h"
#include "services/common.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeResearch, UI, objResearch, imgLock, imgSelect, imgIcon, txtName, txtValue, slValue,
       imgLineUp, imgLine, imgLineDown, imgLineUp_On, imgLine_On, imgLineDown_On)
FIELDS(NodeNeedSkill, UI, objCheck, imgSkill, txtName, txtLv, mNeedsResearch)

// --- a research in a tree, which is laid out in reading direction

static Vec2 InReadingDirection(float way, float up) {
  return {fonts::IsRightToLeft() ? -way : way, up};
}

int NodeResearch::CellIndexOf(const JDResearch& row) {
  constexpr int kColumns = 100;  // more than any tree has: a higher number is an error in the table
  bool wrong = row.horizontal < 1 || row.horizontal > kColumns;
  if (wrong || row.vertical < -2 || row.vertical > 2) return -1;
  return kRows * row.horizontal - (row.vertical - 2) / 2 - kRows;
}

Ptr<NodeResearch> NodeResearch::FindCell(const List<Ptr<Node>>& trees, const Ref<JDResearch>& row) {
  if (!row || row->group < 1 || row->group > trees.Count()) return nullptr;
  Node* cell = trees[row->group - 1]->Child(CellIndexOf(*row));
  return cell ? cell->Get<NodeResearch>() : nullptr;
}

Ptr<NodeResearch> NodeResearch::GetOrAddCell(const List<Ptr<Node>>& trees,
                                             const Ref<JDResearch>& row) {
  if (row->group < 1 || row->group > trees.Count() || CellIndexOf(*row) < 0) return nullptr;
  auto& tree = trees[row->group - 1];
  while (tree->ChildCount() / kRows < row->horizontal) {
    const auto left = float(tree->ChildCount() / kRows * kColumn);
    tree->SetSize({left + float(kColumn), tree->size().y});
    for (int line : {1, 0, -1}) {
      auto cell = Core::res()->Instant("NodeResearch", true);
      cell->SetParent(tree.get());
      cell->SetPosition(InReadingDirection(left, cell->size().y * float(line)));
    }
  }
  auto cell = FindCell(trees, row);
  if (cell) cell->SetJDData(row);
  return cell;
}

void NodeResearch::ScrollToColumn(const Ptr<Node>& view, const Ptr<Node>& tree, int column) {
  const float x = column > 0 ? float(650 - column * kColumn) : 0;
  // Limits the position to both ends.
  const float room = view->size().x - tree->size().x;
  tree->SetPosition(InReadingDirection(std::clamp(x, std::min(room, 0.f), 0.f), 0));
}

int NodeResearch::OwnOrAllianceLevelOf(int code) {
  auto data = Data();
  if (Table::GetResearchAllyInfo(code, 1)) {
    auto ours = data->GetKingdomResearchAllyInfo(code);
    return ours ? ours->level : 0;
  }
  auto own = data->GetKingdomResearchInfo(code);
  return own ? own->level : 0;
}

void NodeResearch::Start() {
  if (jdType == Tree::kNone) SetVisible(objResearch, false);  // an empty place
  AddClick(objResearch, &NodeResearch::OnClickResearch);
}

void NodeResearch::SetJDData(const Ref<JDResearch>& row) {
  // An alliance's row is also a JDResearch: only its exact type shows the difference.
  const JDResearch& known = *row;
  const auto& type = typeid(known);
  jdType = type == typeid(JDResearch)       ? Tree::kAcademy
           : type == typeid(JDResearchAlly) ? Tree::kAlliance
                                            : Tree::kNone;
  mResearchJDData = jdType == Tree::kAcademy ? row : nullptr;
  mResearchAllyJDData = jdType == Tree::kAlliance ? row.As<JDResearchAlly>() : nullptr;
  Render();
}

void NodeResearch::SetData(const Ref<Record>& record) {
  mData = jdType == Tree::kAcademy ? record.As<Research>() : nullptr;
  mAllianceData = jdType == Tree::kAlliance ? record.As<AllianceResearchData>() : nullptr;
  Render();
}

Ref<JDResearch> NodeResearch::Row() const {
  return jdType == Tree::kAlliance ? Ref<JDResearch>(mResearchAllyJDData) : mResearchJDData;
}

void NodeResearch::Render() {
  if (jdType == Tree::kNone) return;
  SetVisible(objResearch, true);
  auto data = Data();
  bool academy = jdType == Tree::kAcademy;
  auto alliance = SessionState<AllianceState>()->allianceResearchList;
  auto task = academy ? data->GetResearchTask() : alliance ? alliance->task : nullptr;
  int code = Row()->code, most = Row()->max_level;
  int level = mData ? mData->level : mAllianceData ? mAllianceData->level : 0;
  SetText(txtValue, std::to_string(level) + "/" + std::to_string(most));
  slValue->SetValue(most > 0 ? float(level) / float(most) : 0);
  SetSelect(task && task->param["researchCode"].Int() == code);
  CheckLock();
  SetImage(imgIcon, Core::res()->GetResearchIcon(code));
  SetText(txtName, Core::res()->GetResearchName(code));
}

Ref<JDResearch> NodeResearch::FirstLevelOf(int code) const {
  if (jdType == Tree::kAcademy) return Table::GetResearchInfo(code, 1);
  return Table::GetResearchAllyInfo(code, 1);
}

void NodeResearch::CheckLock() {
  if (jdType == Tree::kNone) return;
  auto row = Row();
  const std::pair<int, int> before[] = {{row->pre_1, row->pre_1_level},
                                        {row->pre_2, row->pre_2_level},
                                        {row->pre_3, row->pre_3_level}};
  bool met = true;
  for (auto [code, level] : before)
    if (code && OwnOrAllianceLevelOf(code) < level) met = false;
  bool starts = row->horizontal == 1, open = starts;
  for (auto [code, level] : before) {
    auto other = code && !starts ? FirstLevelOf(code) : nullptr;
    if (!other) break;
    int above = (other->vertical > row->vertical) - (other->vertical < row->vertical);
    SetVisible(above > 0 ? imgLineUp : above < 0 ? imgLineDown : imgLine, true);
    if (met) SetVisible(above > 0 ? imgLineUp_On : above < 0 ? imgLineDown_On : imgLine_On, true);
    open = met;
  }
  SetVisible(imgLock, !open);
}

void NodeResearch::SetSelect(bool select) {
  SetImage(objResearch, select ? "Image/bg/bg_color_04" : "Image/bg/bg_color_05");
  SetVisible(imgSelect, select);
  tween::Kill(imgSelect.get());
  SetScale(imgSelect, 1);
  if (select)
    tween::Scale(imgSelect.get(), {1.025f, 1.05f}, 0.8f).Ease(Easing::kLinear).Loops(-1, true);
}

void NodeResearch::OnClickResearch() {
  auto row = Row();
  if (!row) return;
  const char* name = jdType == Tree::kAlliance ? "PopupAllyTechInfo" : "PopupResearchInfo";
  if (auto* window = dynamic_cast<ResearchWindow*>(Core::ui()->Open(name).get()))
    window->SetInfo(row);
}

// --- a research as a condition

void NodeNeedSkill::Start() {
  AddClick(node(), [this] { mSkillCB(mNeedsResearch->code); });
}

void NodeNeedSkill::SetInfo(const Ref<NeedsResearch>& data, Callback<int> skillCB) {
  mNeedsResearch = data;
  mSkillCB = std::move(skillCB);
  Render();
}

void NodeNeedSkill::Render() {
  bool met = NodeResearch::OwnOrAllianceLevelOf(mNeedsResearch->code) >= mNeedsResearch->level;
  SetVisible(objCheck, met);
  SetImage(imgSkill, Core::res()->GetResearchIcon(mNeedsResearch->code));
  SetText(txtName, Core::res()->GetResearchName(mNeedsResearch->code));
  SetText(txtLv, "Lv." + std::to_string(mNeedsResearch->level));
  SetTextColor(txtLv, met ? 0xa9dc66 : 0xff9a80);
}

}  // namespace ostravel
