#include "ui/list_view.h"

#include <algorithm>
#include <cmath>

#include "app/core.h"
#include "app/resource_manager.h"
#include "app/time_manager.h"
#include "engine/ui/layout.h"

namespace ostravel {

FIELDS(Item, UI)
FIELDS(ListView, Root, none, selectMode)
OPTIONAL(ListView, none)
FIELDS(PreListView, ListView, gap, sizeY)
FIELDS(Value, Root, value)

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
  const Class* loading = Class::Named("Loading");  // the start-up screen
  if (loading && !Living(*loading).empty()) return;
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

void ListView::Wake() {
  content = node()->Nearest<Layout>(true)->node();
  if (content->ChildCount() > 0) itemClass = content->Child(0)->name;
  Clear();
}

void ListView::Clear() {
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
  return int(std::count_if(items.begin(), items.end(), [](const Ptr<Item>& item) {
    return item && item->node()->ActiveInTree();
  }));
}

void ListView::ShowNone() { UI::SetVisible(none, GetCount() == 0); }

Ptr<Item> ListView::CreateItem(const Ref<Record>& data) {
  return CreateItem(Core::res()->Instant(itemClass, false), data);
}

Ptr<Item> ListView::CreateItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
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
    object->SetSiblingIndex(idx);
  }
  item->SetData(data);
  return item;
}

Ptr<Item> ListView::AddItem(const Ptr<Node>& object, const Ref<Record>& data, int idx) {
  auto item = CreateItem(object, data, idx);
  datas.Insert(std::min(item->index, datas.Count()), data);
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

// --- long lists

void PreListView::Wake() {
  auto* layout = node()->Nearest<Layout>(true);
  content = contentRect = layout->node();
  originY = content->position().y;
  scrollRect = GetScrollRect();
  for (Node* child : content->children())
    if (auto* item = child->Get<Item>()) {
      item->listView = this;
      items.Add(item);
    }
  if (!items.empty()) itemClass = items[0]->node()->name;
  if (sizeY == 0) sizeY = (scrollRect ? scrollRect->node() : node())->size().y;
  float height = items.empty() ? 100 : items[0]->node()->size().y;
  if (auto* grid = dynamic_cast<Grid*>(layout)) {
    columns = std::max(grid->columns, 1);
    height = grid->cell.y;
  }
  if (gap == 0) gap = height + layout->gap.y;
  lines = items.Count() / columns;
  // From here on the list places its rows itself.
  ForceLayout(content.get());
  layout->SetEnabled(false);
}

void PreListView::ResizeContent() {
  int needed = (datas.Count() + columns - 1) / columns;
  content->SetSize({content->size().x, std::max(gap * float(needed), sizeY)});
}

void PreListView::Set(const List<Ref<Record>>& list) {
  datas = list;
  ResizeContent();
  start = -10 * columns;
  Reset();
  ScrollToTop();
  UpdateScroll();
  ShowNone();
}

void PreListView::Reset() {
  selectedIndex = -1;
  selectedItem = nullptr;
  for (auto& item : items) item->index = -1;
}

void PreListView::AddData(const Ref<Record>& data) {
  datas.Add(data);
  ResizeContent();
  start = -10 * columns;
  UpdateScroll();
}

void PreListView::ScrollingEnd() {
  if (scrollRect) scrollRect->movement = Scroll::Movement::kElastic;
  scrollingLoading = false;
}

void PreListView::Frame() { UpdateScroll(); }

void PreListView::UpdateScroll() {
  int line = int(std::floor((content->position().y - originY) / gap));
  if (line * columns == start) return;
  start = line * columns;
  Render();
}

void PreListView::Render() {
  float beyond = content->position().y - originY - (content->size().y - sizeY);
  if (scrollingAction && scrollRect && !scrollingLoading && beyond > sizeY * 0.5f) {
    scrollRect->movement = Scroll::Movement::kUnrestricted;  // the list stays where it was dragged
    scrollingLoading = true;
    scrollingAction();
  }
  int n = columns * lines;
  if (n == 0) return;
  for (int i = 0; i < n; i++) {
    int at = start + i;
    auto& item = items[((at % n) + n) % n];
    bool shown = at >= 0 && at < datas.Count();
    item->SetActive(shown);
    if (!shown || item->index == at) continue;
    item->index = at;
    item->SetData(datas[at]);
    Vec3 place = item->node()->position();
    float top = content->rect().top();
    place.y = top - gap * (0.5f + std::floor(float(at) / float(columns)));
    item->node()->SetPosition(place);
  }
}

}  // namespace ostravel
