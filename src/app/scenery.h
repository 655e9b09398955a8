// Large pictures behind the first screens, and their animations.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// Scales its stage so that the picture fills a screen of any shape.
class Scenery : public UI {
 public:
  Ptr<Node> goStage;
  float edge = 0;  // offset of the picture on a narrow screen
  void Start() override { Fit(); }
  void Resized() override { Fit(); }

 private:
  void Fit();
};

// The castle at dawn: clouds drift by, flags wave, sails turn.
class TitleScenery : public Scenery {
 public:
  List<Ptr<Node>> clouds, birds, flags;
  Ptr<Node> sails;
  void Start() override;
  void Frame() override;

 private:
  List<Vec2> clouds_at, birds_at;
  float moved = 0, drifted = 0;  // game time
};

// The game's name as a picture of this edition: the built-in one, until the server's is loaded.
class TitleLogo : public UI {
 public:
  Ptr<Image> imgLogo;
  static std::string Path();  // on the static file server
  void Start() override;
};

}  // namespace ostravel
