#include "social/chat_lines.h"

#include <algorithm>

#include "services/core.h"
#include "state/chat_codes.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(ChatRow, Item)
FIELDS(ChatLines, ListView)

void ChatLines::Prepare() {
  layout = node()->HereOrBelow<Layout>(true);
  layout->SetEnabled(false);  // the list itself positions the rows
  content = layout->node();
  originY = content->placement().place.y;
  scroll = dynamic_cast<WheelScroll*>(GetScrollRect().get());
  UI::ClearChildren(content);
}

float ChatLines::ScrolledFromTop() const { return content->placement().place.y - originY; }

void ChatLines::MoveContentUp(float distance) {
  content->SetPosition(content->position() + Vec3{0, distance, 0});
}

void ChatLines::Set(const List<Ref<Record>>& list) {
  PrepareOnce();
  for (const auto& item : items) ReleaseRow(item);
  items.clear();
  heights.clear();
  translated.clear();
  datas = list;
  for (int i = 0; i < datas.Count(); i++) heights.Add(Measure(Line(i)));
  arranged = false;
  MoveContentUp(-ScrolledFromTop());
  Show();
  ShowEmptyText();
}

Ptr<Item> ChatLines::GetItem(int index) const {
  for (const auto& item : items)
    if (item->index == index) return item;
  return nullptr;
}

// --- changes

// Keeps the visible lines in place during a change. Lines with a day or time may move, so the first
// other visible line is used as the anchor.
void ChatLines::KeepScroll(const std::function<void()>& change) {
  using Type = Consts::ChatType;
  int first = FirstInView();
  auto isMark = [&] { return Line(first)->type == Type::date || Line(first)->type == Type::time; };
  while (first + 1 < datas.Count() && isMark()) first++;
  const Ref<Record> read = datas.Get(first);
  const float before = tops.Get(first);
  change();
  UpdateRowTopsIfStale();
  if (const int now = datas.IndexOf(read); now >= 0) MoveContentUp(tops[now] - before);
}

void ChatLines::InsertByTime(const Ref<ChatLogData>& line) {
  auto isOlder = [](Time time, const Ref<Record>& other) {
    return time < other.As<ChatLogData>()->registered;
  };
  const auto place = std::upper_bound(datas.begin(), datas.end(), line->registered, isOlder);
  const int at = int(place - datas.begin());
  datas.Insert(at, line);
  heights.Insert(at, Measure(line));
  for (const auto& item : items)
    if (item->index >= at) item->index++;
  arranged = false;
  ShowEmptyText();
}

void ChatLines::Replace(const Ref<ChatLogData>& line) {
  const int first = FirstInView();
  for (int i = datas.Count() - 1; i >= 0; i--) {
    if (Line(i)->_id != line->_id) continue;
    datas[i] = line;
    const float before = std::exchange(heights[i], Measure(line));
    arranged = false;
    UpdateRowTopsIfStale();
    if (i < first) MoveContentUp(heights[i] - before);
    if (auto row = GetItem(i)) row->SetData(line);
    return;
  }
}

// --- layout

float ChatLines::Measure(const Ref<ChatLogData>& line) {
  auto row = ReuseOrCreateRow(line->GetClass());
  row->data = line;
  row->Fit();
  ReleaseRow(row);
  return row->node()->size().y;
}

void ChatLines::UpdateRowTopsIfStale() {
  if (std::exchange(arranged, true)) return;
  float y = layout->padding.top;
  tops.clear();
  for (float height : heights) {
    tops.Add(y);
    y += height + layout->gap.y;
  }
  content->SetSize({content->size().x, y + layout->padding.bottom});
}

int ChatLines::FirstInView() {
  PrepareOnce();
  UpdateRowTopsIfStale();
  const auto next = std::upper_bound(tops.begin(), tops.end(), ScrolledFromTop());
  return std::max(int(next - tops.begin()) - 1, 0);
}

bool ChatLines::ConsumeWheelTurnAtTop() const {
  return scroll->ConsumeWheelStep(WheelScroll::kUp) && PulledBy() > -1;
}

bool ChatLines::IsBottom() {
  UpdateRowTopsIfStale();
  return scroll->Position().y * content->size().y < BOTTOM_THRESHOLD;
}

void ChatLines::Show() {
  const int first = FirstInView();
  const float end = ScrolledFromTop() + scroll->node()->size().y;
  const int last = int(std::lower_bound(tops.begin(), tops.end(), end) - tops.begin()) - 1;
  std::erase_if(items, [&](const Ptr<Item>& item) {
    const bool gone = item->index < first || item->index > last;
    if (gone) ReleaseRow(item);
    return gone;
  });
  const Edges& pad = layout->padding;
  const Rect inner = content->rect();
  const float middle = inner.center().x + (pad.left - pad.right) / 2,
              wide = std::max(inner.w - pad.left - pad.right, ChatRow::WIDTH);
  for (int i = first; i <= last; i++) {
    Ptr<Item> row = GetItem(i);
    if (!row) {
      row = ReuseOrCreateRow(Line(i)->GetClass());
      row->index = i;
      row->SetActive(true);
      row->SetData(datas[i]);
      items.Add(row);
    }
    const Vec2 size{wide, heights[i]}, pivot = row->node()->placement().pivot;
    if (row->node()->size() != size) row->node()->SetSize(size);
    const Vec2 place{middle + (pivot.x - 0.5f) * size.x,
                     inner.top() - tops[i] - (1 - pivot.y) * size.y};
    if (row->node()->position().xy() != place) row->node()->SetPosition(place);
  }
}

Ptr<ChatRow> ChatLines::ReuseOrCreateRow(const std::string& kind) {
  auto& rows = unused[kind];
  if (!rows.empty()) {
    auto row = rows.back();
    rows.pop_back();
    return row;
  }
  auto object = Core::res()->Instant(kind, false);
  object->name = kind;
  object->SetParent(content.get());
  object->SetScale(1);
  object->SetActive(false);
  Ptr<ChatRow> row = object->Get<ChatRow>();
  row->listView = this;
  return row;
}

void ChatLines::ReleaseRow(const Ptr<Item>& row) {
  row->SetActive(false);
  row->index = -1;
  unused[row->node()->name].Add(dynamic_cast<ChatRow*>(row.get()));
}

}  // namespace ostravel
