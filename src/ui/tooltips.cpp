#include "ui/tooltips.h"

#include <algorithm>

#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "engine/ui/layout.h"
#include "engine/ui/template.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "ui/link_text.h"
#include "ui/popup_container.h"

namespace ostravel {
namespace {

constexpr float kPoint = 18;  // length of the arrow
constexpr float kEdge = 16;   // distance from the edge of the screen

// Moves an interval of length `size` around `at` into the screen. If it is longer, its upper or
// left end is visible.
float ClampToScreen(float at, float size, float halfScreen) {
  const float room = halfScreen - kEdge - size / 2;
  return room > 0 ? std::clamp(at, -room, room) : 0;
}

}  // namespace

FIELDS(TooltipBase, Over, arrow, bg)
FIELDS(PanelTooltip, TooltipBase, imgIcon, txtTitle, lstAttributes)
FIELDS(PanelDescTooltip, TooltipBase, txtTitle, txtDesc)
FIELDS(PanelDescTooltip2, TooltipBase, txtDesc)
FIELDS(PanelTextTooltip, TooltipBase, lstLinks, btnCopyAll)
FIELDS(NodeTooltipLine, Item, txtLine)
FIELDS(PanelAbilityInfo, UI, lstView)
OPTIONAL(TooltipBase, arrow)

// --- shared by all tooltips

void TooltipBase::Start() { EveryFrame(Handler(this, &TooltipBase::HideIfTappedOrTargetLost)); }

bool TooltipBase::HasClosingTap() const { return Core::input()->IsTouchNonblockStart(); }

void TooltipBase::CloseWithTarget(const Ptr<Node>& target) {
  beside = target;
  window = target ? target->HereOrAbove<Popup>() : nullptr;
  inWindow = bool(window);
}

// True when the window has closed or changed its page, another window covers it, or the target was
// scrolled away. A list that is rendered again keeps its tooltip.
bool TooltipBase::HasLostTarget() const {
  if (!beside) return inWindow && !window;
  const auto* list = beside->HereOrAbove<Scroll>();
  return !PopupContainer::IsInFront(beside.get()) || (list && list->velocity() != Vec2{});
}

void TooltipBase::HideIfTappedOrTargetLost() {
  if (HasClosingTap() || application::BackPressed() || HasLostTarget()) Hide();
}

void TooltipBase::AddHeightOfRows(const Ptr<ListView>& list, float wide) {
  LayOutAllNow();
  bg->SetSize({wide, bg->size().y + list->GetContentSize().y});
}

void TooltipBase::PlaceBeside(const Ptr<Node>& target, bool alignTops, bool preferRight) {
  LayOutAllNow();
  const ViewBounds box = ViewUtil::GetBounds(target);
  const Vec2 half = Screen::Units() / 2, size = bg->size();
  const float away = kPoint + size.x / 2;
  const bool fits[] = {box.left - away - size.x / 2 >= -half.x,
                       box.right + away + size.x / 2 <= half.x};
  // If neither side has room, the tooltip is on the left.
  const bool right = fits[1] && (preferRight || !fits[0]);
  const float x = ClampToScreen(right ? box.right + away : box.left - away, size.x, half.x);
  const float top = alignTops ? box.top : box.center.y + size.y / 2;
  const float y = ClampToScreen(top - size.y / 2, size.y, half.y);
  const Vec2 pivot = bg->placement().pivot - Vec2{0.5f, 0.5f};
  bg->SetWorldPosition(Vec2{x + pivot.x * size.x, y + pivot.y * size.y});
  if (!arrow) return;
  arrow->SetRotation(right ? -90.f : 90.f);
  const float end = size.y / 2 - kEdge * 2;
  arrow->SetWorldPosition(
      Vec2{right ? x - size.x / 2 : x + size.x / 2,
           std::clamp(box.center.y, y - std::max(end, 0.f), y + std::max(end, 0.f))});
}

void TooltipBase::PlaceAboveOrBelow(const Ptr<Node>& target) {
  LayOutAllNow();
  const ViewBounds box = ViewUtil::GetBounds(target);
  const Vec2 half = Screen::Units() / 2, size = bg->size();
  const bool above = box.top + size.y + kEdge <= half.y;
  const float x = ClampToScreen(box.center.x, size.x, half.x);
  const float y = above ? box.top + size.y / 2 : box.bottom - size.y / 2;
  const Vec2 pivot = bg->placement().pivot - Vec2{0.5f, 0.5f};
  bg->SetWorldPosition(
      Vec2{x + pivot.x * size.x, ClampToScreen(y, size.y, half.y) + pivot.y * size.y});
}

// --- a title and lines

void PanelTooltip::SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
                           const List<std::string>& texts) {
  SetText(txtTitle, title);
  SetImage(imgIcon, icon);
  SetVisible(imgIcon, !icon.empty());
  lstAttributes->Set(Values(texts));
  float content = txtTitle->PreferredWidth() + 40;
  for (auto& row : lstAttributes->items)
    content = std::max(content, row->Get<Text>("txtLine")->PreferredWidth());
  const ViewBounds box = ViewUtil::GetBounds(go);
  const float half = Screen::Units().x / 2;
  const float room = half + std::max(box.left, -box.right) - kPoint - kEdge;
  width = std::min({content + 70, half, room});
  constexpr float kBeside = 56;  // on both sides of the lines together
  for (auto& row : lstAttributes->items) {
    const Vec2 size = row->node()->size();
    auto line = row->Get<Text>("txtLine");
    // Only long lines are aligned by their own script: in Arabic, "VIP" is aligned with the other
    // lines.
    Text::Style style = line->style();
    style.wrap = line->PreferredWidth() > width - kBeside;
    line->SetStyle(style);
    const float needed = line->Measure(width - kBeside).y;
    row->node()->SetSize({size.x, std::max(size.y, needed)});
  }
  AddHeightOfRows(lstAttributes, width);
  CloseWithTarget(go);
  UpdateTransform(go);
}

void NodeTooltipLine::Render() { SetText(txtLine, data->value); }

// --- descriptions

void PanelDescTooltip::SetInfo(const Ptr<Node>& go, const std::string& title,
                               const std::string& desc) {
  SetText(txtTitle, title);
  SetText(txtDesc, desc);
  SetVisible(txtDesc, !desc.empty());
  CloseWithTarget(go);
  UpdateTransform(go);
}

bool PanelDescTooltip::HasClosingTap() const { return Core::input()->IsTouchEnd(); }

void PanelDescTooltip2::SetInfo(const Ptr<Node>& go, const std::string& desc) {
  SetText(txtDesc, desc);
  CloseWithTarget(go);
  UpdateTransform(go);
}

// --- links

void PanelTextTooltip::Start() {
  TooltipBase::Start();
  AddClick(btnCopyAll, &PanelTextTooltip::Copy);
}

void PanelTextTooltip::SetInfo(const Ptr<Node>& go, const std::string& t) {
  text = t;
  lstLinks->Set(Values(GetLinks()));
  AddHeightOfRows(lstLinks, bg->size().x);
  CloseWithTarget(go);
  UpdateTransform(go);
}

// A tap on the tooltip's own links and buttons doesn't close it.
bool PanelTextTooltip::HasClosingTap() const {
  return TooltipBase::HasClosingTap() && !pointer::Over(bg.get());
}

List<std::string> PanelTextTooltip::GetLinks() const { return WebLink::In(text); }

void PanelTextTooltip::Copy() { Core::native()->Call("system.copy", text); }

// --- abilities

void PanelAbilityInfo::SetInfo(const List<Ref<Abilities>>& abilities) { lstView->Set(abilities); }

// A new treasure or building has no current values to compare with.
void PanelAbilityInfo::SetCurInfo(const List<Ref<Abilities>>& abilities) {
  for (int i = 0; i < lstView->items.Count(); i++) {
    auto* row = dynamic_cast<ComparedRow*>(lstView->items[i].get());
    int code = lstView->GetData<Abilities>(i)->code;
    auto now = std::find_if(abilities.begin(), abilities.end(),
                            [code](const auto& one) { return one->code == code; });
    if (row) row->SetCurData(now == abilities.end() ? nullptr : *now);
  }
}

}  // namespace ostravel
