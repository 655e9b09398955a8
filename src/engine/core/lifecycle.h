// Calls the callbacks of nodes and components in a fixed order, and destroys them. Destroyed
// objects stay in memory until the frame ends, so that running methods can return.
#pragma once

#include "engine/core/node.h"

namespace engine {

class Lifecycle {
 public:
  static void OnCreated(Component* component);
  // Updates a subtree after a change of the active flags, and calls all callbacks.
  static void Refresh(Node* node);
  static void Refresh(Component* component);
  static void DestroyAfterFrame(Node* node);
  static void DestroyAfterFrame(Component* component);
  static void DestroyNow(Node* node);
  static void CallWokenComponents(Node* node, void (Component::*what)(), const char* name);

  static std::vector<Node*>& Roots();
  static const std::vector<Component*>& InstancesOf(const Class& type);

  static void DelayActivation();
  static void ActivateDelayed();

  static void EveryFrame(Component* owner, Callback<> work_until_destroyed);
  static void EveryFixedFrame(Component* owner, Callback<> work_until_destroyed);
  static bool Run(Component* owner, Sequence sequence);
  static void StopSequences(const Component* owner);

  // The steps of the main loop.
  static void StartNewComponents();
  static void FixedFrame();
  static void CallFrameThenSequences();
  static void LateFrame();
  static void ResumeSequencesThenDestroy();  // at the end of the frame
  // Frees destroyed objects. Must not be called from a callback.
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
  static void CallFrameCallbacks(Step step);
  static void RunRepeatedWork(Step step);  // of EveryFrame or EveryFixedFrame
  static void RunSequences(bool after_frame);
  static void DestroyStoppedSequences();
  static void DestroyNow(Component* component);
  static void CallOnDestroy(Component* component);
  static void MarkDead(Component* component);
  static void MarkDead(Node* node);
};

}  // namespace engine
