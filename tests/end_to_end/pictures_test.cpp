// Pictures that are downloaded during the game.
#include "harness/basic.h"
#include "harness/play.h"
#include "services/connect.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/ui.h"

namespace ostravel {

TEST(Pictures, AreDownloadedOnce) {
  harness::Play play;
  ASSERT_TRUE(play.ToTitle());
  Node* node = Node::Create("picture", FindNode("View"));
  auto* image = node->Add<Image>();

  // Large pictures are cropped to their frame, small ones are shown whole.
  for (Vec2 frame : {Vec2{40, 30}, Vec2{900, 48}, Vec2{900, 900}}) {
    node->SetSize(frame);
    node->SetActive(false);
    image->SetSprite(nullptr);
    UI::SetImageApi(image, "/api/card/egg/7");
    ASSERT_TRUE(play.Until([&] { return node->active(); }, 10));
    const Ref<Texture> whole = image->sprite()->texture;
    ASSERT_LT(whole->width, 900);
    EXPECT_EQ(image->sprite()->size, (Vec2{std::min(frame.x, float(whole->width)),
                                           std::min(frame.y, float(whole->height))}));
  }

  int shown = 0;
  Handler count = Handler::Detached([&] { shown++; });
  const std::string address = Consts::Connect::URL->api + "/api/card/egg/";
  const Ref<Sprite> before = image->sprite();
  node->SetActive(false);
  UI::SetImageUrl(image, Consts::Connect::URL->api + "/none.png", true, count);
  play.For(0.5);
  EXPECT_EQ(image->sprite(), before);
  EXPECT_FALSE(node->active());
  UI::SetImageUrl(image, address + "8", true, count);
  ASSERT_TRUE(play.Until([&] { return node->active(); }, 10));
  auto* other = Node::Create("other", node)->Add<Image>();
  UI::SetImageUrl(other, address + "8", false, count);  // cached
  EXPECT_EQ(other->sprite(), image->sprite());
  EXPECT_EQ(shown, 2);
}

}  // namespace ostravel
