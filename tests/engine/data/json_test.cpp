#include "engine/data/json.h"

#include "harness/basic.h"

namespace engine {

TEST(Json, WritesWhatItHasRead) {
  for (const char* text :
       {R"({"z":1,"a":[true,null,{"b":"c"}],"m":-9007199254740993,"u":18446744073709551615})",
        R"(["\"\\\n\u0001é😀",0.1,1e+20,100000,[],{}])", "\"\"", "0"})
    EXPECT_EQ(Json::Parse(text).Serialize(), text);
}

TEST(Json, RejectsInvalidText) {
  for (std::string text : {std::string(""), std::string("{\"a\":1"), std::string("{a:1}"),
                           std::string("[1,]"), std::string(100000, '[')}) {
    std::string error;
    EXPECT_TRUE(Json::Parse(text, &error).IsNone()) << text.substr(0, 20);
    EXPECT_FALSE(error.empty());
  }
}

TEST(Json, AcceptsAHalfEmoji) {
  Json reply = Json::Parse(R"({"name":"ab\ud83d","full":"\ud83d\ude00","path":"\\ud83d","n":7})");
  EXPECT_EQ(reply["name"].Str(), "ab\uFFFD");
  EXPECT_EQ(reply["full"].Str(), "😀");
  EXPECT_EQ(reply["path"].Str(), "\\ud83d");
  EXPECT_EQ(reply["n"].Int(), 7);
}

TEST(Json, ReadsValuesWithoutThrowing) {
  Json j = Json::Parse(
      R"({"half":2.5,"odd":3.5,"text":"12","big":"9007199254740993","e":1e5,"yes":"TRUE","far":1e300,
          "list":[1,2]})");
  EXPECT_EQ(j["half"].Int(), 2);
  EXPECT_EQ(j["odd"].Int(), 4);
  EXPECT_EQ(j["text"].Int(), 12);
  EXPECT_EQ(j["big"].Long(), 9007199254740993);
  EXPECT_EQ(j["e"].Int(), 100000);
  EXPECT_EQ(j["far"].Int(), INT32_MAX);
  EXPECT_TRUE(j["yes"].Bool());
  EXPECT_EQ(j["none"]["of"][3]["these"].Str(), "");
  EXPECT_EQ(j["list"][-1].Int() + j["list"][2].Int() + j["list"].Int(), 0);
}

TEST(Json, SharesItsTreeUntilCopied) {
  Json a = Json::Parse(R"({"in":{"n":1}})");
  Json inner = a["in"], copy = a.Copy();
  inner.Set("n", 2).Set("more", "x");
  EXPECT_EQ(a.Serialize(), R"({"in":{"n":2,"more":"x"}})");
  EXPECT_EQ(copy["in"]["n"].Int(), 1);
  a.Remove("in");
  EXPECT_FALSE(a.Has("in"));
  EXPECT_EQ(inner["n"].Int(), 2);
  EXPECT_TRUE(Json::Parse(R"({"a":1,"b":[2.0]})") == Json::Parse(R"({"b":[2],"a":1})"));
}

TEST(Json, FindsMembersOfLargeObjects) {
  Json j;
  for (int i = 0; i < 200; i++) j.Set("k" + std::to_string(i), i);
  j.Remove("k0");
  j.Set("k150", 7);
  EXPECT_EQ(j.Count(), 199);
  EXPECT_EQ(j["k199"].Int(), 199);
  EXPECT_EQ(j["k150"].Int(), 7);
  EXPECT_FALSE(j.Has("k0"));
}

}  // namespace engine
