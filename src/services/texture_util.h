// Reads pictures that players choose, scales and crops them, and writes them again.
#pragma once

#include "engine/draw/picture.h"
#include "services/words.h"

namespace ostravel {

class TextureUtil {
 public:
  static void Fill(const Ref<Texture>& texture, Color color);
  // Crops the largest square from the middle of the picture and scales it to this width and height.
  static Ref<Texture> ScaleTexture(const Ref<Texture>& source, int width, int height);
  // Reads PNG or JPEG, also after "data:image/png;base64,". Null if the text holds no picture.
  static Ref<Texture> Base64ToTexture(const std::string& text);
  // Makes an upright square of this side from a picture of the gallery: phones store photos as the
  // camera was held, with a note how to rotate them.
  static Ref<Texture> SquareFromGallery(const std::string& base64, int side);
  static std::string TextureToBase64JPG(const Ref<Texture>& texture);
  static std::string TextureToBase64PNG(const Ref<Texture>& texture);
};

}  // namespace ostravel
