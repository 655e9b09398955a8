// The map stays open for hours while neighbours march, fight and build, and the player moves around
// and visits another world. Then the map is loaded again while the world stands still, and must
// show the same. So objects that stayed behind, are missing or stale are found.
#include "end_to_end/seeded.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/label_tile.h"
#include "field/socket_io_field.h"
#include "field/ui_field.h"
#include "harness/differences.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_object.h"
#include "ui/ui_app.h"

namespace ostravel {
namespace {

// Values that may differ.
const std::set<std::string> kBesides = {
    // Recorded only when the object appears.
    "objects teleport", "objects summon", "objects debuff", "objects overlap",
    // Computed when needed.
    "marches zoneList"};

struct TrueMap : Seeded {
  // Whether the place is near enough to the view for the server to send its changes.
  static bool IsNear(const List<int>& loc) {
    return Grid::zones.Contains(Grid::GetZoneFromLoc(loc.Get(1), loc.Get(2)));
  }
  static Json Shown() {
    std::set<const Component*> tiles;
    for (auto& tile : FindAllActive<LabelTile>())
      if (tile->node()->ActiveInTree()) tiles.insert(tile.get());
    Json objects = Json::Array(), marches = Json::Array();
    for (auto& [id, fo] : Grid::foIdMap) {
      const bool isDrawn = tiles.erase(fo->tile.get()) > 0;
      objects.Add(WriteNonEmptyFields(fo).Set("drawn", isDrawn));
    }
    for (auto& [id, march] : Grid::marchIdMap) {
      // The march arrives in this second, so it may or may not be there.
      const double left = march->endTime - clock::Wall();
      const bool arrives = -1 < left && left < 0.2;
      if (!arrives && !march->IsRemoved() && (IsNear(march->fromLoc) || IsNear(march->toLoc)))
        marches.Add(WriteNonEmptyFields(march));
    }
    return Json::Object()
        .Set("objects", objects)
        .Set("marches", marches)
        .Set("tiles of nothing", int(tiles.size()));
  }

  void Arrive() {
    ASSERT_TRUE(play.Until([] {
      return FieldControl::instance && !UIApp::instance->clouding &&
             !SocketIOField::instance()->IsLoadingZones();
    }));
  }
  void Visit() {
    Note("visit");
    UIApp::instance->FadeInCloud();
    SocketIOField::instance()->VisitWorld(2);
    Find<UIField>()->VisitMode(2);
    Arrive();
    play.For(0.04 * Any(50));
    Find<UIField>()->OnReturn();
    Arrive();
  }
  void Look(Vec2 cell) {
    Note("look at " + std::to_string(int(cell.x)) + ", " + std::to_string(int(cell.y)));
    FieldControl::instance->SetGrid(cell);
  }
  void Wait() {
    const int seconds = 1 + Any(10);
    Note("wait " + std::to_string(seconds));
    play.Later(seconds);
  }
  // Sends a request as Bob, another player nearby.
  Json Bob(const char* path, const char* ask = "{}") {
    auto deed = Json::Object().Set("who", "Bob").Set("path", path).Set("ask", Json::Parse(ask));
    return play.Tell("other", deed);
  }
  void Meet() {
    play.Tell("state", Json::Parse(R"({"items": {"10104003": 50, "10102026": 50}, "crystal": 90000,
        "buildings": {"1": 5, "2": 8, "5": 8, "8": 8}})")
                           .Set("kingdom", Bob("/quest/main")["kingdom"]["_id"]));
  }
  void LetBobAct() {
    static const char* const deeds[][2] = {
        {"/item/use", R"({"code": 10104003, "amount": 1})"},  // moves his castle
        {"/item/use", R"({"code": 10102026, "amount": 1})"},  // uses a peace shield
        {"/alliance/create", R"({"tag": "NEWS", "name": "Newcomers"})"},
        {"/alliance/leave", "{}"},
        {"/kingdom/profile/change/name", R"({"name": "Robert"})"},
        {"/kingdom/building/upgrade", R"({"position": 1, "instant": true})"}};
    const auto& [path, ask] = deeds[Any(int(std::size(deeds)))];
    Note(std::string("Bob asks ") + path + " " + ask);
    Bob(path, ask);
  }
  void Do() {
    const int what = Any(14);
    if (what > 11) return LetBobAct();
    if (what == 0) return Visit();
    if (what == 1) return Look(Data()->kingdom->GetLoc());
    if (what > 5) return Wait();
    Look(Grid::ClampToMap(Grid::GetCenter() + Vec2{float(Any(81) - 40), float(Any(81) - 40)}));
  }
};

TEST_F(TrueMap, EqualsTheServersMap) {
  do {
    Meet();
    for (int i = 0; i < 30 && !HasFatalFailure(); i++) {
      Do();
      play.For(0.04 * Any(50));
    }
    Arrive();
    play.Tell("quiet");  // neighbours start marching when a player is online
    play.HoldWorld(true);
    WaitForPushes("field", "/field/objects/v3");
    play.For(2);
    const Json before = Shown();
    SocketIOField::instance()->place = Grid::GetCenter();
    Find<UIField>()->OnReturn();
    Arrive();
    play.For(2);
    Expect(harness::Differences(before, Shown(), kBesides));
    play.HoldWorld(false);
  } while (!HasFatalFailure() && Next());
}

}  // namespace
}  // namespace ostravel
