#include "engine/data/mapper.h"

#include "harness/basic.h"

namespace engine {

struct Troop : Record {
  int code = 0;
  int64_t amount = 5;
  std::string name;
  Ref<Troop> leader;
};
struct Camp : Troop {
  bool open = false;
  float rate = 0;
  uint64_t tokens = 0;
  Time ends;
  Vec2 at;
  Json extra;
  List<List<int>> wounded;
  List<Ref<Troop>> troops;
  List<std::string> tags;
  List<Json> anything;
  Map<int> counts;
  int static_ = 0;
};
FIELDS(Troop, Root, code, amount, name, leader)
FIELDS(Camp, Troop, open, rate, tokens, ends, at, extra, wounded, troops, tags, anything, counts,
       static_)

// Reads the text through a tree and directly; both results must be equal.
Ref<Camp> ReadBoth(const std::string& text) {
  auto camp = Read<Camp>(Json::Parse(text)), same = Make<Camp>();
  ReadInto(text, ClassOf<Camp>(), same.get());
  EXPECT_EQ(WriteNonEmptyFields(camp).Serialize(), WriteNonEmptyFields(same).Serialize());
  return camp;
}

TEST(Mapper, FillsMembersByName) {
  auto camp =
      ReadBoth(R"({"code":"7","amount":null,"Code":9,"name":{"a":[1, 2]},"unknown":[{"code":3}],
      "open":2,"rate":0.1,"tokens":18446744073709551615,"ends":"2022-03-04T05:06:07.089Z",
      "at":{"x":1.5,"y":-2},"extra":{"k":{"deep":[1]}},"wounded":[[1,2],null,[3.5,2.5]],
      "troops":[{"code":1,"leader":{"code":2}},null],"tags":["a",12,true,null],
      "anything":[1,"x",[2],{"y":3}],"counts":{"b":1,"a":2},"static":1e2})");
  EXPECT_EQ(camp->code, 7);
  EXPECT_EQ(camp->amount, 5);
  EXPECT_EQ(camp->name, R"({"a":[1,2]})");
  EXPECT_TRUE(camp->open);
  EXPECT_EQ(camp->tokens, UINT64_MAX);
  EXPECT_EQ(camp->ends.ms, 1646370367089);
  EXPECT_EQ(camp->at, (Vec2{1.5f, -2}));
  EXPECT_EQ(camp->extra["k"]["deep"][0].Int(), 1);
  EXPECT_EQ(camp->wounded, (List<List<int>>{{1, 2}, {}, {4, 2}}));
  EXPECT_EQ(camp->troops.Count(), 2);
  EXPECT_EQ(camp->troops[0]->leader->code, 2);
  EXPECT_FALSE(camp->troops[1]);
  EXPECT_EQ(camp->tags, (List<std::string>{"a", "12", "True", ""}));
  EXPECT_EQ(camp->anything[3]["y"].Int(), 3);
  EXPECT_EQ(camp->counts.Get("a"), 2);
  EXPECT_EQ(camp->static_, 100);
}

TEST(Mapper, MergesMembersButReplacesNestedRecords) {
  auto camp = Read<Camp>(Json::Parse(R"({"code":1,"leader":{"code":2,"name":"x"},"tags":["a"]})"));
  auto leader = camp->leader;
  ReadInto(Json::Parse(R"({"leader":{"code":3},"tags":{"no":"list"},"troops":5,"extra":[1]})"),
           ClassOf<Camp>(), camp.get());
  EXPECT_EQ(camp->code, 1);
  EXPECT_EQ(camp->leader->name, "");
  EXPECT_EQ(leader->code, 2);
  EXPECT_TRUE(camp->tags.empty());
  EXPECT_TRUE(camp->extra.IsNone());
}

TEST(Mapper, RejectsValuesOfTheWrongType) {
  for (const char* text :
       {R"({"code":3000000000})", R"({"code":"x"})", R"({"code":""})", R"({"code":[1]})",
        R"({"code":{}})", R"({"name":["a"]})", R"({"ends":5})", R"({"ends":"soon"})",
        R"({"at":{"x":1}})", R"({"open":"maybe"})", R"({"leader":[1]})", R"({"troops":[5]})",
        R"({"wounded":[1]})", R"({"tokens":-1})", R"({"amount":1e19})", R"([1])"}) {
    EXPECT_THROW(ReadInto(Json::Parse(text), ClassOf<Camp>(), Make<Camp>().get()), BadValue)
        << text;
    EXPECT_THROW(ReadInto(text, ClassOf<Camp>(), Make<Camp>().get()), BadValue) << text;
  }
  EXPECT_THROW(ReadInto(R"({"code":1)", ClassOf<Camp>(), Make<Camp>().get()), BadValue);
  EXPECT_FALSE(Read<Camp>(Json()));
  EXPECT_EQ(Read<Camp>(Json::Object())->amount, 5);
}

TEST(Mapper, OmitsEmptyMembersExceptNumbers) {
  auto troop = Make<Troop>();
  troop->code = 3;
  EXPECT_EQ(WriteNonEmptyFields(troop).Serialize(), R"({"code":3,"amount":5})");
  auto camp = Make<Camp>();
  camp->rate = 0.1f;
  camp->leader = troop;
  camp->troops = {troop, nullptr};
  camp->tags = {"", "b"};
  camp->ends = {1646370367089};
  EXPECT_EQ(WriteNonEmptyFields(camp).Serialize(),
            R"({"code":0,"amount":5,"leader":{"code":3,"amount":5},"open":false,"rate":0.1,)"
            R"("tokens":0,"ends":"2022-03-04T05:06:07.089Z","at":{"x":0,"y":0},)"
            R"("troops":[{"code":3,"amount":5}],"tags":["","b"],"static":0})");
  EXPECT_EQ(Write(List<int>{1, 0}).Serialize(), "[1,0]");
  EXPECT_EQ(ReadList<int>(Json::Parse("[1,\"2\"]")), (List<int>{1, 2}));
}

TEST(Mapper, ReadsTheAttributesOfTemplates) {
  Camp camp;
  auto set = [&](const char* field, const char* text) {
    const Field* f = ClassOf<Camp>().Find(field);
    ReadText(text, *f->type, f->In(&camp));
  };
  set("at", "3, -4.5");
  set("open", "true");
  set("tags", "a, b");
  EXPECT_EQ(camp.at, (Vec2{3, -4.5f}));
  EXPECT_TRUE(camp.open);
  EXPECT_EQ(camp.tags, (List<std::string>{"a", "b"}));
  EXPECT_THROW(set("at", "3"), BadValue);
  Color color;
  ReadText("#ff000080", detail::TypeOf<Color>::type, &color);
  EXPECT_EQ(color, (Color{1, 0, 0, 128 / 255.f}));
}

}  // namespace engine
