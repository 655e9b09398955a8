// Sends random requests on a bad connection, while neighbours act, too. Then the client logs in
// again while the world stands still, and its earlier state must equal the server's. So missing
// pushes, and pushes that the client ignores, are found.
// OSTRAVEL_TALLY=1 shows how often each mutation succeeded, and how it was refused: one that never
// succeeds tests nothing.
#include "chain/wallet_manager.h"
#include "end_to_end/seeded.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "field/grid.h"
#include "harness/differences.h"
#include "net/network.h"
#include "puzzle/socket_io_mini_game.h"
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

// Mutations. Each member is a number, a random number of a range, or a random one of what the game
// or a reply names: "tasks._id". A path that ends with a dot takes the element itself.
constexpr const char* kHouseDragon = "/drago/lair/join dragoId=/nft/drago/list.dragos._id";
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
    // --- the lord
    "/lord/mastery/train code=11001-11004", "/lord/mastery/reset", "/skill/use code=10030-10033",
    "/skill/use code=10001", "/skill/use code=10023", "/kingdom/profile/change/name name=Arthur",
    "/kingdom/profile/change/face faceCode=1-5",
    "/kingdom/profile/troops/dismiss code=kingdom.troops.code amount=1-5",
    "/quest/claim code=story.code",
    // --- treasures
    "/kingdom/treasure/upgrade itemCode=10501001-10501010",
    "/kingdom/treasure/upgrade itemCode=10504001-10504013",
    "/kingdom/treasure/exchange itemCode=treasures.code amount=1-40",
    "/kingdom/treasure/skill/upgrade itemId=treasures._id skillIdx=0-1",
    // --- dragons
    kHouseDragon, "/drago/fusion dragoId=dragons._id", "/drago/lair/leave dragoId=dragons._id",
    "/drago/lair/defense/in dragoId=dragons._id", "/drago/lair/defense/out dragoId=dragons._id",
    "/nft/item/prepareDragoMint dragoId=dragons._id itemCode=10101021",
    "/nft/item/cancelDragoMint dragoId=dragons._id",
    "/nft/item/claimDragoMint dragoId=dragons._id wallet=metamask",
    "/nft/drago/extract wallet=metamask tokenId=dragons.tokenId",
    "/field/march/start marchType=5 toLoc=near.monsters.loc marchTroops=army "
    "dragoId=dragons._id",
    // --- the wallet and its tokens
    "/auth/wallet/verify wallet=metamask", "/auth/wallet/unlink",
    "/auth/wallet/network/change network=eth", "/auth/wallet/network/change network=polygon",
    "/nft/dst/exchange amount=1-5", "/nft/dst/take itemId=dov._id amount=1-500",
    "/nft/osva/take itemId=osva._id network=1-2", "/kingdom/dsavip/pledging amount=10000-900000",
    "/kingdom/dsavip/pledging amount=-500",
    "/kingdom/dsavipshop/buy code=/kingdom/dsavipshop/list.dsaVipShop.items.code amount=1",
    "/nft/item/mint wallet=metamask itemCode=10101019-10101021",
    "/nft/item/mint wallet=metamask nftItemId=/nft/item/list.items._id",
    "/nft/item/mint/cancel nftItemId=/nft/item/list.items._id",
    "/nft/item/use wallet=metamask tokenId=/nft/item/list.items.tokenId",
    "/nft/skin/take wallet=metamask itemId=/kingdom/skin/list.skins._id",
    "/nft/skin/put wallet=metamask itemId=/nft/skin/list.skins._id",
    "/nft/pkg/use wallet=metamask tokenId=/nft/pkg/list.pkgs.",
    "/land/resource/take wallet=metamask itemCode=10101019-10101021",
    "/land/resource/use wallet=metamask tokenId=/land/myresources.myResources.tokenId",
    "/land/claim/resources landId=/land/mylands.myLands.landId", "/land/claim/resources/all",
    "/item/use/devpoint landId=/land/mylands.myLands.landId code=10104020 amount=1",
    // --- contests
    "/event/cvc/enter", "/event/cvc/leave", "/event/bf/enter worldId=10101-10102",
    "/event/bf/leave", "/event/claim/cvc/point/reward cvcEventId=war._id type=0-2 level=1-3",
    "/field/march/start marchType=2 toLoc=/field/worldmap/shrines.objects.loc marchTroops=army",
    "/field/shrine/medalshop/buy foId=council._id code=10104022-10104026",
    "/shrine/skill/use code=35-36", "/shrine/tax/change tax=10-50",
    "/shrine/title/change code=102-113 "
    "targetKingdomId=/alliance/members/list.members.members.kingdomId",
    "/shrine/bounty/give code=1-3 "
    "targetKingdomId=/alliance/members/list.members.members.kingdomId",
    // --- the map
    "/field/march/start marchType=1 toLoc=near.fields.loc marchTroops=army",
    "/field/march/start marchType=5 toLoc=near.monsters.loc marchTroops=army",
    "/field/march/start marchType=6 toLoc=near.castles.loc",
    "/field/march/start marchType=2 toLoc=near.castles.loc marchTroops=army",
    "/field/march/start marchType=7 toLoc=near.friends.loc marchTroops=army",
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
    "rank=1-3",
    "/alliance/research/donateAll code=/alliance/research/list.researches.code",
    "/alliance/research/recommend researchCode=/alliance/research/list.researches.code",
    "/alliance/shop/supply code=/alliance/shop/supply/list.items.code amount=1-9",
    "/alliance/poll/create subject=Feast options=answers processTime=28800",
    "/alliance/poll/vote pollId=/alliance/poll/list.polls._id optionIdx=0-1",
    "/alliance/medal/distribute members=medals"};

// Events that requests don't cause: a test hook of the server and its arguments.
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
    // Read only while the castle is out
    "kingdom bf worldId",
    // Not used, or used only by windows that refetch it.
    "dragons owner", "kingdom alliance leaderKingdom", "kingdom alliance leaderKingdomId",
    "kingdom alliance power", "kingdom buildings builded", "kingdom todayRP",
    "kingdom vip pledging", "items equipped", "worn treasures item equipped",
    "worn treasures item piece", "events reddot",
    // Cached rows of tables.
    "items _jdItem", "treasures _jdItem", "worn treasures item _jdItem"};

struct TrueStore : Seeded {
  // The client's whole state, except for what windows refetch when they open.
  static Json Known() {
    auto store = Data();
    auto quests = SessionState<QuestState>();
    auto alliance = SessionState<AllianceState>()->myAllianceInfo;
    std::erase_if(store->kingdom->troops, [](const auto& troop) { return troop->amount == 0; });
    for (auto& mark : store->kingdom->bookmarks) mark->_id.clear();  // compared by their places
    Json all = Json::Object();
    auto add = [&all](const char* name, const auto& value) {
      if constexpr (requires { Write(value); })
        all.Set(name, Write(value));
      else
        all.Set(name, WriteNonEmptyFields(value));
    };
    add("kingdom", store->kingdom);
    add("blocked", store->blockUserIds);
    add("buffs", store->kingdomBuffs);
    add("alarms", store->alarms);
    add("reddots", store->reddots);
    add("marches", store->fieldTasks);
    add("tasks", store->kingdomTasks);
    add("items", store->items);
    add("treasures", store->treasures);
    add("worn treasures", store->equippedTreasures);
    add("dragons", SessionState<ChainState>()->dragos);
    add("campaign", SessionState<ChainState>()->klaytnEventOpen);
    add("war", SessionState<ContestState>()->cvcEventOpen);
    add("story", quests->mainQuest);
    add("events", quests->events);
    add("wheel", quests->rouletteEventOpen);
    add("offers", SessionState<ShopState>()->popupPkgs);
    return all.Set("treasure page", store->treasurePage)
        .Set("wallet", Core::wallet()->publicKey)
        .Set("network", Core::wallet()->certified() ? Core::wallet()->network : 0)
        .Set("rank", alliance && alliance->my ? alliance->my->rank : 0)
        .Set("fire", store->wall ? store->wall->fireType : 0);
  }

  // --- other values for requests
  static Json Near() {
    Json fields = Json::Array(), monsters = Json::Array(), castles = Json::Array(),
         friends = Json::Array();
    const auto& me = *Data()->kingdom;
    for (auto& [id, fo] : Grid::foIdMap) {
      const Json one = Json::Object().Set("loc", Write(fo->loc));
      const bool isFriend = fo->IsKingdom() && fo->occupied && !me.allianceId.empty() &&
                            fo->occupied->allianceId == me.allianceId;
      if (isFriend && fo->_id != me.fieldObjectId) friends.Add(one);
      if ((Vec2{float(fo->x()), float(fo->y())} - me.GetLoc()).Length() > 15) continue;
      Json* kind = fo->IsResource()  ? &fields
                   : fo->IsMonster() ? &monsters
                   : fo->IsKingdom() ? &castles
                                     : nullptr;
      if (kind) kind->Add(one);
    }
    return Json::Object()
        .Set("fields", fields)
        .Set("monsters", monsters)
        .Set("castles", castles)
        .Set("friends", friends);
  }
  Json Army() {
    Json army = Json::Array();
    for (auto& troop : Data()->kingdom->troops)
      army.Add(Json::Object().Set("code", troop->code).Set("amount", 1 + Any(troop->amount / 4)));
    return army;
  }
  // All that members of mutations are taken from
  Json Choices() {
    auto store = Data();
    const Json medals = Json::Object().Set("kingdomId", store->kingdom->_id).Set("delta", 2);
    Json all = Known()
                   .Set("near", Near())
                   .Set("army", Army())
                   .Set("council", council)
                   .Set("dov", WriteNonEmptyFields(store->GetItemData(10104137)))
                   .Set("osva", WriteNonEmptyFields(store->GetItemData(10104136)))
                   .Set("medals", Json::Array().Add(medals))
                   .Set("answers", Json::Parse(R"(["Yes!", "No!"])"));
    lists.Each([&](const std::string& path, const Json& reply) { all.Set(path, reply); });
    return all;
  }
  void FetchLists() {
    for (const char* path :
         {"/kingdom/shop/items/list", "/kingdom/caravan/list", "/kingdom/vipshop/list",
          "/kingdom/skin/list", "/nft/drago/list", "/alliance/members/list", "/alliance/search",
          "/alliance/shop/list", "/alliance/research/list", "/kingdom/dsavipshop/list",
          "/nft/item/list", "/nft/skin/list", "/nft/pkg/list", "/land/myresources", "/land/mylands",
          "/field/worldmap/shrines", "/alliance/shop/supply/list", "/alliance/poll/list"})
      if (const auto sent = Network::Send(path, Json::Object()))
        sent->answers.Add(Listener::Detached(
            [this](const std::string& asked, const JSONObject& reply, const Ref<cRequest>&) {
              if (reply["result"].Bool()) lists.Set(asked, reply);
            }));
  }
  Json One(const std::string& source, const Json& known) {
    int least = 0, most = 0;
    const int numbers = std::sscanf(source.c_str(), "%d-%d", &least, &most);
    if (numbers > 0) return numbers == 2 ? least + Any(most - least + 1) : least;
    if (source.find('.') == std::string::npos && !known[source]) return source;
    Json at = known;
    for (const std::string& name : Split(source, '.')) {
      if (at.IsArray()) at = at[Any(at.Count())];
      if (!name.empty()) at = at[name];
    }
    return at;
  }

  // --- actions
  void Order(const std::string& order) {
    const List<std::string> parts = Split(order, ' ');
    const Json known = Choices();
    Json members = Json::Object();
    for (int i = 1; i < parts.Count(); i++) {
      const List<std::string> member = Split(parts[i], '=');
      const Json one = One(member[1], known);
      if (!one) return;  // the player has none
      members.Set(member[0], one);
    }
    const auto sent = Network::SendMutationOrNull(parts[0], members);
    if (!sent) return;
    Note(parts[0] + " " + members.Serialize());
    sent->answers.Add(Listener::Detached(
        [this, order](const std::string&, const JSONObject& reply, const Ref<cRequest>&) {
          EXPECT_NE(reply["err"]["code"].Str(), "wrong_key") << order;
          hasPage |= reply.Has("txCode") || reply.Has("verifyId");
          const std::string refusal = reply["err"]["code"].Str();
          if (!reply["noAnswer"].Bool()) tally[order][refusal.empty() ? "ok" : refusal]++;
        }));
  }
  // Signs, cancels or fails the transaction on the open signing page, at random
  void Sign() {
    const char* const ends[] = {"sign", "sign", "sign", "fail", "cancel"};
    const Json how =
        Json::Object().Set("how", ends[Any(5)]).Set("seconds", Any(5)).Set("idle", true);
    Note("sign " + how.Serialize());
    play.Tell("sign", how);
  }
  // Each call does the next step: connects to the puzzle, starts a stage, or ends it.
  void PlayPuzzle() {
    auto puzzle = SocketIOMiniGame::instance();
    if (!puzzle->HasSocket() || !puzzle->StatusInfo()) return puzzle->Connect();
    if (puzzle->Waits()) return;
    const bool wins = Any(3);
    Note(inStage ? "puzzle ends " + std::to_string(wins) : "puzzle starts");
    std::exchange(inStage, !inStage) ? puzzle->PuzzleStageEnd(wins) : puzzle->PuzzleStageStart();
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
    if (what < 18) return PlayPuzzle();
    // Half of what he does is about one subject, whose mutations stand side by side in the table.
    const int all = int(kOrders.size()), place = Any(2) ? Any(all) : favourite + Any(12);
    Order(kOrders[size_t(place % all)]);
  }

  // Waits until all requests have their replies.
  void Rest() {
    int still = 0;
    EXPECT_TRUE(play.Until([&] {
      const bool waits =
          !Network::instance->lstRequest.empty() || SocketIOMiniGame::instance()->Waits();
      still = waits ? 0 : still + 1;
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

  ~TrueStore() override {
    if (!Setting("OSTRAVEL_TALLY", 0)) return;
    for (const char* order : kOrders) {
      std::fprintf(stderr, "%s:", order);
      for (auto& [reply, times] : tally[order])
        std::fprintf(stderr, " %s %d", reply.c_str(), times);
      std::fprintf(stderr, "\n");
    }
  }

  Json lists = Json::Object();  // replies to queries, by path
  Json council;                 // the shrine in the middle of the world
  bool hasPage = false;         // a page is open on which he is to sign
  bool inStage = false;         // of the puzzle
  int favourite = 0;            // the first mutation about what he likes most
  std::map<std::string, std::map<std::string, int>> tally;  // of replies, by mutation
};

TEST_F(TrueStore, EqualsTheServersState) {
  harness::AllowFailure("not Base64");  // an invalid reply
  do {
    dynamic_cast<DesktopHost&>(TheHost()).open_links = false;
    play.Tell("alliance", Json::Object().Set("rank", Any(2) ? 99 : 4));
    play.Tell("crown");
    council = play.Tell("siege", Json::Object().Set("code", 101))["fo"];
    if (Any(2)) play.Tell("war");
    play.Tell("battlefield");
    play.Tell("wallet");
    State(R"({"resources": [90000000, 90000000, 90000000, 90000000], "crystal": 900000,
        "buildings": {"1": 20, "2": 19, "4": 20, "5": 19, "6": 18, "8": 9, "10": [40100110, 16],
            "101": [40100201, 9], "102": [40100202, 7], "104": [40100205, 3]},
        "troops": {"50100101": 5000, "50100102": 900, "50100201": 800},
        "wounded": [[{"code": 50100101, "amount": 900}], [{"code": 50100201, "amount": 70}]],
        "lord": {"level": 20, "point": 20}, "items": {"10104140": 5000, "10104137": 5000000,
            "10104136": 500, "10104082": 5000, "10104001": 9, "10502001": 1, "10504002": 1,
            "10601001": 500, "10601002": 500, "10604001": 500, "10104028": 500, "10104027": 500,
            "10104023": 500},
        "researches": {"30101004": 1},
        "skills": {"10001": 1, "10023": 1, "10030": 1, "10031": 1, "10032": 1, "10033": 1}})");
    lists = Json::Object();
    inStage = false;
    FetchLists();
    Rest();
    for (int i = 0; i < 4; i++) Order(kHouseDragon);
    favourite = Any(int(kOrders.size()));
    for (int i = 0; i < 100; i++) {
      Do();
      if (std::exchange(hasPage, false)) Sign();
      if (i % 25 == 24) FetchLists();
      play.For(0.04 * Any(20));
    }
    play.Tell("calm");
    play.Tell("quiet");  // neighbours greet new players
    play.For(5);
    play.HoldWorld(true);
    WaitForPushes("kingdom", "/alliance/title");
    Rest();
    const Json before = Known();
    LogInAnew();
    Expect(harness::Differences(before, Known(), kBesides));
    play.HoldWorld(false);
  } while (!HasFatalFailure() && Next());
}

}  // namespace
}  // namespace ostravel
