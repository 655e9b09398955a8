// Builds each scene before its own screen is loaded.
#include "engine/core/scenes.h"

#include "app/error_log_manager.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

template <class T>
void CreateNodeWithComponent() {
  Node::Create(ClassOf<T>().name)->template Add<T>();
}

void Add(const char* name) { Core::res()->Instant(name, Ptr<Node>()); }

const bool known = [] {
  Scenes::Register("App", [] {
    CreateNodeWithComponent<EventManager>();
    CreateNodeWithComponent<DataManager>();
    CreateNodeWithComponent<Network>();
    if (!FindNode(ClassOf<ErrorLogManager>().name)) CreateNodeWithComponent<ErrorLogManager>();
    Add("SceneCanvas");
    Add("App");
  });
  for (const char* name : {"Kingdom", "Field", "TutorialActing", "gameStatic"})
    Scenes::Register(name, [name] {
      std::string content = std::string("Scene") + name;
      if (Core::res()->HasPrefab(content)) Add(content.c_str());
      Add("SceneCanvas");
    });
  return true;
}();

}  // namespace
}  // namespace ostravel
