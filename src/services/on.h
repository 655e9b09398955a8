// How a floor of the house tells the floors above, which it doesn't know, that something has
// happened. An event is a plain struct in a header of the floor that tells:
//
//   struct TaskDone { Ref<TaskData> task; };
//   On<TaskDone>::Publish({task});
//
// Whoever wants to hear of the event says so once for the whole game, in a file of their own:
//
//   const On<TaskDone> done{[](const TaskDone& now) { ... }};
//
// All listeners hear the event at once, in no fixed order; when one fails, the others still hear
// it.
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
  // The first listener that registers makes this list, before the game begins.
  static std::vector<Action>& All() {
    static std::vector<Action> all;
    return all;
  }
};

}  // namespace ostravel
