// Sounds and music. Silent, and otherwise the same, where there is no audio device.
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

// One source: a clip of its own, and one-shots on top of it.
class SoundSource : public Component {
 public:
  Ref<Sound> clip;
  bool loop = false;
  float volume() const { return volume_; }
  void SetVolume(float volume);
  void Play();  // from the start
  void PlayOnce(const Ref<Sound>& sound, float volume = 1);
  void Stop();
  bool IsPlaying() const;  // counts the clip's length where there is no device
  void OnDestroy() override;

 private:
  float volume_ = 1;
  struct Voice;
  std::shared_ptr<Voice> voice_;
};

namespace sound {
bool Open(bool silent);
void Close();
}  // namespace sound

}  // namespace engine
