// Calls actions once after a delay, or again and again, in game time.
#pragma once

#include "services/words.h"

namespace ostravel {

struct HandlerData : Record {
  float start = 0, delay = 0, paused = 0;
  Handler handler;

  void Pause();
  void Resume();
  void Add(float flow) { start += flow; }
  bool CheckInvoke();  // calls the handler when its time has come; true when it did
};

class TimeManager : public Component {
 public:
  // Calls the handler once, after `time` seconds. Of several handlers that are due the newest comes
  // first, each at most once a frame, and those of Invoke before those of Interval.
  void Invoke(Handler handler, float time);
  Ref<HandlerData> Interval(Handler handler, float time);
  // Takes away the oldest equal handler of Invoke. Only whoever gave a handler clears it; the
  // handlers of an object that is gone need no clearing.
  void ClearInvoke(const Handler& handler);
  void ClearInterval(const Ref<HandlerData>& data);
  void Pause();
  void Resume();

  void Start() override;

 private:
  void Pass();
  List<Ref<HandlerData>> handlers, intervals;
  float paused = 0;
};

}  // namespace ostravel
