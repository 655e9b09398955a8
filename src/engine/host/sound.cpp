/*
 * Plays short sounds on shared mixer channels and long ones as music, while the clock decides when
 * a sound is over. Loading only reads the length from the headers; decoding begins when a source
 * first plays the sound with a device open. Each play adds a note to the source's voice, and a
 * handler in the kLate phase polls the decoding and starts the notes that are ready. Since
 * channels pass from one note to another, a note checks its use number before it touches one.
 */
#include "engine/host/sound.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cstring>
#include <future>

#include "engine/core/loop.h"

namespace engine {

FIELDS(SoundSource, Root, clip, loop)

namespace {

bool has_device = false;
constexpr int kChannels = 64;
constexpr int kMusic = kChannels;       // a separate channel for music
constexpr int kSilent = kChannels + 1;  // for sounds that can't be played
constexpr float kLong = 15;  // seconds; longer ones are music, of which only one plays at a time
// Identifies a use of a channel, to tell whether our sound is still playing on it.
int last_use = 0;
// Has no entry for kSilent, so a channel must be checked against kMusic before it is used as an
// index.
int uses[kMusic + 1] = {};

bool Plays(int channel) { return channel == kMusic ? Mix_PlayingMusic() : Mix_Playing(channel); }
void SetChannelVolume(int channel, float volume) {
  const int level = int(volume * MIX_MAX_VOLUME);
  channel == kMusic ? Mix_VolumeMusic(level) : Mix_Volume(channel, level);
}

// Bytes beyond the end count as zero. The bytes 44 AC 00 00 give 0xAC44, which is 44100.
uint32_t ReadLittleEndian(const std::string& bytes, size_t at, int size = 4) {
  uint32_t number = 0;
  for (int i = 0; i < size && at + size_t(i) < bytes.size(); i++)
    number |= uint32_t(uint8_t(bytes[at + size_t(i)])) << 8 * i;
  return number;
}

// Reads the length from the headers, since nothing is decoded without an audio device.
float ReadDuration(const std::string& bytes) {
  if (bytes.starts_with("OggS")) {
    size_t head = bytes.find("\1vorbis"), last = bytes.rfind("OggS");
    if (head == std::string::npos) return 0;
    // The sample rate follows the 7 bytes of the mark, 4 of the version and 1 of the channel
    // count.
    uint32_t rate = ReadLittleEndian(bytes, head + 12);
    // Byte 6 of the last page holds the position in samples, of which the low 32 bits are read:
    // 441000 at a rate of 44100 is 10 seconds.
    return rate ? float(ReadLittleEndian(bytes, last + 6)) / float(rate) : 0;
  }
  if (!bytes.starts_with("RIFF")) return 0;
  uint32_t bytes_a_second = 0;
  // Chunks begin after the 12 bytes of the RIFF header, each with a 4-byte name and a 4-byte size.
  // "fmt " has to come before "data": at 176400 bytes a second, 882000 bytes of data last 5
  // seconds.
  for (size_t at = 12, size = 0; at + 8 <= bytes.size(); at += 8 + size) {
    // a damaged header may name more bytes than there are
    size = std::min<size_t>(ReadLittleEndian(bytes, at + 4), bytes.size() - at - 8);
    if (bytes.compare(at, 4, "fmt ") == 0) bytes_a_second = ReadLittleEndian(bytes, at + 16);
    if (bytes.compare(at, 4, "data") == 0 && bytes_a_second)
      return float(size) / float(bytes_a_second);
  }
  return 0;
}

}  // namespace

// Sounds are decoded once on a separate thread. Music is decoded while it plays, since it would
// take 10 MB a minute.
struct Sound::Body {
  // SDL reads from this memory without copying it, so it must stay in place while a chunk is being
  // decoded and as long as music is open.
  std::string bytes;
  std::future<Mix_Chunk*> decoding;
  Mix_Chunk* chunk = nullptr;
  Mix_Music* music = nullptr;
  bool begun = false, is_music = false;

  // True once there is nothing left to wait for, even after a failure, which leaves both `chunk`
  // and `music` null. Music never has a valid future and so is ready at once.
  bool StartOrPollDecoding() {
    if (!begun && is_music) {
      begun = true;
      music = Mix_LoadMUS_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1);
    }
    if (!begun) {
      begun = true;
      decoding = std::async(std::launch::async, [this] {
        return Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1);
      });
    }
    if (!decoding.valid()) return true;
    if (decoding.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    // Taking the result makes the future invalid, so later calls return true before they reach
    // this point.
    chunk = decoding.get();
    bytes.clear();
    return true;
  }
  ~Body() {
    // Waits for the decoding thread, which still uses `this` and `bytes`.
    if (decoding.valid()) chunk = decoding.get();
    if (chunk) Mix_FreeChunk(chunk);
    if (music) Mix_FreeMusic(music);
  }
};

Ref<Sound> Sound::Load(std::string name, std::string bytes) {
  Ref<Sound> sound = Make<Sound>();
  sound->name = std::move(name);
  sound->length = ReadDuration(bytes);
  sound->body = std::make_shared<Body>();
  sound->body->bytes = std::move(bytes);
  sound->body->is_music = sound->length > kLong;
  return sound;
}

struct SoundSource::Voice {
  struct Note {
    Ref<Sound> sound;
    float volume;
    bool loop;
    bool own;  // the source's clip, not a single sound
    double ends;
    int channel = -1;  // -1 until it is decoded
    int use = 0;

    bool Over() const { return !loop && clock::RealNow() >= ends; }
    // Another note may have taken the channel since: if this one has use 7 and `uses` now says 9,
    // the channel must be left alone.
    bool OwnsChannel() const {
      return channel >= 0 && channel <= kMusic && uses[channel] == use && Plays(channel);
    }
    void Stop() const {
      if (OwnsChannel()) channel == kMusic ? Mix_HaltMusic() : Mix_HaltChannel(channel);
    }
    void Start(float source_volume) {
      if (Mix_Music* music = sound->body->music) {
        // New music replaces the old, whose note then no longer matches the use number.
        channel = kMusic;
        use = uses[channel] = ++last_use;
        SetChannelVolume(channel, volume * source_volume);
        Mix_PlayMusic(music, loop ? -1 : 1);
        return;
      }
      channel = 0;
      while (channel < kChannels && Mix_Playing(channel)) channel++;
      // The note keeps channel 64 with use 0. Uses are numbered from 1, so it can't pass for the
      // owner of music, and it isn't tried again.
      if (channel == kChannels) return;  // all channels are in use
      use = uses[channel] = ++last_use;
      SetChannelVolume(channel, volume * source_volume);
      // Here the number counts repetitions, so 0 plays once; for music it counts plays, so there
      // it is 1.
      Mix_PlayChannel(channel, sound->body->chunk, loop ? -1 : 0);
    }
  };
  std::vector<Note> notes;
  float volume = 1;

  // Starts sounds that have been decoded. True while others are still waiting.
  bool StartDecodedAndCheckWaiting() {
    bool waiting = false;
    for (Note& note : notes) {
      // A note whose time ran out during decoding is skipped and never heard.
      if (note.channel >= 0 || note.Over()) continue;
      if (!note.sound->body->StartOrPollDecoding())
        waiting = true;
      else if (note.sound->body->chunk || note.sound->body->music)
        note.Start(volume);
      else
        note.channel = kSilent;
    }
    return waiting;
  }

  // Weak, so that the list doesn't keep the voice of a destroyed source. A voice may be listed
  // repeatedly, which does no harm, since started notes are skipped.
  static std::vector<std::weak_ptr<Voice>>& Waiting() {
    static std::vector<std::weak_ptr<Voice>> waiting;
    return waiting;
  }
  static void StartDecodedInAllVoices() {
    std::erase_if(Waiting(), [](const auto& weak) {
      auto voice = weak.lock();
      return !voice || !voice->StartDecodedAndCheckWaiting();
    });
    if (!Waiting().empty()) loop::KeepAwake(0.1);
  }
};

void SoundSource::PlayWhenDecoded(const Ref<Sound>& sound, float volume, bool loop,
                                  bool is_own_clip) {
  if (!sound || !ActiveAndEnabled()) return;
  if (!voice_) voice_ = std::make_shared<Voice>();
  voice_->volume = volume_;
  std::erase_if(voice_->notes, [](const auto& note) { return note.Over(); });
  // The time runs from here, not from the end of decoding. A sound of unknown length has length 0
  // and is over at once unless it loops.
  voice_->notes.push_back({sound, volume, loop, is_own_clip, clock::RealNow() + sound->length});
  if (!has_device) return;
  // The initializer of a static runs once, so the handler is registered only with the first sound
  // that needs it.
  static const bool hooked =
      (loop::On(Phase::kLate, "sound", &Voice::StartDecodedInAllVoices), true);
  if (hooked) Voice::Waiting().push_back(voice_);
}

void SoundSource::Play() {
  if (voice_)
    std::erase_if(voice_->notes, [](const auto& note) {
      // Stops the note before it is erased, since afterwards nothing would know its channel.
      // Single sounds play on.
      if (note.own) note.Stop();
      return note.own;
    });
  PlayWhenDecoded(clip, 1, loop, true);
}

void SoundSource::PlayOnce(const Ref<Sound>& sound, float volume) {
  PlayWhenDecoded(sound, volume, false, false);
}

void SoundSource::Stop() {
  if (!voice_) return;
  for (const auto& note : voice_->notes) note.Stop();
  voice_->notes.clear();
}

bool SoundSource::IsPlaying() const {
  return voice_ && std::any_of(voice_->notes.begin(), voice_->notes.end(),
                               [](const auto& note) { return !note.Over(); });
}

void SoundSource::SetVolume(float volume) {
  volume_ = std::clamp(volume, 0.f, 1.f);
  if (!voice_) return;
  voice_->volume = volume_;
  // Notes still being decoded take the new volume from the voice when they start. A note of 0.5 at
  // a source volume of 0.8 gets level 51 of 128.
  for (const auto& note : voice_->notes)
    if (note.OwnsChannel()) SetChannelVolume(note.channel, note.volume * volume_);
}

void SoundSource::Disabled() { Stop(); }

void SoundSource::CopyFrom(const Component& original) {
  volume_ = static_cast<const SoundSource&>(original).volume_;
}

namespace sound {

bool Open() {
  if (has_device) return true;
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  Mix_Init(MIX_INIT_OGG);
  if (Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return false;
  }
  Mix_AllocateChannels(kChannels);
  static bool listening = false;
  // The listener outlives Close, so it is added only once, however often the device is reopened,
  // and checks `has_device` itself.
  if (!std::exchange(listening, true))
    application::OnPause.Add(Callback<bool>::Detached([](bool paused) {
      if (!has_device) return;
      paused ? Mix_Pause(-1) : Mix_Resume(-1);
      paused ? Mix_PauseMusic() : Mix_ResumeMusic();
    }));
  return has_device = true;
}

void Close() {
  if (!std::exchange(has_device, false)) return;
  Mix_HaltChannel(-1);
  Mix_HaltMusic();
  Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace sound

}  // namespace engine
