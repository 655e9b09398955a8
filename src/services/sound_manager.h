// Plays music and effects by their keys, and chooses the music that fits the moment.
#pragma once

#include "engine/host/sound.h"
#include "services/words.h"

namespace ostravel {

// The music that fades out, and what follows it.
struct FadeBGM : Record {
  Ptr<SoundSource> bgm;
  float fadeTime = 0, originFadeTime = 0, volume = 1;
  Ref<Sound> nextClip;  // none: silence
};

class SoundManager : public Component {
 public:
  static bool BGM, EFFECT;
  // Music that must play now in any scene, such as that of an attack, or "".
  static inline std::function<std::string()> urgentBgm;

  void SetBgm(bool on);
  void SetEffect(bool on);
  void UpdateBgm();
  void Bgm();
  void Bgm(const std::string& key, float fade) { PlayBgm(key, 1, fade); }
  void StopBgm();
  void PlayBgm(const std::string& key, float volume, float fade);
  // 0: the scene's own music; 1: a scene change begins; 2: the new scene is there. Urgent music
  // comes first in all three.
  void CheckBgm(int mode);
  std::string GetSceneBgm() const;

  void Effect(const std::string& key) { Effect(key, 1, false); }
  // Null if effects are off, or if the same effect started a moment ago.
  Ptr<SoundSource> Effect(const std::string& key, float volume, bool loop);
  void StopEffect(const Ptr<SoundSource>& source, bool fade);
  void StopAllEffect();
  Ptr<SoundSource> GetEffectSource();
  bool IsJustPlayed(const std::string& key);
  Ref<Sound> Load(const std::string& path);
  void Prepare(const std::string& path);
  void Prepares(const List<std::string>& paths);

  void Start() override;

 private:
  void StepFadesAndStartNextMusic();
  std::map<std::string, Ref<Sound>> clips;
  std::map<std::string, float> played;
  Ptr<SoundSource> bgm;
  List<Ptr<SoundSource>> effects, fades;
  Ref<FadeBGM> fadeBGM;
};

}  // namespace ostravel
