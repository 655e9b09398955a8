// A moving figure of the world: on the map, in a march.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class SpineObject : public Component {
 public:
  std::string currentCode, currentAnim;

  // Shows a figure. When the object shows that figure already, it goes on undisturbed.
  void Load(const std::string& path, const std::string& code, int count = 1,
            const std::string& skin = "");
  void Play(const std::string& anim);  // an animation that plays already goes on
  // Plays the animation once, destroys the object and then runs the action. Returns the animation's
  // length.
  float PlayOnce(const std::string& anim, Handler callback = {});
  // Starts the current animation anywhere, so that many figures of a kind don't keep step.
  void RandomPlay();

  std::string GetAnim();
  std::string GetFirstAnim() const;
  std::string GetSkeletonDataName() const;
  void SetAttachment(const std::string& slot, const std::string& attachment);
  void SetColor(Color color);

 private:
  FigurePlayer* player() const;
};

}  // namespace ostravel
