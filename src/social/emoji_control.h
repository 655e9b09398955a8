// The bubble with what a player feels, over his castle, field or march.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelEmojiView : public UI {
 public:
  Ptr<Image> imgEmoji;
  std::string data;    // which emoji
  int frame = 1;       // of its two pictures
  double started = 0;  // when it came up
  int term = 0;        // seconds to stay
  Ptr<Node> owner;     // whom it follows over the map
  Vec2 place;          // from him

  void Show(const std::string& id, int seconds);
  void Render() override;
  void Frame() override;

 private:
  void Follow();
};

class EmojiControl {
 public:
  Vec3 EMOJI_POSITION{0, 160, 0};  // from the object

  // What the object feels now, again and again: each emoji comes up once.
  void ShowEmoji(const Json& param, const Ptr<Node>& parent);

 private:
  Ptr<PanelEmojiView> panelEmoji;
  std::string lastExpired;
};

}  // namespace ostravel
