// Lists: rows for records, the selection, and few rows for thousands of records.
#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "harness/stage.h"
#include "state/resource_manager.h"
#include "ui/list_view.h"

namespace ostravel {

class TestRow : public ItemOf<Value> {
 public:
  Ptr<Text> txtName;
  int drawn = 0;
  void Render() override {
    drawn++;
    SetText(txtName, (selected() ? "*" : "") + data->value.Str());
  }
  bool Filter(const std::any& f) override {
    filtered = data->value.Int() > std::any_cast<int>(f);
    return !filtered;
  }
};
class TestList : public UI {
 public:
  Ptr<ListView> list;
};
struct TestMark : Graphic {
  static inline int painted = 0;
  void Paint(Painter&) override { painted++; }
};
FIELDS(TestRow, Item, txtName)
FIELDS(TestMark, Graphic)
FIELDS(TestList, UI, list)

struct Lists : Stage {
  Lists() {
    Add("test_row",
        "<TestRow look=\"row\" h=\"96\"><Text name=\"txtName\" look=\"strong\" at=\"fill\" "
        "margin=\"0 24\"/></TestRow>");
    Add("test_marked_row", "<TestRow h=\"50\"><TestMark at=\"fill\"/></TestRow>");
    Add("test_scrolled_list",
        "<TestList w=\"800\" h=\"500\"><ListView name=\"list\" at=\"fill\"><Scroll at=\"fill\">"
        "<Column gap=\"10\"><Node "
        "name=\"TestMarkedRow\"/></Column></Scroll></ListView></TestList>");
    Add("test_short_list",
        "<TestList w=\"800\" h=\"700\"><ListView name=\"list\" at=\"fill\">"
        "<Column at=\"fill\"><Node name=\"TestRow\"/></Column>"
        "<Text name=\"none\" text=\"Nothing\"/></ListView></TestList>");
    Add("test_long_list",
        "<TestList w=\"900\" h=\"900\" look=\"inset\"><PreListView name=\"list\" "
        "at=\"fill\" margin=\"20\"><Scroll is=\"WheelScroll\" look=\"bar\" at=\"fill\"><Grid "
        "columns=\"3\" cell=\"270 92\" gap=\"8 8\"><Template of=\"TestRow\" "
        "repeat=\"6\"/></Grid></Scroll></PreListView>"
        "</TestList>");
    Add("test_tile", "<TestRow w=\"100\" h=\"96\"><Text name=\"txtName\" at=\"fill\"/></TestRow>");
    Add("test_wide_list",
        "<TestList w=\"800\" h=\"120\"><ListView name=\"list\" at=\"fill\"><Scroll "
        "moves=\"horizontal\" at=\"fill\"><Row at=\"tall center\" gap=\"10\"><Node "
        "name=\"TestTile\"/></Row></Scroll></ListView></TestList>");
    Begin("en");
  }
  Ptr<ListView> Open(const char* name) {
    auto list = Core::res()->Instant(name, FindNode("View"))->Get<TestList>()->list;
    Frames(2);
    return list;
  }
  static List<Ref<Value>> Numbers(int count) {
    List<int> numbers;
    for (int i = 0; i < count; i++) numbers.Add(i);
    return Values(numbers);
  }
  static std::string Shown(const Ptr<ListView>& list) {
    std::string all;
    for (auto& text : list->content->AllHereOrBelow<Text>()) all += text->text() + " ";
    return all;
  }
};

TEST_F(Lists, SelectARemainingRecord) {
  auto list = Open("TestShortList");
  int handled = 0;
  list->SetHandler(Handler::Detached([&] { handled++; }));
  list->Set(Numbers(5));
  list->Select(7);
  EXPECT_EQ(Shown(list), "0 1 2 3 *4 ");
  list->Filter(2);
  EXPECT_EQ(list->GetCount(), 3);
  list->Select(7);
  EXPECT_EQ(list->selectedIndex, 2);
  list->Filter(-1);
  EXPECT_TRUE(list->none->active());
  list->Select(0);
  EXPECT_EQ(list->selectedIndex, -1);
  EXPECT_EQ(handled, 2);
}

TEST_F(Lists, KeepTheirRowsAndOrder) {
  auto list = Open("TestShortList");
  list->Set(Numbers(4));
  list->Set(Numbers(3));  // the old rows are destroyed at the end of the frame
  list->Select(1);
  list->AddItem(Core::res()->Instant("TestRow", false), Make<Value>(Json(9)), 1);
  list->Redraw();
  Frames(1);
  EXPECT_EQ(Shown(list), "0 9 *1 2 ") << "the mark stays with its row";
  EXPECT_EQ(list->GetData<Value>(1)->value.Int(), 9);
  auto second = list->items[1];
  second->Select();  // selects it, as it has no handler or tooltip
  list->Renew(Numbers(2));
  Frames(1);
  EXPECT_EQ(Shown(list), "0 *1 ");
  EXPECT_EQ(list->items[1], second);
  list->Renew(Numbers(0));
  EXPECT_TRUE(list->none->active());
}

TEST_F(Lists, FilledWhileHiddenShowNoEmptyMessage) {
  auto list = Open("TestShortList");
  list->node()->SetActive(false);
  list->Set(Numbers(2));
  EXPECT_FALSE(list->none->active());

  // A list can also be filled on a page that was never open.
  Node* closed = Node::Create("closed", FindNode("View"));
  closed->SetActive(false);
  for (const char* name : {"TestShortList", "TestLongList"}) {
    list = Core::res()->Instant(name, closed)->Get<TestList>()->list;
    list->Set(Numbers(2));
    closed->SetActive(true);
    Frames(2);
    EXPECT_EQ(Shown(list), "0 1 ") << name;
    closed->SetActive(false);
  }
}

TEST_F(Lists, ReuseRowsForThousandsOfRecords) {
  auto list = Open("TestLongList");
  auto* rows = dynamic_cast<PreListView*>(list.get());
  auto scroll = rows->scrollRect;
  list->Set(Numbers(10000));
  Frames(1);
  const int pool = list->items.Count();
  EXPECT_LT(pool, 60);
  EXPECT_GE(pool * 100 / 3, 860 + 100);  // the view must always be full
  auto first = list->items[0];
  EXPECT_EQ(first->GetData<Value>()->value.Int(), 0);

  rows->content->SetPosition(rows->content->position() + Vec3{0, 101, 0});
  int before = dynamic_cast<TestRow*>(list->items[5].get())->drawn;
  Frames(1);
  EXPECT_EQ(first->GetData<Value>()->value.Int(), pool);
  EXPECT_EQ(dynamic_cast<TestRow*>(list->items[5].get())->drawn, before);

  scroll->SetVertical(0.5f);
  Frames(2);
  // Each place in the view must show its record.
  int seen = 0;
  for (auto& item : list->items) {
    const Vec2 at = item->node()->WorldRect().center();
    const Rect window = scroll->node()->WorldRect();
    if (!item->node()->active() || !window.Contains(at)) continue;
    seen++;
    EXPECT_EQ(item->GetData<Value>()->value.Int(), item->index);
  }
  EXPECT_GE(seen, 24);
  // A turned phone has a higher view.
  auto frame = list->node()->parent();
  frame->SetSize({900, 1400});
  Frames(1);
  EXPECT_GE(list->items.Count() * 100 / 3, 1360 + 100);
  frame->SetSize({900, 900});
  scroll->SetVertical(0);
  Frames(2);
  EXPECT_TRUE(Shown(list).find("9999") != std::string::npos);
  list->Set(Numbers(2));
  Frames(1);
  EXPECT_EQ(Shown(list), "0 1 ");

  for (int width : {1920, 2400}) {
    Begin("en", width);
    list = Open("TestLongList");
    list->Set(Numbers(10000));
    list->GetScrollRect()->SetVertical(0.5f);
    Frames(2);
    Picture("list_" + std::to_string(width));
    EXPECT_TRUE(Shown(list).find("5000") != std::string::npos);
  }
}

// After any change of a long list, the selected row and all others show their records.
TEST_F(Lists, KeepTheSelectionOfThousands) {
  struct Case {
    const char* name;
    int count;
    std::function<void(PreListView&)> play;
    int selected;
  };
  auto to = [this](PreListView& list, float place) {
    list.scrollRect->SetVertical(place);
    Frames(2);
  };
  const Case cases[] = {
      {"fewer records than rows", 3, [&](auto& list) { list.GetItem(1)->Select(); }, 1},
      {"out of sight", 900, [&](auto& list) { list.Select(5), to(list, 0.5f); }, 5},
      {"and back", 900, [&](auto& list) { list.Select(5), to(list, 0), to(list, 1); }, 5},
      {"never seen", 900, [&](auto& list) { list.Select(700); }, 700},
      {"come to it", 900, [&](auto& list) { list.Select(899), to(list, 0); }, 899},
      {"another one", 900,
       [&](auto& list) { list.Select(5), to(list, 0), list.Select(899), to(list, 1); }, 899},
      {"news", 900, [&](auto& list) { list.Select(5), to(list, 0.5f), list.Renew(Numbers(800)); },
       5},
      {"news while it leaves", 900,
       [&](auto& list) {
         list.Select(5);
         list.scrollRect->SetVertical(0.5f);
         list.Renew(Numbers(800));
       },
       5},
      {"it is gone", 900, [&](auto& list) { list.Select(5), list.Renew(Numbers(3)); }, -1},
      {"filled again", 3, [&](auto& list) { list.Renew(Numbers(1)), list.Set(Numbers(900)); }, -1},
      {"a turned phone", 900,
       [&](auto& list) {
         list.Select(7);
         list.node()->parent()->SetSize({900, 1400});
         Frames(2);
       },
       7},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    auto list = Open("TestLongList");
    auto* rows = dynamic_cast<PreListView*>(list.get());
    list->SetHandler({});
    list->Set(Numbers(c.count));
    Frames(1);
    c.play(*rows);
    Frames(2);
    EXPECT_EQ(list->selectedIndex, c.selected);
    if (c.selected >= 0) {
      EXPECT_EQ(list->selectedItem->GetData(), list->datas[c.selected]);
    }
    int seen = 0;
    for (auto& text : list->content->AllHereOrBelow<Text>()) {
      const int index = text->node()->HereOrAbove<Item>()->index;
      EXPECT_EQ(text->text(), (index == c.selected ? "*" : "") + std::to_string(index));
      seen++;
    }
    EXPECT_GE(seen, std::min(list->GetCount(), 27));
    list->node()->parent()->Destroy();
  }
}

TEST_F(Lists, MakeRoomForARowThatGrows) {
  auto list = Open("TestScrolledList");
  list->Set(Numbers(3));
  Frames(1);
  auto top = [&](int row) { return list->items[row]->node()->WorldRect().top(); };
  const float before = top(2);
  list->items[1]->node()->SetSize({list->items[1]->node()->size().x, 130});
  Frames(1);
  EXPECT_FLOAT_EQ(top(2), before - 80);
  EXPECT_FLOAT_EQ(list->content->size().y, 50 + 130 + 50 + 2 * 10);
  list->Renew(Numbers(3));
  Frames(1);
  EXPECT_FLOAT_EQ(top(2), before - 80) << "until it says otherwise";
}

TEST_F(Lists, StartAtTheFirstTile) {
  for (const std::string language : {"en", "ar"}) {
    Begin(language);
    auto list = Open("TestWideList");
    const Rect window = list->node()->WorldRect();
    auto show = [&](int count) {
      list->Set(Numbers(count));
      list->ScrollToTop();
      Frames(2);
    };
    auto place = [&](int i) { return list->GetItem(i)->node()->WorldRect(); };
    show(3);
    EXPECT_NEAR(place(1).center().x, window.center().x, 1) << "a few stand in the middle";
    show(20);
    const bool right = language == "ar";
    EXPECT_NEAR(right ? place(0).right() : place(0).x, right ? window.right() : window.x, 1);
    list->GetScrollRect()->SetPosition({right ? 0.f : 1.f, 0});
    EXPECT_TRUE(window.Contains(place(19).center())) << language;
  }
}

TEST_F(Lists, DrawOnlyRowsNearTheirView) {
  auto list = Open("TestScrolledList");
  list->Set(Numbers(500));
  Frames(1);
  for (float place : {1.f, 0.5f, 0.f}) {
    list->GetScrollRect()->SetVertical(place);
    Screen::SetUnseen(false);
    TestMark::painted = 0;
    loop::Redraw();
    Frames(1);
    Screen::SetUnseen(true);
    EXPECT_GE(TestMark::painted, 8);
    EXPECT_LT(TestMark::painted, 30);
  }
}

TEST_F(Lists, LoadMoreWhenPulledBeyondTheirEnd) {
  auto list = Open("TestLongList");
  auto* rows = dynamic_cast<PreListView*>(list.get());
  int asked = 0;
  rows->SetScrollingAction(Handler::Detached([&] { asked++; }));
  list->Set(Numbers(60));
  auto pull = [&] {
    list->ScrollToBottom();
    Frames(1);
    pointer::QueuePress(0, Screen::ToPixels({0, -380}));
    for (int y = -380; y <= 400; y += 30) {
      pointer::QueueMove(0, Screen::ToPixels({0, float(y)}));
      Frames(1);
    }
    pointer::QueueRelease(0, Screen::ToPixels({0, 400}));
    Pass(1);
  };
  pull();
  EXPECT_EQ(asked, 1);
  pull();
  EXPECT_EQ(asked, 1);
  rows->AddData(Make<Value>(Json(60)));
  rows->ScrollingEnd();
  EXPECT_EQ(list->GetCount(), 61);
  pull();
  EXPECT_EQ(asked, 2);

  rows->ScrollingEnd();
  list->ScrollToTop();
  Frames(1);
  auto turn = [this](int times) {
    for (int i = 0; i < times; i++) {
      pointer::ScrollOrZoom(Screen::ToPixels({0, 0}), -3);
      Pass(0.3);
    }
  };
  turn(1);
  EXPECT_EQ(asked, 2) << "there is more to see before";
  turn(20);
  EXPECT_EQ(asked, 3);
}

}  // namespace ostravel
