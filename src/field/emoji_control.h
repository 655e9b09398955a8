// The bubble with what a player feels, over his castle, field or march.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelEmojiView : public UI {
 public:
  Ptr<Image> imgEmoji;
  std::string data;    // which emoji
  int frame = 1;       // which of the emoji's two pictures shows
  double started = 0;  // when the bubble came up
  int term = 0;        // seconds to stay
  Ptr<Node> owner;     // the object that the bubble follows over the map
  Vec2 place;          // the bubble's place, counted from the owner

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
