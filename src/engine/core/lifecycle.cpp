#include "engine/core/lifecycle.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/sequence.h"

namespace engine {

struct Lifecycle::State {
  struct Work {
    Component* owner;
    Callback<> work;
  };
  struct Running {
    Component* owner;
    Sequence sequence;
    bool stopped = false;
    bool busy = false;
  };
  std::vector<Node*> roots;
  int holding = 0;
  std::vector<Node*> held;
  std::vector<Component*> fresh;  // waiting for Start
  std::vector<Component*> steps[3];
  std::vector<Work> every_frame, every_fixed;
  std::vector<std::unique_ptr<Running>> sequences;
  std::vector<Component*> doomed_components;  // until the frame ends
  std::vector<Node*> doomed_nodes;
  std::vector<Node*> dead_nodes;
  std::vector<Component*> dead_components;

  // All components of a class that somebody has looked up. Destroyed ones are removed at the next
  // look-up.
  struct Kept {
    std::vector<Component*> list;
    int deaths = 0;
  };
  std::map<const Class*, Kept> living;
  int deaths = 0;

  const std::vector<Component*>& WithoutDestroyed(Kept& kept) {
    if (std::exchange(kept.deaths, deaths) != deaths)
      std::erase_if(kept.list, [](Component* c) { return c->stage_ & kDead; });
    return kept.list;
  }
};

Lifecycle::State& Lifecycle::Now() {
  static State* state = new State;
  return *state;
}

std::vector<Node*>& Lifecycle::Roots() { return Now().roots; }

void Lifecycle::Call(Component* c, void (Component::*what)(), const char* name) {
  try {
    (c->*what)();
  } catch (const std::exception& e) {
    log::Failure(std::string(c->type_->name) + "." + name, e.what());
  }
}

void Lifecycle::CallWokenComponents(Node* node, void (Component::*what)(), const char* name) {
  for (size_t i = 0; i < node->components_.size(); i++)
    if (Component* c = node->components_[i]; c->stage_ & kWoken) Call(c, what, name);
}

void Lifecycle::OnCreated(Component* component) {
  // The component's object was destroyed meanwhile.
  if (component->node_->ending_) return MarkDead(component);
  for (auto& [type, kept] : Now().living)
    if (component->type_->Is(*type)) kept.list.push_back(component);
  if (Now().holding && component->node_->shown_)
    Now().held.push_back(component->node_);
  else
    Refresh(component);
}

void Lifecycle::Refresh(Component* c) {
  if (c->node_->shown_ && !(c->stage_ & (kWoken | kDead))) {
    c->stage_ |= kWoken;
    Call(c, &Component::Wake, "Wake");
  }
  bool on = c->node_->shown_ && c->enabled_ && !(c->stage_ & kDead);
  if (on == bool(c->stage_ & kOn)) return;
  c->stage_ ^= kOn;
  if (on && !(c->stage_ & kStarted)) Now().fresh.push_back(c);
  if (on)
    Call(c, &Component::Enabled, "Enabled");
  else
    Call(c, &Component::Disabled, "Disabled");
}

void Lifecycle::Show(Node* node, bool on, std::vector<Component*>& touched) {
  node->shown_ = on;
  touched.insert(touched.end(), node->components_.begin(), node->components_.end());
  for (Node* child : node->children_)
    if (on ? child->active_ : child->shown_) Show(child, on, touched);
}

void Lifecycle::Refresh(Node* node) {
  bool on = node->active_ && (!node->parent_ || node->parent_->shown_);
  if (on && Now().holding) {
    Now().held.push_back(node);
    return;
  }
  if (on == node->shown_) return;
  std::vector<Component*> touched;
  Show(node, on, touched);
  for (Component* c : touched) {
    if (!on) StopSequences(c);
    Refresh(c);
  }
  behind::Redraw(node);
}

void Lifecycle::DelayActivation() { Now().holding++; }

void Lifecycle::ActivateDelayed() {
  if (--Now().holding) return;
  std::vector<Component*> touched;
  for (Node* node : std::exchange(Now().held, {}))
    if (node->ending_)
      continue;
    else if (node->shown_)
      touched.insert(touched.end(), node->components_.begin(), node->components_.end());
    else if (node->active_ && (!node->parent_ || node->parent_->shown_))
      Show(node, true, touched);
  for (Component* c : touched) Refresh(c);
  loop::Redraw();
}

// --- steps

void Lifecycle::EveryFrame(Component* owner, Callback<> work_until_destroyed) {
  Now().every_frame.push_back({owner, std::move(work_until_destroyed)});
}
void Lifecycle::EveryFixedFrame(Component* owner, Callback<> work_until_destroyed) {
  Now().every_fixed.push_back({owner, std::move(work_until_destroyed)});
}

// First in the frame: a window may have sent a request when it was created, and must get its reply
// after Start.
void Lifecycle::StartNewComponents() {
  State& s = Now();
  for (Component* c : std::exchange(s.fresh, {})) {
    if ((c->stage_ & (kOn | kStarted | kDoomed | kDead)) != kOn || c->node_->destroyed_) continue;
    c->stage_ |= kStarted;
    for (int step : {kFrame, kFixed, kLate})
      if (c->type_->steps >> step & 1) s.steps[step].push_back(c);
    Call(c, &Component::Start, "Start");
  }
}

void Lifecycle::CallFrameCallbacks(Step step) {
  static constexpr struct {
    void (Component::*what)();
    const char* name;
  } calls[] = {{&Component::Frame, "Frame"},
               {&Component::FixedFrame, "FixedFrame"},
               {&Component::LateFrame, "LateFrame"}};
  auto& list = Now().steps[step];
  for (size_t i = 0, n = list.size(); i < n; i++) {
    Component* c = list[i];
    if ((c->stage_ & (kOn | kDoomed | kDead)) == kOn && !c->node_->destroyed_)
      Call(c, calls[step].what, calls[step].name);
  }
}

void Lifecycle::RunRepeatedWork(Step step) {
  auto& every = step == kFrame ? Now().every_frame : Now().every_fixed;
  for (size_t i = 0, n = every.size(); i < n; i++) {
    Component* owner = every[i].owner;
    if (owner->stage_ & kDead) continue;
    auto work = every[i].work;
    try {
      work();
    } catch (const std::exception& e) {
      log::Failure(
          std::string(owner->type_->name) + (step == kFrame ? ".EveryFrame" : ".EveryFixedFrame"),
          e.what());
    }
  }
}

void Lifecycle::FixedFrame() {
  CallFrameCallbacks(kFixed);
  RunRepeatedWork(kFixed);
}

void Lifecycle::CallFrameThenSequences() {
  CallFrameCallbacks(kFrame);
  RunRepeatedWork(kFrame);
  RunSequences(false);
}

void Lifecycle::LateFrame() { CallFrameCallbacks(kLate); }

void Lifecycle::ResumeSequencesThenDestroy() {
  RunSequences(true);
  State& s = Now();
  while (!s.doomed_nodes.empty() || !s.doomed_components.empty()) {
    for (Component* c : std::exchange(s.doomed_components, {})) DestroyNow(c);
    for (Node* n : std::exchange(s.doomed_nodes, {})) DestroyNow(n);
  }
  FreeDestroyed();
}

// --- sequences

bool Lifecycle::Run(Component* owner, Sequence sequence) {
  if (!owner->node_->shown_ || owner->stage_ & kDead) return false;
  auto running = std::unique_ptr<State::Running>(new State::Running{owner, std::move(sequence)});
  State::Running* r = running.get();
  Now().sequences.push_back(std::move(running));
  owner->stage_ |= kRuns;
  r->busy = true;
  r->stopped |= r->sequence.StepAndCheckEnd(owner->type_->name);
  r->busy = false;
  return true;
}

void Lifecycle::StopSequences(const Component* owner) {
  if (!(owner->stage_ & kRuns)) return;
  for (auto& r : Now().sequences)
    if (r->owner == owner) r->stopped = true;
}

void Lifecycle::RunSequences(bool after_frame) {
  auto& list = Now().sequences;
  for (size_t i = 0, n = list.size(); i < n; i++) {
    State::Running* r = list[i].get();
    if (r->stopped || r->sequence.WaitsForEndOfFrame() != after_frame) continue;
    r->busy = true;
    r->stopped |= r->sequence.StepAndCheckEnd(r->owner->type_->name);
    r->busy = false;
  }
  DestroyStoppedSequences();
}

// Destroys stopped sequences. Their local variables may run any code then, so the list is updated
// first.
void Lifecycle::DestroyStoppedSequences() {
  auto& list = Now().sequences;
  auto last = std::stable_partition(list.begin(), list.end(),
                                    [](const auto& r) { return !r->stopped || r->busy; });
  std::vector<std::unique_ptr<State::Running>> gone(std::make_move_iterator(last),
                                                    std::make_move_iterator(list.end()));
  list.erase(last, list.end());
}

// --- destruction

void Lifecycle::DestroyAfterFrame(Node* node) {
  if (node->destroyed_) return;
  node->destroyed_ = true;
  Now().doomed_nodes.push_back(node);
  behind::Redraw(node);
  if (node->parent_)
    CallWokenComponents(node->parent_, &Component::ChildrenChanged, "ChildrenChanged");
}

void Lifecycle::DestroyAfterFrame(Component* component) {
  if (component->stage_ & (kDoomed | kDead)) return;
  component->stage_ |= kDoomed;
  Now().doomed_components.push_back(component);
}

void Lifecycle::CallOnDestroy(Component* component) {
  if ((component->stage_ & (kWoken | kEnded)) != kWoken) return;
  component->stage_ |= kEnded;
  Call(component, &Component::OnDestroy, "OnDestroy");
}

void Lifecycle::MarkDead(Component* component) {
  if (component->stage_ & kDead) return;
  component->stage_ |= kDead;
  Now().deaths++;
  component->InvalidateRefs();
  Now().dead_components.push_back(component);
}

void Lifecycle::MarkDead(Node* node) {
  node->ending_ = true;
  for (Component* c : node->components_) MarkDead(c);
  for (Node* child : node->children_) MarkDead(child);
  node->InvalidateRefs();
  Now().dead_nodes.push_back(node);
}

void Lifecycle::DestroyNow(Component* component) {
  if (component->stage_ & kDead) return;
  StopSequences(component);
  component->enabled_ = false;
  Refresh(component);
  CallOnDestroy(component);
  if (component->stage_ & kDead) return;
  std::erase(component->node_->components_, component);
  MarkDead(component);
  behind::Redraw(component->node_);
}

void Lifecycle::DestroyNow(Node* node) {
  if (node->ending_) return;
  node->ending_ = true;
  DestroyAfterFrame(node);
  std::vector<Component*> all;
  node->WalkHereAndBelow(true, [&](Node* n) {
    n->shown_ = false;
    all.insert(all.end(), n->components_.begin(), n->components_.end());
    return true;
  });
  for (Component* c : all) {
    StopSequences(c);
    Refresh(c);
  }
  for (Component* c : all) CallOnDestroy(c);
  std::erase(node->Siblings(), node);
  MarkDead(node);
}

void Lifecycle::FreeDestroyed() {
  State& s = Now();
  if (s.dead_nodes.empty() && s.dead_components.empty()) return;
  auto dead = [](Component* c) { return c->stage_ & kDead; };
  for (auto* list : {&s.fresh, &s.steps[0], &s.steps[1], &s.steps[2], &s.doomed_components})
    std::erase_if(*list, dead);
  for (auto* list : {&s.every_frame, &s.every_fixed})
    std::erase_if(*list, [&](const auto& w) { return dead(w.owner); });
  std::erase_if(s.doomed_nodes, [](Node* n) { return n->ending_; });
  DestroyStoppedSequences();
  for (auto& [type, kept] : s.living) s.WithoutDestroyed(kept);
  for (Component* c : std::exchange(s.dead_components, {})) delete c;
  for (Node* n : std::exchange(s.dead_nodes, {})) delete n;
}

// --- look-up

const std::vector<Component*>& Lifecycle::InstancesOf(const Class& type) {
  auto [it, unknown] = Now().living.try_emplace(&type);
  State::Kept& kept = it->second;
  if (unknown)
    for (Node* root : Roots())
      root->WalkHereAndBelow(true, [&](Node* n) {
        for (Component* c : n->components_)
          if (c->type_->Is(type)) kept.list.push_back(c);
        return true;
      });
  return Now().WithoutDestroyed(kept);
}

const std::vector<Component*>& InstancesOf(const Class& type) {
  return Lifecycle::InstancesOf(type);
}

}  // namespace engine
