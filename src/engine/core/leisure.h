// Slow decorative animations, such as clouds, flags and people. Without a graphics card, they are
// all drawn in the same few frames, and in any frame that is drawn for another reason.
#pragma once

namespace engine {

// While an instance exists, changes can wait for the next common frame.
class AtLeisure {
 public:
  explicit AtLeisure(bool really = true);
  ~AtLeisure();
  AtLeisure(const AtLeisure&) = delete;
  AtLeisure& operator=(const AtLeisure&) = delete;

  static void SetPause(double seconds);  // seconds between common frames; 0 for every frame
  static double Pause();
  static bool IsCommonFrame();  // whether the frame being drawn contains no other changes

 private:
  bool before_;
};

}  // namespace engine
