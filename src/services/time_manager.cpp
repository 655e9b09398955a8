#include "services/time_manager.h"

#include "engine/core/loop.h"
#include "services/core.h"

namespace ostravel {

FIELDS(TimeManager, Root)

Ptr<TimeManager> Core::time() { return FindService<TimeManager>(); }

void HandlerData::Pause() { paused = float(clock::Now()); }

void HandlerData::Resume() {
  if (paused <= 0) return;
  start += float(clock::Now()) - paused;
  paused = 0;
}

bool HandlerData::CheckInvoke() {
  if (paused > 0 || start + delay > float(clock::Now())) return false;
  start += delay;  // from the time when it was due, so that repeating timers keep their rhythm
  Guarded("timer", [this] { handler(); });
  return true;
}

void TimeManager::Start() { EveryFrame(Handler(this, &TimeManager::RunDueHandlers)); }

void TimeManager::Invoke(Handler handler, float time) {
  auto data = Make<HandlerData>();
  data->start = float(clock::Now());
  data->delay = time;
  data->handler = std::move(handler);
  handlers.Add(data);
  // Seconds; frames continue during shorter waits, so that these end on time.
  constexpr float kMovement = 1;
  if (time < kMovement) loop::KeepAwake(time);
}

Ref<HandlerData> TimeManager::Interval(Handler handler, float time) {
  auto data = Make<HandlerData>();
  data->start = float(clock::Now());
  data->delay = time;
  data->handler = std::move(handler);
  intervals.Add(data);
  return data;
}

void TimeManager::ClearInvoke(const Handler& handler) {
  for (int i = 0; i < handlers.Count(); i++)
    if (handlers[i]->handler == handler) return handlers.RemoveAt(i);
}

void TimeManager::ClearInterval(const Ref<HandlerData>& data) { intervals.Remove(data); }

void TimeManager::Pause() { paused = float(clock::Now()); }

void TimeManager::Resume() {
  if (paused <= 0) return;
  float gone = float(clock::Now()) - paused;
  for (auto& data : handlers) data->start += gone;
  for (auto& data : intervals) data->start += gone;
  paused = 0;
}

void TimeManager::RunDueHandlers() {
  // The handler's owner is gone.
  std::erase_if(intervals, [](const auto& data) { return !data->handler; });
  if (paused > 0) return;
  // An action may clear or add timers, so this iterates over a copy and checks that each one still
  // exists.
  auto once = handlers;
  for (int i = once.Count() - 1; i >= 0; i--)
    if (handlers.Contains(once[i]) && once[i]->CheckInvoke()) handlers.Remove(once[i]);
  auto repeating = intervals;
  for (int i = repeating.Count() - 1; i >= 0; i--)
    if (intervals.Contains(repeating[i])) repeating[i]->CheckInvoke();
}

}  // namespace ostravel
