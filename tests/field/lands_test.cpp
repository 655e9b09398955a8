// Lands on the world map: their colors, and the selected one.
#include "chain/land_layers.h"
#include "chain/panel_land_info.h"
#include "engine/draw/picture.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/places.h"
#include "harness/answers.h"
#include "net/event_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct LandMap : Places {
  Ptr<PopupWorldMap> map;

  // Opens the map with one layer.
  void Open(int layer) {
    Background();
    map = Core::ui()->Popup<PopupWorldMap>();
    Frames(2);
    map->SetPos({});
    Tap(map->btnOverlays[1]);
    Tap(map->btnOverlays[layer]);
    Frames(2);
  }
  // Color and alpha of a land, such as "FF8000 B2".
  static std::string At(const Ptr<Image>& image, int x, int y) {
    const auto pixels = image->sprite()->texture->Pixels();
    const uint8_t* p = &pixels[size_t((Lands::SIDE - 1 - y) * Lands::SIDE + x) * 4];
    char text[16];
    std::snprintf(text, sizeof text, "%02X%02X%02X %02X", p[0], p[1], p[2], p[3]);
    return text;
  }
  void TapMap(Vec2 place) {
    const Vec2 pixel = Screen::ToPixels(map->container->position().xy() + place * map->zoom);
    pointer::QueuePress(0, pixel);
    Frames(1);
    pointer::QueueRelease(0, pixel);
    Frames(2);
  }
};

TEST_F(LandMap, ColorsLandsByOwner) {
  Open(0);
  auto layer = Find<OverlayLand>();
  EXPECT_FALSE(layer->ownmap->node()->active());
  // The last four are invalid: before the first land, after the last one, and too short.
  Reply("/field/worldmap/lands",
        "{'result': true, 'lands': [[1, 100257, 16711680], [0, 100000, 9372], [2, 165535, 255],"
        " [1, 165536, 255], [1, 99999, 255], [1, 100002], []]}");
  EXPECT_TRUE(layer->ownmap->node()->active());
  EXPECT_EQ(At(layer->ownmap, 1, 1), "E8352B B2");
  EXPECT_EQ(At(layer->ownmap, 0, 0), "1E78FF B2");
  EXPECT_EQ(At(layer->ownmap, 255, 255), "E8352B B2");
  EXPECT_EQ(At(layer->ownmap, 2, 0), "000000 00");
  EXPECT_EQ(At(layer->minimap, 1, 1), "FE0000 FF");
  EXPECT_EQ(At(layer->minimap, 2, 0), "000000 80");
  Reply("/field/worldmap/lands", "{'result': false}");
  EXPECT_EQ(At(layer->ownmap, 1, 1), "E8352B B2");
  // A land was bought.
  Asked();
  EventManager::TriggerEvent("s/land/buy/complete", "s/land/buy/complete", Json::Object());
  EXPECT_NE(Asked().find("/field/worldmap/lands"), std::string::npos);
  Reply("/field/worldmap/lands", "{'result': true, 'lands': []}");
  EXPECT_EQ(At(layer->ownmap, 1, 1), "000000 00");
}

TEST_F(LandMap, ColorsLandsByLevelAndSale) {
  Open(2);
  auto ranks = Find<OverlayDevelop>();
  Reply("/field/worldmap/devrank", "{'result': true, 'lands': '9x0'}");
  EXPECT_EQ(At(ranks->fullmap, 0, 0), "011200 FF");
  EXPECT_EQ(At(ranks->fullmap, 1, 0), "000000 00");
  EXPECT_EQ(At(ranks->fullmap, 2, 0), "D8E89E FF");
  EXPECT_EQ(At(ranks->minimap, 3, 0), "000000 00");
  Tap(map->btnOverlays[2]);
  Tap(map->btnOverlays[3]);
  Frames(2);
  auto sales = Find<OverlaySale>();
  Reply("/field/worldmap/sale",
        "{'result': true, 'soldOuts': [100001, 100002, 7], 'onSales': [100002, 200000]}");
  EXPECT_EQ(At(sales->fullmap, 1, 0), "8D62D7 FF");
  EXPECT_EQ(At(sales->fullmap, 2, 0), "FEC720 FF") << "in both lists";
  Asked();
  EventManager::TriggerEvent("s/land/buy/complete", "s/land/buy/complete", Json::Object());
  EXPECT_NE(Asked().find("/field/worldmap/sale"), std::string::npos);
}

TEST_F(LandMap, ShowsTheLastTappedLand) {
  Open(0);
  Reply("/field/worldmap/lands", "{'result': true, 'lands': []}");
  auto land = [](int id) {
    return "{'result': true, 'land': {'landId': " + std::to_string(id) + ", 'landName': 'Land " +
           std::to_string(id) + "', 'attributes': {'profile': {'comment': '<b>Bees</b>'}}}}";
  };
  map->SetZoom({}, 0.5f);
  Asked();
  TapMap({-16, -16});
  EXPECT_EQ(Asked(), R"( /land/info{"landId":132639})");
  Reply("/land/info", land(132639));
  auto bubble = Find<PanelLandInfo>();
  EXPECT_EQ(Says(bubble->txtName), "Land 132639");
  Pass(0.5);  // not a double tap
  TapMap({-80, -80});
  EXPECT_EQ(Asked(), R"( /land/info{"landId":132125})");
  EXPECT_EQ(Says(bubble->txtName), "#132125");
  Reply("/land/info", land(132125));
  EXPECT_EQ(Says(bubble->txtName), "Land 132125");
  EXPECT_EQ(Says(bubble->lstAttributes->Get<NodeLandAttribute>(3)->txtName),
            Says("land_attr_comment") + ": <b>Bees</b>");
  const Rect box = bubble->node()->WorldRect();
  EXPECT_LE(box.top(), 540) << "all of it is in view";
  // The reply to another window's query about another land.
  harness::Reply("/land/info", Quoted(land(100000)));
  EXPECT_EQ(Says(bubble->txtName), "Land 132125");

  // The land may have a new owner: linking a wallet adds lands.
  for (const char* news : {"s/land/buy/complete", "s/wallet/link"}) {
    Asked();
    EventManager::TriggerEvent(news, news, Json::Object());
    const std::string asked = Asked();
    for (const char* question : {R"(/land/info{"landId":132125})", "/field/worldmap/lands"})
      EXPECT_NE(asked.find(question), std::string::npos) << news << asked;
    Reply("/land/info", land(132125));
    Reply("/field/worldmap/lands", "{'result': true, 'lands': []}");
  }

  map->SetPos({4096, 0});
  Asked();
  TapMap({-4100, 0});
  EXPECT_EQ(Asked(), "") << "beyond the edge";
}

}  // namespace
}  // namespace ostravel
