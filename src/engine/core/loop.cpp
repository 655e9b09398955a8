#include "engine/core/loop.h"

#include <mutex>

#include "engine/core/leisure.h"
#include "engine/core/lifecycle.h"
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

void Insert(Hooks& hooks, Hook hook) {
  std::erase_if(hooks, [&](const auto& h) { return h->name == hook.name; });
  auto after = std::find_if(hooks.begin(), hooks.end(),
                            [&](const auto& h) { return h->order > hook.order; });
  hooks.insert(after, std::make_shared<Hook>(std::move(hook)));
}

// Modules register their hooks during start-up, in any order.
Hooks& HooksOf(Phase phase) {
  static std::vector<Hooks>* all = [] {
    auto* hooks = new std::vector<Hooks>(size_t(Phase::kEnd) + 1);
    auto core = [&](Phase p, void (*work)()) { Insert((*hooks)[size_t(p)], {"core", work, 0}); };
    core(Phase::kFixed, &Lifecycle::FixedFrame);
    core(Phase::kFrame, &Lifecycle::Frame);
    core(Phase::kLate, &Lifecycle::LateFrame);
    core(Phase::kEnd, &Lifecycle::EndFrame);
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
bool leisure = false;            // the current changes can wait for a common frame
bool redraw_at_leisure = false;  // a change is waiting for a common frame
double pause_at_leisure = 0;
bool common_frame = false;    // the frame being drawn only has changes that could wait
double awake_until = 0;       // in real time
double awake_at_leisure = 0;  // like `awake_until`, for changes that can wait
double painted = 0;           // time of the last frame that was drawn
double painted_at_once = 0;   // time of the last frame with a change that couldn't wait
double rest = 0;              // result of the last SecondsToNextFrame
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
  Insert(HooksOf(phase), {name, std::move(work), order});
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
  if (redraw || (redraw_at_leisure && time_.real_now >= painted + pause_at_leisure)) {
    common_frame = !redraw;
    redraw = redraw_at_leisure = false;
    Run(Phase::kPaint);
    // An animation probably continues, so frames go on for a while. After a single change, such as
    // a clock's, one more frame shows whether others follow.
    constexpr double kMoving = 0.25, kLook = 0.01;
    const AtLeisure pace(common_frame);
    const double before = common_frame ? painted : std::exchange(painted_at_once, time_.real_now);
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

void Redraw() { (leisure ? redraw_at_leisure : redraw) = true; }

// Seconds until the next frame of animations that can wait.
static double SecondsToLowPriorityFrame() {
  const double left = painted + pause_at_leisure - time_.real_now;
  if (left <= 0 && redraw_at_leisure) return 0;
  return std::min(left > 0 ? left : pause_at_leisure, time_.fixed_step);
}

double SecondsToNextFrame() {
  {
    std::lock_guard lock(posting);
    if (!posted.empty()) return 0;
  }
  if (redraw || time_.real_now < awake_until) return 0;
  if (redraw_at_leisure || time_.real_now < awake_at_leisure)
    return rest = SecondsToLowPriorityFrame();
  constexpr double longest = 0.1;  // limits the error of timers on a still screen
  const double left = (time_.fixed_step - time_.unstepped) / std::max(time_.scale, 0.01);
  return rest = std::clamp(left, 0.0, longest);
}

void KeepAwake(double seconds) {
  double& until = leisure ? awake_at_leisure : awake_until;
  until = std::max(until, time_.real_now + seconds);
}

void Reset() {
  Scenes::Clear();
  time_ = {};
  awake_until = awake_at_leisure = painted = painted_at_once = 0;
  redraw = true, redraw_at_leisure = false;
  back_pressed = quitting = false;
  std::lock_guard lock(posting);
  posted.clear();
}

}  // namespace loop

AtLeisure::AtLeisure(bool really) : before_(std::exchange(leisure, really || leisure)) {}
AtLeisure::~AtLeisure() { leisure = before_; }
void AtLeisure::SetPause(double seconds) { pause_at_leisure = seconds; }
double AtLeisure::Pause() { return pause_at_leisure; }
bool AtLeisure::IsCommonFrame() { return common_frame; }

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
