// What moves for beauty alone, such as clouds, flags and people in the streets. Where the processor
// draws, all of it moves in the same few frames, and follows at once when something else does.
#pragma once

namespace engine {

// While one lives, changes can wait for the next of those frames.
class AtLeisure {
 public:
  explicit AtLeisure(bool really = true);
  ~AtLeisure();
  AtLeisure(const AtLeisure&) = delete;
  AtLeisure& operator=(const AtLeisure&) = delete;

  static void SetPause(double seconds);  // from one of those frames to the next; 0: all frames

 private:
  bool before_;
};

}  // namespace engine
