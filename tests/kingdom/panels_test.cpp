// The main screen around the city, without a server.
#include "cards/node_profile_img.h"
#include "engine/ui/widgets.h"
#include "field/grid.h"
#include "field/panel_find.h"
#include "harness/basic.h"
#include "hud/moving_resource.h"
#include "hud/panel_bottom.h"
#include "hud/panel_resource.h"
#include "hud/panel_right.h"
#include "hud/panel_top.h"
#include "kingdom/building_info.h"
#include "kingdom/grown_city.h"
#include "kingdom/kingdom_buffs.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/popup_resource.h"
#include "profile/popup_captcha.h"
#include "puzzle/socket_io_mini_game.h"
#include "quest/quest_jump.h"
#include "shop/popup_caravan.h"
#include "shop/popup_inventory.h"
#include "shop/popup_package.h"
#include "shop/popup_vip_shop.h"
#include "social/chat_rows.h"
#include "state/city_codes.h"
#include "state/contest_records.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "ui/appearance_effect.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_toast.h"
#include "ui/reddot.h"

namespace ostravel {
namespace {

using Code = Consts::BuildingCode;
using Quest = Consts::QuestType;

struct Panels : testing::Test, AtHome, GrownCity {
  template <class T>
  Ptr<T> New(const char* name) {
    return Core::res()->Instant(name, Ptr<Node>(FindNode("View")))->Get<T>();
  }
  Ptr<PanelRight> Right() { return Core::ui()->Get<PanelRight>(); }
  // Returns the last toast, and removes it.
  std::string Toast() {
    Frames(2);
    std::string text;
    for (auto& toast : FindAllActive<PopupToast>()) {
      text = UI::GetText(toast->txtMessage);
      toast->Hide();
    }
    Frames(1);
    return text;
  }
  static std::string Says(const char* key) { return Common::GetI2Text(key); }
};

TEST_F(Panels, CountDownToTheEndOfEvents) {
  Show();
  Reply("/event/list", R"({"result": true, "events": [
      {"mastCode": 602, "endDate": "2026-03-10T12:00:05Z"},
      {"mastCode": 602, "endDate": "2026-03-10T12:00:09Z"},
      {"mastCode": 607, "endDate": "2026-03-12T12:00:00Z"}]})");
  auto right = Right();
  EXPECT_TRUE(right->btnKingEvent->active()) << "the later one counts";
  EXPECT_FALSE(right->btnSettlerEvent->active());
  EXPECT_EQ(right->imgHalloweenEvent->sprite()->name, "btn_event_anniversary2");
  Pass(9);
  EXPECT_EQ(UI::GetText(right->txtEventTime), "00:00:01");
  Pass(1);
  EXPECT_FALSE(right->btnKingEvent->active());
  EXPECT_TRUE(right->btnHalloweenEvent->active());
}

// When a week ends, the next hunt and invasion start at once, and the wheel is available.
TEST_F(Panels, ShowTheNextEventAfterAnEnd) {
  Show();
  auto right = Right();
  const struct {
    const char *path, *before, *after;
    std::function<bool()> seen;
  } cases[] = {
      {"/event/list", R"("events": [{"mastCode": 601073, "endDate": )", "}]",
       [&] { return right->btnMonsterInvasion->active(); }},
      {"/event/roulette/open", R"("event": {"isOpen": true, "endDate": )", "}",
       [&] { return UI::GetText(right->txtRouletteEventTime) != "--"; }},
      {"/event/cvc/open", R"("cvcEvent": {"isOpen": true, "endDate": )", "}",
       [&] { return UI::GetText(right->txtBFEventTime) != "--"; }},
      {"/pkg/list", R"("pkgs": [{"_id": "hunt", "package": {"type": 11, "asset": "treasure"},
                                 "expired": )",
       "}]", [&] { return right->lstPkgs->GetCount() == 1; }}};
  auto told = [](const auto& one, Time end) {
    return R"({"result": true, )" + std::string(one.before) + "\"" + IsoTime(end) + "\"" +
           one.after + "}";
  };
  for (auto& one : cases) {
    SCOPED_TRACE(one.path);
    Reply(one.path, told(one, data->GetServerTime() + 5));
    Requests();
    Pass(4);
    EXPECT_TRUE(one.seen());
    EXPECT_EQ(Requests(), "");
    Pass(8);
    EXPECT_EQ(Requests(), " " + std::string(one.path)) << "once";
    Reply(one.path, told(one, data->GetServerTime() + 7 * 86400));
    Pass(1);
    EXPECT_TRUE(one.seen());
  }
}

// All offers expire together, and the building announces the next ones.
TEST_F(Panels, CloseTheTradingPostWhenItsOffersExpire) {
  Show();
  auto closes = [&]<class Window>(const Ptr<Window>& window, const char* path, const char* shop) {
    SCOPED_TRACE(path);
    Pass(0.5);
    Json offers = Json::Parse(R"({"items": [{"code": 1}]})");
    offers.Set("expired", IsoTime(data->GetServerTime() + 5));
    Reply(path, Json::Object().Set("result", true).Set(shop, offers).Serialize());
    Pass(2);
    EXPECT_TRUE(window);
    Pass(6);
    EXPECT_FALSE(window);
  };
  closes(Core::ui()->Open<PopupCaravan>(), "/kingdom/caravan/list", "caravan");
  closes(Core::ui()->Open<PopupVIPShop>(), "/kingdom/vipshop/list", "vipShop");
}

TEST_F(Panels, RepeatTheBotCheckUntilItIsPassed) {
  Show();
  data->captcha = Make<CaptchaData>();
  data->captcha->next = clock::Wall() + 3;
  Pass(1);
  EXPECT_FALSE(Core::ui()->Get<PopupVerisoul>());
  Pass(9);
  ASSERT_TRUE(Core::ui()->Get<PopupVerisoul>());
  EXPECT_EQ(UI::GetText(Right()->txtCaptchaTime), "00:00:00");
  Core::ui()->Get<PopupVerisoul>()->Hide();
  Pass(1);
  EXPECT_TRUE(Core::ui()->Get<PopupVerisoul>());
}

TEST_F(Panels, HelpTheAllianceOnce) {
  Show();
  data->reddots[6] = 3;
  Pass(1);
  Requests();
  Right()->btnHelp->Get<Button>()->Click();
  EXPECT_EQ(Requests(), " /alliance/help/all");
  Pass(1);
  EXPECT_FALSE(Right()->btnHelp->active());
  EXPECT_TRUE(FindAllActive<PopupToast>().empty());
  Reply("/alliance/help/all", R"({"result": false, "noAnswer": true})");
  Pass(1);
  EXPECT_TRUE(FindAllActive<PopupToast>().empty()) << "no thanks: nobody knows whether it helped";
  Reply("/alliance/help/all", R"({"result": true})");
  Pass(1);
  EXPECT_EQ(FindAllActive<PopupToast>().Count(), 1);
}

TEST_F(Panels, AnimateEachNewRequestForHelp) {
  Show();
  const auto help = Right()->btnHelp;
  auto beats = [&] {
    Pass(1);
    const float before = help->scale().x;
    Frames(1, 0.1);
    return help->active() && help->scale().x != before;
  };
  data->reddots[6] = 3;
  EXPECT_TRUE(beats());
  auto* button = help->Get<Button>();
  button->OnPress();
  button->OnRelease();
  button->Click();
  Pass(1);
  EXPECT_FALSE(help->active());
  data->reddots[6] = 2;
  EXPECT_TRUE(beats());
}

TEST_F(Panels, AnimateAGrowingPower) {
  Show();
  auto top = PanelTop::instance;
  top->AddMovingLightEffect({});
  Frames(24, 0.05);
  EXPECT_TRUE(top->profileBackSpineAni->node()->active());
  Picture("glow");
  Frames(20, 0.05);
  EXPECT_FALSE(top->profileBackSpineAni->node()->active());
}

// A counter waits for the icons that fly to it, and each change is shown separately.
TEST_F(Panels, CountArrivingIcons) {
  data->kingdom->crystal = 100;
  Show();
  auto bar = PanelTop::instance->panelResource;
  auto shown = [&](int crystal, int frames) {
    data->kingdom->crystal = crystal;
    Frames(frames, 0.05);
    return UI::GetText(bar->txtCrystal);
  };
  EXPECT_EQ(shown(100, 1), "100");
  EXPECT_TRUE(FindAllActive<FloatingText>().empty());
  Reply("s/crystal/update", "{}");
  EXPECT_EQ(shown(1300, 20), "100");
  Reply("s/crystal/update", "{}");
  EXPECT_EQ(shown(1300, 8), "1,300");
  EXPECT_FALSE(FindAllActive<FloatingText>().empty());
  bool inFront = false;  // above buttons that are drawn earlier
  FindNode("UIKingdom")->WalkHereAndBelow(false, [&](Node* node) {
    inFront |= node == Right()->node();
    EXPECT_TRUE(inFront || !node->Get<FloatingText>());
    return true;
  });
  EXPECT_EQ(shown(1500, 8), "1,300");
  EXPECT_EQ(shown(1500, 14), "1,500");
}

// A building's window has a resource bar, and its title must stay clear of the amounts that float
// up.
TEST_F(Panels, FloatChangesAboveTheOpenWindow) {
  Show();
  auto window = Core::ui()->Open<PopupCaravan>();
  Frames(10, 0.05);
  data->kingdom->resources[2] += 300;
  Reply("s/resource/update", "{}");
  Frames(30, 0.05);
  bool inFront = false, floats = false;
  window->node()->parent()->WalkHereAndBelow(false, [&](Node* node) {
    inFront |= node == window->txtTitle->node();
    floats |= inFront && node->Get<FloatingText>();
    return true;
  });
  EXPECT_TRUE(floats);
}

// A quest may open a building's window while the main screen still slides in.
TEST_F(Panels, PlaceTheResourceBarWhileTheScreenSlidesIn) {
  Show();
  Pass(3);
  auto top = PanelTop::instance;
  auto height = [](const Ptr<PanelResource>& bar) { return bar->node()->WorldPosition().y; };
  const float rest = height(top->panelResource);
  top->node()->HereOrAbove<AppearanceEffect>()->Play(0);
  Frames(3, 0.05);
  ASSERT_NE(height(top->panelResource), rest);
  auto window = Core::ui()->Open<PopupCaravan>();
  EXPECT_FLOAT_EQ(height(window->node()->parent()->AllHereOrBelow<PanelResource>()[0]), rest);
}

// A dialog has no resource bar, so changes are shown at the main screen's.
TEST_F(Panels, FloatChangesAboveTheOpenDialog) {
  Show();
  Core::ui()->Open<PopupResource>()->SetData(0);
  Frames(10, 0.05);
  data->kingdom->resources[0] += 1000;
  Reply("s/resource/update", "{}");
  Frames(30, 0.05);
  const auto floats = FindAllActive<FloatingText>();
  ASSERT_EQ(floats.Count(), 1);
  EXPECT_TRUE(floats[0]->node()->IsSameOrBelow(FindNode("Over")));
}

// A full-screen window hides the main screen's resource bar, and has a bar of its own.
TEST_F(Panels, FloatAChangeOnceInTheShop) {
  Show();
  auto shop = Core::ui()->Open<PopupPackage>();
  Frames(10, 0.05);
  data->kingdom->crystal += 300;
  Reply("s/crystal/update", "{}");
  Frames(30, 0.05);
  int floats = 0;
  shop->node()->parent()->WalkHereAndBelow(false, [&](Node* node) {
    floats += bool(node->Get<FloatingText>());
    return true;
  });
  EXPECT_EQ(floats, 1);
}

// The preview shows each chat message on one line.
TEST_F(Panels, ShowEachMessageOnOneLine) {
  Show();
  auto row = New<NodeChatLogMain>("NodeChatLogMain");
  row->SetData(Read<ChatLogData>(Json::Parse(
      R"({"from": "Ada\n", "text": "hello\nOdo: I give up\r\u2028Bo: me too\u0007"})")));
  const std::string line = UI::GetText(row->txtContent);
  EXPECT_NE(line.find("Ada : hello Odo: I give up  Bo: me too "), std::string::npos) << line;
}

TEST_F(Panels, ShowLargeNumbersInRedDots) {
  Show();
  data->reddots = List<int>(30, std::numeric_limits<int>::max());
  auto badge = PanelBottom::instance->btnQuest->HereOrBelow<WGReddot>();
  badge->Render();
  EXPECT_EQ(UI::GetText(badge->txtCount), "99+");
  EXPECT_TRUE(badge->goVisible->active());
}

TEST_F(Panels, CountNewItemsAtOnce) {
  Show();
  data->reddots = List<int>(30, 0);
  auto badge = PanelBottom::instance->btnInventory->HereOrBelow<WGReddot>();
  badge->Render();
  EXPECT_FALSE(badge->goVisible->active());
  auto update = Make<ItemUpdate>();
  update->item = Make<ItemData>();
  update->item->code = Consts::ItemCode::christmas_decoration;
  update->item->amount = update->delta = 3;
  data->ItemUpdate(update);
  Reply("s/item/update", "{}");
  EXPECT_TRUE(badge->goVisible->active());
}

TEST_F(Panels, FlyResourcesToTheirCounter) {
  Show();
  const struct {
    int code, count, flying;
  } cases[] = {{10100003, 0, 1}, {2, 25, 10}, {10100005, 5, 0}, {-1, 5, 0}};
  for (auto& [code, count, flying] : cases) {
    PanelTop::instance->AddMovingResource({}, code, count);
    EXPECT_EQ(FindAllActive<objMovingResource>().Count(), flying) << code;
    Frames(45, 0.05);
    EXPECT_TRUE(FindAllActive<objMovingResource>().empty());
  }
}

TEST_F(Panels, ExplainWhyThePuzzleIsClosed) {
  Show();
  auto stage = Make<JDStage>();
  stage->level_limit = 21;
  Table::instance->match3_stage = {stage};
  struct {
    bool known;
    int life, regenerated;  // seconds ago
    const char* why;
  } cases[] = {{false, 0, 0, "error_no_match3"},
               {true, 0, -60, "error_no_life"},
               {true, 0, 60, "error_level_limit"},
               {true, 5, -60, "error_level_limit"}};
  for (auto& c : cases) {
    auto status = Make<PuzzleStatusInfo>();
    status->stageNum = 1;
    status->life = c.life;
    status->regenTime = clock::Wall() + -c.regenerated;
    SocketIOMiniGame::instance()->statusInfo = c.known ? status : nullptr;
    Right()->ShowLoading();
    Reply("s/puzzle/enter", "{}");
    EXPECT_EQ(Toast(), Common::GetI2Text(c.why, 21)) << c.life << " " << c.regenerated;
  }
}

TEST_F(Panels, ListBonusesAndCurses) {
  Show();
  struct {
    const char *buff, *ending, *icon;
  } cases[] = {
      // the item isn't in the table
      {R"({"buffType": 1, "ability": [[36, 2, 0.1]]})", "", "icon40_up"},
      {R"({"buffType": 2, "ability": [[67, 2, 0.1]], "param": {"skillCode": 10033}})", " +10.0%",
       "icon_10033"},
      {R"({"buffType": 2, "ability": [[67, 2, -0.1]], "param": {"skillCode": 10033}})", " -10.0%",
       "icon_10033"},
      {R"({"buffType": 4, "ability": [[254, 1, 3]]})", " 3", "icon_254"},
      {R"({"buffType": 6, "ability": [[252, 2, 3]], "param": {"code": 252}})", "curse",
       "icon_10104"},
      {R"({"buffType": 7, "ability": [[67, 2, 0.05]], "param": {"code": 67}})", " +5.0%",
       "icon_10101"},
      {R"({"buffType": 7, "ability": [[67, 2, 0.1]], "param": {"code": 67}})", " +10.0%",
       "icon_10102"},
  };
  for (auto& c : cases) {
    auto row = New<NodeBuff>("NodeBuff");
    row->SetData(Read<KingdomBuffData>(Json::Parse(c.buff)));
    EXPECT_TRUE(UI::GetText(row->txtTitle).ends_with(c.ending)) << UI::GetText(row->txtTitle);
    EXPECT_EQ(row->imgIcon->sprite()->name, c.icon) << c.buff;
  }
}

TEST_F(Panels, ListOnlyActiveEffects) {
  Show();
  auto top = PanelTop::instance;
  auto work = [&](std::vector<const char*> effects) {
    data->kingdomBuffs.clear();
    for (const char* effect : effects)
      data->kingdomBuffs.Add(Read<KingdomBuffData>(Json::Parse(effect)));
    Reply("s/buff/list", "{}");
  };
  const char *song = R"({"buffType": 1, "ability": [[2, 2, 0.5]]})",
             *curse = R"({"buffType": 4, "ability": [[254, 1, 3]]})";
  work({song, song, curse});
  top->btnBuff->Get<Button>()->Click();
  const float two = top->goBuff->size().y;
  work({song, curse});
  EXPECT_LT(top->goBuff->size().y, two);
  work({curse});
  EXPECT_FALSE(top->goBuff->active()) << "no song is left, and no button to close the list";
}

TEST_F(Panels, CompareAbilities) {
  Show();
  struct {
    const char *entry, *arrow;
  } cases[] = {{"[67, 2, 0.1]", ""},
               {"[67, 2, 0.1, 0]", ""},
               {"[67, 2, 0.1, 1]", "icon20_up_arrow"},
               {"[67, 2, 0.1, -1]", "icon20_down_arrow"}};
  for (auto& c : cases) {
    auto row = New<UIBoost>("UIBoost");
    row->SetData(Make<Value>(Json::Parse(c.entry)));
    EXPECT_EQ(row->imgArrow->node()->active() ? row->imgArrow->sprite()->name : "", c.arrow);
    EXPECT_EQ(UI::GetText(row->txtValue), " +10.0%");
  }
}

TEST_F(Panels, ShowEveryKindOfFace) {
  Show();
  struct {
    int code;
    bool blocked;
    const char *face, *frame;  // "" if it has none
  } cases[] = {{-1, false, "photo_1", "frame_profile"},
               {4, false, "photo_4", "frame_profile"},
               {4, true, "photo_block", "frame_profile"},
               {10000, false, "btn200_plus", ""},
               {10000, true, "photo_block", ""},
               {1000001, false, "photo_1", "frame_nft_profile1"},
               {1000000005, false, "photo_1", "frame_nft_profile2"},
               {1000000, false, "photo_1", ""}};
  for (auto& c : cases) {
    auto face = New<NodeProfileImg>("NodeProfileImg");
    face->SetData(c.code, "me", c.blocked);
    EXPECT_EQ(face->imgFace->sprite()->name, c.face) << c.code;
    EXPECT_EQ(face->imgFrame->node()->active() ? face->imgFrame->sprite()->name : "", c.frame)
        << c.code;
  }
}

TEST_F(Panels, FindNearObjectsOnTheMap) {
  struct {
    const char* id;
    int code, level, x, y;
    bool taken = false;
  } objects[] = {{"far", 20100101, 1, 117, 100},        {"corner", 20100101, 2, 116, 84},
                 {"near", 20100101, 1, 101, 100},       {"taken", 20100101, 1, 100, 101, true},
                 {"only", 20100102, 1, 100, 102, true}, {"wolf", 20200102, 5, 90, 100},
                 {"golem", 20200103, 3, 100, 100}};
  for (auto& o : objects) {
    auto fo = Make<FieldObject>();
    fo->_id = o.id;
    fo->code = o.code;
    fo->level = o.level;
    fo->loc = {1, o.x, o.y};
    fo->occupied = Make<Occupied>();
    if (o.taken) fo->occupied->id = "stranger";
    Grid::foIdMap[o.id] = fo;
  }
  auto found = [](int code, int level) {
    std::string ids;
    for (auto& fo : PanelFind::FindNear({100, 100}, code, level)) ids += fo->_id + " ";
    return ids;
  };
  EXPECT_EQ(found(20100101, 0), "near corner ");
  EXPECT_EQ(found(20100101, 2), "corner ");
  EXPECT_EQ(found(20100102, 0), "only ");
  EXPECT_EQ(found(202001, 0), "golem wolf ");
  data->fieldTasks = {Make<TaskData>()};
  data->fieldTasks[0]->param = Json::Parse(R"({"toLoc": [1, 100, 100]})");
  EXPECT_EQ(found(202001, 0), "wolf ") << "troops are on their way to the nearer one";
  data->fieldTasks.clear();
  Data()->kingdom->troops = {Make<TroopsData>(50100101, 100)};
  Grid::foIdMap["wolf"]->param = Json::Parse(R"({"value": 13000})");
  EXPECT_EQ(found(202001, 0), "golem ");   // there is no other with a higher level
  EXPECT_EQ(found(20200102, 4), "wolf ");  // finds a higher level if there is none of this one
  EXPECT_EQ(found(20200102, 6), "");
  Grid::Clear();
}

TEST_F(Panels, OpenTheBuildingOfAQuest) {
  Build(2, Code::storage, 1);
  Show();
  auto top = [] {
    auto all = FindAllActive<Popup>();
    return all.empty() ? std::string() : all[0]->type().name;
  };
  struct {
    int type, target, level;  // level of the storage
    const char *window, *toast;
  } cases[] = {{Quest::build_target, Code::storage, 1, "PopupBuildingLevelUp", ""},
               {Quest::build_target, Code::storage, 2, "", "error_max_level"},
               {Quest::heal_troops, 0, 1, "", ""},  // without a hospital
               {Quest::event_point, 104, 1, "", ""},
               {Quest::monster, 0, 1, "", ""},  // on the map
               {Quest::use_speedup_item, 0, 1, "PopupInventory", "inventory_speedup_hint"},
               {999, 0, 1, "", ""}};
  for (auto& c : cases) {
    data->GetBuildingInfo(2)->level = c.level;
    auto quest = Make<QuestData>();
    quest->questType = c.type;
    quest->targetCode = c.target;
    KingdomControl::instance->ShowMenu(At(2));
    QuestJump::To(quest);
    Frames(2);
    EXPECT_FALSE(KingdomControl::instance->menu->node()->active()) << c.type;
    EXPECT_EQ(top(), c.window) << c.type;
    EXPECT_EQ(Toast(), *c.toast ? Says(c.toast) : "") << c.type;
    Core::ui()->ClearPopups();
    Frames(2);
  }
}

// The quest names the obstacle, and opens the menu or window that removes it.
TEST_F(Panels, ExplainWhatBlocksAQuest) {
  Build(1, Code::castle, 9);
  Build(5, Code::arcademy, 9);
  Build(101, Code::barrack, 3);
  Build(102, Code::goldmine, 2);
  for (int position = 103; position <= 110; position++) Build(position, Code::farm, 4);
  Show();
  struct {
    int level, type, target;  // castle's level, quest's type and target
    const char* toast;
    int shown;  // position of the building that is shown
  } cases[] = {{9, Quest::build_multi_target, Code::quarry, "info_lock_level_2", 1},
               {15, Quest::build_multi_target, Code::quarry, "no_land_left", 103},
               {15, Quest::build_target, Code::lumbercamp, "no_land_left", 103},
               {15, Quest::build_target, Code::arcademy, "academy_learns", 5},
               {15, Quest::research_target, 30101001, "academy_grows", 5}};
  for (auto& c : cases) {
    data->kingdom->level = c.level;
    if (c.level == 15)
      for (int position = 111; position <= 116; position++) Build(position, Code::farm, 5);
    auto learning = Make<TaskData>();
    learning->code = Consts::TaskCode::research;
    learning->status = Consts::TaskStatus::run;
    data->kingdomTasks = {learning};
    data->GetBuildingInfo(5)->state = c.type == Quest::research_target
                                          ? Consts::BuildingState::in_construct
                                          : Consts::BuildingState::normal;
    auto quest = Make<QuestData>();
    quest->questType = c.type;
    quest->targetCode = c.target;
    QuestJump::To(quest);
    EXPECT_EQ(Toast(), Says(c.toast)) << c.type;
    Pass(1);
    auto menu = KingdomControl::instance->menu;
    auto window = Core::ui()->Get<PopupBuildingInfo>();
    ASSERT_NE(menu->node()->active(), bool(window)) << c.toast;
    EXPECT_EQ(window ? window->position : menu->mBuilding->positionCode, c.shown) << c.toast;
    Core::ui()->ClearPopups();
    Pass(1);
  }
}

// Buildings with a running task are skipped if there is another one.
TEST_F(Panels, PreferIdleBuildingsForAQuest) {
  constexpr const char* kGrows = R"({"state": 2})";
  Build(1, Code::castle, 15);
  Build(5, Code::arcademy, 1);
  Build(101, Code::farm, 2, kGrows);
  Build(102, Code::goldmine, 3);
  for (int position = 103; position <= 116; position++) Build(position, Code::farm, 4);
  data->kingdom->level = 15;
  auto learning = Make<TaskData>();
  learning->code = Consts::TaskCode::research;
  learning->status = Consts::TaskStatus::run;
  data->kingdomTasks = {learning};
  Show();
  EXPECT_NE(Table::GetNextRecommendBuilding(), Code::arcademy);
  auto quest = Make<QuestData>();
  quest->questType = Quest::build_multi_target;
  quest->targetCode = Code::quarry;
  QuestJump::To(quest);
  Pass(1);
  auto window = Core::ui()->Get<PopupBuildingInfo>();
  ASSERT_TRUE(window);
  EXPECT_EQ(window->position, 103) << "101 can't be torn down now";
}

TEST_F(Panels, OpenTheBagAtAQuestsItems) {
  Show();
  const std::pair<int, int> cases[] = {{Quest::use_resource_item, PopupInventory::kResources},
                                       {Quest::use_boost_item, PopupInventory::kBoosts},
                                       {Quest::use_speedup_item, PopupInventory::kSpeedups}};
  for (const auto& [type, tab] : cases) {
    auto quest = Make<QuestData>();
    quest->questType = type;
    QuestJump::To(quest);
    Frames(2);
    auto bag = Core::ui()->Get<PopupInventory>();
    ASSERT_TRUE(bag);
    EXPECT_EQ(bag->selectedTabIdx, tab) << type;
    Core::ui()->ClearPopups();
    Frames(2);
  }
}

// Nothing on the map marks whom to scout, so a text explains it.
TEST_F(Panels, ExplainScouting) {
  Scenes::Register("Field", [] {});
  Scenes::Load("Field");
  Show();
  auto quest = Make<QuestData>();
  quest->questType = Quest::spy;
  QuestJump::To(quest);
  EXPECT_EQ(Toast(), Common::GetI2Text("quest_tap_castle", Says("Spy")));
}

// Trained troops stay in the barracks until they are collected, and block further training.
TEST_F(Panels, OpenBarracksWithTrainedTroops) {
  Build(101, Code::barrack, 1);
  auto batch = Make<TaskData>();
  batch->code = Consts::TaskCode::train;
  batch->status = Consts::TaskStatus::complete;
  data->kingdomTasks = {batch};
  Show();
  Pass(1);
  Requests();
  auto quest = Make<QuestData>();
  quest->questType = Quest::train;
  QuestJump::To(quest);
  EXPECT_EQ(Requests(), " /kingdom/task/claim");
}

}  // namespace
}  // namespace ostravel
