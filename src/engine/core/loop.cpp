#include "engine/core/loop.h"

#include <mutex>

#include "engine/core/lifecycle.h"
#include "engine/core/redraw_later.h"
#include "engine/core/scenes.h"

namespace engine {
namespace {

struct Time {
  double now = 0, delta = 0, real_now = 0, real_delta = 0;
  double scale = 1, fixed_step = 0.1, max_frame = 0.1;
  double unstepped = 0;  // game time since the last fixed step
  int frames = 0;
};
Time time_;

struct Hook {
  std::string name;
  std::function<void()> work;
  int order;
};
using Hooks = std::vector<std::shared_ptr<Hook>>;

void InsertOrReplace(Hooks& hooks, Hook hook) {
  std::erase_if(hooks, [&](const auto& h) { return h->name == hook.name; });
  auto after = std::find_if(hooks.begin(), hooks.end(),
                            [&](const auto& h) { return h->order > hook.order; });
  hooks.insert(after, std::make_shared<Hook>(std::move(hook)));
}

// Modules register their hooks during start-up, in any order.
Hooks& HooksOf(Phase phase) {
  static std::vector<Hooks>* all = [] {
    auto* hooks = new std::vector<Hooks>(size_t(Phase::kEnd) + 1);
    auto core = [&](Phase p, void (*work)()) {
      InsertOrReplace((*hooks)[size_t(p)], {"core", work, 0});
    };
    core(Phase::kFixed, &Lifecycle::FixedFrame);
    core(Phase::kFrame, &Lifecycle::CallFrameThenSequences);
    core(Phase::kLate, &Lifecycle::LateFrame);
    core(Phase::kEnd, &Lifecycle::ResumeSequencesThenDestroy);
    return hooks;
  }();
  return (*all)[size_t(phase)];
}

void Run(Phase phase) {
  const Hooks now = HooksOf(phase);
  for (const auto& hook : now) Guarded(hook->name, hook->work);
}

std::mutex posting;
std::vector<std::function<void()>> posted;
bool redraw = true;
bool defers = false;           // the current changes can wait for a deferred frame
bool deferred_redraw = false;  // a change is waiting for a deferred frame
double deferred_interval = 0;
bool deferred_frame = false;      // the frame being drawn only has changes that could wait
double awake_until = 0;           // in real time
double deferred_awake_until = 0;  // like `awake_until`, for changes that can wait
double painted = 0;               // time of the last frame that was drawn
double painted_at_once = 0;       // time of the last frame with a change that couldn't wait
double rest = 0;                  // result of the last SecondsToNextFrame
bool back_pressed = false;
bool quitting = false;

void RunPosted() {
  std::vector<std::function<void()>> now;
  {
    std::lock_guard lock(posting);
    now.swap(posted);
  }
  for (auto& work : now) Guarded("posted work", work);
}

}  // namespace

namespace clock {
double Now() { return time_.now; }
double Delta() { return time_.delta; }
double RealNow() { return time_.real_now; }
double RealDelta() { return time_.real_delta; }
int FrameCount() { return time_.frames; }
void SetScale(double scale) { time_.scale = std::max(0.0, scale); }
void SetFixedStep(double seconds) { time_.fixed_step = std::max(0.001, seconds); }
void SetMaxFrame(double seconds) { time_.max_frame = seconds; }
}  // namespace clock

namespace loop {

void On(Phase phase, const char* name, std::function<void()> work, int order) {
  InsertOrReplace(HooksOf(phase), {name, std::move(work), order});
}

void Frame(double seconds) {
  time_.frames++;
  time_.real_delta = seconds;
  time_.real_now += seconds;
  constexpr double kLate = 0.05;  // tolerance for a sleep that took longer
  time_.delta = std::min(seconds, std::max(time_.max_frame, rest + kLate)) * time_.scale;
  rest = 0;
  time_.now += time_.delta;
  time_.unstepped += time_.delta;

  Lifecycle::StartNewComponents();
  RunPosted();
  Run(Phase::kInput);
  Run(Phase::kArrivals);
  while (time_.unstepped >= time_.fixed_step - 1e-6) {
    time_.unstepped -= time_.fixed_step;
    Run(Phase::kFixed);
  }
  Run(Phase::kFrame);
  Run(Phase::kLate);
  Run(Phase::kLayout);
  if (redraw || (deferred_redraw && time_.real_now >= painted + deferred_interval)) {
    deferred_frame = !redraw;
    redraw = deferred_redraw = false;
    Run(Phase::kPaint);
    // An animation probably continues, so frames go on for a while. After a single change, such as
    // a clock's, one more frame shows whether others follow.
    constexpr double kMoving = 0.25, kLook = 0.01;
    const RedrawLater pace(deferred_frame);
    const double before = deferred_frame ? painted : std::exchange(painted_at_once, time_.real_now);
    KeepAwake(time_.real_now - before < kMoving ? kMoving : kLook);
    painted = time_.real_now;
  }
  Run(Phase::kEnd);
  back_pressed = false;
}

void Post(std::function<void()> work) {
  std::lock_guard lock(posting);
  posted.push_back(std::move(work));
}

void Redraw() { (defers ? deferred_redraw : redraw) = true; }

// Seconds until the next frame of animations that can wait.
static double SecondsToDeferredFrame() {
  const double left = painted + deferred_interval - time_.real_now;
  if (left <= 0 && deferred_redraw) return 0;
  return std::min(left > 0 ? left : deferred_interval, time_.fixed_step);
}

double SecondsToNextFrame() {
  {
    std::lock_guard lock(posting);
    if (!posted.empty()) return 0;
  }
  if (redraw || time_.real_now < awake_until) return 0;
  if (deferred_redraw || time_.real_now < deferred_awake_until)
    return rest = SecondsToDeferredFrame();
  constexpr double longest = 0.1;  // limits the error of timers on a still screen
  const double left = (time_.fixed_step - time_.unstepped) / std::max(time_.scale, 0.01);
  return rest = std::clamp(left, 0.0, longest);
}

void KeepAwake(double seconds) {
  double& until = defers ? deferred_awake_until : awake_until;
  until = std::max(until, time_.real_now + seconds);
}

void Reset() {
  Scenes::Clear();
  time_ = {};
  awake_until = deferred_awake_until = painted = painted_at_once = 0;
  redraw = true, deferred_redraw = false;
  back_pressed = quitting = false;
  std::lock_guard lock(posting);
  posted.clear();
}

}  // namespace loop

RedrawLater::RedrawLater(bool really) : before_(std::exchange(defers, really || defers)) {}
RedrawLater::~RedrawLater() { defers = before_; }
void RedrawLater::SetDeferredInterval(double seconds) { deferred_interval = seconds; }
double RedrawLater::DeferredInterval() { return deferred_interval; }
bool RedrawLater::IsDeferredFrame() { return deferred_frame; }

namespace application {

Event<bool> OnFocus;
Event<bool> OnPause;
Event<> OnBack;
Event<> OnReturn;
Event<> OnResize;
Event<> OnQuit;

void Back() {
  back_pressed = true;
  OnBack();
}

bool BackPressed() { return back_pressed; }

void Quit() {
  if (quitting) return;
  quitting = true;
  OnQuit();
}

bool Quitting() { return quitting; }

}  // namespace application

}  // namespace engine
