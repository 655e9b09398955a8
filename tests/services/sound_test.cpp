// Music for each scene, and limits for equal effects.
#include <stdexcept>

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

TEST(Sounds, FollowTheScene) {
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

  // The same effect at the same moment is played once.
  EXPECT_TRUE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_FALSE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_TRUE(sound->Effect("osv_effect_buy", 1, false));
  sound->SetEffect(false);
  pass(0.1);
  EXPECT_FALSE(sound->Effect("osv_effect_click", 1, false));
  EXPECT_EQ(settings::GetInt("ck_effect", 1), 0);
  sound->SetEffect(true);

  // Requesting the current music again doesn't restart it.
  bgm->Stop();
  sound->PlayBgm("osv_bgm_intro", 1, 0);
  EXPECT_EQ(now(), "silence");

  // On a change of scenes, the old music fades, and the new one starts at full volume.
  sound->Bgm();
  sound->CheckBgm(1);
  pass(0.5);
  EXPECT_NEAR(bgm->volume(), 0.67f, 0.05f);
  sound->CheckBgm(2);
  EXPECT_EQ(now(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 1);

  // Music that started behind the clouds continues when they open.
  bgm->SetVolume(0.5f);
  sound->CheckBgm(2);
  EXPECT_EQ(now(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 0.5f);

  // The second request starts a new fade.
  sound->PlayBgm("osv_bgm_field", 1, 2);
  pass(1);
  sound->PlayBgm("osv_bgm_kingdom", 1, 2);
  pass(0.05);
  EXPECT_GT(bgm->volume(), 0.9f);
  pass(2);
  EXPECT_EQ(now(), "osv_bgm_kingdom");

  // The alarm of an attack plays in every scene until the attack is over.
  auto alarms = Make<AlarmUpdate>();
  alarms->beep = Json::Parse("{\"attack\":true}");
  Data()->alarms = alarms;
  auto follow = [&] {  // each push requests the music again while it still fades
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

  // After a false alarm, the fading music returns.
  alarms->beep = Json::Parse("{\"attack\":true}");
  sound->CheckBgm(0);
  pass(1);
  alarms->beep = Json::Object();
  EXPECT_EQ(follow(), "osv_bgm_intro");
  EXPECT_EQ(bgm->volume(), 1);

  // Returning from the puzzle, where it was silent: a push comes before the clouds open.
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

  // An error in the choice of urgent music doesn't stop a change of scenes.
  harness::AllowFailure("music");
  const auto urgent = SoundManager::urgentBgm;
  SoundManager::urgentBgm = []() -> std::string { throw std::runtime_error("no record"); };
  EXPECT_NO_THROW(sound->CheckBgm(1));
  SoundManager::urgentBgm = urgent;
}

}  // namespace ostravel
