// Starts the game: in a window, or without one for tests and pictures.
#include <malloc.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "app/popup_prompt.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/ahead.h"
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/net/http.h"
#include "net/network.h"
#include "services/core.h"
#include "state/resource_manager.h"

using namespace ostravel;

namespace {

struct Options {
  std::string profile, language, picture, assets, data, until;
  int width = 0, height = 0;  // as the player left the window
  double seconds = 0;
  bool headless = false;
};

constexpr const char* kUsage =
    "--profile FILE      the addresses of another server\n"
    "--language xx       en, ko, de, ar, ...\n"
    "--size 2400x1080    of the window\n"
    "--headless          no window\n"
    "--for SECONDS       ends by itself\n"
    "--until NAME        ends when that is on screen, such as UITitle\n"
    "--picture FILE      what is on screen at the end\n";

bool Read(int argc, char** argv, Options& o) {
  for (int i = 1; i < argc; i++) {
    std::string name = argv[i];
    if (name == "--headless") {
      o.headless = true;
      continue;
    }
    if (i + 1 == argc) return false;
    std::string value = argv[++i];
    if (name == "--profile")
      o.profile = value;
    else if (name == "--language")
      o.language = value;
    else if (name == "--picture")
      o.picture = value;
    else if (name == "--until")
      o.until = value;
    else if (name == "--assets")
      o.assets = value;
    else if (name == "--data")
      o.data = value;
    else if (name == "--for")
      o.seconds = std::atof(value.c_str());
    else if (name == "--size") {
      if (std::sscanf(value.c_str(), "%dx%d", &o.width, &o.height) != 2) return false;
      if (o.width < 640 || o.height < 360) return false;
    } else
      return false;
  }
  if (o.headless && o.width == 0) o.width = 1920, o.height = 1080;
  return true;
}

std::string DefaultUserDataFolder() {
  const char* home = std::getenv("HOME");
  const passwd* player = home ? nullptr : getpwuid(getuid());
  if (player) home = player->pw_dir;
  return std::string(home ? home : ".") + "/.local/share/ostravel";
}

std::string UserDataFolder() {
  const char* data = std::getenv("XDG_DATA_HOME");
  return data && *data ? std::string(data) + "/ostravel" : DefaultUserDataFolder();
}

// Only the usual settings folder uses the system's key ring. Any other folder stores its own keys:
// otherwise, the login of one would overwrite that of the other.
void UseOrCopyKeyRing(const std::string& dataFolder) {
  std::error_code none;
  if (std::filesystem::equivalent(dataFolder, DefaultUserDataFolder(), none))
    UseKeyRingIfUnlocked();
  else
    CopyKeyRingToFileOnce();
}

std::string ReadFile(const std::string& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

}  // namespace

int main(int argc, char** argv) {
  Options o;
  if (!Read(argc, argv, o)) {
    std::cerr << kUsage;
    return 2;
  }
  // The memory of decoded pictures goes back to the system at once. That of small objects is kept,
  // since returning it would cost time in every frame.
  mallopt(M_MMAP_THRESHOLD, 1 << 17);
  mallopt(M_TRIM_THRESHOLD, 1 << 24);
  mallopt(M_TOP_PAD, 1 << 21);
  namespace fs = std::filesystem;
  fs::path program = fs::read_symlink("/proc/self/exe").parent_path();
  if (o.assets.empty()) o.assets = (program / "../../out/builtin").string();
  const bool uses_ring = !o.headless && o.data.empty();
  if (o.data.empty()) o.data = UserDataFolder();
  settings::Open(o.data);
  if (!fs::is_directory(o.data)) {
    std::cerr << "The folder for the game's data can't be made: " << o.data << "\n";
    return 1;
  }
  if (uses_ring) UseOrCopyKeyRing(o.data);
  if (!o.language.empty()) settings::SetText("ck_lang", o.language);
  BundleCache::OpenAndCleanUp(o.data + "/bundles", o.assets + "/bundles");
  if (!o.profile.empty()) Network::otherProfile = ReadFile(o.profile);
  if (!o.profile.empty() && Network::otherProfile.empty()) {  // never falls back to another server
    std::cerr << "No server's addresses are in " << o.profile << "\n";
    return 1;
  }

  if (!Screen::Open({"Ostravel", o.width, o.height, o.headless})) {
    std::cerr << "No screen can be opened.\n";
    if (!o.headless)
      std::cerr << "Without one, this draws a picture of the game:\n"
                   "    ./play --headless --for 10 --picture game.png\n";
    return 1;
  }
  if (!o.headless) sound::Open();
  Font::AddFolder(o.assets + "/fonts");
  ResourceManager::SetBuiltin(Files::Folder(o.assets));
  const auto resources = Core::res();
  if (!o.headless) {
    if (const auto icon = resources->Get<Sprite>("btn120_kingdom")) Screen::SetIcon(*icon);
    PopupPrompt::UseForHost();
  }
  if (o.seconds > 0)
    loop::On(Phase::kInput, "end", [&o] {
      if (clock::RealNow() >= o.seconds) application::Quit();
    });
  if (!o.until.empty())
    loop::On(Phase::kEnd, "until", [&o, there = false]() mutable {
      // Drawn at least once, with all its pictures.
      if (there && ahead::IsDecoded()) application::Quit();
      // With an existing kingdom, the game opens it and skips the title screen.
      there = FindNode(o.until) || (o.until == "UITitle" && FindNode("UIKingdom"));
    });
  Scenes::Load("Splash");
  Screen::Run();
  bool saved = o.picture.empty() || Screen::SavePicture(o.picture);
  if (!saved) std::cerr << "The picture could not be written.\n";
  sound::Close();
  Screen::Close();
  settings::Save();
  std::quick_exit(saved ? 0 : 1);
}
