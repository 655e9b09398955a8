// An animated figure in a window.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class objSpineAni : public Component {
 public:
  std::string animationName;
  Handler aniCompleteCallback;

  void SetSpine(const std::string& folder, const std::string& name, bool material = false);
  void PlayAnimation(const std::string& name, bool loop);
  // Plays an animation once, then calls the callback. Returns its length.
  float PlayAnimation(const std::string& name, Handler callback);
  void SkipToEnd();  // ends the current animation at once
  void AddAnimation(const std::string& name, bool loop);
  std::string GetAnimationName();
  void SetSkin(const std::string& skin);
  void SetAttachment(const std::string& slot, const std::string& attachment);
  void SetTimeScale(float scale);
  void SetSpeed(float scale);
  void SetFreeze(bool flag);
  void SetColor(Color color);

 private:
  Figure* figure() const { return node()->HereOrBelow<Figure>(true); }
  float renderer_scale = 1, state_scale = 1;
  std::string skin;
};

}  // namespace ostravel
