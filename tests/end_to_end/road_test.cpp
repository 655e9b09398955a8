// From the start to the city.
#include "engine/core/scenes.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "net/socket_io_kingdom.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/table.h"

namespace ostravel {

using harness::Play;

TEST(Road, LeadsAGuestToTheCity) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  EXPECT_GT(Table::items().size(), 100u);
  play.Picture("title");
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
  play.For(0.5);
  play.Picture("terms");
  ASSERT_TRUE(play.Tap("btnCheck[0]"));
  ASSERT_TRUE(play.Tap("btnCheck[1]"));
  ASSERT_TRUE(play.Tap("btnGameStart"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom); }));
  EXPECT_TRUE(play.Until([] { return SocketIOKingdom::instance()->IsConnected(); }));
  EXPECT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(3);
  play.Picture("city");
  EXPECT_GT(Data()->GetResource(10100001), 0);
  EXPECT_FALSE(Data()->items.empty());
}

}  // namespace ostravel
