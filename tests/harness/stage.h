// A scene in which windows can open, without a server.
#pragma once

#include "harness/basic.h"
#include "harness/screen.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {

struct Stage : testing::Test {
  Stage();
  ~Stage() override;

  void Frames(int count, double seconds = 1.0 / 60);
  void Pass(double seconds);
  void Tap(const Ptr<Node>& node);
  void Back();  // presses the back key
  // Adds a template for this test, which is available after the next Begin.
  void Add(const std::string& name, const std::string& xml);
  Ptr<Node> Show(const std::string& xml);  // adds a template to the screen
  // Changes language and screen size, and closes everything.
  void Begin(const std::string& language, int width = 1920, int height = 1080);
  void Picture(const std::string& name) { harness::Picture(name); }

 private:
  void End();
  std::string folder_;
};

}  // namespace ostravel
