#include "harness/screen.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "engine/core/loop.h"
#include "engine/draw/device.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "engine/ui/widgets.h"
#include "harness/play_in_window.h"
#include "harness/ready.h"
#include "harness/source.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace harness {

using namespace ostravel;

namespace {

const std::string kOut = Source("out");

// Loaded once for all tests.
const List<Ref<Files>>& Bundles() {
  static const List<Ref<Files>> all = [] {
    List<Ref<Files>> found;
    const std::string folder = kOut + "/bundles/";
    Json::Parse(Files::Folder(folder)->Bytes("info_1758"))
        .Each([&](const std::string&, const Json& bundle) {
          auto files = Files::Bundle(folder + bundle["name"].Str() + "_" + bundle["version"].Str(),
                                     uint32_t(bundle["crc"].ULong()));
          files->name = "kingdom" + bundle["name"].Str();
          found.Add(files);
        });
    return found;
  }();
  return all;
}

bool AssetsChanged() {
  namespace fs = std::filesystem;
  std::error_code missing;
  const auto built = fs::last_write_time(kOut + "/bundles/info_1758", missing);
  if (missing) return true;
  for (auto& file : fs::recursive_directory_iterator(Source("assets")))
    if (file.last_write_time() > built) return true;
  return false;
}

}  // namespace

void PackAssets() {
  static const bool packed = [] {
    std::filesystem::create_directories(kOut);
    const int lock = open((kOut + "/.lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    flock(lock, LOCK_EX);  // several test programs run at the same time
    const bool fine =
        !AssetsChanged() ||
        std::system(("cd '" + Source("") + "' && node tools/assets/build.js out").c_str()) == 0;
    close(lock);
    return fine;
  }();
  if (packed) return;
  std::fputs("The assets are not there: node tools/assets/build.js out\n", stderr);
  std::exit(1);
}

void OpenScreen(int width, int height) {
  static const bool open = [&] {
    PackAssets();
    Font::AddFolder(kOut + "/builtin/fonts");
    return PlaysInWindow() ? OpenComparedWindow(width, height)
                           : Screen::Open({"test", width, height, true});
  }();
  if (!open) std::abort();
  Screen::ResizeWindow(width, height);
  Screen::SetUnseen(!PlaysInWindow());
  ResourceManager::SetBuiltin(Files::Folder(kOut + "/builtin"));
}

void LoadBundles(std::initializer_list<std::string_view> names) {
  for (const auto& files : Bundles())
    if (std::count(names.begin(), names.end(), files->name.substr(std::string("kingdom").size())))
      Core::res()->LoadResource(files);
}

void Settle() {
  for (int i = 0; i < 20; i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    loop::Frame(0.001);
    UploadDecodedAndReleaseUnseen(true);
  }
}

std::string Way(const Node* node) {
  std::string way;
  for (; node && node->parent(); node = node->parent()) way = "/" + node->name + way;
  return way;
}

void Tap(const Node& node) {
  const Vec2 at = Screen::ToPixels(node.WorldRect().center());
  pointer::QueuePress(0, at);
  loop::Frame(1.0 / 60);
  pointer::QueueRelease(0, at);
  loop::Frame(1.0 / 60);
}

void Type(Input& field, std::string_view keys) {
  field.Focus();
  field.Select(0, field.text().size());
  for (char key : keys) key == '<' ? field.Backspace() : field.Type({&key, 1});
}

void Picture(const std::string& name) {
  const char* folder = std::getenv("OSTRAVEL_PICTURES");
  if (!folder) return;
  std::filesystem::create_directories(folder);
  Screen::SetUnseen(false);
  loop::Redraw();
  loop::Frame(0.01);
  Screen::SavePicture(std::string(folder) + "/" + name + ".png");
  Screen::SetUnseen(!PlaysInWindow());
}

Ref<HttpTask> SilentServer::Send(HttpRequest request, Done) {
  if (request.method != "POST") return nullptr;
  asked_ += " " + Url::Parse(request.url)->path;
  for (auto& [name, value] : request.form) told_ += value;
  return nullptr;
}

}  // namespace harness
