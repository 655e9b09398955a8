#include "harness/stage.h"

#include <filesystem>
#include <fstream>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "engine/ui/template.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/app.h"

namespace ostravel {

Stage::Stage() : folder_(harness::Scratch()) {
  clock::FreezeAt(*ParseTime("2026-03-10T12:00:00Z"));  // the clock stands still
  settings::Open(folder_);
  Begin("en");
}

Stage::~Stage() {
  End();
  clock::FreezeAt({});
}

void Stage::Begin(const std::string& language, int width, int height) {
  if (Core::ui()) End();
  harness::OpenScreen(width, height);
  settings::SetText("ck_lang", language);
  Core::res();
  harness::LoadBundles({"ui", "image"});
  Core::res()->LoadResource(Files::Folder(folder_));
  clock::SetFixedStep(0.1);
  Common::Init();
  Node::Create("EventManager")->Add<EventManager>();
  Node::Create("DataManager")->Add<DataManager>();
  Core::Init();
  Core::res()->Instant("SceneCanvas", Ptr<Node>());
  App::InitCanvas();
  Frames(2);
}

void Stage::End() {
  pointer::QueueCancel();
  Frames(1);
  Scenes::Clear();
  Core::Reset();
  Frames(1);
}

void Stage::Frames(int count, double seconds) {
  for (int i = 0; i < count; i++) loop::Frame(seconds);
}

void Stage::Pass(double seconds) {
  for (; seconds > 0; seconds -= 0.05) loop::Frame(0.05);
}

void Stage::Tap(const Ptr<Node>& node) {
  Frames(1);
  harness::Tap(*node);
}

void Stage::Back() {
  application::Back();
  Frames(1);
}

void Stage::Add(const std::string& name, const std::string& xml) {
  std::filesystem::create_directories(folder_ + "/templates");
  std::ofstream(folder_ + "/templates/" + name + ".xml") << xml;
}

Ptr<Node> Stage::Show(const std::string& xml) {
  return Template::Parse("Shown", xml, "shown.xml")->Make(FindNode("View"));
}

}  // namespace ostravel
