#include "engine/core/scenes.h"

#include "engine/core/lifecycle.h"
#include "engine/core/loop.h"

namespace engine {
namespace {

std::map<std::string, Scenes::Builder>& Builders() {
  static std::map<std::string, Scenes::Builder> builders;
  return builders;
}
std::string active;

}  // namespace

Event<> Scenes::OnLoaded;
std::function<bool(const std::string&)> Scenes::FromTemplate;

void Scenes::Register(std::string name, Builder builder) {
  Builders()[std::move(name)] = std::move(builder);
}

const std::string& Scenes::Active() { return active; }
const std::vector<Node*>& Scenes::Roots() { return Lifecycle::Roots(); }

void Scenes::Load(const std::string& name) {
  std::string scene = name;  // the name may belong to an object that is destroyed here
  for (Node* root : std::vector<Node*>(Roots()))
    if (!root->persistent_) root->DestroyNow();
  active = scene;
  {
    WakeLater whole_scene;
    Guarded("scene " + scene, [&] {
      auto it = Builders().find(scene);
      if (it != Builders().end())
        it->second();
      else if (!FromTemplate || !FromTemplate(scene))
        throw Missing("no scene " + scene);
    });
  }
  OnLoaded();
}

Ref<SceneLoad> Scenes::SwitchWhenAllowed(const std::string& name) {
  Ref<SceneLoad> load = Make<SceneLoad>();
  load->name = name;
  auto step = std::make_shared<std::function<void()>>();
  *step = [load, weak = std::weak_ptr(step)] {
    if (load->cancelled) return;
    if (load->progress >= 0.9f && load->allow_activation) {
      Load(load->name);
      load->progress = 1;
      load->done = true;
      return;
    }
    load->progress = 0.9f;
    loop::Post([step = weak.lock()] { (*step)(); });
  };
  loop::Post([step] { (*step)(); });
  return load;
}

void Scenes::Clear() {
  while (!Roots().empty()) Roots().back()->DestroyNow();
  Lifecycle::FreeDestroyed();
  active.clear();
}

}  // namespace engine
