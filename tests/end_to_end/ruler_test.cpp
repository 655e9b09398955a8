// The king's actions on a bad connection.
#include "contest/bounties.h"
#include "contest/node_shrine_skill.h"
#include "contest/node_title.h"
#include "contest/popup_ruler.h"
#include "end_to_end/on_map.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "services/core.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Reign : OnMap {
  Reign() { isAlone = true; }
  void SetUp() override {
    OnMap::SetUp();
    State(R"({"items": {"10104082": 500}})");
    play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
    play.Tell("crown");
    ASSERT_TRUE(play.Until([] { return Data()->IsKing(); }));
  }
  // Taps the king's button in the menu of a castle.
  bool Open(const Ref<FieldObject>& castle, const char* button) {
    if (!FieldMenu::instance->node()->active()) TapObject(castle);
    play.For(0.6);
    const int i = FieldMenu::instance->buttonNames.IndexOf(button);
    return play.Tap("buttons[" + std::to_string(i) + "]") && Shows<NodeTitle, NodeBounty>();
  }
  template <class... Rows>
  bool Shows() {
    return play.Until([] {
      auto window = Find<PopupRuler>();
      return window && !window->IsLoading() && (Find<Rows>() || ...);
    });
  }
  bool Yes() {
    play.For(0.4);
    return play.Tap("PopupMessage/btnYes");
  }
  Ref<FieldObject> Neighbour() {
    return Nearest(
        [](auto& fo) { return fo.IsKingdom() && fo._id != Data()->kingdom->fieldObjectId; });
  }
};

TEST_F(Reign, GrantsTitlesAndGiftsOnce) {
  auto castle = Neighbour();
  ASSERT_TRUE(Open(castle, "Title"));
  play.Picture("Reign_titles");
  play.Answer("/shrine/title/change", "unheard", true);
  ASSERT_TRUE(play.Tap("NodeTitle/btnAppoint"));
  ASSERT_TRUE(Yes());
  EXPECT_TRUE(play.Until([&] {
    auto first = Find<PopupRuler>()->shrineTitleList.Get(1);
    return first->kingdom && first->kingdom->_id == castle->occupied->id;
  })) << "the window asks what has become of it";
  Find<PopupRuler>()->Hide();
  EXPECT_TRUE(play.Until([&] {
    return Grid::GetMap(castle->_id)->occupied->titleCode == Consts::ShrineTitleCode::queen;
  })) << "all see it over the castle";

  ASSERT_TRUE(Open(castle, "Bounty"));
  const int before = Find<PopupRuler>()->shrineBountyList[0]->remain;
  play.Answer("/shrine/bounty/give", "unheard", true);
  ASSERT_TRUE(play.Tap("NodeBounty/btnGive"));
  ASSERT_TRUE(Yes());
  EXPECT_TRUE(
      play.Until([&] { return Find<PopupRuler>()->shrineBountyList[0]->remain == before - 1; }));
  play.For(1);
  EXPECT_EQ(Find<PopupRuler>()->shrineBountyList[0]->remain, before - 1);
}

TEST_F(Reign, UsesRoyalSkills) {
  ASSERT_TRUE(Open(Neighbour(), "Title"));
  Find<PopupRuler>()->popupBase->SetSelectTabIdx(PopupRuler::kSkills);
  ASSERT_TRUE(Shows<NodeShrineSkill>());
  play.Answer("/shrine/skill/use", "refuse", Json::Parse(R"({"code": "not_king"})"));
  for (bool refused : {true, false}) {
    ASSERT_TRUE(play.Tap("NodeShrineSkill/btnUse"));
    ASSERT_TRUE(Yes());
    play.For(0.5);
    EXPECT_EQ(bool(Find<PopupRuler>()), refused);
  }
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupShrineSkillCutIn"); }));
  play.For(0.8);
  play.Picture("Reign_power");
}

TEST_F(Reign, EndsWhenTheCouncilIsLost) {
  TapObject(Neighbour());
  auto menu = FieldMenu::instance;
  const auto& titles = menu->buttons[menu->buttonNames.IndexOf("Title")];
  ASSERT_TRUE(play.Until([&] { return titles->ActiveInTree(); }));
  auto window = Core::ui()->Open<PopupRuler>();
  const std::string& me = Data()->kingdom->_id;
  ASSERT_TRUE(play.Until([&] { return window->kingId == me; }));
  window->popupBase->SetSelectTabIdx(PopupRuler::kSkills);
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeShrineSkill/btnUse"); }));
  Shrine(101, "count", R"(, "side": "")");
  play.Tell("siege", Json::Parse(R"({"code": 101, "phase": "count", "seconds": 1,
      "side": "alliance1001"})"));
  EXPECT_TRUE(play.Until([] { return !Data()->IsKingQueen(); }, 40));
  play.For(0.2);
  EXPECT_FALSE(play.Sees("NodeShrineSkill/btnUse"));
  window->popupBase->SetSelectTabIdx(PopupRuler::kTitles);
  EXPECT_TRUE(play.Until([&] { return window->kingId != me; })) << "it shows who rules now";
  EXPECT_TRUE(menu->node()->active());
  EXPECT_TRUE(play.Until([&] { return !titles->active(); })) << "titles are others' to give";
}

// A player in the city stays there when the council is lost.
TEST_F(InCity, ANewKingStaysInTheCity) {
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  play.Tell("crown");
  ASSERT_TRUE(play.Until([] { return Data()->IsKing(); }));
  play.For(2);
  EXPECT_EQ(GameSceneManager::GetCurrentScene(), GameSceneManager::SCENE_IDX::kingdom);
}

}  // namespace
}  // namespace ostravel
