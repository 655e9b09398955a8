// A small screen in memory with a few plain sprites.
#pragma once

#include "engine/core/loop.h"
#include "engine/draw/canvas.h"
#include "engine/draw/scene.h"
#include "engine/draw/screen.h"
#include "harness/basic.h"

namespace engine {

// 480 by 270 pixels of four units each.
class Stage : public testing::Test {
 protected:
  void SetUp() override {
    loop::Reset();
    ASSERT_TRUE(Screen::Open(options));
    canvas = Node::Create("canvas");
    canvas->Add<Canvas>();
  }
  void TearDown() override { loop::Reset(); }

  static Ref<Sprite> Plain(uint32_t rgb, int side = 4, uint8_t alpha = 255) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < side * side; i++)
      pixels.insert(pixels.end(),
                    {uint8_t(rgb >> 16), uint8_t(rgb >> 8 & 255), uint8_t(rgb & 255), alpha});
    return Sprite::Whole(Texture::FromPixels(side, side, pixels.data()));
  }

  Image* Picture(Node* parent, Ref<Sprite> sprite, Vec2 at, Vec2 size) {
    Node* node = Node::Create("picture", parent);
    node->SetSize(size);
    node->SetPosition(at);
    auto* image = node->Add<Image>();
    image->SetSprite(sprite);
    return image;
  }

  // The color at a place in units, as 0xRRGGBB.
  static std::string At(float x, float y) {
    Vec2 pixel = Screen::ToPixels({x, y});
    Color c = Screen::PixelAt(int(pixel.x), int(Screen::Size().y - pixel.y));
    char text[8];
    snprintf(text, sizeof text, "%02x%02x%02x", int(c.r * 255 + 0.5f), int(c.g * 255 + 0.5f),
             int(c.b * 255 + 0.5f));
    return text;
  }

  Screen::Options options{.title = "test", .width = 480, .height = 270, .headless = true};
  Node* canvas = nullptr;
};

}  // namespace engine
