// Which music plays when, and how effects keep from drowning each other.
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

TEST(Sounds, FitTheMoment) {
  harness::Play play;
  ASSERT_TRUE(play.ToTitle());
  auto sound = Core::sound();
  play.For(0.5);
  auto* bgm = sound->node()->Get<SoundSource>();
  auto pass = [](double seconds) {
    for (int i = 0; i < int(seconds * 20 + 0.5); i++) loop::Frame(0.05);
  };
  auto now = [&] { return bgm->clip && bgm->IsPlaying() ? bgm->clip->name : "silence"; };
  ASSERT_EQ(now(), "osv_bgm_intro");

  // The same effect at once again is one sound.
  EXPECT_TRUE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_FALSE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_TRUE(sound->Effect("osv_effect_buy", 1, false));
  sound->SetEffect(false);
  pass(0.1);
  EXPECT_FALSE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_EQ(settings::GetInt("ck_effect", 1), 0);
  sound->SetEffect(true);

  // Music that was asked for again goes on as it is.
  bgm->Stop();
  sound->PlayBgm("osv_bgm_intro", 1, 0);
  EXPECT_EQ(now(), "silence");

  // A scene change: the music fades, and the new scene's begins at once and loud.
  sound->Bgm();
  sound->CheckBgm(1);
  pass(0.5);
  EXPECT_NEAR(bgm->volume(), 0.67f, 0.05f);
  sound->CheckBgm(2);
  EXPECT_EQ(now(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 1);

  // What began while the clouds were still there goes on when they part.
  bgm->SetVolume(0.5f);
  sound->CheckBgm(2);
  EXPECT_EQ(now(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 0.5f);

  // Whoever comes second begins a whole fade of his own.
  sound->PlayBgm("osv_bgm_field", 1, 2);
  pass(1);
  sound->PlayBgm("osv_bgm_kingdom", 1, 2);
  pass(0.05);
  EXPECT_GT(bgm->volume(), 0.9f);
  pass(2);
  EXPECT_EQ(now(), "osv_bgm_kingdom");

  // An attack is heard in every scene, until it is over.
  auto alarms = Make<AlarmUpdate>();
  alarms->beep = Json::Parse("{\"attack\":true}");
  DataManager::instance->alarms = alarms;
  auto follow = [&] {  // each task's news asks again while the music still changes
    for (int i = 0; i < 3; i++) {
      sound->CheckBgm(0);
      pass(0.8);
    }
    return now();
  };
  EXPECT_EQ(follow(), "osv_bgm_battle");
  EXPECT_EQ(bgm->volume(), 1);
  sound->CheckBgm(1);
  pass(2);
  EXPECT_EQ(now(), "osv_bgm_battle");
  alarms->beep = Json::Object();
  EXPECT_EQ(follow(), "osv_bgm_intro");

  // A false alarm: the music that only began to fade comes back.
  alarms->beep = Json::Parse("{\"attack\":true}");
  sound->CheckBgm(0);
  pass(1);
  alarms->beep = Json::Object();
  EXPECT_EQ(follow(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 1);

  // Back from the puzzle, where it was silent: a task's news comes before the clouds part.
  bgm->Stop();
  bgm->clip = nullptr;
  sound->CheckBgm(1);
  sound->CheckBgm(0);
  pass(1);
  EXPECT_EQ(now(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 1);

  sound->SetBgm(false);
  EXPECT_EQ(now(), "silence");
  sound->SetBgm(true);
  EXPECT_EQ(now(), "osv_bgm_intro");
}

}  // namespace ostravel
