// Timers in game time: actions that run once after a delay, or repeatedly.
#pragma once

#include "services/words.h"

namespace ostravel {

struct HandlerData : Record {
  float start = 0, delay = 0, paused = 0;
  Handler handler;

  void Pause();
  void Resume();
  void Add(float flow) { start += flow; }
  bool CheckInvoke();  // runs the handler if it is due, and returns whether it did
};

class TimeManager : public Component {
 public:
  // Calls the handler once after `time` seconds. Of several that are due, the newest runs first,
  // each at most once a frame, and those of Invoke before those of Interval.
  void Invoke(Handler handler, float time);
  Ref<HandlerData> Interval(Handler handler, float time);
  // Removes the oldest equal handler of Invoke. Handlers of destroyed objects needn't be cleared.
  void ClearInvoke(const Handler& handler);
  void ClearInterval(const Ref<HandlerData>& data);
  void Pause();
  void Resume();

  void Start() override;

 private:
  void RunDueHandlers();
  List<Ref<HandlerData>> handlers, intervals;
  float paused = 0;
};

}  // namespace ostravel
