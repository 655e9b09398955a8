// An animated figure in the world: on the map, in a march.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class SpineObject : public Component {
 public:
  std::string currentCode, currentAnim;

  // Shows a figure. If the object shows it already, its animation continues.
  void Load(const std::string& path, const std::string& code, int count = 1,
            const std::string& skin = "");
  void Play(const std::string& anim);  // continues if it is playing already
  // Plays the animation once, destroys the object and then calls the callback. Returns its length.
  float PlayOnce(const std::string& anim, Handler callback = {});
  // Starts the current animation at a random position, so that figures of a kind don't move in
  // step.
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
