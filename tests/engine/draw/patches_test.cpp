#include "engine/draw/patches.h"

#include <SDL.h>

#include "engine/draw/random_stage.h"

namespace engine {
namespace {

// All pixels of the screen as 0xRRGGBB.
std::vector<uint32_t> Pixels() {
  std::vector<uint32_t> pixels;
  for (int y = 0; y < int(Screen::Size().y); y++)
    for (int x = 0; x < int(Screen::Size().x); x++) {
      const Color c = Screen::PixelAt(x, y);
      auto byte = [](float share) { return uint32_t(share * 255 + 0.5f); };
      pixels.push_back(byte(c.r) << 16 | byte(c.g) << 8 | byte(c.b));
    }
  return pixels;
}

// Draws random nodes of all kinds, and changes some of them at random.
class Play : public Stage {
 protected:
  void SetUp() override {
    Stage::SetUp();
    Screen::Resize(240, 135);
    Font::AddFolder(harness::Source("out/builtin/fonts"));
    for (int i = 0; i < 4; i++) {
      std::vector<uint8_t> pixels(16 * 16 * 4);
      for (size_t p = 0; p < pixels.size(); p++) pixels[p] = uint8_t(Any(256));
      for (size_t p = 3; p < pixels.size() && i < 2; p += 4) pixels[p] = 255;  // opaque
      sprites.push_back(Sprite::Whole(Texture::FromPixels(16, 16, pixels.data())));
    }
    auto place = [this] { return Vec2{float(Any(1900)) - 950, float(Any(1060)) - 530}; };
    for (int i = 0; i < 30; i++) {
      Node* parent = i < 12 ? canvas : images[size_t(i % 6)]->node();
      const Vec2 size{float(Any(500) + 20), float(Any(400) + 20)};
      images.push_back(
          Picture(parent, sprites[size_t(Any(4))], place() * (i < 12 ? 1 : 0.1f), size));
      if (i > 3) continue;
      auto* mask = images.back()->node()->Add<Mask>();
      mask->by_picture = i % 2;
      mask->show_picture = !mask->by_picture;
    }
    for (int i = 0; i < 4; i++) {
      Node* node = Node::Create("label", canvas);
      node->SetPosition(place());
      texts.push_back(node->Add<Text>());
      texts.back()->SetFontSize(90);
    }
  }

  int Any(int count) { return int(random() % unsigned(count)); }

  void Change() {
    Image* image = images[size_t(Any(int(images.size())))];
    Node* node = image->node();
    const Ref<Sprite>& sprite = sprites[size_t(Any(4))];
    switch (Any(11)) {
      case 0:
        return image->SetSprite(sprite);
      case 1:
        return image->SetLook(Look(Any(3)));
      case 2:
        return image->SetAlpha(float(Any(5)) / 4);
      case 3:
        return image->SetFill(Image::Fill(Any(7)), float(Any(5)) / 4);
      case 4:
        return node->SetRotation(Any(2) ? 0 : float(Any(360)));
      case 5:
        return node->SetFirst();
      case 6:
        return node->SetActive(!node->active());
      case 7: {
        const std::vector<uint8_t> pixels(8 * 8 * 4, uint8_t(Any(256)));
        sprites[size_t(2 + Any(2))]->texture->Update(Any(8), Any(8), 8, 8, pixels.data());
        return loop::Redraw();
      }
      case 8:
        return texts[size_t(Any(4))]->SetText(std::to_string(10 + Any(90)));
      default:
        node->SetPosition(node->position() + Vec3(float(Any(120)) - 60, float(Any(120)) - 60));
    }
  }

  std::mt19937 random{7};
  std::vector<Ref<Sprite>> sprites;
  std::vector<Image*> images;
  std::vector<Text*> texts;
};

TEST_F(Play, PartialFramesEqualWholeFrames) {
  int same = 0;
  std::vector<uint32_t> before;
  for (int frame = 0; frame < 400; frame++) {
    for (int changes = Any(3); changes >= 0; changes--) Change();
    loop::Frame(0.02);
    const std::vector<uint32_t> parts = Pixels();
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_EXPOSED;
    SDL_PushEvent(&event);  // the window's contents were lost, so all of it is drawn
    loop::Frame(0);
    ASSERT_EQ(parts, Pixels()) << "frame " << frame;
    same += parts == std::exchange(before, parts);
  }
  EXPECT_LT(same, 200) << "hardly anything moves";
}

TEST(Patches, AreFewAndContainAllChanges) {
  Patches patches;
  auto draw = [&](float x, float y, uint64_t look) {
    patches.Begin({1000, 600});
    patches.Add({0, 0, 1000, 600}, 1, {0, 0, 1000, 600});
    patches.Add({x, y, 20, 20}, look, {});
    patches.Add({900, 500, 20, 20}, look, {});
    return patches.Changed();
  };
  auto area = [](const std::vector<SDL_Rect>& parts) {
    int sum = 0;
    for (const SDL_Rect& part : parts) sum += part.w * part.h;
    return sum;
  };
  EXPECT_EQ(area(draw(100, 100, 1)), 600000) << "at first, everything";
  EXPECT_EQ(draw(100, 100, 1).size(), 0u);
  const auto parts = draw(110, 100, 2);
  EXPECT_EQ(parts.size(), 2u);
  EXPECT_LT(area(parts), 10000);
  patches.Forget();
  EXPECT_EQ(area(draw(110, 100, 2)), 600000);
}

}  // namespace
}  // namespace engine
