// Lands on the world map, in their owner's list, and in the wallet.
#include "chain/land_lists.h"
#include "chain/popup_land_info.h"
#include "chain/popup_land_mode.h"
#include "chain/popup_pick_color.h"
#include "chain/wallet_manager.h"
#include "end_to_end/on_map.h"
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/ui/pointer.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/popup_world_map.h"
#include "profile/popup_kingdom_profile.h"
#include "quest/popup_roulette.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_text_input.h"
#include "ui/tabs.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct OwnLands : OnMap {
  void SetUp() override {
    isAlone = true;
    OnMap::SetUp();
    play.Tell("wallet");
  }
  void TapAt(Vec2 place) {
    pointer::QueuePress(0, Screen::ToPixels(place));
    play.For(0.05);
    pointer::QueueRelease(0, Screen::ToPixels(place));
    play.For(0.5);
  }
  // Opens the profile's tab of lands.
  void OpenList() {
    auto profile = Core::ui()->Open<PopupKingdomProfile>();
    profile->SetMyProfile(0);
    play.For(0.3);
    profile->mPopupBase->SetSelectTabIdx(4);
    EXPECT_TRUE(play.Until([&] { return play.Sees("PanelProfileLand/NodeProfileLand"); }));
    play.For(0.5);
  }
  static Ref<LandInfoData> First() { return SessionState<LandState>()->lands[0]; }
  // The latest request to this path.
  std::string Sent(const std::string& path) {
    std::string text;
    const Json all = play.Tell("requests", Json::Object().Set("path", path));
    for (int i = seen[path]; i < all.Count(); ++i) text += all[i]["ask"].Serialize();
    seen[path] = all.Count();
    return text;
  }
  std::map<std::string, int> seen;
};

TEST_F(OwnLands, OpenFromTheWorldMapAndReturn) {
  const float zoom = Grid::zoom;
  Core::ui()->Open<PopupWorldMap>();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("btnOverlays[0]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("OverlayLand/ownmap"); }));
  play.For(0.5);
  play.Picture("lands_world");
  auto map = Core::ui()->Get<PopupWorldMap>();
  for (auto& [how, zoom] :
       std::map<std::string, float>{{"far", map->ZOOM_MIN}, {"near", map->ZOOM_MAX}}) {
    map->SetZoom({}, zoom);
    play.For(0.3);
    play.Picture("lands_" + how);
  }
  map->SetZoom({}, 1);
  TapAt({20, 20});
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelLandInfo/NodeLandAttribute"); }));
  play.For(0.5);
  play.Picture("lands_bubble");
  ASSERT_TRUE(play.Tap("panelLandInfo/goSee"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelLandInfo/NodeLandAttribute"); }));
  play.For(1);
  play.Picture("land_mode");
  const Vec2 before = Grid::center;
  EXPECT_FALSE(play.Sees("PopupWorldMap") || play.Sees("btnField"));
  ASSERT_TRUE(play.Tap("btnRight"));
  play.For(1);
  EXPECT_EQ(Grid::center - before, (Vec2{8, 0}));
  ASSERT_TRUE(play.Tap("PopupLandMode/btnClose"));
  play.For(0.7);
  EXPECT_TRUE(play.Sees("PopupWorldMap"));
  EXPECT_FALSE(play.Sees("PopupLandMode"));
  EXPECT_EQ(map->objHudMap->position().xy(), Grid::center * map->SCALE - map->CENTER)
      << "the pin has come along";

  // The back key closes the window of the plot and the map behind it.
  TapAt({20, 20});
  ASSERT_TRUE(play.Tap("panelLandInfo/goSee"));
  play.For(1);
  Core::ui()->ClosePopup();
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupWorldMap") || play.Sees("PopupLandMode"));
  EXPECT_TRUE(play.Sees("btnQuest"));

  // The map's button opens the land in the middle of the view.
  const Vec2 here = Data()->kingdom->GetLoc();
  FieldControl::instance->SetGrid(here);
  ASSERT_TRUE(play.Tap("btnLand"));
  play.For(1);
  play.Picture("land_mode_here");
  EXPECT_TRUE(play.Sees("PopupLandMode"));
  EXPECT_LT((Grid::center - here).Length(), 8);
  ASSERT_TRUE(play.Tap("PopupLandMode/btnClose"));
  play.For(1);
  EXPECT_EQ(Grid::center, here);
  EXPECT_EQ(Grid::zoom, zoom);

  Core::ui()->Open<PopupWorldMap>();
  for (const char* layer : {"btnOverlays[2]", "btnOverlays[3]"}) {
    play.For(0.5);
    ASSERT_TRUE(play.Tap(layer));
    play.For(1.5);
    play.Picture(std::string("lands_") + (layer[12] == '2' ? "ranks" : "sale"));
    ASSERT_TRUE(play.Tap(layer));
  }
}

TEST_F(OwnLands, UploadTheConfirmedPicture) {
  play.Answer("/land/mylands", "members", Json::Parse(R"({"myLands": [], "elsewhere": true})"));
  Core::ui()->Open<PopupKingdomProfile>()->SetFirstTabToUseDeeds();
  EXPECT_TRUE(play.Until([&] {
    return play.TextOf("PanelProfileLand/txtNone") == "Your lands lie in another world.";
  }));
  play.For(0.5);
  play.Picture("lands_elsewhere");
  Core::ui()->ClearPopups();
  play.For(0.5);
  OpenList();
  play.Picture("lands_profile");
  const std::string path = "/land/update/profile",
                    id = "\"landId\":" + std::to_string(First()->landId);
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnModifyColor"));
  play.For(0.5);
  play.Picture("lands_color");
  auto colors = Core::ui()->Get<PopupPickColor>();
  colors->lstColors->Select(2);
  Core::ui()->ClosePopup();
  play.For(0.5);
  EXPECT_EQ(Sent(path), "") << "cancelled";
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnModifyColor"));
  play.For(0.5);
  Core::ui()->Get<PopupPickColor>()->lstColors->Select(2);
  ASSERT_TRUE(play.Tap("PopupPickColor/btnConfirm"));
  EXPECT_TRUE(play.Until([] { return First()->attributes->profile->color == 0xFFD700; }));
  EXPECT_EQ(Sent(path), "{" + id + ",\"color\":16766720}");

  ASSERT_TRUE(play.Tap("NodeProfileLand/btnModifyComment"));
  play.For(0.5);
  auto motto = Core::ui()->Get<PopupTextArea>();
  motto->Set("Äpfel für alle!!");
  play.Picture("lands_motto");
  ASSERT_TRUE(play.Tap("PopupTextArea/btnConfirm"));
  play.For(0.5);
  EXPECT_EQ(Sent(path), "") << "too long";
  motto->Set("Äpfel für\nalle!");
  ASSERT_TRUE(play.Tap("PopupTextArea/btnConfirm"));
  EXPECT_TRUE(
      play.Until([] { return First()->attributes->profile->comment == "Äpfel für alle!"; }));
  EXPECT_EQ(Sent(path), "{" + id + ",\"comment\":\"Äpfel für alle!\"}");

  ASSERT_TRUE(play.Tap("NodeProfileLand/btnMainLand"));
  play.For(0.5);
  play.Picture("lands_main");
  play.Answer("/kingdom/setMainLand", "refuse", Json::Object().Set("code", "no_land"));
  ASSERT_TRUE(play.Tap("btnYes"));
  play.For(1);
  EXPECT_FALSE(First()->isMainLand);
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnMainLand"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("btnYes"));
  EXPECT_TRUE(play.Until([] { return First()->isMainLand; }));
}

TEST_F(OwnLands, AreHarvestedOnceOnASlowServer) {
  State(R"({"items": {"10104020": 5}})");
  OpenList();
  const std::string path = "/land/claim/resources", collect = "NodeProfileLand/btnClaimResources";
  auto food = [] { return Data()->kingdom->resources[0]; };
  auto store = [] { return int64_t(First()->attributes->storage->resource[0]); };
  EXPECT_EQ(Find<PanelProfileLand>()->txtCoin->text().substr(0, 5), "0.150") << "of twelve lands";
  const int64_t had = food(), harvest = store();
  ASSERT_GT(harvest, 0);
  play.Answer(path, "refuse", Json::Object().Set("code", "no_land"));
  ASSERT_TRUE(play.Tap(collect));
  play.For(1);
  EXPECT_EQ(food(), had);
  EXPECT_EQ(store(), harvest);

  Sent(path);
  play.Answer(path, "late", 1500);
  const Rect button = play.Find(collect)->WorldRect();
  for (int impatient = 0; impatient < 2; ++impatient)
    TapAt((button.min() + Vec2{button.right(), button.top()}) / 2);
  play.Picture("lands_slow");
  EXPECT_TRUE(play.Until([&] { return food() > had; }));
  play.For(1);
  EXPECT_EQ(Sent(path), "{\"landId\":" + std::to_string(First()->landId) + "}");
  EXPECT_LT(food() - had - harvest, 100) << "what grew meanwhile";
  EXPECT_LT(store(), 100);
  play.Later(3600);
  EXPECT_TRUE(play.Until([&] { return store() >= 180; })) << "he still looks on";

  // The request was carried out, but the reply was lost: the list is refetched.
  play.Answer("/land/contribute", "unheard", true);
  const int points = First()->attributes->devPoint;
  harness::AllowFailure("");
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnContribute"));
  EXPECT_TRUE(play.Until([&] { return First()->attributes->devPoint == points + 10; }));
  EXPECT_TRUE(First()->contributed);

  // Using a deed from the bag shows where it is needed.
  const char* const arrow = "PanelProfileLand/NodeProfileLand/arrow/imgArrow";
  EXPECT_FALSE(play.Sees(arrow));
  Core::ui()->ClearPopups();
  play.For(0.5);
  Core::ui()->Open<PopupKingdomProfile>()->SetFirstTabToUseDeeds();
  ASSERT_TRUE(play.Until([&] { return play.Sees(arrow); }));
  play.For(0.5);
  play.Picture("lands_arrow");
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnDevPoint"));
  play.For(0.5);
  play.Picture("lands_deeds");
  ASSERT_TRUE(play.Tap("PopupDevPoint/objBtnUse"));
  EXPECT_TRUE(play.Until([&] { return First()->attributes->devPoint == points + 20; }));
  EXPECT_FALSE(play.Sees(arrow));

  // On a busy machine the connection may be lost during so long a time, which closes all windows.
  play.Later(86400);
  EXPECT_TRUE(play.Until([&] {
    if (!Find<PanelProfileLand>())
      if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetFirstTabToUseDeeds();
    return !First()->contributed;
  }));
}

// Anybody with the wallet's key could collect the land's tokens.
TEST_F(OwnLands, SendTheOwnersKeyOnlyToTheirSite) {
  auto& phone = dynamic_cast<DesktopHost&>(TheHost());
  phone.open_links = false;
  auto links = [&](const List<const char*>& buttons) {
    std::string all;
    phone.calls.clear();
    for (const char* button : buttons) EXPECT_TRUE(play.Tap(button)) << button;
    for (const auto& call : phone.calls) all += call.parameter + "\n";
    return all;
  };
  OpenList();
  ASSERT_TRUE(play.Until([] { return !Core::wallet()->key.empty(); })) << "his wallet is new here";
  const std::string key = Core::wallet()->key;
  EXPECT_NE(links({"PanelProfileLand/btnClaimAllCoin"}).find("&key=" + key), std::string::npos);

  Core::ui()->Popup<PopupRoulette>();
  play.For(1);
  const std::string told =
      links({"btnFacebookShare", "btnTwitterShare", "btnTwitterFollow", "btnDiscordJoin"});
  EXPECT_NE(told.find("page=account_page"), std::string::npos) << told;
  EXPECT_EQ(told.find(key), std::string::npos) << told;

  // The key is deleted at logout, and comes again with the next login.
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  play.For(1);
  EXPECT_FALSE(Core::wallet()->certified() || !Core::wallet()->key.empty());
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
  play.For(3);
  ASSERT_TRUE(play.Tap("btnField"));
  ASSERT_TRUE(play.Until([] { return FieldControl::instance && !UIApp::instance->clouding; }));
  play.For(3);
  ASSERT_TRUE(play.Tap("btnLand"));
  EXPECT_NE(links({"btnGoLandPortal"}).find("&key=" + key), std::string::npos);
}

// Opens the land's card from the wallet, and then the land itself.
TEST_F(OwnLands, OpenFromTheWallet) {
  auto profile = Core::ui()->Open<PopupKingdomProfile>();
  profile->SetMyProfile(0);
  play.For(0.3);
  profile->mPopupBase->SetSelectTabIdx(1);
  play.For(1);
  // Another tab can be used while this one loads.
  play.Answer("/land/mylands", "late", 2500);
  ASSERT_TRUE(play.Tap("btnNFTs[2]"));
  EXPECT_TRUE(play.Sees("Loading"));
  Find<PanelNFTLand>()->node()->parent()->SetActive(false);
  play.For(0.5);
  EXPECT_FALSE(play.Sees("Loading"));
  ASSERT_TRUE(play.Tap("btnNFTs[2]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelNFTLand/NodeNFTLand"); }));
  play.For(0.5);
  play.Picture("lands_wallet");
  ASSERT_TRUE(play.Tap("PanelNFTLand/NodeNFTLand"));
  play.For(0.5);
  auto card = Core::ui()->Get<PopupLandInfo>();
  ASSERT_TRUE(card);
  EXPECT_EQ(card->data, First());
  play.Picture("lands_card");
  ASSERT_TRUE(play.Tap("PopupLandInfo/goToLand"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupLandMode"); }));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupKingdomProfile") || play.Sees("PopupLandInfo"));
  play.Picture("lands_gone_there");

  // `GoTo` also works from the city. The map can't be dragged away from the land below its card.
  GameSceneManager::GoKingdom();
  auto arrived = [] { return !UIApp::instance->changing && !UIApp::instance->clouding; };
  ASSERT_TRUE(play.Until([&] { return !FieldControl::instance && arrived(); }));
  PopupLandMode::GoTo(100, 100);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupLandMode") && arrived(); }));
  play.For(2);
  const Vec2 there = Grid::center;
  pointer::QueuePress(0, Screen::ToPixels({100, -100}));
  for (int x = 50; x >= -300; x -= 50) {
    play.For(0.04);
    pointer::QueueMove(0, Screen::ToPixels({float(x), -100}));
  }
  play.For(0.1);
  pointer::QueueRelease(0, Screen::ToPixels({-300, -100}));
  play.For(1);
  EXPECT_EQ(Grid::center, there);
}

}  // namespace
}  // namespace ostravel
