// Lists whose rows are made from a template, a row for each record.
#pragma once

#include <any>

#include "engine/ui/layout.h"
#include "ui/ui.h"

namespace ostravel {

class ListView;

// A row or cell. Most show a record and derive from ItemOf.
class Item : public UI {
 public:
  Ptr<ListView> listView;
  int index = 0;
  bool filtered = false;

  virtual void SetData(const Ref<Record>&) {}
  virtual bool Filter(const std::any&) { return true; }
  virtual void Select();  // tapped
  virtual void Tooltip();
  virtual void Unselect();
  virtual void SetSelect(bool) { Render(); }
  virtual Ref<Record> GetData() const;
  template <class T>
  Ref<T> GetData() const {
    return GetData().template As<T>();
  }
  bool selected() const;
  void SetList(const Ptr<ListView>& list) { listView = list; }
  void SetIndex(int i) { index = i; }
};

// A row for a record of type T: only Render must be written.
template <class T>
class ItemOf : public Item {
 public:
  Ref<T> data;
  void SetData(const Ref<Record>& record) override {
    data = record.As<T>();
    Render();
  }
  using Item::GetData;
  Ref<Record> GetData() const override { return data; }
};

class ListView : public Component {
 public:
  List<Ref<Record>> datas;
  List<Ptr<Item>> items;
  Ptr<Node> content;
  std::string itemClass;
  Handler handler;
  Ptr<Item> selectedItem;
  int selectedIndex = -1;
  Ptr<Node> none;      // shown while the list is empty
  int selectMode = 0;  // 0: a tapped row shows its tooltip; 1: it is selected

  // A list of records. Numbers and texts are wrapped in Value.
  template <class T>
  void Set(const List<Ref<T>>& list) {
    Set(List<Ref<Record>>(list.begin(), list.end()));
  }
  virtual void Set(const List<Ref<Record>>& list);  // resets all rows
  template <class T>
  void Renew(const List<Ref<T>>& list) {
    Renew(List<Ref<Record>>(list.begin(), list.end()));
  }
  virtual void Renew(const List<Ref<Record>>& list);  // each thing keeps its row and selection
  virtual void Reset();
  virtual void Filter(const std::any& f);
  virtual int GetCount() const;
  int GetCurrentCount() const { return GetCount(); }

  void Clear();
  Ptr<Item> CreateItem(const Ref<Record>& data);
  Ptr<Item> CreateItem(const Ptr<Node>& object, const Ref<Record>& data, int idx = -1);
  Ptr<Item> AddItem(const Ptr<Node>& object, const Ref<Record>& data, int idx = -1);
  void SetHandler(Handler h);
  virtual void Select(int index);
  void Select(const Ptr<Item>& item);
  void Check(const Ptr<Item>& item);
  void Unselect();
  void SelectAll();
  void UnselectAll();
  Ptr<Item> GetFirst() const;
  virtual Ptr<Item> GetItem(int index) const { return items[index]; }
  template <class T>
  Ptr<T> Get(int index) const {
    return dynamic_cast<T*>(GetItem(index).get());
  }
  template <class T>
  Ref<T> GetData(int index) const {
    return datas[index].template As<T>();
  }
  void Redraw();
  Ptr<Scroll> GetScrollRect() const;
  Vec2 GetContentSize() const;
  void ScrollToTop();
  void ScrollToBottom();
  void ScrollToRow(const Item& row);  // scrolls as little as possible to show the row

  void Wake() override { PrepareOnce(); }

 protected:
  // Also works if the list is filled on a hidden page, before Wake.
  void PrepareOnce() {
    if (!content) Prepare();
  }
  virtual void Prepare();
  void ShowEmptyText();

 private:
  List<Ptr<Item>> MatchRowsAndDestroyRest(const List<Ref<Record>>& list);
};

// Wraps a plain value as a record, for tabs of texts and keypads of numbers.
struct Value : Record {
  Json value;
  Value() = default;
  explicit Value(Json value) : value(std::move(value)) {}
};
List<Ref<Value>> Values(const List<std::string>& texts);
List<Ref<Value>> Values(const List<int>& numbers);

// A scrolling area that can be locked.
class ScrollView : public Component {
 public:
  bool locked = false;
  Ptr<Scroll> scrollRect;
  void Init(const Ptr<Scroll>& scroll) { scrollRect = scroll; }
  void Lock();
  void Unlock();
  virtual void SetLockPos();
  virtual void UpdateScroll() {}
  void Frame() override { locked ? SetLockPos() : UpdateScroll(); }
};

// Shows thousands of records with a few rows that are reused. The selected row stays with its
// record.
class PreListView : public ListView {
 public:
  Ptr<Node> contentRect;
  Ptr<Scroll> scrollRect;
  int start = 0;               // the record at the upper left
  int columns = 1, lines = 0;  // the grid of rows that exist
  float gap = 0;               // from one line to the next
  float sizeY = 0;             // of the visible window
  float originY = 0;           // of the content when it isn't scrolled
  // called when the player pulls beyond the end: more records are wanted
  Handler scrollingAction;
  bool scrollingLoading = false;

  using ListView::Renew;
  using ListView::Select;
  using ListView::Set;
  void Set(const List<Ref<Record>>& list) override;
  void Renew(const List<Ref<Record>>& list) override;  // keeps place and selection
  void Reset() override;
  void Select(int index) override;
  int GetCount() const override { return datas.Count(); }
  Ptr<Item> GetItem(int index) const override;  // null if no row shows the record now
  void AddData(const Ref<Record>& data);
  void SetScrollingAction(Handler action) { scrollingAction = std::move(action); }
  void ScrollingEnd();
  void UpdateScroll();
  void Render();

  void Resized() override { arranged = false; }
  void LateFrame() override { UpdateScroll(); }  // after the list has moved in this frame

 protected:
  void Prepare() override;

 private:
  void CreateRowsAfterResize();
  void RequestMoreAtEnd();
  void ResizeContent();
  void RedrawRows();
  float ScrollOffset() const;
  Ptr<Item> NewRow();
  void SwapSelectedRowInOrOut(Ptr<Item>& slot);
  // The selected row while its record is out of sight, or else a row to replace it.
  Ptr<Item> spare;
  Ptr<Layout> layout;
  bool arranged = false;
};

}  // namespace ostravel
