// Sounds and music. Without an audio device everything works the same, but silently.
#pragma once

#include <memory>
#include <string>

#include "engine/core/node.h"

namespace engine {

struct Sound : Record {
  struct NotMapped {};
  std::string name;
  float length = 0;                                             // seconds
  static Ref<Sound> Load(std::string name, std::string bytes);  // Ogg Vorbis or WAV
  struct Body;
  std::shared_ptr<Body> body;
};

// Plays `clip`, and single sounds in addition. Stops when its object is deactivated or destroyed.
class SoundSource : public Component {
 public:
  Ref<Sound> clip;
  bool loop = false;
  float volume() const { return volume_; }
  void SetVolume(float volume);
  void Play();  // from the start
  void PlayOnce(const Ref<Sound>& sound, float volume = 1);
  void Stop();
  bool IsPlaying() const;  // computed from the clock, so it also works without a device
  void Disabled() override;
  void CopyFrom(const Component& original) override;

 private:
  void PlayWhenDecoded(const Ref<Sound>& sound, float volume, bool loop, bool is_own_clip);
  float volume_ = 1;
  struct Voice;
  std::shared_ptr<Voice> voice_;
};

namespace sound {
bool Open();  // false if there is no device
void Close();
}  // namespace sound

}  // namespace engine
