// Pictures that players choose: read, cut to size and written again.
#pragma once

#include "engine/draw/picture.h"
#include "services/words.h"

namespace ostravel {

class TextureUtil {
 public:
  static void Fill(const Ref<Texture>& texture, Color color);
  // The largest square in the middle of the picture, scaled to this width and height.
  static Ref<Texture> ScaleTexture(const Ref<Texture>& source, int width, int height);
  // PNG or JPEG, also behind "data:image/png;base64,"; none when the text holds no picture.
  static Ref<Texture> Base64ToTexture(const std::string& text);
  // What the gallery handed over, as a square of this side and upright: phones store their photos
  // as the camera was held, and only note how to turn them.
  static Ref<Texture> SquareFromGallery(const std::string& text, int side);
  static std::string TextureToBase64JPG(const Ref<Texture>& texture);
  static std::string TextureToBase64PNG(const Ref<Texture>& texture);
};

}  // namespace ostravel
