// The speech bubble with an emoji over a castle, field or march.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelEmojiView : public UI {
 public:
  Ptr<Image> imgEmoji;
  std::string data;    // code of the emoji
  int frame = 1;       // which of its two pictures is shown
  double started = 0;  // when the bubble appeared
  int term = 0;        // seconds to stay
  Ptr<Node> owner;     // the object on the map that the bubble follows
  Vec2 place;          // position relative to the owner

  void Show(const std::string& id, int seconds);
  void Render() override;
  void Frame() override;

 private:
  void FollowOwnerOrDestroy();
};

class EmojiControl {
 public:
  Vec3 EMOJI_POSITION{0, 160, 0};  // from the object

  // Shows the object's current emoji. May be called repeatedly: each emoji appears once.
  void ShowEmoji(const Json& param, const Ptr<Node>& parent);

 private:
  Ptr<PanelEmojiView> panelEmoji;
  std::string lastExpired;
};

}  // namespace ostravel
