#include "ui/list_view.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "services/core.h"
#include "services/resource_manager.h"

namespace ostravel {

FIELDS(Item, UI)
FIELDS(ListView, Root, none, selectMode)
OPTIONAL(ListView, none)
FIELDS(PreListView, ListView, gap, sizeY)
FIELDS(Value, Root, value)
FIELDS(ScrollView, Root, scrollRect, locked)
OPTIONAL(ScrollView, scrollRect)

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
  // Not while the start-up screen loads.
  if (const Class* loading = Class::Named("Loading"))
    for (Component* screen : Living(*loading))
      if (screen->node()->ActiveInTree()) return;
  listView ? listView->Check(this) : Tooltip();
}

void Item::Tooltip() {
  if (listView) listView->Select(Ptr<Item>(this));
}

void Item::Unselect() {
  if (listView) listView->Unselect();
}

Ref<Record> Item::GetData() const {
  const Field* field = type().Find("data");
  if (!field || field->type->kind != Kind::kRecord) return nullptr;
  return static_cast<const AnyRef*>(field->In(this))->record();
}

bool Item::selected() const { return listView && listView->selectedIndex == index; }

// --- lists

void ListView::Prepare() {
  content = node()->Nearest<Layout>(true)->node();
  if (content->ChildCount() > 0) itemClass = content->Child(0)->name;
  Clear();
}

void ListView::Clear() {
  Ready();
  UI::ClearChildren(content);
  items.clear();
}

void ListView::Set(const List<Ref<Record>>& list) {
  datas = list;
  Reset();
  ShowNone();
}

void ListView::Reset() {
  selectedIndex = -1;
  selectedItem = nullptr;
  Clear();
  for (const auto& data : List<Ref<Record>>(datas)) CreateItem(data);
}

void ListView::Renew(const List<Ref<Record>>& list) {
  Ready();
  datas = list;
  while (items.Count() > list.Count()) {
    items.back()->node()->Destroy();
    items.pop_back();
  }
  for (int i = 0; i < list.Count(); i++) {
    if (i >= items.Count()) {
      CreateItem(list[i]);
      continue;
    }
    items[i]->index = i;
    items[i]->SetData(list[i]);
  }
  ShowNone();
}

void ListView::Filter(const std::any& f) {
  for (auto& item : items) item->SetActive(item->Filter(f));
  ShowNone();
}

int ListView::GetCount() const {
  // A list may be filled while its page is hidden.
  return int(std::count_if(items.begin(), items.end(),
                           [](const Ptr<Item>& item) { return item && item->node()->active(); }));
}

void ListView::ShowNone() { UI::SetVisible(none, GetCount() == 0); }

Ptr<Item> ListView::CreateItem(const Ref<Record>& data) {
  return CreateItem(Core::res()->Instant(itemClass, false), data);
}

Ptr<Item> ListView::CreateItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
  Ready();
  object->SetParent(content.get());
  object->SetPosition(Vec3{});
  object->SetScale(1);
  Ptr<Item> item = object->Get<Item>();
  item->listView = this;
  if (idx < 0 || idx >= items.Count()) {
    item->index = items.Count();
    items.Add(item);
  } else {
    for (int i = idx; i < items.Count(); i++) items[i]->index++;
    item->index = idx;
    items.Insert(idx, item);
    // Rows that are about to go still stand among the children.
    object->SetSiblingIndex(items[idx + 1]->node()->SiblingIndex());
  }
  item->SetData(data);
  return item;
}

Ptr<Item> ListView::AddItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
  auto item = CreateItem(object, data, idx);
  datas.Insert(std::min(item->index, datas.Count()), data);
  ShowNone();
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
  for (auto& item : items) item->SetSelect(false);
}

void ListView::SelectAll() {
  for (auto& item : items)
    if (!item->filtered) {
      item->SetSelect(true);
      item->Render();
    }
}

void ListView::UnselectAll() {
  for (auto& item : items)
    if (!item->filtered) {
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
  for (auto& item : items) item->Render();
}

Ptr<Scroll> ListView::GetScrollRect() const {
  if (auto* below = node()->Nearest<Scroll>()) return below;
  return node()->Above<Scroll>();
}

Vec2 ListView::GetContentSize() const { return content->size(); }

void ListView::ScrollToTop() {
  auto scroll = GetScrollRect();
  if (!scroll) return;
  ForceLayout(content.get());
  scroll->SetVertical(1);
}

void ListView::ScrollToBottom() {
  auto scroll = GetScrollRect();
  if (!scroll) return;
  ForceLayout(content.get());
  scroll->SetVertical(0);
}

// --- held in place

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
  layout = node()->Nearest<Layout>(true);
  content = contentRect = layout->node();
  originY = content->placement().place.y;
  scrollRect = GetScrollRect();
  for (Node* child : content->children())
    if (auto* item = child->Get<Item>()) {
      item->listView = this;
      items.Add(item);
    }
  if (!items.empty()) itemClass = items[0]->node()->name;
}

// Gives the rows their width and columns, and makes as many as the window shows. The container does
// that once for each size of the window; from then on the list moves the rows itself.
void PreListView::Arrange() {
  if (arranged || items.empty()) return;
  arranged = true;
  auto* grid = dynamic_cast<Grid*>(layout.get());
  columns = grid ? std::max(grid->columns, 1) : 1;
  if (gap == 0) gap = (grid ? grid->cell.y : items[0]->node()->size().y) + layout->gap.y;
  sizeY = (scrollRect ? scrollRect->node() : node())->size().y;
  lines = std::max(items.Count() / columns, int(std::ceil(sizeY / gap)) + 1);
  while (items.Count() < columns * lines) {
    auto object = Core::res()->Instant(itemClass, false);
    object->SetParent(content.get());
    items.Add(object->Get<Item>());
    items.back()->listView = this;
  }
  for (auto& item : items) {
    item->index = -1;
    item->SetActive(true);
  }
  layout->SetEnabled(true);
  ForceLayout(content.get());
  layout->SetEnabled(false);
  ResizeContent();
  start = INT_MIN;
}

void PreListView::ResizeContent() {
  int needed = (datas.Count() + columns - 1) / columns;
  content->SetSize({content->size().x, std::max(gap * float(needed), sizeY)});
}

void PreListView::Set(const List<Ref<Record>>& list) {
  Ready();
  datas = list;
  Arrange();
  ResizeContent();
  Reset();
  ScrollToTop();
  start = INT_MIN;
  UpdateScroll();
  ShowNone();
}

void PreListView::Reset() {
  selectedIndex = -1;
  selectedItem = nullptr;
  for (auto& item : items) item->index = -1;
}

void PreListView::AddData(const Ref<Record>& data) {
  Ready();
  datas.Add(data);
  ResizeContent();
  start = INT_MIN;
  UpdateScroll();
  ShowNone();
}

void PreListView::ScrollingEnd() {
  if (scrollRect) scrollRect->movement = Scroll::Movement::kElastic;
  scrollingLoading = false;
}

float PreListView::Scrolled() const { return content->placement().place.y - originY; }

void PreListView::UpdateScroll() {
  Arrange();
  if (gap <= 0) return;
  AskForMore();
  int first = int(std::floor(Scrolled() / gap)) * columns;
  if (first == start) return;
  start = first;
  Render();
}

// Once a finger pulled the list half a window beyond its end, of which a fifth shows.
void PreListView::AskForMore() {
  if (!scrollingAction || !scrollRect || scrollingLoading) return;
  if (Scrolled() - (content->size().y - sizeY) < sizeY * 0.2f) return;
  scrollRect->movement = Scroll::Movement::kUnrestricted;  // it stays where it was dragged
  scrollingLoading = true;
  scrollingAction();
}

void PreListView::Render() {
  const int n = columns * lines;
  const float top = content->rect().top();
  for (int i = 0; i < n; i++) {
    int at = start + i;
    auto& item = items[((at % n) + n) % n];
    bool shown = at >= 0 && at < datas.Count();
    item->SetActive(shown);
    if (!shown || item->index == at) continue;
    item->index = at;
    item->SetData(datas[at]);
    Vec3 place = item->node()->position();
    place.y = top - gap * (0.5f + std::floor(float(at) / float(columns)));
    item->node()->SetPosition(place);
  }
}

}  // namespace ostravel
