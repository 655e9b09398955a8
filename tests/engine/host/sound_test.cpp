#include "engine/host/sound.h"

#include <SDL_mixer.h>

#include <thread>

#include "engine/core/loop.h"
#include "harness/basic.h"

namespace engine {

std::string Wave(int milliseconds) {
  auto number = [](uint32_t n, int size) {
    std::string bytes;
    for (int i = 0; i < size; i++) bytes += char(n >> 8 * i);
    return bytes;
  };
  std::string data(size_t(milliseconds * 8), '\x80');  // 8000 bytes per second
  return "RIFF" + number(uint32_t(36 + data.size()), 4) + "WAVEfmt " + number(16, 4) +
         number(1, 2) + number(1, 2) + number(8000, 4) + number(8000, 4) + number(1, 2) +
         number(8, 2) + "data" + number(uint32_t(data.size()), 4) + data;
}

class SoundTest : public testing::Test {
 protected:
  void SetUp() override {
    loop::Reset();
    source = Node::Create("source")->Add<SoundSource>();
  }
  void TearDown() override {
    loop::Reset();
    sound::Close();
  }
  SoundSource* source = nullptr;
};

TEST_F(SoundTest, WorksWithoutADevice) {
  source->clip = Sound::Load("clip", Wave(500));
  EXPECT_FLOAT_EQ(source->clip->length, 0.5f);
  source->Play();
  loop::Frame(0.4);
  EXPECT_TRUE(source->IsPlaying());
  source->PlayOnce(Sound::Load("shot", Wave(300)));
  loop::Frame(0.2);
  EXPECT_TRUE(source->IsPlaying()) << "the one-shot goes on";
  loop::Frame(0.2);
  EXPECT_FALSE(source->IsPlaying());

  source->loop = true;
  source->Play();
  loop::Frame(9);
  EXPECT_TRUE(source->IsPlaying());
  source->node()->SetActive(false);
  EXPECT_FALSE(source->IsPlaying());
  source->Play();
  EXPECT_FALSE(source->IsPlaying()) << "not on an inactive object";
}

TEST_F(SoundTest, KnowsTheLengthOfTheGamesSounds) {
  auto click =
      Sound::Load("click", harness::ReadSource("assets/sound/Effect/osv_effect_click.ogg"));
  EXPECT_GT(click->length, 0.02f);
  EXPECT_LT(click->length, 1);
  EXPECT_EQ(Sound::Load("broken", "OggSxx")->length, 0);
  std::string wave = Wave(500);
  wave.replace(wave.find("data") + 4, 4, "\xff\xff\xff\xff");
  EXPECT_EQ(Sound::Load("claims to be larger", wave)->length, 0.5f);
  wave.replace(wave.find("data"), 8, "junk\xf8\xff\xff\xff");
  EXPECT_EQ(Sound::Load("would lead back to its begin", wave)->length, 0);
}

TEST_F(SoundTest, PlaysOnADevice) {
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  ASSERT_TRUE(sound::Open());
  auto until = [](int channels) {
    for (int i = 0; i < 10000 && Mix_Playing(-1) != channels; i++) {
      loop::Frame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return Mix_Playing(-1);
  };
  source->clip =
      Sound::Load("click", harness::ReadSource("assets/sound/Effect/osv_effect_click.ogg"));
  source->loop = true;
  source->SetVolume(0.5f);
  source->Play();
  source->PlayOnce(Sound::Load("shot", Wave(9000)), 0.5f);
  source->PlayOnce(Sound::Load("broken", "OggSxx"));
  EXPECT_EQ(until(2), 2);
  EXPECT_EQ(Mix_Volume(0, -1) + Mix_Volume(1, -1), 64 + 32);
  source->Play();
  EXPECT_EQ(until(2), 2);
  source->Stop();
  EXPECT_EQ(Mix_Playing(-1), 0);

  // Music uses one channel, which the next track takes over.
  auto* other = source->node()->Add<SoundSource>();
  for (auto* player : {source, other}) {
    player->clip = Sound::Load("music", Wave(20000));
    player->SetVolume(player == source ? 0.25f : 0.75f);
    player->Play();
    until(0);
    loop::Frame(0.001);
  }
  source->Stop();
  source->SetVolume(0);
  EXPECT_TRUE(Mix_PlayingMusic());
  EXPECT_EQ(Mix_VolumeMusic(-1), 96);
  other->Stop();
  EXPECT_FALSE(Mix_PlayingMusic());
}

}  // namespace engine
