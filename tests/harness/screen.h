// A screen without a window, the game's pictures on it, and a server that never answers.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/core/node.h"
#include "engine/net/http.h"

namespace engine {
class Input;
}

namespace harness {

// One screen for all tests of a program. It draws only for pictures.
void OpenScreen(int width = 1920, int height = 1080);
void LoadBundles(std::initializer_list<std::string_view> names);
std::string Way(const engine::Node* node);  // "/Popup/PopupWall/btnRepair"
void Tap(const engine::Node& node);         // with a finger, on its middle
// Writes over what stands in a field, key by key; "<" takes the last one back. The field stays in
// use.
void Type(engine::Input& field, std::string_view keys);
void Picture(const std::string& name);  // kept where OSTRAVEL_PICTURES says

void Settle();  // until pictures that came are decoded

class SilentServer : public engine::HttpClient {
 public:
  engine::Ref<engine::HttpTask> Send(engine::HttpRequest request, Done) override;
  // The paths asked for since the last call.
  std::string Asked() { return std::exchange(asked_, ""); }
  // What those requests contained, since the last call.
  std::string Told() { return std::exchange(told_, ""); }

 private:
  std::string asked_, told_;
};

}  // namespace harness
