#include "engine/ui/clip.h"

#include <pugixml.hpp>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"
#include "engine/draw/canvas.h"
#include "engine/ui/tween.h"

namespace engine {

FIELDS(Animation, Root)

// The tracks of a clip.
struct Clip::Body {
  enum class What : uint8_t { kX, kY, kScale, kTurn, kAlpha };
  struct Track {
    What what;
    Easing easing;
    float from, to, begin, end;
  };
  std::vector<Track> tracks;
};

List<Ref<Clip>> Clip::Parse(std::string_view xml, std::string_view file) {
  using What = Body::What;
  static const std::map<std::string_view, What> whats{{"x", What::kX},
                                                      {"y", What::kY},
                                                      {"scale", What::kScale},
                                                      {"turn", What::kTurn},
                                                      {"alpha", What::kAlpha}};
  static const std::map<std::string_view, Easing> easings{{"", Easing::kOutQuad},
                                                          {"Linear", Easing::kLinear},
                                                          {"InQuad", Easing::kInQuad},
                                                          {"OutQuad", Easing::kOutQuad},
                                                          {"InOutQuad", Easing::kInOutQuad},
                                                          {"OutBack", Easing::kOutBack},
                                                          {"OutCubic", Easing::kOutCubic},
                                                          {"InOutSine", Easing::kInOutSine},
                                                          {"OutBounce", Easing::kOutBounce},
                                                          {"OutElastic", Easing::kOutElastic}};
  List<Ref<Clip>> clips;
  pugi::xml_document document;
  auto result = document.load_buffer(xml.data(), xml.size());
  if (!result) log::Error(std::string(file) + ": " + result.description());
  for (pugi::xml_node node : document.child("clips").children("clip")) {
    auto clip = Make<Clip>();
    auto body = std::make_shared<Body>();
    clip->name = node.attribute("name").value();
    clip->length = node.attribute("seconds").as_float();
    clip->loop = node.attribute("loop").as_bool();
    for (pugi::xml_node track : node.children()) {
      auto what = whats.find(track.name());
      auto easing = easings.find(track.attribute("ease").value());
      if (what == whats.end() || easing == easings.end()) {
        log::Error(std::string(file) + ": clip " + clip->name + ": <" + track.name() + ">");
        continue;
      }
      float rest = what->second == What::kScale || what->second == What::kAlpha ? 1 : 0;
      body->tracks.push_back({what->second, easing->second, track.attribute("from").as_float(rest),
                              track.attribute("to").as_float(rest),
                              track.attribute("begin").as_float(),
                              track.attribute("end").as_float(clip->length)});
    }
    clip->body = body;
    clips.Add(clip);
  }
  return clips;
}

void Animation::Add(Ref<Clip> clip) { clips_[clip->name] = clip; }

bool Animation::Play(std::string_view name) {
  Ref<Clip> clip = clips_.Get(name);
  if (!clip) return false;
  playing_ = clip;
  time_ = 0;
  Show(*clip, 0);
  return true;
}

void Animation::StopAndReset() {
  if (playing_) Show(*playing_, 0);
  playing_ = nullptr;
}

void Animation::Frame() {
  if (!playing_) return;
  time_ += float(clock::Delta());
  Ref<Clip> clip = playing_;
  if (time_ >= clip->length && !clip->loop) playing_ = nullptr;
  Show(*clip, playing_ && clip->length > 0 ? std::fmod(time_, clip->length) : clip->length);
}

void Animation::Show(const Clip& clip, float time) {
  const RedrawLater pace(clip.loop);
  using What = Clip::Body::What;
  Vec2 move;
  float scale = 1, turn = 0;
  unsigned seen = 0;  // kinds of tracks so far
  for (const auto& track : clip.body->tracks) {
    float share = track.end > track.begin
                      ? std::clamp((time - track.begin) / (track.end - track.begin), 0.f, 1.f)
                      : 1;
    // The first track of a kind applies from the start, later ones from their own start.
    const unsigned kind = 1u << unsigned(track.what);
    if (time < track.begin && (seen & kind)) continue;
    seen |= kind;
    float value = track.from + (track.to - track.from) * Eased(track.easing, share);
    if (track.what == What::kX) move.x = value;
    if (track.what == What::kY) move.y = value;
    if (track.what == What::kScale) scale = std::max(value, 0.001f);
    if (track.what == What::kTurn) turn = value;
    if (track.what == What::kAlpha) node()->GetOrAdd<Group>()->SetAlpha(value);
  }
  if (move != moved_) node()->SetPosition(node()->position() + Vec3(move - moved_));
  if (scale != scaled_) node()->SetScale(node()->scale() * (scale / scaled_));
  if (turn != turned_) node()->SetRotation(node()->rotation() + Vec3(0, 0, turn - turned_));
  moved_ = move;
  scaled_ = scale;
  turned_ = turn;
  if (playing_ && !behind::Has(node())) loop::KeepAwake(clip.length - time);
}

}  // namespace engine
