// Typed numbers: the button does what it shows.
#include "engine/assets/bundle.h"
#include "harness/stage.h"
#include "ui/list_view.h"
#include "ui/number_field.h"

namespace ostravel {

class Stall : public UI {
 public:
  Ptr<Input> field;
  Ptr<Text> price;
  Ptr<Node> btnBuy, btnMax;
  int64_t amount = 1, most = 99;
  std::string bought;

  void Start() override {
    BindNumberField(field, {this, &Stall::Choose});
    AddClick(btnBuy, [this] { bought += IsTapStale() ? "- " : std::to_string(amount) + " "; });
    AddClick(btnMax, [this] { Choose(most); });
    Render();
  }
  void Render() override {
    SetText(field, "X" + std::to_string(amount));
    SetText(price, amount * 10);
  }
  void Choose(int64_t typed) {
    amount = std::clamp<int64_t>(typed, 1, most);
    Render();
  }
};
FIELDS(Stall, UI, field, price, btnBuy, btnMax)

// One of several items, each with its own number.
struct Ware : Record {
  int code = 0, amount = 1;
};
class StallRow : public ItemOf<Ware> {
 public:
  Ptr<Input> field;
  void Start() override {
    BindNumberField(field, {this, [this](int64_t typed) { data->amount = int(typed); }});
  }
  void Render() override { SetText(field, std::to_string(data->amount)); }
};
class Shelf : public UI {
 public:
  Ptr<ListView> list;
};
FIELDS(Ware, Root, code, amount)
FIELDS(StallRow, Item, field)
FIELDS(Shelf, UI, list)

struct Numbers : Stage {
  Numbers() {
    Add("stall_row",
        "<StallRow h=\"90\"><Input name=\"field\" look=\"amount\" w=\"300\"/></StallRow>");
    Begin("en");
    stall = Show(
                "<Stall w=\"900\" h=\"300\"><Row at=\"fill\"><Input name=\"field\" look=\"amount\" "
                "w=\"300\"/>"
                "<Button name=\"btnBuy\" look=\"orange\" w=\"300\" label=\"price\"/>"
                "<Button name=\"btnMax\" look=\"orange\" w=\"200\"/></Row></Stall>")
                ->Get<Stall>();
    Frames(2);
  }
  void Type(const Ptr<Input>& field, const std::string& keys) {
    Pass(1);
    harness::Type(*field, keys);
  }
  std::string Seen() { return stall->field->text() + " for " + stall->price->text(); }
  Ptr<Stall> stall;
};

TEST_F(Numbers, UpdateThePriceWithEachKey) {
  const struct {
    const char *keys, *seen;
  } cases[] = {{"2", "2 for 20"},     {"20", "20 for 200"},   {"<", " for 10"},
               {"<20", "20 for 200"}, {"500", "500 for 990"}, {"500<", "50 for 500"},
               {"1.5", "1.5 for 10"}};
  for (auto& [keys, seen] : cases) {
    Type(stall->field, keys);
    EXPECT_EQ(Seen(), seen) << keys;
    stall->field->FinishEditing();
  }
}

TEST_F(Numbers, BuyOnlyTheShownAmount) {
  const struct {
    const char *keys, *bought, *left;
  } cases[] = {{"20", "20 20 ", "X20"},
               {"007", "7 7 ", "X7"},
               {"500", "- 99 ", "X99"},
               {"<", "- 1 ", "X1"},
               {"2.5", "- 1 ", "X1"}};
  for (auto& [keys, bought, left] : cases) {
    stall->bought.clear();
    Type(stall->field, keys);
    Tap(stall->btnBuy);
    EXPECT_EQ(stall->field->text(), left);
    Pass(1);
    Tap(stall->btnBuy);
    EXPECT_EQ(stall->bought, bought) << keys;
  }
  Type(stall->field, "500");
  Tap(stall->btnMax);  // only mutations are delayed
  EXPECT_EQ(Seen(), "X99 for 990");
}

TEST_F(Numbers, AreKeptDuringUpdates) {
  Type(stall->field, "20");
  stall->Render();
  EXPECT_EQ(Seen(), "20 for 200");
  stall->most = 15;  // another player bought some
  stall->Choose(stall->amount);
  EXPECT_EQ(Seen(), "20 for 150");
  Tap(stall->btnBuy);
  EXPECT_EQ(Seen(), "X15 for 150");
  EXPECT_EQ(stall->bought, "- ");
}

TEST_F(Numbers, StayWithTheirItem) {
  auto shelf =
      Show(
          "<Shelf w=\"800\" h=\"700\"><ListView name=\"list\" at=\"fill\"><Column at=\"fill\">"
          "<Node name=\"StallRow\"/></Column></ListView></Shelf>")
          ->Get<Shelf>();
  std::map<int, Ref<Ware>> wares;
  auto things = [&](const std::vector<int>& codes) {
    List<Ref<Ware>> list;
    for (int code : codes) {
      if (!wares[code]) wares[code] = Make<Ware>();
      wares[code]->code = code;
      list.Add(wares[code]);
    }
    return list;
  };
  auto order = [&] {
    std::string codes;
    for (Node* row : shelf->list->content->children())
      if (!row->destroyed()) codes += std::to_string(row->Get<StallRow>()->data->code);
    return codes;
  };
  shelf->list->Set(things({1, 2, 3}));
  shelf->list->SetHandler({});
  Frames(2);
  shelf->list->Select(1);
  Type(shelf->list->Get<StallRow>(1)->field, "2");
  const struct {
    std::vector<int> codes;
    const char* shown;
    int selected;
  } news[] = {{{3, 2, 1}, "321", 1}, {{4, 3, 1, 2}, "4312", 3}, {{2, 5}, "25", 0}};
  for (auto& [codes, shown, selected] : news) {
    shelf->list->Renew(things(codes));
    EXPECT_EQ(order(), shown);
    EXPECT_EQ(shelf->list->selectedIndex, selected) << shown;
    EXPECT_EQ(shelf->list->selectedItem, shelf->list->items[selected]) << shown;
    auto row = shelf->list->Get<StallRow>(selected);
    ASSERT_TRUE(row->field->focused()) << shown;
    row->field->Type("0");
  }
  EXPECT_EQ(wares[2]->amount, 2000);
  shelf->list->Renew(things({5, 6}));  // it is sold out
  Frames(1);
  EXPECT_EQ(order(), "56");
  EXPECT_EQ(shelf->list->selectedIndex, -1);
  for (auto& row : shelf->list->items) EXPECT_FALSE(row->node()->HereOrBelow<Input>()->focused());
}

TEST_F(Numbers, AreParsedInTheLanguagesFormat) {
  const struct {
    const char *language, *typed;
    int64_t amount;
  } cases[] = {{"en", "1,500", 1500}, {"de", "1.500", 1500}, {"de", "X12.345.678", 12345678},
               {"en", "1,5", 0},      {"de", "1,5", 0},      {"en", "1.5", 0},
               {"de", "1.5", 0},      {"en", "1,5000", 0},   {"fr", "1\u00a0500", 1500},
               {"ru", "1 500", 1500}};
  for (const auto& [language, typed, amount] : cases) {
    texts::SetLanguageAndRefreshTexts(language);
    EXPECT_EQ(ParseAmount(typed), amount) << language << " " << typed;
  }
}

}  // namespace ostravel
