// The clock and the main loop. All game code runs in one of its phases.
#pragma once

#include <functional>

#include "engine/core/callback.h"

namespace engine {

// Times in seconds. They don't change within a frame.
namespace clock {
double Now();      // game time since the start, scaled
double Delta();    // of this frame, scaled
double RealNow();  // not scaled
double RealDelta();
int FrameCount();
void SetScale(double scale);
void SetFixedStep(double seconds);  // 0.1 in the game, 0.02 in the puzzle
void SetMaxFrame(double seconds);   // limit for the time that a frame counts
}  // namespace clock

// The phases of a frame. Before them, new components start.
enum class Phase {
  kInput,     // touches and keys of this frame
  kArrivals,  // replies and pushes from the network and the host
  kFixed,     // fixed steps: none, one or several
  kFrame,     // frame steps, sequences, tweens
  kLate,
  kLayout,
  kPaint,  // only if something has changed
  kEnd,    // frees destroyed objects
};

namespace loop {
// Registers a hook of an engine module. Lower orders run first; the core's own work has order 0. A
// hook replaces an earlier one with the same phase and name.
void On(Phase phase, const char* name, std::function<void()> work, int order = 0);
// Runs a frame. `seconds`: the real time since the last one.
void Frame(double seconds);
// Runs `work` at the start of the next frame. May be called from any thread.
void Post(std::function<void()> work);
// Requests a new picture. Everything that changes a look must call it.
void Redraw();
// Seconds until the next frame is needed, during which the window may sleep; 0 while anything
// moves.
double SecondsToNextFrame();
void KeepAwake(double seconds);  // keeps frames running, even if nothing is drawn
// Destroys all objects and resets the clock, between two tests. Hooks stay registered.
void Reset();
}  // namespace loop

// Events of the system.
namespace application {
extern Event<bool> OnFocus;  // focus gained or lost
extern Event<bool> OnPause;  // to the background, and back
extern Event<> OnBack;       // the back key, also Escape
extern Event<> OnReturn;     // the key Return, while nobody types
extern Event<> OnResize;     // the screen's size changed
extern Event<> OnQuit;
void Back();         // called by the window
bool BackPressed();  // in this frame
void Quit();
bool Quitting();
}  // namespace application

}  // namespace engine
