// The clock and the main loop: everything in the game happens inside one of its steps.
#pragma once

#include <functional>

#include "engine/core/callback.h"

namespace engine {

// Times in seconds. Values hold for the whole frame.
namespace clock {
double Now();      // game time since the start: scaled, one value a frame
double Delta();    // of this frame, scaled
double RealNow();  // not scaled
double RealDelta();
int FrameCount();
void SetScale(double scale);
void SetFixedStep(double seconds);  // 0.1 in the game, 0.02 in the puzzle
void SetMaxFrame(double seconds);   // a longer frame counts as this long
}  // namespace clock

// The order within a frame. Before all of it, what came up in the last frame starts.
enum class Phase {
  kInput,     // touches and keys of this frame
  kArrivals,  // what came from the network and the host is handed on
  kFixed,     // none, one or several fixed steps
  kFrame,     // frame steps, sequences, tweens
  kLate,
  kLayout,
  kPaint,  // only when something changed
  kEnd,    // after-frame steps; destroyed objects go
};

namespace loop {
// Engine modules hook in here; lower order first within a phase, the core's own work at 0. A hook
// replaces an earlier hook of the same phase and name.
void On(Phase phase, const char* name, std::function<void()> work, int order = 0);
// One frame in which so much real time passed: the window's loop and the tests call it.
void Frame(double seconds);
// Runs once at the start of the next frame. From any thread.
void Post(std::function<void()> work);
// Says that the screen must be drawn again. Whatever changes a look calls Redraw.
void Redraw();
// Seconds until something wants a frame: 0 while anything moves. A window sleeps so long.
double SecondsToNextFrame();
void KeepAwake(double seconds);  // frames must go on for so long, though nothing is drawn
// Destroys every object and starts the clock anew, between two tests. The hooks stay.
void Reset();
}  // namespace loop

// What the system tells the game.
namespace application {
extern Event<bool> OnFocus;  // gained or lost
extern Event<bool> OnPause;  // to the background, and back
extern Event<> OnBack;       // the back key, also Escape
extern Event<> OnReturn;     // the key Return, while nobody types
extern Event<> OnResize;     // the screen's size changed
extern Event<> OnQuit;
void Back();         // the window reports the key
bool BackPressed();  // in this frame
void Quit();
bool Quitting();
}  // namespace application

}  // namespace engine
