#include "ui/list_view.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/data/mapper.h"
#include "engine/draw/font.h"
#include "engine/ui/double_tap.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/wheel_scroll.h"

namespace ostravel {

FIELDS(Item, UI)
FIELDS(ListView, Root, none, selectMode)
OPTIONAL(ListView, none)
FIELDS(PreListView, ListView, gap, sizeY)
FIELDS(Value, Root, value)
FIELDS(ScrollView, Root, scrollRect, locked)
OPTIONAL(ScrollView, scrollRect)

namespace {

Json ReadMember(const Record& record, std::string_view name) {
  const Class* type = Class::FindByType(typeid(record));
  const Field* field = type ? type->Find(name) : nullptr;
  return field ? WriteValue(*field->type, field->In(&record)) : Json();
}

// Identifies what a record is about, as far as the record tells.
class Thing {
 public:
  explicit Thing(const Ref<Record>& record) : record(record) {
    constexpr const char* kNames[] = {"code", "_id", "moId"};
    if (record)
      std::transform(std::begin(kNames), std::end(kNames), names,
                     [&](const char* name) { return ReadMember(*record, name); });
  }
  bool operator==(const Thing& other) const {
    return record == other.record || (HasNoDifferingKey(other) && BothHaveSomeKey(other));
  }
  // Whether both may be the same thing in the same place: not every record has an id.
  bool HasNoDifferingKey(const Thing& other) const {
    if (!record || !other.record) return record == other.record;
    return std::equal(names, std::end(names), other.names,
                      [](const Json& a, const Json& b) { return !a || !b || a == b; });
  }

 private:
  bool BothHaveSomeKey(const Thing& other) const {
    return !std::equal(names, std::end(names), other.names,
                       [](const Json& a, const Json& b) { return !a || !b; });
  }
  Ref<Record> record;
  Json names[3];
};

// Marks rows that now show something else, so that a tap which was meant for the old thing is
// ignored.
void IgnoreTapsOnChangedRows(const List<Ref<Record>>& before, const ListView& list) {
  for (const auto& item : list.items)
    if (item && item->index >= 0 && item->index < std::min(before.Count(), list.datas.Count()) &&
        !Thing(before[item->index]).HasNoDifferingKey(Thing(list.datas[item->index])))
      pointer::MarkChanged(item->node());
}

// The index of a record's thing in a new list, preferably the old one; -1 if it is gone.
int IndexOfSame(const Ref<Record>& record, int place, const List<Ref<Record>>& now) {
  const Thing thing(record);
  if (place < now.Count() && thing.HasNoDifferingKey(Thing(now[place]))) return place;
  const auto found =
      std::find_if(now.begin(), now.end(), [&](const auto& one) { return thing == Thing(one); });
  return found == now.end() ? -1 : int(found - now.begin());
}

// Whether a row must keep its thing: it has the text cursor, or a finger is down.
bool IsEditedOrAnyFingerDown(const Item& row) {
  const auto fields = row.node()->AllHereOrBelow<Input>();
  const auto& touches = pointer::Touches();
  return std::any_of(fields.begin(), fields.end(), [](auto& one) { return one->focused(); }) ||
         std::any_of(touches.begin(), touches.end(),
                     [](const Touch& touch) { return touch.phase < Touch::Phase::kEnded; });
}

}  // namespace

List<Ref<Value>> Values(const List<std::string>& texts) {
  List<Ref<Value>> list;
  for (const auto& text : texts) list.Add(Make<Value>(Json(text)));
  return list;
}
List<Ref<Value>> Values(const List<int>& numbers) {
  List<Ref<Value>> list;
  for (int number : numbers) list.Add(Make<Value>(Json(number)));
  return list;
}

// --- rows

void Item::Select() {
  // No taps while the start-up screen is loading.
  if (const Class* loading = Class::FindByName("Loading"))
    for (Component* screen : InstancesOf(*loading))
      if (screen->node()->ActiveInTree()) return;
  if (listView) return listView->Check(this);
  // A cell inside a button, such as the picture of an amount, passes taps on to the button. In a
  // row it shows its own tooltip.
  const Node* parent = node()->parent();
  Button* button = parent ? parent->HereOrAbove<Button>() : nullptr;
  button && !button->node()->Get<Item>() ? button->Click() : Tooltip();
}

void Item::Tooltip() {
  if (listView) listView->Select(Ptr<Item>(this));
}

void Item::Unselect() {
  if (listView) listView->Unselect();
}

Ref<Record> Item::GetData() const { return nullptr; }

bool Item::selected() const { return listView && listView->selectedIndex == index; }

// --- lists

void ListView::Prepare() {
  content = node()->HereOrBelow<Layout>(true)->node();
  if (content->ChildCount() > 0) itemClass = content->Child(0)->name;
  Clear();
}

void ListView::Clear() {
  PrepareOnce();
  UI::ClearChildren(content);
  items.clear();
}

void ListView::Set(const List<Ref<Record>>& list) {
  const auto before = datas;
  datas = list;
  Reset();
  ShowEmptyText();
  IgnoreTapsOnChangedRows(before, *this);
}

void ListView::Reset() {
  selectedIndex = -1;
  selectedItem = nullptr;
  Clear();
  for (const auto& data : List<Ref<Record>>(datas)) CreateItem(data);
}

// Each thing keeps its row, with selection and typed number. New things reuse the rows of those
// that are gone.
List<Ptr<Item>> ListView::MatchRowsAndDestroyRest(const List<Ref<Record>>& list) {
  const List<Thing> before(datas.begin(), datas.end()), now(list.begin(), list.end());
  auto left = std::exchange(items, {});
  left.resize(std::max({left.size(), before.size(), now.size()}));
  List<Ptr<Item>> rows;
  rows.resize(now.size());
  for (int i = 0; i < now.Count(); i++)
    for (int old = 0; !rows[i] && old < before.Count(); old++)
      if (left[old] && before[old] == now[i]) std::swap(rows[i], left[old]);
  auto stay = [&](auto may) {
    for (int i = 0; i < now.Count(); i++)
      if (!rows[i] && left[i] && may(i)) std::swap(rows[i], left[i]);
  };
  stay([&](int i) { return i < before.Count() && before[i].HasNoDifferingKey(now[i]); });
  selectedIndex = selectedItem ? rows.IndexOf(selectedItem) : -1;
  if (selectedIndex < 0 && selectedItem) std::exchange(selectedItem, nullptr)->SetSelect(false);
  stay([&](int i) { return !IsEditedOrAnyFingerDown(*left[i]); });
  for (auto& row : left)
    if (row) row->node()->Destroy();
  return rows;
}

void ListView::Renew(const List<Ref<Record>>& list) {
  PrepareOnce();
  const auto rows = MatchRowsAndDestroyRest(list);
  const auto before = std::exchange(datas, list);
  for (int i = 0; i < list.Count(); i++) {
    if (rows[i]) {
      items.Add(rows[i]);
      rows[i]->index = i;
      rows[i]->SetData(list[i]);
    } else {
      CreateItem(list[i]);
    }
    const int above = i > 0 ? items[i - 1]->node()->SiblingIndex() : -1;
    if (items[i]->node()->SiblingIndex() < above) items[i]->node()->SetSiblingIndex(above);
  }
  ShowEmptyText();
  IgnoreTapsOnChangedRows(before, *this);
}

void ListView::Filter(const std::any& f) {
  for (auto& item : items) item->SetActive(item->Filter(f));
  ShowEmptyText();
}

int ListView::GetCount() const {
  // Also counts rows while the list's page is hidden.
  return int(std::count_if(items.begin(), items.end(),
                           [](const Ptr<Item>& item) { return item && item->node()->active(); }));
}

void ListView::ShowEmptyText() { UI::SetVisible(none, GetCount() == 0); }

Ptr<Item> ListView::CreateItem(const Ref<Record>& data) {
  return CreateItem(Core::res()->Instant(itemClass, false), data);
}

Ptr<Item> ListView::CreateItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
  PrepareOnce();
  object->SetParent(content.get());
  object->SetPosition(Vec3{});
  object->SetScale(1);
  object->GetOrAdd<LayoutItem>();  // the rows below follow if it changes its height
  Ptr<Item> item = object->Get<Item>();
  item->listView = this;
  if (idx < 0 || idx >= items.Count()) {
    item->index = items.Count();
    items.Add(item);
  } else {
    for (int i = idx; i < items.Count(); i++) items[i]->index++;
    if (idx <= selectedIndex) selectedIndex++;
    item->index = idx;
    items.Insert(idx, item);
    // Rows that will be removed at the end of the frame are still among the children.
    object->SetSiblingIndex(items[idx + 1]->node()->SiblingIndex());
  }
  item->SetData(data);
  return item;
}

Ptr<Item> ListView::AddItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
  auto item = CreateItem(object, data, idx);
  datas.Insert(std::min(item->index, datas.Count()), data);
  ShowEmptyText();
  return item;
}

void ListView::SetHandler(Handler h) {
  selectMode = 1;
  handler = std::move(h);
}

void ListView::Select(int index) {
  if (datas.empty() || items.empty()) return Unselect();
  index = std::min(index, std::min(datas.Count(), items.Count()) - 1);
  for (int i = index; i < items.Count(); i++)
    if (!items[i]->filtered) return Select(items[i]);
  for (int i = index - 1; i >= 0; i--)
    if (!items[i]->filtered) return Select(items[i]);
  Unselect();
}

void ListView::Select(const Ptr<Item>& item) {
  Unselect();
  selectedItem = item;
  selectedIndex = item->index;
  item->SetSelect(true);
  handler();
}

void ListView::Check(const Ptr<Item>& item) { selectMode == 1 ? Select(item) : item->Tooltip(); }

void ListView::Unselect() {
  selectedIndex = -1;
  selectedItem = nullptr;
  for (auto& item : items)
    if (item->index >= 0) item->SetSelect(false);
}

void ListView::SelectAll() {
  for (auto& item : items)
    if (!item->filtered && item->index >= 0) {
      item->SetSelect(true);
      item->Render();
    }
}

void ListView::UnselectAll() {
  for (auto& item : items)
    if (!item->filtered && item->index >= 0) {
      item->SetSelect(false);
      item->Render();
    }
}

Ptr<Item> ListView::GetFirst() const {
  for (const auto& item : items)
    if (item && item->ActiveAndEnabled()) return item;
  return nullptr;
}

void ListView::Redraw() {
  for (auto& item : items)
    if (item->index >= 0) item->Render();
}

Ptr<Scroll> ListView::GetScrollRect() const {
  if (auto* below = node()->HereOrBelow<Scroll>()) return below;
  return node()->HereOrAbove<Scroll>();
}

Vec2 ListView::GetContentSize() const { return content->size(); }

void ListView::ScrollToTop() {
  auto scroll = GetScrollRect();
  if (!scroll) return;
  LayOutAllNow();
  scroll->SetPosition({fonts::IsRightToLeft() ? 1.f : 0.f, 1});
}

void ListView::ScrollToBottom() {
  auto scroll = GetScrollRect();
  if (!scroll) return;
  LayOutAllNow();
  scroll->SetVertical(0);
}

void ListView::ScrollToRow(const Item& row) {
  auto scroll = GetScrollRect();
  if (!scroll) return;
  LayOutAllNow();
  const Rect view = scroll->node()->WorldRect(), at = row.node()->WorldRect();
  const float more = content->WorldRect().h - view.h;
  // a row that is higher than the view is shown from its top
  const float up = at.top() - view.top();
  const float down = std::max(0.f, std::min(view.y - at.y, -up));
  if (more > 0) scroll->SetVertical(scroll->Position().y + (std::max(0.f, up) - down) / more);
}

// --- locking

void ScrollView::Lock() {
  locked = true;
  SetLockPos();
  if (scrollRect) scrollRect->Stop();
}

void ScrollView::Unlock() {
  locked = false;
  if (scrollRect) scrollRect->Stop();
}

void ScrollView::SetLockPos() {
  const Vec3 at = node()->position();
  if (at.y != 0) node()->SetPosition(Vec3{at.x, 0, at.z});
}

// --- long lists

void PreListView::Prepare() {
  layout = node()->HereOrBelow<Layout>(true);
  content = contentRect = layout->node();
  originY = content->placement().place.y;
  scrollRect = GetScrollRect();
  if (content->ChildCount() > 0) itemClass = content->Child(0)->name;
  for (Node* child : content->children())
    if (auto* item = child->Get<Item>()) {
      item->listView = this;
      item->index = -1;
      items.Add(item);
    }
  if (items.empty()) UI::ClearChildren(content);
}

Ptr<Item> PreListView::NewRow() {
  auto object = Core::res()->Instant(itemClass, false);
  object->SetParent(content.get());
  Ptr<Item> item = object->Get<Item>();
  item->listView = this;
  item->index = -1;
  return item;
}

// Sets the rows' width and columns, and creates as many as the window shows. The container calls
// this once for each size; after that the list itself moves the rows.
void PreListView::CreateRowsAfterResize() {
  if (arranged || itemClass.empty() || !node()->ActiveInTree()) return;
  arranged = true;
  if (spare) spare->SetActive(false);
  if (items.empty()) items.Add(NewRow());
  auto* grid = dynamic_cast<Grid*>(layout.get());
  columns = grid ? std::max(grid->columns, 1) : 1;
  if (gap == 0) {
    layout->SetEnabled(true);
    LayOutAllNow();
    gap = (grid ? grid->cell.y : items[0]->node()->size().y) + layout->gap.y;
  }
  sizeY = (scrollRect ? scrollRect->node() : node())->size().y;
  lines = std::max((items.Count() + columns - 1) / columns, int(std::ceil(sizeY / gap)) + 1);
  while (items.Count() < columns * lines) items.Add(NewRow());
  // The ring of rows has another length now: all rows but the selected one are reset.
  for (auto& item : items) {
    if (item == selectedItem) SwapSelectedRowInOrOut(item);
    item->index = -1;
    item->SetActive(true);
  }
  layout->SetEnabled(true);
  LayOutAllNow();
  layout->SetEnabled(false);
  ResizeContent();
  start = INT_MIN;
}

void PreListView::ResizeContent() {
  if (!arranged) return;
  const int needed = (datas.Count() + columns - 1) / columns;
  const float high = gap * float(needed) + layout->padding.top + layout->padding.bottom;
  content->SetSize({content->size().x, std::max(high, sizeY)});
}

void PreListView::RedrawRows() {
  ResizeContent();
  start = INT_MIN;
  UpdateScroll();
  ShowEmptyText();
}

void PreListView::Set(const List<Ref<Record>>& list) {
  PrepareOnce();
  datas = list;
  Reset();
  CreateRowsAfterResize();
  ResizeContent();
  ScrollToTop();
  RedrawRows();
}

void PreListView::Renew(const List<Ref<Record>>& list) {
  PrepareOnce();
  const auto before = std::exchange(datas, list);
  if (selectedIndex >= 0) {
    selectedIndex = IndexOfSame(before[selectedIndex], selectedIndex, datas);
    if (selectedIndex < 0) Unselect();
  }
  for (auto& item : items) item->index = -1;
  if (spare) spare->index = -1;
  RedrawRows();
  IgnoreTapsOnChangedRows(before, *this);
  // The selected row is also updated while it is out of sight.
  if (!selectedItem || selectedItem->index == selectedIndex) return;
  selectedItem->index = selectedIndex;
  selectedItem->SetData(datas[selectedIndex]);
}

void PreListView::Reset() {
  selectedIndex = -1;
  selectedItem = nullptr;
  for (auto& item : items) item->index = -1;
}

void PreListView::AddData(const Ref<Record>& data) {
  PrepareOnce();
  datas.Add(data);
  RedrawRows();
}

Ptr<Item> PreListView::GetItem(int index) const {
  for (const auto& item : items)
    if (item->index == index) return item;
  return nullptr;
}

void PreListView::Select(int index) {
  PrepareOnce();
  if (datas.empty()) return Unselect();
  index = std::min(index, datas.Count() - 1);
  Ptr<Item> row = GetItem(index);
  if (!row) {
    Unselect();
    if (!spare) spare = NewRow();
    row = spare;
    row->SetActive(false);
    row->index = index;
    row->SetData(datas[index]);
  }
  Select(row);
}

void PreListView::ScrollingEnd() {
  if (scrollRect) scrollRect->movement = Scroll::Movement::kElastic;
  scrollingLoading = false;
}

float PreListView::ScrollOffset() const { return content->placement().place.y - originY; }

void PreListView::UpdateScroll() {
  CreateRowsAfterResize();
  if (!arranged || gap <= 0) return;
  RequestMoreAtEnd();
  int first = int(std::floor(ScrollOffset() / gap)) * columns;
  if (first == start) return;
  start = first;
  Render();
}

// Requests more records when the list is pulled half a window beyond its end, or when the wheel
// goes on turning there. The list follows the finger by a fifth.
void PreListView::RequestMoreAtEnd() {
  auto* wheel = dynamic_cast<WheelScroll*>(scrollRect.get());
  const bool turned = wheel && wheel->ConsumeWheelStep(WheelScroll::kDown);
  if (!scrollingAction || !scrollRect || scrollingLoading) return;
  if (ScrollOffset() - (content->size().y - sizeY) < (turned ? -1 : sizeY * 0.2f)) return;
  scrollRect->movement = Scroll::Movement::kUnrestricted;  // the list stays where it was dragged
  scrollingLoading = true;
  scrollingAction();
}

// Replaces the selected row by the spare one, or puts it back.
void PreListView::SwapSelectedRowInOrOut(Ptr<Item>& slot) {
  if (!spare) spare = NewRow();
  spare->node()->SetPlacement(slot->node()->placement());
  slot->SetActive(false);
  std::swap(slot, spare);
  if (slot != selectedItem) slot->index = -1;
}

void PreListView::Render() {
  const int n = items.Count();
  const float top = content->rect().top() - layout->padding.top;
  for (int i = 0; i < n; i++) {
    const int at = start + i;
    auto& item = items[((at % n) + n) % n];
    if (selectedItem && (item == selectedItem) != (at == selectedIndex))
      SwapSelectedRowInOrOut(item);
    const bool shown = at >= 0 && at < datas.Count();
    item->SetActive(shown);
    if (!shown) item->index = -1;
    if (!shown) continue;
    Node* row = item->node();
    Vec3 place = row->position();
    place.y = top - gap * (0.5f + std::floor(float(at) / float(columns))) +
              (row->placement().pivot.y - 0.5f) * row->size().y;
    row->SetPosition(place);
    if (item->index == at) continue;
    item->index = at;
    item->SetData(datas[at]);
  }
}

}  // namespace ostravel
