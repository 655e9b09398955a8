// Runs the lives of nodes and components: their callbacks in the fixed order, and their end.
// What died stays in memory until the frame ends, so that running methods end in peace.
#pragma once

#include "engine/core/node.h"

namespace engine {

class Lifecycle {
 public:
  static void Created(Component* component);
  // Brings a subtree in line with the active flags, with all callbacks.
  static void Refresh(Node* node);
  static void Refresh(Component* component);
  static void End(Node* node);
  static void End(Component* component);
  static void EndNow(Node* node);
  static void Tell(Node* node, void (Component::*what)(), const char* name);

  static std::vector<Node*>& Roots();
  static const std::vector<Component*>& InstancesOf(const Class& type);

  static void Hold();
  static void Release();

  static void EveryFrame(Component* owner, Callback<> work);
  static void EveryFixedFrame(Component* owner, Callback<> work);
  static bool Run(Component* owner, Sequence sequence);
  static void StopSequences(const Component* owner);

  // The steps of the main loop.
  static void BeginFrame();
  static void FixedFrame();
  static void Frame();
  static void LateFrame();
  static void EndFrame();
  // Frees what died. Only from outside of all callbacks.
  static void FreeDestroyed();

 private:
  enum Stage : uint8_t {
    kWoken = 1,
    kOn = 2,  // Enabled was called, Disabled not yet
    kStarted = 4,
    kRuns = 8,  // has run a sequence
    kDoomed = 16,
    kEnded = 32,  // OnDestroy was called
    kDead = 64
  };
  enum Step { kFrame, kFixed, kLate };
  struct State;
  static State& Now();
  static void Call(Component* c, void (Component::*what)(), const char* name);
  static void Show(Node* node, bool on, std::vector<Component*>& touched);
  static void Steps(Step step);
  static void RunSequences(bool after_frame);
  static void DropStopped();
  static void EndNow(Component* component);
  static void CallEnd(Component* component);
  static void Die(Component* component);
  static void Die(Node* node);
};

}  // namespace engine
