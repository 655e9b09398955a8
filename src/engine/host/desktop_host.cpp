#include <fstream>
#include <sstream>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "engine/host/program.h"

namespace engine {
namespace {

// The file that the player chose, as the phone's gallery hands it over. None for anything that is
// too large for a portrait.
std::string Picture(std::string path) {
  constexpr size_t limit = 20 << 20;
  while (path.ends_with('\n')) path.pop_back();
  std::ifstream file(path, std::ios::binary);
  std::string bytes(limit + 1, '\0');
  file.read(bytes.data(), std::streamsize(bytes.size()));
  bytes.resize(size_t(file.gcount()));
  return bytes.size() > limit ? "" : Base64(bytes);
}

}  // namespace

void DesktopHost::Script(std::string command, std::string answer, double delay) {
  scripted_.push_back({std::move(command), std::move(answer), delay});
}

void DesktopHost::Link(const std::string& url) {
  if (open_links) OpenLink(url);
}

void DesktopHost::Ask(const List<std::string>& fields, List<std::string> buttons,
                      std::function<void(int)> done) {
  if (prompt)
    prompt(fields.Get(0), fields.Get(1), std::move(buttons), std::move(done));
  else
    done(-1);
}

void DesktopHost::AskToGoOn(const List<std::string>& fields) {
  Ask(fields, {fields.Get(2), fields.Get(3)}, [lines = lines_](int button) {
    if (button == 1)
      application::Quit();
    else
      Say(lines, "Response", "ok");
  });
}

void DesktopHost::Call(const std::string& command, const std::string& parameter) {
  if (calls.size() >= 200) calls.erase(calls.begin(), calls.begin() + 100);
  calls.push_back({command, parameter});
  auto scripted = std::find_if(scripted_.begin(), scripted_.end(),
                               [&](const Scripted& s) { return s.command == command; });
  if (scripted != scripted_.end()) {
    Say(lines_, "Response", scripted->answer, scripted->delay);
    scripted_.erase(scripted);
    return;
  }

  const List<std::string> fields = Split(parameter, '^');
  const Lines lines = lines_;
  auto answer = [lines](const std::string& text) { Say(lines, "Response", text); };
  // What only a phone can do is settled with a stand-in that the local server knows.
  const std::string stand_in = "desktop-" + Device::This().id;

  if (command == "system.init") {
    Say(lines, "InitApp", "desktop^^");
  } else if (command == "system.update") {
    Ask(fields, {fields.Get(3), fields.Get(4)},
        [open = open_links, page = fields.Get(2)](int button) {
          if (button == 0 && open) OpenLink(page);
          if (button >= 0) application::Quit();
        });
  } else if (command == "system.space" || command == "system.prompt") {
    AskToGoOn(fields);
  } else if (command == "system.link") {
    Link(parameter);
  } else if (command == "system.show") {
    // A phone shows the page itself and hears how it ends. Here the player says so.
    Link(parameter);
    Ask({"", "Come back when the page in your browser is done."}, {"OK", "Cancel"},
        [answer, stand_in](int button) {
          if (button == 0) answer(stand_in);
        });
  } else if (command == "system.copy" || command == "system.share") {
    SetClipboard(parameter);
  } else if (command == "facebook.share") {
    SetClipboard(fields.Get(1) + " " + fields.Get(0) + " " + fields.Get(2));
  } else if (command == "system.gallery") {
    StartProgram({"zenity", "--file-selection", "--file-filter=*.png *.jpg *.jpeg"},
                 [answer](const std::string& path) {
                   std::string picture = path.empty() ? "" : Picture(path);
                   if (!picture.empty()) answer(picture);
                 });
  } else if (command.ends_with(".login")) {
    answer(stand_in);
  } else if (command.ends_with(".buy")) {
    Ask({fields.Get(2), "Nothing is paid on a desktop."}, {"OK", "Cancel"},
        [answer, stand_in](int button) {
          std::string number = std::to_string(random::Range(0, 1 << 30));
          answer(button == 0 ? stand_in + "-" + number : "cancel");
        });
  } else if (command == "klip.request") {
    Ask({"Wallet", "Link the wallet?"}, {"OK", "Cancel"},
        [answer, parameter](int button) { answer(button == 0 ? parameter : "cancel"); });
  } else if (command == "playstore.check") {
    answer("");
  }
}

}  // namespace engine
