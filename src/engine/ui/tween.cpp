#include "engine/ui/tween.h"

#include <numbers>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"

namespace engine {
namespace {

using Value = Color;  // four numbers of any meaning

Value Mix(Value from, Value to, float share) {
  auto mix = [share](float a, float b) { return a + (b - a) * share; };
  return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

struct Tween::State : Record {
  Ptr<Node> target;
  Ptr<Component> part;
  Value (*get)(const State&) = nullptr;
  void (*set)(State&, Value) = nullptr;
  std::function<void(float)> set_number;
  Value from, to;
  bool punch = false;
  Easing easing = Easing::kOutQuad;
  float length = 0, delay = 0;
  double time = 0;
  int loops = 1;
  bool ping_pong = false, real_time = false;
  bool fresh = true;  // the frame in which it was created doesn't count
  bool begun = false, over = false;
  Handler done;

  void Begin();
  void Show(float share);
  void Advance();
  void Stop(bool jump_to_end_and_notify);
};

namespace {

using State = Tween::State;
std::vector<Ref<State>> running;

void AdvanceAll() {
  for (size_t i = 0; i < running.size(); i++) {
    Ref<State> state = running[i];  // callbacks may add others
    if (!state->over && !Guarded("tween", [&] { state->Advance(); })) state->over = true;
  }
  std::erase_if(running, [](const auto& state) { return state->over; });
}

const bool hooked = (loop::On(Phase::kFrame, "tweens", AdvanceAll, 100), true);

Tween Run(Node* target, Value to, float seconds, Value (*get)(const State&),
          void (*set)(State&, Value), Component* part = nullptr) {
  if (!target) ThrowMissing("object to move");
  Ref<State> state = new State;
  state->target = target;
  state->part = part;
  state->get = get;
  state->set = set;
  state->to = to;
  state->length = seconds;
  running.push_back(state);
  loop::KeepAwake(0.1);
  return Tween(state);
}

Value Pack(Vec3 v) { return {v.x, v.y, v.z, 0}; }
Value GetPlace(const State& s) { return Pack(s.target->position()); }
void SetPlace(State& s, Value v) { s.target->SetPosition(Vec2{v.r, v.g}); }
Value GetScale(const State& s) { return Pack(s.target->scale()); }
void SetScale(State& s, Value v) { s.target->SetScale({v.r, v.g, v.b}); }

Group& StoredGroup(const State& s) { return static_cast<Group&>(*s.part); }

}  // namespace

void Tween::State::Begin() {
  begun = true;
  if (punch)  // a second punch starts at the normal scale
    for (auto& other : running)
      if (other.get() != this && !other->over && other->target == target && other->punch)
        other->Stop(false);
  if (get) from = get(*this);
  if (punch) to = {from.r * (1 + to.r), from.g * (1 + to.r), from.b, 0};
}

void Tween::State::Show(float share) {
  const RedrawLater pace(loops < 0);
  const float swing = (1 - share) * std::sin(share * 5 * std::numbers::pi_v<float>);
  set(*this, Mix(from, to, punch ? swing : Eased(easing, share)));
}

void Tween::State::Advance() {
  if (!target || target->destroyed() || (get && set == nullptr)) {
    over = true;
    return;
  }
  const double round = length * (ping_pong ? 2 : 1), before = time - delay;
  const bool rests = loops < 0 && begun && behind::IsInIdleFrontWindow(target.get());
  if (rests && before <= 0) return;
  const RedrawLater pace(loops < 0);
  // An endless animation of a hidden object must not keep the screen awake.
  if (loops > 0 || (target->ActiveInTree() && !behind::Has(target.get()))) loop::KeepAwake(0.1);
  if (!fresh) time += real_time ? clock::RealDelta() : clock::Delta();
  if (rests && round > 0 && std::floor((time - delay) / round) > std::floor(before / round))
    time = delay;
  fresh = false;
  if (time < delay) return;
  if (!begun) Begin();
  double rounds = length > 0 ? (time - delay) / length : loops > 0 ? loops : 1;
  if ((loops > 0 && rounds >= loops) || length <= 0) return Stop(true);
  double whole = std::floor(rounds);
  float share = float(rounds - whole);
  Show(ping_pong && std::fmod(whole, 2) == 1 ? 1 - share : share);
}

void Tween::State::Stop(bool jump_to_end_and_notify) {
  over = true;
  if (!target) return;
  if (jump_to_end_and_notify && !begun) Begin();
  if (punch) {
    if (begun) set(*this, from);
  } else if (jump_to_end_and_notify) {  // an endless one ends where it began
    Show(loops < 0 || (ping_pong && loops % 2 == 0) ? 0 : 1);
  }
  if (jump_to_end_and_notify) Guarded("tween's end", [&] { done(); });
}

Tween::Tween(Ref<State> state) : state_(std::move(state)) {}

Tween& Tween::Ease(Easing easing) {
  state_->easing = easing;
  return *this;
}
Tween& Tween::Delay(float seconds) {
  state_->delay = seconds;
  return *this;
}
Tween& Tween::Loops(int count, bool ping_pong) {
  state_->loops = count == 0 ? 1 : count;
  state_->ping_pong = ping_pong;
  return *this;
}
Tween& Tween::RealTime() {
  state_->real_time = true;
  return *this;
}
Tween& Tween::Reverse() {
  state_->Begin();
  std::swap(state_->from, state_->to);
  state_->Show(0);
  return *this;
}
Tween& Tween::Then(Handler done) {
  state_->done = std::move(done);
  return *this;
}

namespace tween {

Tween Move(Node* node, Vec2 place, float seconds) {
  return Run(node, Pack(place), seconds, GetPlace, SetPlace);
}

Tween MoveWorld(Node* node, Vec2 place, float seconds) {
  return Run(
      node, Pack(place), seconds, [](const State& s) { return Pack(s.target->WorldPosition()); },
      [](State& s, Value v) {
        s.target->SetWorldPosition({v.r, v.g, s.target->WorldPosition().z});
      });
}

Tween Scale(Node* node, float scale, float seconds) {
  return Scale(node, Vec2{scale, scale}, seconds);
}
Tween Scale(Node* node, Vec2 scale, float seconds) {
  return Run(node, Pack({scale, 1}), seconds, GetScale, SetScale);
}

Tween Fade(Node* node, float alpha, float seconds) {
  if (!node) ThrowMissing("object to fade");
  return Run(
      node, {alpha, 0, 0, 0}, seconds,
      [](const State& s) {
        return Value{StoredGroup(s).alpha(), 0, 0, 0};
      },
      [](State& s, Value v) { StoredGroup(s).SetAlpha(v.r); }, node->GetOrAdd<Group>());
}

Tween Number(Node* owner, float from, float to, float seconds, std::function<void(float)> set) {
  Tween tween =
      Run(owner, {to, 0, 0, 0}, seconds, nullptr, [](State& s, Value v) { s.set_number(v.r); });
  running.back()->from = {from, 0, 0, 0};
  running.back()->set_number = std::move(set);
  return tween;
}

Tween PunchScale(Node* node, float amount, float seconds) {
  Tween tween = Run(node, {amount, 0, 0, 0}, seconds, GetScale, SetScale);
  running.back()->punch = true;
  return tween;
}

void Kill(Node* node, bool jump_to_end_and_notify) {
  for (size_t i = 0, count = running.size(); i < count; i++) {
    Ref<State> state = running[i];
    if (!state->over && state->target.get() == node) state->Stop(jump_to_end_and_notify);
  }
}

bool IsRunning(Node* node) {
  return std::any_of(running.begin(), running.end(), [&](const auto& state) {
    return !state->over && state->target.get() == node;
  });
}

}  // namespace tween
}  // namespace engine
