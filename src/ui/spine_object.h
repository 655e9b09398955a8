// A moving figure of the world: on the map, in a march.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class SpineObject : public Component {
 public:
  std::string currentCode, currentAnim;

  // Does nothing when it shows that figure already.
  void Load(const std::string& path, const std::string& code, int count = 1,
            const std::string& skin = "");
  void Play(const std::string& anim);  // goes on where it plays already
  // Its object is gone after one round; then the action runs. Answers with the length.
  float PlayOnce(const std::string& anim, Handler callback = {});
  void RandomPlay();  // somewhere in its round, so that many of a kind don't keep step

  std::string GetAnim();
  std::string GetFirstAnim() const;
  std::string GetSkeletonDataName() const;
  void SetAttachment(const std::string& slot, const std::string& attachment);
  void SetColor(Color color);

 private:
  FigurePlayer* player() const;
};

}  // namespace ostravel
