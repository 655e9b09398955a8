// Sends random requests on a bad connection, while neighbours act, too. Then the client logs in
// again while the world stands still, and its earlier state must equal the server's. So missing
// pushes, and pushes that the client ignores, are found.
#include "end_to_end/seeded.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "field/grid.h"
#include "harness/differences.h"
#include "net/network.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/chain_state.h"
#include "state/city_records.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Requests. The value of each member is a number, one of several, or any value from the client's
// state or another reply.
const std::vector<const char*> kOrders = {
    // --- the city
    "/kingdom/building/upgrade position=kingdom.buildings.position instant=0-1",
    "/kingdom/building/build position=101-116 buildingCode=40100201-40100205 instant=0-1",
    "/kingdom/building/demolish position=101-116",
    "/kingdom/resource/harvest position=kingdom.buildings.position",
    "/kingdom/task/claim position=kingdom.buildings.position",
    "/kingdom/task/cancel taskId=tasks._id",
    "/kingdom/task/speedup taskId=tasks._id code=10103001-10103009 amount=1-3 isBuy=0-1",
    "/kingdom/barrack/train troopCode=kingdom.troops.code amount=1-300 instant=0-1",
    "/kingdom/barrack/promote troopCode=50100102 amount=1-50 instant=0-1",
    "/kingdom/hospital/recover",
    "/kingdom/heal/speedup code=10103001-10103009 amount=1-3 isBuy=0-1", "/kingdom/heal/instant",
    "/kingdom/arcademy/research researchCode=30101001-30101027 instant=0-1",
    "/kingdom/arcademy/research researchCode=30102001-30102017 instant=0-1", "/kingdom/wall/repair",
    "/kingdom/wall/extinguish",
    // --- items
    "/item/use code=items.code amount=1", "/item/use code=items.code amount=1-3",
    "/item/buyuse code=/kingdom/shop/items/list.allShopItems.code amount=1",
    "/item/freechest type=0-2",
    "/kingdom/shop/items/buy code=/kingdom/shop/items/list.allShopItems.code amount=1-3",
    "/kingdom/caravan/buy caravanItemId=/kingdom/caravan/list.caravan.items._id",
    "/kingdom/vip/claim",
    "/kingdom/vipshop/buy code=/kingdom/vipshop/list.vipShop.items.code amount=1",
    "/kingdom/treasure/upgrade itemCode=treasures.code",
    "/kingdom/treasure/equip itemId=treasures._id equip=0-1", "/kingdom/treasure/page page=0-2",
    "/kingdom/treasure/skill/upgrade itemId=treasures._id skillIdx=0-2",
    "/kingdom/skin/equip itemId=/kingdom/skin/list.skins._id", "/event/roulette/spin",
    // --- the lord and his dragons
    "/lord/mastery/train code=11001-11004", "/lord/mastery/reset", "/skill/use code=10001-10036",
    "/kingdom/profile/change/name name=Arthur", "/kingdom/profile/change/face faceCode=1-5",
    "/kingdom/profile/troops/dismiss code=kingdom.troops.code amount=1-5",
    "/quest/claim code=story.code", "/drago/lair/join dragoId=/nft/drago/list.dragos._id",
    "/drago/lair/leave dragoId=/nft/drago/list.dragos._id",
    "/drago/lair/defense/in dragoId=/nft/drago/list.dragos._id",
    "/drago/lair/defense/out dragoId=/nft/drago/list.dragos._id",
    "/drago/fusion dragoId=/nft/drago/list.dragos._id",
    // --- the map
    "/field/march/start marchType=1 toLoc=near.fields.loc marchTroops=army",
    "/field/march/start marchType=5 toLoc=near.monsters.loc marchTroops=army",
    "/field/march/start marchType=6 toLoc=near.castles.loc",
    "/field/march/start marchType=2 toLoc=near.castles.loc marchTroops=army",
    "/field/march/start marchType=7 toLoc=near.castles.loc marchTroops=army",
    "/field/rally/start marchType=5 toLoc=near.monsters.loc marchTroops=army rallyTime=5",
    "/field/march/return moId=marches.param.moId", "/field/march/boost moId=marches.param.moId",
    "/field/teleport", "/kingdom/bookmark/add name=Home loc=near.fields.loc mark=0-2",
    "/kingdom/bookmark/remove loc=kingdom.bookmarks.loc",
    // --- other players
    "/kingdom/block targetKingdomId=/alliance/members/list.members.members.kingdomId",
    "/mail/send toIds=/alliance/members/list.members.members.kingdomId subject=Hello "
    "content=Hello",
    "/mail/claim/all category=0-3", "/mail/delete/all category=0-3", "/alliance/leave",
    "/alliance/join allianceId=/alliance/search.alliances._id", "/alliance/help/all",
    "/alliance/gift/claim/all",
    "/alliance/shop/buy code=/alliance/shop/list.allianceShopItems.code amount=1",
    "/alliance/research/donate code=/alliance/research/list.researches.code method=0-1",
    "/alliance/member/rank memberKingdomId=/alliance/members/list.members.members.kingdomId "
    "rank=1-3"};

// Other events: a test hook of the server and its arguments.
using Hooks = std::vector<std::pair<const char*, const char*>>;
const Hooks kNews = {{"visit", R"({"marchType": 2})"},
                     {"visit", R"({"marchType": 6})"},
                     {"visit", R"({"marchType": 7})"},
                     {"friend", "{}"},
                     {"crown", "{}"},
                     {"state", R"({"packed": true})"}};
const Hooks kTroubles = {{"answer", R"({"path": "*", "late": 300})"},
                         {"answer", R"({"path": "*", "late": 900, "times": 3})"},
                         {"answer", R"({"path": "*", "lost": true})"},
                         {"answer", R"({"path": "*", "unheard": true, "times": 2})"},
                         {"answer", R"({"path": "*", "status": 500})"}};

// Values that may differ.
const std::set<std::string> kBesides = {
    // Grows or heals each second: the client computes it from its start time.
    "kingdom buildings harvested", "kingdom buildings lastHarvested",
    "kingdom buildings param wounded", "kingdom buildings param cured",
    // Members donate all the time, and the server adds it up on request.
    "kingdom alliance exp", "kingdom alliance level",
    // Refetched one second after its end.
    "war startDate", "war endDate",
    // Not used, or used only by windows that refetch it.
    "kingdom alliance power", "kingdom buildings builded", "kingdom todayRP",
    "kingdom vip pledging", "items equipped", "worn treasures item equipped", "events reddot",
    // Cached rows of tables.
    "items _jdItem", "treasures _jdItem", "worn treasures item _jdItem"};

struct TrueStore : Seeded {
  // The client's whole state, except for what windows refetch when they open.
  static Json Known() {
    auto store = DataManager::instance;
    auto quests = SessionState<QuestState>();
    auto alliance = SessionState<AllianceState>()->myAllianceInfo;
    std::erase_if(store->kingdom->troops, [](const auto& troop) { return troop->amount == 0; });
    for (auto& mark : store->kingdom->bookmarks) mark->_id.clear();  // compared by their places
    Json all = Json::Object();
    auto add = [&all](const char* name, const auto& value) { all.Set(name, Write(value)); };
    add("kingdom", store->kingdom);
    add("blocked", store->blockUserIds);
    add("puzzle", store->match3Info);
    add("buffs", store->kingdomBuffs);
    add("alarms", store->alarms);
    add("reddots", store->reddots);
    add("marches", store->fieldTasks);
    add("tasks", store->kingdomTasks);
    add("items", store->items);
    add("treasures", store->treasures);
    add("worn treasures", store->equippedTreasures);
    add("dragons", SessionState<ChainState>()->dragos);
    add("war", SessionState<ContestState>()->cvcEventOpen);
    add("story", quests->mainQuest);
    add("events", quests->events);
    add("wheel", quests->rouletteEventOpen);
    add("offers", SessionState<ShopState>()->popupPkgs);
    return all.Set("treasure page", store->treasurePage)
        .Set("rank", alliance && alliance->my ? alliance->my->rank : 0)
        .Set("fire", store->wall ? store->wall->fireType : 0);
  }

  // --- other values for requests
  static Json Near() {
    Json fields = Json::Array(), monsters = Json::Array(), castles = Json::Array();
    const Vec2 home = DataManager::instance->kingdom->GetLoc();
    for (auto& [id, fo] : Grid::foIdMap) {
      if ((Vec2{float(fo->x()), float(fo->y())} - home).Length() > 15) continue;
      Json* kind = fo->IsResource()  ? &fields
                   : fo->IsMonster() ? &monsters
                   : fo->IsKingdom() ? &castles
                                     : nullptr;
      if (kind) kind->Add(Json::Object().Set("loc", Write(fo->loc)));
    }
    return Json::Object().Set("fields", fields).Set("monsters", monsters).Set("castles", castles);
  }
  Json Army() {
    Json army = Json::Array();
    for (auto& troop : DataManager::instance->kingdom->troops)
      army.Add(Json::Object().Set("code", troop->code).Set("amount", 1 + Any(troop->amount / 4)));
    return army;
  }
  void AskForWares() {
    for (const char* path :
         {"/kingdom/shop/items/list", "/kingdom/caravan/list", "/kingdom/vipshop/list",
          "/kingdom/skin/list", "/nft/drago/list", "/alliance/members/list", "/alliance/search",
          "/alliance/shop/list", "/alliance/research/list"})
      Network::Send(path, Json::Object())
          ->answers.Add(Callback<const std::string&, const JSONObject&>::Detached(
              [this](const std::string& asked, const JSONObject& reply) {
                wares.Set(asked, reply);
              }));
    Rest();
  }
  Json One(const std::string& source, const Json& known) {
    int least = 0, most = 0;
    const int numbers = std::sscanf(source.c_str(), "%d-%d", &least, &most);
    if (numbers > 0) return numbers == 2 ? least + Any(most - least + 1) : least;
    if (source.find('.') == std::string::npos && !known[source]) return source;
    Json at = known;
    for (const std::string& name : Split(source, '.')) {
      if (at.IsArray()) at = at[Any(at.Count())];
      at = at[name];
    }
    return at;
  }

  // --- actions
  void Order(const std::string& order) {
    const List<std::string> parts = Split(order, ' ');
    Json known = Known().Set("near", Near()).Set("army", Army());
    wares.Each([&](const std::string& path, const Json& reply) { known.Set(path, reply); });
    Json members = Json::Object();
    for (int i = 1; i < parts.Count(); i++) {
      const List<std::string> member = Split(parts[i], '=');
      const Json one = One(member[1], known);
      if (!one) return;  // the player has none
      members.Set(member[0], one);
    }
    const auto sent = Network::Order(parts[0], members);
    if (!sent) return;
    Note(parts[0] + " " + members.Text());
    sent->answers.Add(Callback<const std::string&, const JSONObject&>::Detached(
        [order](const std::string&, const JSONObject& reply) {
          EXPECT_NE(reply["err"]["code"].Str(), "wrong_key") << order;
        }));
  }
  // Every other kingdom has a good connection, since any lost request makes the client refetch
  // everything.
  void Happen() {
    const Hooks& all = seed % 2 || Any(2) ? kNews : kTroubles;
    const auto& [hook, how] = all[size_t(Any(int(all.size())))];
    Note(std::string(hook) + " " + how);
    play.Tell(hook, Json::Parse(how));
  }
  void Do() {
    const int what = Any(100);
    if (what < 8) return Happen();
    if (what < 11) return Core::ui()->ClearPopups();
    if (what < 13)
      return Scenes::Active() == "Field" ? GameSceneManager::GoKingdom()
                                         : GameSceneManager::GoField();
    if (what < 16) return play.Later(Any(60));
    Order(kOrders[size_t(Any(int(kOrders.size())))]);
  }

  // Waits until all requests have their replies.
  void Rest() {
    int still = 0;
    EXPECT_TRUE(play.Until([&] {
      still = Network::instance->lstRequest.empty() ? still + 1 : 0;
      return still > 50;
    }));
  }
  void LogInAnew() {
    GameSceneManager::GoTitle();
    ASSERT_TRUE(play.ToTitle());
    ASSERT_TRUE(play.Tap("goGuest"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
    Rest();
  }

  Json wares = Json::Object();  // replies, by path
};

TEST_F(TrueStore, EqualsTheServersState) {
  harness::AllowFailure("not Base64");  // an invalid reply
  do {
    play.Tell("alliance", Json::Object().Set("rank", 4));
    play.Tell("wallet");
    State(R"({"resources": [90000000, 90000000, 90000000, 90000000], "crystal": 900000,
        "buildings": {"1": 20, "2": 19, "5": 19, "6": 18, "8": 9, "10": [40100110, 16],
            "101": [40100201, 9], "102": [40100202, 7], "104": [40100205, 3]},
        "troops": {"50100101": 5000, "50100102": 900, "50100201": 800},
        "wounded": [[{"code": 50100101, "amount": 900}], [{"code": 50100201, "amount": 70}]],
        "lord": {"level": 20, "point": 20}, "items": {"10104140": 5000, "10104137": 5000000}})");
    AskForWares();
    for (int i = 0; i < 100; i++) {
      Do();
      play.For(0.04 * Any(20));
    }
    play.Tell("calm");
    play.Tell("quiet");  // neighbours greet new players
    play.For(5);
    play.HoldWorld(true);
    Rest();
    const Json before = Known();
    LogInAnew();
    Expect(harness::Differences(before, Known(), kBesides));
    play.HoldWorld(false);
  } while (!HasFatalFailure() && Next());
}

}  // namespace
}  // namespace ostravel
