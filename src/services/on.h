// Events from a layer to the layers above it, which it can't include. An event is a plain struct in
// a header of the layer that publishes it:
//
//   struct TaskDone { Ref<TaskData> task; };
//   On<TaskDone>::Publish({task});
//
// A listener is a global object in the file that reacts:
//
//   const On<TaskDone> done{[](const TaskDone& now) { ... }};
//
// All listeners are called at once, in no fixed order. If one fails, the others still run.
#pragma once

#include "engine/core/fields.h"
#include "engine/core/log.h"

namespace ostravel {

template <class T>
class On {
 public:
  using Action = void (*)(const T& event);
  On(Action action) { All().push_back(action); }

  static void Publish(const T& event) {
    for (Action action : All())
      engine::Guarded(engine::detail::NameOf<T>(), [&] { action(event); });
  }

 private:
  // Created by the first listener, before main().
  static std::vector<Action>& All() {
    static std::vector<Action> all;
    return all;
  }
};

}  // namespace ostravel
