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
  bool CheckInvoke();  // fires when due; true when it did
};

class TimeManager : public Component {
 public:
  // Newest first, each at most once a frame; one-shots before repeating ones.
  void Invoke(Handler handler, float time);
  Ref<HandlerData> Interval(Handler handler, float time);
  // The oldest equal one. Whoever clears, clears their own; what is gone needs no clearing.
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
