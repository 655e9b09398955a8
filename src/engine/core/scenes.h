// Scenes by name. A scene's content is a template of that name, or what a builder makes.
#pragma once

#include <functional>
#include <string>

#include "engine/core/node.h"

namespace engine {

// A scene that loads in the background.
struct SceneLoad : Record {
  std::string name;
  float progress = 0;  // stays at 0.9 while activation is held back
  bool allow_activation = true;
  bool done = false;
  bool cancelled = false;  // set by whoever started the load: the scene never comes
};

class Scenes {
 public:
  using Builder = std::function<void()>;  // creates the scene's roots
  static void Register(std::string name, Builder builder);
  // Makes the scene from the template of that name; false when there is no such template. engine/ui
  // sets this function.
  static std::function<bool(const std::string& name)> FromTemplate;

  // Replaces everything but persistent objects, at once: all wakes run before Load returns.
  static void Load(const std::string& name);
  static Ref<SceneLoad> LoadInBackground(const std::string& name);
  static const std::string& Active();
  static const std::vector<Node*>& Roots();
  static Event<> OnLoaded;
  static void Clear();  // destroys everything, persistent objects too: for tests
};

}  // namespace engine
