// A screen without a window, with the game's pictures, and a server that never replies.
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

// Opens the screen that all tests of a program share. It is drawn only for pictures.
void OpenScreen(int width = 1920, int height = 1080);
void LoadBundles(std::initializer_list<std::string_view> names);
std::string Way(const engine::Node* node);  // path of a node, such as "/Popup/PopupWall/btnRepair"
void Tap(const engine::Node& node);         // taps its middle
// Replaces the text of a field key by key; "<" deletes the last character. The field stays focused.
void Type(engine::Input& field, std::string_view keys);
void Picture(const std::string& name);  // saved in the folder OSTRAVEL_PICTURES

void Settle();  // waits until pictures are decoded

class SilentServer : public engine::HttpClient {
 public:
  engine::Ref<engine::HttpTask> Send(engine::HttpRequest request, Done) override;
  // Paths of the requests since the last call.
  std::string Asked() { return std::exchange(asked_, ""); }
  // Members of these requests.
  std::string Told() { return std::exchange(told_, ""); }

 private:
  std::string asked_, told_;
};

}  // namespace harness
