// Plays the game in a window of 1920 by 1080 where no graphics card draws, and prints the processor
// time of all its threads.
#include <sys/resource.h>

#include <chrono>
#include <cstdio>
#include <future>
#include <thread>

#include "alliance/popup_alliance.h"
#include "engine/ui/pointer.h"
#include "harness/source.h"
#include "harness/x_server.h"
#include "shop/popup_inventory.h"
#include "social/popup_mail.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

// The game itself runs in this process, beside a thread that plays it.
#define main RunGame
#include "../../src/main.cpp"  // NOLINT
#undef main

namespace {

// Runs `work` between two frames, and returns its result.
template <class F>
auto InGame(F work) {
  // A packaged_task can't be copied. The shared pointer makes the posted function copyable and
  // keeps the task alive until it has run.
  const auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
  auto result = task->get_future();
  loop::Post([task] { (*task)(); });
  // Blocks until the game's thread has run the task, so callers may capture their locals by
  // reference. Called on the game's thread itself, it would wait forever. An exception in `work`
  // is thrown again here.
  return result.get();
}

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

// `time` counts from an arbitrary moment, so only differences of it have a meaning. `processor` is
// the total since the process began, which PlayAndMeasure prints for the start.
struct Usage {
  double processor = 0, time = 0;  // seconds
  int frames = 0;
};

// Reads all three values in one task, so they belong to the same moment between two frames.
Usage CurrentUsage() {
  return InGame([] {
    rusage all{};
    getrusage(RUSAGE_SELF, &all);
    const auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) * 1e-6; };
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return Usage{seconds(all.ru_utime) + seconds(all.ru_stime),
                 std::chrono::duration<double>(now).count(), Screen::FramesDrawn()};
  });
}

// Divides by the time that really passed, since each reading waits for the game's thread. For
// example, 2.5 s of processor time and 600 frames in 10 s print as 25.0 % and 60.0 frames. Several
// busy threads can exceed 100 %.
void Measure(const char* name) {
  constexpr double kLength = 10;
  const Usage before = CurrentUsage();
  Sleep(kLength);
  const Usage after = CurrentUsage();
  const double time = after.time - before.time;
  std::printf("%-20s %5.1f %% of a core %5.1f frames a second\n", name,
              (after.processor - before.processor) / time * 100,
              (after.frames - before.frames) / time);
  std::fflush(stdout);
}

void WaitFor(const char* name) {
  // Before UIApp exists, its clouding can't be asked for and doesn't count as an obstacle.
  const auto is_there = [name] {
    return FindNode(name) && ahead::IsDecoded() && !(UIApp::instance && UIApp::instance->clouding);
  };
  // Asks ten times a second at most, 3,000 times in all, so it gives up after five minutes or a
  // little more.
  for (int i = 0; i < 3000; i++, Sleep(0.1))
    if (InGame(is_there)) return;
  std::fprintf(stderr, "%s doesn't appear.\n", name);
  // Ends the process from this thread while the game's thread still runs, so without destructors.
  // The status reaches the parent, which then fails as well.
  std::quick_exit(1);
}

void Tap(const char* name) {
  WaitFor(name);
  Sleep(1);  // a window that has just opened takes no taps yet
  // Looks the node up again for each event, so a node that has moved is hit where it is now. If it
  // has gone meanwhile, no event is sent.
  const auto touch = [name](void (*event)(int, Vec2)) {
    InGame([&] {
      if (const Node* node = FindNode(name)) event(0, Screen::ToPixels(node->WorldRect().center()));
    });
  };
  touch([](int finger, Vec2 at) { pointer::QueuePress(finger, at); });
  Sleep(0.1);
  touch([](int finger, Vec2 at) { pointer::QueueRelease(finger, at); });
}

void MeasureAtRest(const char* name) {
  Sleep(5);  // animations of the opening end
  Measure(name);
}

// Drags the scene round and round.
void MeasureDragging(const char* name) {
  // Static because the input handler stays registered after this method returns and still reads
  // it. For the same reason the handler holds a copy of `position` and no reference.
  static bool drags;
  drags = true;
  const auto position = [] {
    // The place depends on the clock and not on a count of frames, so the finger moves equally
    // fast at any frame rate.
    const double angle = clock::RealNow() * 2;
    return Screen::Size() / 2 + Vec2{float(std::cos(angle)), float(std::sin(angle))} * 300;
  };
  InGame([&] {
    // The press comes before the handler's first move, which then belongs to a finger that is
    // already down.
    pointer::QueuePress(0, position());
    loop::On(Phase::kInput, "drag", [position] {
      if (drags) pointer::QueueMove(0, position());
    });
  });
  Sleep(2);
  Measure(name);
  InGame([&] {
    drags = false;
    pointer::QueueRelease(0, position());
  });
}

// Closes the window again before it returns, so the next measurement doesn't include it.
template <class Window>
void MeasureWindow(const char* name) {
  InGame([] { Core::ui()->Open<Window>(); });
  MeasureAtRest(name);
  InGame([] { application::Back(); });
  Sleep(1);
}

// The steps build on each other: the buttons lead from the title to the city, and the windows and
// the map open from there.
void PlayAndMeasure() {
  WaitFor("UITitle");
  std::printf("%-20s %5.1f s\n", "start to title", CurrentUsage().processor);
  std::fflush(stdout);
  MeasureAtRest("title");
  for (const char* button : {"goGuest", "btnCheck[0]", "btnCheck[1]", "btnGameStart"}) Tap(button);
  WaitFor("PanelTop");
  MeasureAtRest("city");
  MeasureDragging("dragging the city");
  MeasureWindow<PopupInventory>("bag");
  MeasureWindow<PopupMail>("mail box");
  MeasureWindow<PopupAlliance>("alliance");
  Tap("btnField");
  WaitFor("UIField");
  MeasureAtRest("map");
  application::Quit();
}

}  // namespace

int main() {
  const harness::XServer display(1920, 1080);
  const std::string folder = display.folder(), profile = folder + "/profile";
  // Port 0 lets the system choose a free port, which the server's first line then tells.
  const harness::Subprocess server(
      {"node", harness::Source("server/main.js"), "--port", "0", "--quiet", "--taught"});
  int port = 0;
  std::sscanf(server.ReadLine().c_str(), "listening on %d", &port);
  if (display.display().empty() || !port) {
    std::fputs("Xvfb or the game server doesn't start.\n", stderr);
    return 1;
  }
  // A second run of the server's script prints the profile for this port. The temporary stream
  // closes at the end of the statement, so the file is complete before the game starts.
  std::ofstream(profile) << harness::Subprocess({"node", harness::Source("server/main.js"),
                                                 "--profile", "--port", std::to_string(port)})
                                .ReadLine();
  // The start is that of a game whose pictures were downloaded before.
  std::filesystem::create_directories(folder + "/bundles");
  for (const auto& file : std::filesystem::directory_iterator(harness::Source("out/bundles")))
    std::filesystem::create_symlink(file.path(),
                                    folder + "/bundles/kingdom" + file.path().filename().string());
  // Set before the fork, so the game inherits them.
  setenv("DISPLAY", display.display().c_str(), 1);
  setenv("SDL_VIDEODRIVER", "x11", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  // A process of its own, which ends without running the destructors above.
  const pid_t game = fork();
  if (game == 0) {
    // The game takes over the main thread below. The player's first task waits until the game's
    // loop runs it.
    std::thread(PlayAndMeasure).detach();
    std::vector<std::string> words{"ostravel", "--size", "1920x1080", "--profile",
                                   profile,    "--data", folder};
    // Points into `words`, which must stay unchanged while the game runs.
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    return RunGame(int(arguments.size()), arguments.data());
  }
  int status = 0;
  // Also keeps the server and the display alive until the game has ended, as their destructors run
  // on return. The status is nonzero both for a failed exit and for a crash.
  waitpid(game, &status, 0);
  return status != 0;
}
