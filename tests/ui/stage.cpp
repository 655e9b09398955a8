#include "ui/stage.h"

#include <filesystem>
#include <fstream>

#include "app/app.h"
#include "app/common.h"
#include "app/resource_manager.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "net/event_manager.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

const std::string kOut = SOURCE_DIR "/out";

// The pictures of the interface, read once for all tests.
const List<Ref<Files>>& Bundles() {
  static const List<Ref<Files>> all = [] {
    List<Ref<Files>> found;
    Json::Parse(Files::Folder(kOut + "/bundles")->Bytes("info_1758"))
        .Each([&](const std::string&, const Json& bundle) {
          const std::string name = bundle["name"].Str();
          if (name != "ui" && name != "image") return;
          auto files = Files::Bundle(kOut + "/bundles/" + name + "_" + bundle["version"].Str(),
                                     uint32_t(bundle["crc"].ULong()));
          files->name = "kingdom" + name;
          found.Add(files);
        });
    return found;
  }();
  return all;
}

}  // namespace

Stage::Stage() : folder_(harness::Scratch()) {
  settings::Open(folder_);
  Begin("en");
}

Stage::~Stage() { End(); }

void Stage::Begin(const std::string& language, int width, int height) {
  if (Core::ui()) End();
  static const bool open = [] {
    Font::AddFolder(kOut + "/builtin/fonts");
    return Screen::Open({"test", 1920, 1080, true});
  }();
  ASSERT_TRUE(open);
  Screen::Resize(width, height);
  settings::SetText("ck_lang", language);
  ResourceManager::SetBuiltin(Files::Folder(kOut + "/builtin"));
  Core::res();
  for (auto& bundle : Bundles()) Core::res()->LoadResource(bundle);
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
  pointer::Cancel();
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
  const Vec2 at = Screen::ToPixels(node->WorldRect().center());
  pointer::Down(0, at);
  Frames(1);
  pointer::Up(0, at);
  Frames(1);
}

void Stage::Back() {
  application::Back();
  Frames(1);
}

void Stage::Add(const std::string& name, const std::string& xml) {
  std::filesystem::create_directories(folder_ + "/templates");
  std::ofstream(folder_ + "/templates/" + name + ".xml") << xml;
}

void Stage::Picture(const std::string& name) {
  const char* folder = std::getenv("OSTRAVEL_PICTURES");
  if (!folder) return;
  std::filesystem::create_directories(folder);
  loop::Redraw();
  Frames(1);
  Screen::SavePicture(std::string(folder) + "/" + name + ".png");
}

}  // namespace ostravel
