// Scenes by name. A scene is created from the template with its name, or by a builder function.
#pragma once

#include <functional>
#include <string>

#include "engine/core/node.h"

namespace engine {

// A change to another scene, which is built as soon as the activation is allowed.
struct SceneLoad : Record {
  std::string name;
  float progress = 0;  // stays at 0.9 until the activation is allowed
  bool allow_activation = true;
  bool done = false;
  bool cancelled = false;  // set by the caller to cancel the load
};

class Scenes {
 public:
  using Builder = std::function<void()>;  // creates the scene's roots
  static void Register(std::string name, Builder builder);
  // Creates the scene from its template; false if there is none. Set by engine/ui.
  static std::function<bool(const std::string& name)> FromTemplate;

  // Replaces everything except persistent objects. All Wake callbacks run before Load returns.
  static void Load(const std::string& name);
  static Ref<SceneLoad> SwitchWhenAllowed(const std::string& name);
  static const std::string& Active();
  static const std::vector<Node*>& Roots();
  static Event<> OnLoaded;
  static void Clear();  // destroys everything, including persistent objects, for tests
};

}  // namespace engine
