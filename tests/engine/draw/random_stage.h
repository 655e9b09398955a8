// A screen with all kinds of objects, and a function that changes one of them at random.
#pragma once

#include <random>

#include "engine/draw/stage.h"
#include "engine/draw/text.h"
#include "harness/source.h"

namespace engine {

class RandomStage : public Stage {
 protected:
  void SetUp() override {
    Stage::SetUp();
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
        return image->SetColorEffect(ColorEffect(Any(3)));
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

}  // namespace engine
