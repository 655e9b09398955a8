// The story goes on in the city, wherever the player reads it.
#include "app/resource_manager.h"
#include "app/ui_app.h"
#include "end_to_end/in_city.h"
#include "ui/panel_bottom.h"
#include "ui/ui_manager.h"

namespace ostravel {

using Story = InCity;

TEST_F(Story, LeadsFromTheMapIntoTheCity) {
  UIApp::instance->scene = "Field";
  Scenes::Load("Field");
  play.For(0.3);
  ASSERT_FALSE(play.Sees("UIKingdom"));
  Core::res()->Instant("PanelBottom", Ptr<Node>(FindNode("View")));
  play.For(0.3);
  ASSERT_TRUE(Core::ui()->bottom);
  Core::ui()->bottom->GetBuildingRecommend();
  EXPECT_TRUE(play.Until([&] { return play.Sees("Kingdom/menu") || play.Sees("PopupGround"); }));
  play.Picture("from_the_map");
}

}  // namespace ostravel
