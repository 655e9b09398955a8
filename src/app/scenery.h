// Large pictures behind the first screens, and what moves in them.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// Scales its stage so that the picture fills a screen of any shape.
class Scenery : public UI {
 public:
  Ptr<Node> goStage;
  float edge = 0;  // how far to the right of its middle a narrow screen must show the picture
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
  float moved = 0;  // game time
};

// The game's name as a picture, as this edition writes it: the server's picture, and until that
// comes the program's own.
class TitleLogo : public UI {
 public:
  Ptr<Image> imgLogo;
  static std::string Path();  // on the static file server
  void Start() override;
};

}  // namespace ostravel
