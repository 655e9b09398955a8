#include "services/sound_manager.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/ui/template.h"
#include "services/core.h"

namespace ostravel {

FIELDS(SoundManager, Root)

Ptr<SoundManager> Core::sound() { return main()->GetOrAdd<SoundManager>(); }

bool SoundManager::BGM = true;
bool SoundManager::EFFECT = true;

void SoundManager::Start() {
  if (!bgm) bgm = node()->Add<SoundSource>();
  SetBgm(settings::GetInt("ck_bgm", 1) == 1);
  SetEffect(settings::GetInt("ck_effect", 1) == 1);
  EveryFrame(Handler(this, &SoundManager::StepFadesAndStartNextMusic));
}

void SoundManager::SetBgm(bool on) {
  if (on == BGM) return;
  settings::SetInt("ck_bgm", on);
  BGM = on;
  UpdateBgm();
}

void SoundManager::SetEffect(bool on) {
  if (on == EFFECT) return;
  settings::SetInt("ck_effect", on);
  EFFECT = on;
}

void SoundManager::UpdateBgm() { BGM ? Bgm() : StopBgm(); }

void SoundManager::Bgm() {
  if (BGM && bgm && bgm->clip) bgm->Play();
}

void SoundManager::StopBgm() {
  if (bgm) bgm->Stop();
}

void SoundManager::PlayBgm(const std::string& key, float volume, float fade) {
  if (!bgm) bgm = node()->Add<SoundSource>();
  // Music that is fading in continues. Music that has just begun to fade out fades in again.
  const bool changes = fadeBGM && fadeBGM->nextClip;
  if (changes && fadeBGM->nextClip->name == key) return;
  if (bgm->clip && bgm->clip->name == key) {
    if (changes) bgm->SetVolume(std::exchange(fadeBGM, nullptr)->volume);
    return;
  }
  auto next = Load("BGM/" + key);
  if (fade > 0 && bgm->IsPlaying()) {
    fadeBGM = Make<FadeBGM>();
    fadeBGM->bgm = bgm;
    fadeBGM->fadeTime = fadeBGM->originFadeTime = fade;
    fadeBGM->nextClip = next;
    return;
  }
  fadeBGM = nullptr;  // otherwise the new music would be faded out, too
  bgm->Stop();
  bgm->SetVolume(volume);
  bgm->loop = true;
  bgm->clip = next;
  Bgm();
}

void SoundManager::CheckBgm(int mode) {
  if (Scenes::Active() == "gameStatic") return;  // the puzzle plays its own music
  std::string urgent;
  // An error there must not stop a change of scenes, which would leave the clouds closed.
  if (urgentBgm) Guarded("music", [&] { urgent = urgentBgm(); });
  if (!urgent.empty()) return PlayBgm(urgent, 1, 2);
  if (mode == 0) return PlayBgm(GetSceneBgm(), 1, 2);
  if (!bgm) return;
  if (mode == 1) {
    fadeBGM = Make<FadeBGM>();
    fadeBGM->bgm = bgm;
    fadeBGM->fadeTime = fadeBGM->originFadeTime = 1.5f;
    return;
  }
  const std::string key = GetSceneBgm();
  if (!fadeBGM && bgm->IsPlaying() && bgm->clip && bgm->clip->name == key) return;
  fadeBGM = nullptr;
  bgm->Stop();
  bgm->SetVolume(1);
  bgm->loop = true;
  bgm->clip = Load("BGM/" + key);
  Bgm();
}

std::string SoundManager::GetSceneBgm() const {
  static const std::map<std::string, const char*> music{{"App", ""},
                                                        {"Title", "osv_bgm_intro"},
                                                        {"Field", "osv_bgm_field"},
                                                        {"TutorialActing", "osv_bgm_battle"}};
  auto it = music.find(Scenes::Active());
  return it == music.end() ? "osv_bgm_kingdom" : it->second;
}

Ptr<SoundSource> SoundManager::Effect(const std::string& key, float volume, bool loop) {
  if (!EFFECT || IsJustPlayed(key)) return nullptr;
  played[key] = float(clock::Now());
  auto source = GetEffectSource();
  source->SetVolume(volume);
  source->loop = loop;
  auto clip = Load("Effect/" + key);
  if (!clip) return source;
  if (!loop) {
    source->PlayOnce(clip);
    return source;
  }
  source->clip = clip;
  source->Play();
  return source;
}

bool SoundManager::IsJustPlayed(const std::string& key) {
  auto it = played.find(key);
  return float(clock::Now()) - (it == played.end() ? 0 : it->second) < 0.05f;
}

Ptr<SoundSource> SoundManager::GetEffectSource() {
  for (auto& source : effects)
    if (!source->IsPlaying()) return source;
  effects.Add(node()->Add<SoundSource>());
  return effects.back();
}

void SoundManager::StopEffect(const Ptr<SoundSource>& source, bool fade) {
  if (!source) return;
  if (fade)
    fades.Add(source);
  else
    source->Stop();
}

void SoundManager::StopAllEffect() {
  fades.clear();  // a reused source must not be faded out
  for (auto& source : effects) {
    source->Stop();
    source->clip = nullptr;
  }
}

void SoundManager::StepFadesAndStartNextMusic() {
  float delta = float(clock::Delta());
  for (auto& source : fades) {
    source->SetVolume(source->volume() - delta);
    if (source->volume() <= 0) source->Stop();
  }
  std::erase_if(fades, [](const auto& source) { return !source->IsPlaying(); });
  if (!fadeBGM) return;
  auto fade = fadeBGM;
  fade->fadeTime -= delta;
  fade->bgm->SetVolume(fade->volume * std::max(fade->fadeTime, 0.f) / fade->originFadeTime);
  if (fade->fadeTime > 0) return;
  fadeBGM = nullptr;
  fade->bgm->Stop();
  fade->bgm->SetVolume(fade->volume);
  fade->bgm->loop = true;
  fade->bgm->clip = fade->nextClip;
  Bgm();
}

Ref<Sound> SoundManager::Load(const std::string& path) {
  Prepare(path);
  return clips[path];
}

void SoundManager::Prepare(const std::string& path) {
  if (!clips.count(path)) clips[path] = CurrentLibrary().sound("Sound/" + path);
}

void SoundManager::Prepares(const List<std::string>& paths) {
  for (const auto& path : paths) Prepare(path);
}

}  // namespace ostravel
