// The background color of texts, computed from the pictures behind them without drawing.
#pragma once

#include <map>
#include <tuple>

#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"
#include "harness/contrast.h"

namespace harness {

using namespace engine;

// Average color in the middle of a picture.
inline Color Middle(const Sprite& sprite) {
  struct Atlas {
    Ref<Texture> texture;  // a reference, so that no other texture gets its address
    std::vector<uint8_t> pixels;
  };
  static std::map<const Texture*, Atlas> atlases;
  static std::map<std::tuple<const Texture*, int, int, int, int>, Color> known;
  const Texture* texture = sprite.texture.get();
  auto [it, unknown] =
      known.try_emplace({texture, sprite.x, sprite.y, sprite.w, sprite.h}, Color{0, 0, 0, 0});
  if (!unknown || !texture) return it->second;
  auto [atlas, unread] = atlases.try_emplace(texture);
  if (unread) atlas->second = {sprite.texture, texture->Pixels()};
  const std::vector<uint8_t>& pixels = atlas->second.pixels;
  double sum[4] = {};
  int count = 0;
  for (int y = sprite.y + sprite.h / 3; y < sprite.y + sprite.h - sprite.h / 3; y++)
    for (int x = sprite.x + sprite.w / 3; x < sprite.x + sprite.w - sprite.w / 3; x++, count++) {
      const size_t at = (size_t(y) * size_t(sprite.texture->width) + size_t(x)) * 4;
      if (at + 3 >= pixels.size()) return it->second;
      for (size_t i = 0; i < 3; i++) sum[i] += pixels[at + i] * (pixels[at + 3] / 255.0);
      sum[3] += pixels[at + 3];
    }
  if (sum[3] <= 0) return it->second;
  const double solid = sum[3] / 255;
  return it->second = {float(sum[0] / solid / 255), float(sum[1] / solid / 255),
                       float(sum[2] / solid / 255), float(solid / count)};
}

inline bool Covers(const Node* node) {
  constexpr float kRim = -80;  // tolerance for a shadow or frame
  const Placement& p = node->placement();
  return p.anchor_min == Vec2{} && p.anchor_max == Vec2{1, 1} && p.size.x > kRim && p.size.y > kRim;
}

inline Color Painted(const Node* node) {
  auto* image = node->Get<Image>();
  if (!image) return {0, 0, 0, 0};
  return (image->sprite() ? Middle(*image->sprite()) : Color{}) * image->color();
}

// The color of a node, or of a child that covers it completely.
inline Color Covered(const Node* node) {
  for (const Node* child : node->children())
    if (!node->Get<Image>() && child->Get<Image>() && child->active() && Covers(child))
      return Painted(child);
  return Painted(node);
}

// Whether `before` covers the whole area of its later sibling `node`.
inline bool LiesBehind(const Node* before, const Node* node) {
  if (node->parent()->Get<Layout>() || before->Get<Button>()) return false;
  if (Covers(before)) return true;
  auto place = [](const Node* n) {
    Rect at = n->rect();
    at.x += n->position().x, at.y += n->position().y;
    return at;
  };
  constexpr float kHair = 1;
  const Rect all = place(before), mine = place(node);
  return mine.w > 0 && mine.h > 0 && mine.x >= all.x - kHair && mine.y >= all.y - kHair &&
         mine.right() <= all.right() + kHair && mine.top() <= all.top() + kHair;
}

// The color behind a text, beginning with the background of the whole template.
inline Color Behind(const Node* text, const Color& ground) {
  std::vector<Color> layers;
  for (const Node* n = text; n->parent(); n = n->parent()) {
    for (int i = n->SiblingIndex(); i-- > 0;)
      if (const Node* other = n->parent()->Child(i); other->active() && LiesBehind(other, n))
        layers.push_back(Covered(other));
    layers.push_back(Painted(n->parent()));
  }
  Color behind = ground;
  for (size_t i = layers.size(); i-- > 0;) behind = Over(layers[i], behind);
  return behind;
}

}  // namespace harness
