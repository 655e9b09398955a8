// Shared textures for the pictures of labels, so that a screen full of text makes few batches.
#pragma once

#include "engine/draw/picture.h"

namespace engine {

struct AtlasPiece {
  Ref<Texture> texture;
  Rect uv;               // shares, from the upper left corner
  uint64_t version = 0;  // of its pixels; other pieces of the page may change
  std::function<void()> release;
  AtlasPiece() = default;
  AtlasPiece(const AtlasPiece&) = delete;
  AtlasPiece& operator=(const AtlasPiece&) = delete;
  ~AtlasPiece() {
    if (release) release();
  }
};

// The piece is released with its last reference. The outermost pixels of a picture must be
// transparent. `lively`: the picture changes often.
std::shared_ptr<const AtlasPiece> AddToAtlas(int width, int height, const uint8_t* rgba,
                                             bool changes_often = false);

}  // namespace engine
