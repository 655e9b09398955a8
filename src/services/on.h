// How a floor of the house tells those above it, which it doesn't know. An event is a plain struct
// in a header of whoever tells:
//
//   struct TaskDone { Ref<TaskData> task; };
//   On<TaskDone>::Tell({task});
//
// Whoever wants to hear of it says so once for the whole game, in a file of their own:
//
//   const On<TaskDone> done{[](const TaskDone& now) { ... }};
//
// All of them hear it at once, in no fixed order; one that fails keeps it from none of the others.
#pragma once

#include "engine/core/fields.h"
#include "engine/core/log.h"

namespace ostravel {

template <class T>
class On {
 public:
  using Action = void (*)(const T& event);
  On(Action action) { All().push_back(action); }

  static void Tell(const T& event) {
    for (Action action : All())
      engine::Guarded(engine::detail::NameOf<T>(), [&] { action(event); });
  }

 private:
  // Made by the first that registers, before the game begins.
  static std::vector<Action>& All() {
    static std::vector<Action> all;
    return all;
  }
};

}  // namespace ostravel
