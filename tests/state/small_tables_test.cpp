// Tables that come with the program, as JSON and tab-separated text.
#include <filesystem>
#include <fstream>

#include "state/player.h"
#include "state/script_manager.h"
#include "state/table_util.h"

namespace ostravel {

struct Piece : Record {
  std::string name;
  int code = 7;
  List<int> sides;
  bool big = false;
  float weight = 0;
};
FIELDS(Piece, Root, name, code, sides, big, weight)

TEST(SmallTables, ReadAndWriteTabbedText) {
  auto rows = TableUtil::Parse<Piece>(
      "code\tcolour\tname\tsides\tbig\tweight\n\n1\tred\tA b\t1,2,-3\ttrue\t0.5\n2\tblue");
  ASSERT_EQ(rows.Count(), 2);
  EXPECT_EQ(rows[0]->name, "A b");
  EXPECT_EQ(rows[0]->sides, (List<int>{1, 2, -3}));
  EXPECT_TRUE(rows[0]->big);
  EXPECT_EQ(rows[1]->code, 2);
  EXPECT_EQ(rows[1]->name, "");
  const std::string text = TableUtil::Print(rows);
  EXPECT_EQ(text, "name\tcode\tsides\tbig\tweight\nA b\t1\t1,2,-3\ttrue\t0.5\n\t2\t\tfalse\t0");
  EXPECT_EQ(TableUtil::Print(TableUtil::Parse<Piece>(text)), text);
  EXPECT_EQ(TableUtil::Print(List<Ref<Piece>>()), "name\tcode\tsides\tbig\tweight\n");
  EXPECT_EQ(TableUtil::GetIntArray("4,5"), (List<int>{4, 5}));
  EXPECT_EQ(TableUtil::GetIndex({"a", "b"}, "c"), -1);
}

struct BuiltInTables : Player {};

TEST_F(BuiltInTables, AreFoundByTheirKeys) {
  const std::string folder = harness::Scratch();
  std::filesystem::create_directories(folder + "/data");
  std::ofstream(folder + "/data/x.json")
      << R"([{"code": 5, "level": 1}, {"code": 7, "level": 1}, {"code": 5, "level": 2}])";
  std::ofstream(folder + "/data/piece.json") << R"({"name": "A", "code": 3})";
  ResourceManager::SetBuiltin(Files::Folder(folder));
  auto scripts = ScriptManager::instance();
  scripts->ReadAsset("x", "code");
  EXPECT_EQ(scripts->mData["x"].Count(), 2);
  EXPECT_EQ(scripts->mData["x"]["5"]["level"].Int(), 1) << "the first row of a key counts";
  scripts->ReadAsset("x", "code", "level");
  EXPECT_EQ(scripts->mData["x"].Count(), 3);
  EXPECT_TRUE(scripts->mData["x"]["5|2"]);
  EXPECT_EQ(ScriptManager::ReadAsset<Piece>("piece")->code, 3);
  EXPECT_FALSE(ScriptManager::ReadAsset<Piece>("missing"));
  EXPECT_EQ(ScriptManager::instance(), scripts);
}

}  // namespace ostravel
