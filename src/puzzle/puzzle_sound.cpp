/*
 * Plays the puzzle's effects and music according to two switches kept in the settings. Effects use
 * a source provided by Core::sound(), while the music has a node of its own, held in player, that
 * survives a change of scene. The switches are read when a sound starts, so turning the music off
 * also has to destroy that node.
 */
#include "puzzle/puzzle_sound.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/sound.h"
#include "services/core.h"
#include "services/sound_manager.h"

namespace ostravel {

FIELDS(PuzzleSound, Root)

namespace {

constexpr int kOn = 1, kOff = -80;  // volumes of a mixer in decibels

Ptr<PuzzleSound> player;

// A setting that was never saved counts as on.
bool IsSettingOn(const char* setting) { return settings::GetInt(setting, kOn) > 0; }
void SaveSetting(const char* setting, bool on) { settings::SetInt(setting, on ? kOn : kOff); }

}  // namespace

bool PuzzleSound::Music() { return IsSettingOn("Music"); }
bool PuzzleSound::Sound() { return IsSettingOn("Sound"); }
void PuzzleSound::SetSound(bool on) { SaveSetting("Sound", on); }

void PuzzleSound::SetMusic(bool on) {
  // Saved first, because SwitchToPuzzleMusic does nothing while Music() is false.
  SaveSetting("Music", on);
  on ? SwitchToPuzzleMusic() : StopMusic();
}

void PuzzleSound::CopyGameSettings() {
  SaveSetting("Music", settings::GetInt("ck_bgm", 1) == 1);
  SaveSetting("Sound", settings::GetInt("ck_effect", 1) == 1);
}

// Plays a sound once if many pieces are destroyed at the same moment.
void PuzzleSound::Play(const std::string& key) {
  constexpr double kApart = 0.05;
  static std::map<std::string, double> played;
  double& last = played[key];
  // With a last time of 10.00, the same key is silent at 10.03 and heard again at 10.06. A last
  // time in the future, after the clock went back, doesn't silence it.
  if (!Sound() || (last <= clock::Now() && clock::Now() < last + kApart)) return;
  const Ref<engine::Sound> sound = Core::sound()->Load("Puzzle/" + key);
  if (!sound) return;
  last = clock::Now();
  const Ptr<SoundSource> source = Core::sound()->GetEffectSource();
  source->SetVolume(1);
  source->loop = false;
  source->PlayOnce(sound);
}

// Adds a button with a sound of the puzzle.
void PuzzleSound::AddTap(UI* screen, const Ptr<Node>& button, Handler action) {
  auto tap = [action] {
    // The click comes first, since the action may close the screen.
    Play("click");
    action();
  };
  screen->AddClick(button, Handler(screen, tap), true, false);
}

void PuzzleSound::SwitchToPuzzleMusic() {
  Core::sound()->PlayBgm("", 1, 1);  // the music of an attack continues in all scenes
  // If player exists, the music of the last stage simply goes on.
  if (player || !Music()) return;
  player = Node::Create("_PuzzleSound")->Add<PuzzleSound>();
  player->node()->KeepRootAcrossScenes();
  auto* source = player->node()->Add<SoundSource>();
  source->clip = Core::sound()->Load("Puzzle/music");
  source->loop = true;
  source->Play();
}

void PuzzleSound::StopMusic() {
  if (player) player->node()->Destroy();
  player = nullptr;
}

}  // namespace ostravel
