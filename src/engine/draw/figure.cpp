#include "engine/draw/figure.h"

#include <array>
#include <deque>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"
#include "engine/data/json.h"
#include "engine/draw/ahead.h"
#include "engine/draw/film.h"
#include "engine/draw/screen.h"

namespace engine {

FIELDS(Figure, Graphic, start_animation, start_loop, unscaled)
FIELDS(WorldFigure, WorldSprite, start_animation, start_loop)

namespace {

// The values that keys animate. Colours have a track for each channel.
enum Value : uint8_t { kX, kY, kTurn, kWide, kHigh, kAlpha, kRed, kGreen, kBlue, kRegion, kValues };
constexpr std::array<const char*, 6> kNames{"x", "y", "turn", "sx", "sy", "alpha"};

enum class Ease : uint8_t { kEven, kIn, kOut, kBoth, kHold };

struct Key {
  float time, value;
  Ease ease;
};

struct Track {
  int part;
  Value value;
  std::vector<Key> keys;

  float At(float time) const {
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time) next++;
    if (next == 0) return keys[0].value;
    const Key& from = keys[next - 1];
    if (next == keys.size() || from.ease == Ease::kHold) return from.value;
    const Key& to = keys[next];
    float u = (time - from.time) / (to.time - from.time);
    if (from.ease == Ease::kIn) u = u * u;
    if (from.ease == Ease::kOut) u = u * (2 - u);
    if (from.ease == Ease::kBoth) u = u * u * (3 - 2 * u);
    return from.value + (to.value - from.value) * u;
  }
};

struct Region {
  float x, y, w, h;  // in pixels
  Vec2 joint;
  int picture;
};

struct Part {
  std::string name;
  int parent = -1;
  std::array<float, kValues> rest;
};

struct Motion {
  float length = 0;
  std::vector<Track> tracks;
  std::vector<int> shown;                     // visible parts from back to front
  std::vector<int> placed;                    // visible parts and their parents, parents first
  std::vector<std::pair<float, float>> busy;  // time spans with movement
  mutable Rect box;
  mutable bool measured = false;

  bool Moves(float from, float to) const {
    for (auto [start, end] : busy)
      if (start < to && end >= from) return true;
    return false;
  }
};

struct Animation {
  std::string name, motion;
  bool mirror = false;
};

// The state of a part at a moment. y goes down, as in the file.
struct Pose {
  Matrix at;
  Color color;
  int region;
};

constexpr float kFaint = 0.004f;  // lower alpha isn't visible
constexpr int kUnset = -2;        // the skin doesn't change this part

bool resting = false;  // loops end after the current cycle
bool endless = false;  // the last animation is endless

Color ParseColor(const std::string& hex) {
  if (hex.size() != 7 || hex[0] != '#') return {};
  return Color::Rgb(uint32_t(std::strtoul(hex.c_str() + 1, nullptr, 16)));
}

Ease ParseEase(const std::string& name) {
  return name == "in"     ? Ease::kIn
         : name == "out"  ? Ease::kOut
         : name == "both" ? Ease::kBoth
         : name == "hold" ? Ease::kHold
                          : Ease::kEven;
}

// Plain numbers are keys at equal distances; others are [time, value, step].
std::vector<Key> ParseKeys(const Json& json, float spread_over,
                           const std::function<float(Json)>& read) {
  std::vector<Key> keys;
  for (int i = 0; i < json.Count(); i++) {
    Json key = json[i];
    if (key.IsArray())
      keys.push_back({key[0].Float(), read(key[1]), ParseEase(key[2].Str())});
    else
      keys.push_back(
          {float(i) * spread_over / float(std::max(json.Count() - 1, 1)), read(key), Ease::kEven});
  }
  return keys;
}

}  // namespace

struct FigureData::Body {
  List<Ref<Texture>> pictures;
  float scale = 1;
  std::vector<Part> parts;  // from back to front
  Motion rest;              // without an animation
  Map<int> part_by_name, region_by_name;
  std::vector<Region> regions;
  Map<std::vector<int>> skins;  // a region for each part, or kUnset
  Map<Motion> motions;
  std::vector<Animation> animations;

  int PartNamed(std::string_view name) const {
    auto it = part_by_name.find(name);
    return it == part_by_name.end() ? -1 : it->second;
  }
  int RegionNamed(std::string_view name) const {
    auto it = region_by_name.find(name);
    return it == region_by_name.end() ? -1 : it->second;
  }
  const Animation* Find(std::string_view name) const {
    for (const Animation& a : animations)
      if (a.name == name) return &a;
    return nullptr;
  }
  const Motion* FindMotion(std::string_view animation) const {
    const Animation* found = Find(animation);
    auto it = motions.find(found ? found->motion : "");
    return it == motions.end() ? nullptr : &it->second;
  }

  void ReadPartsAndSkins(const Json& json);
  void ReadMotion(Motion& motion, const Json& json);
  void AddShownParts(Motion& motion, const std::string& name_prefix) const;
  void ComputePoses(const Motion& motion, float time, const std::vector<int>* skin_regions,
                    std::vector<Pose>& poses) const;
  Rect RectRelativeToJoint(const Region& r) const {
    return {-r.joint.x / scale, -r.joint.y / scale, r.w / scale, r.h / scale};
  }
  Rect BoxOf(const Motion& motion) const;
};

void FigureData::Body::AddShownParts(Motion& motion, const std::string& name_prefix) const {
  std::vector<uint8_t> placed(parts.size());
  std::function<void(int)> place = [&](int part) {
    if (part < 0 || placed[size_t(part)]) return;
    placed[size_t(part)] = 1;
    place(parts[size_t(part)].parent);
    motion.placed.push_back(part);
  };
  for (int i = 0; i < int(parts.size()); i++) {
    if (!parts[size_t(i)].name.starts_with(name_prefix)) continue;
    motion.shown.push_back(i);
    place(i);
  }
}

void FigureData::Body::ReadPartsAndSkins(const Json& json) {
  auto number = [](const Json& j, const char* name, float rest) {
    return j.Has(name) ? j[name].Float() : rest;
  };
  json["regions"].Each([&](const std::string& name, const Json& r) {
    region_by_name[name] = int(regions.size());
    const int picture = r[6].Int();
    regions.push_back({r[0].Float(),
                       r[1].Float(),
                       r[2].Float(),
                       r[3].Float(),
                       {r[4].Float(), r[5].Float()},
                       picture >= 0 && picture < pictures.Count() ? picture : 0});
  });
  Json list = json["parts"];
  for (int i = 0; i < list.Count(); i++) {
    Json p = list[i];
    Color tint = ParseColor(p["tint"].Str());
    parts.push_back({p["name"].Str(),
                     -1,
                     {number(p, "x", 0), number(p, "y", 0), number(p, "turn", 0),
                      number(p, "sx", 1), number(p, "sy", 1), number(p, "alpha", 1), tint.r, tint.g,
                      tint.b, float(RegionNamed(p["region"].Str()))}});
    part_by_name[parts.back().name] = i;
  }
  for (int i = 0; i < list.Count(); i++) {
    // In a cycle of parents, the last one has none.
    int up = PartNamed(list[i]["in"].Str());
    for (int p = up; p >= 0 && up >= 0; p = parts[size_t(p)].parent)
      if (p == i) up = -1;
    parts[size_t(i)].parent = up;
  }
  AddShownParts(rest, "");
  json["skins"].Each([&](const std::string& name, const Json& skin) {
    std::vector<int> regions_of(parts.size(), kUnset);
    skin.Each([&](const std::string& part, const Json& region) {
      int p = PartNamed(part);
      if (p >= 0) regions_of[size_t(p)] = RegionNamed(region.Str());
    });
    skins[name] = std::move(regions_of);
  });
}

void FigureData::Body::ReadMotion(Motion& motion, const Json& json) {
  motion.length = std::max(json["length"].Float(), 0.f);
  AddShownParts(motion, json["only"].Str());
  json["tracks"].Each([&](const std::string& name, const Json& tracks) {
    int part = PartNamed(name);
    if (part < 0) return;
    auto add = [&](Value value, const char* track, const std::function<float(Json)>& read) {
      std::vector<Key> keys = ParseKeys(tracks[track], motion.length, read);
      if (!keys.empty()) motion.tracks.push_back({part, value, std::move(keys)});
    };
    for (size_t i = 0; i < kNames.size(); i++)
      add(Value(i), kNames[i], [](const Json& v) { return v.Float(); });
    add(kRed, "tint", [](const Json& v) { return ParseColor(v.Str()).r; });
    add(kGreen, "tint", [](const Json& v) { return ParseColor(v.Str()).g; });
    add(kBlue, "tint", [](const Json& v) { return ParseColor(v.Str()).b; });
    add(kRegion, "region", [this](const Json& v) { return float(RegionNamed(v.Str())); });
    if (motion.tracks.empty() || motion.tracks.back().value != kRegion) return;
    for (Key& key : motion.tracks.back().keys) key.ease = Ease::kHold;
  });
  for (const Track& track : motion.tracks)
    for (size_t i = 0; i + 1 < track.keys.size(); i++) {
      const Key &a = track.keys[i], &b = track.keys[i + 1];
      if (a.value != b.value)
        motion.busy.push_back({a.ease == Ease::kHold ? b.time : a.time, b.time});
    }
  // Merges many short time spans into a few long ones.
  auto& busy = motion.busy;
  std::sort(busy.begin(), busy.end());
  size_t kept = 0;
  for (auto& span : busy) {
    if (kept && span.first <= busy[kept - 1].second)
      busy[kept - 1].second = std::max(busy[kept - 1].second, span.second);
    else
      busy[kept++] = span;
  }
  busy.resize(kept);
}

void FigureData::Body::ComputePoses(const Motion& motion, float time,
                                    const std::vector<int>* skin_regions,
                                    std::vector<Pose>& poses) const {
  static std::vector<std::array<float, kValues>> now;
  now.resize(parts.size());
  for (size_t i = 0; i < parts.size(); i++) {
    now[i] = parts[i].rest;
    if (skin_regions && (*skin_regions)[i] != kUnset) now[i][kRegion] = float((*skin_regions)[i]);
  }
  for (const Track& track : motion.tracks) {
    float& value = now[size_t(track.part)][track.value];
    float key = track.At(time);
    value = track.value <= kTurn ? value + key : track.value <= kAlpha ? value * key : key;
  }
  poses.resize(parts.size());
  for (int i : motion.placed) {
    const auto& v = now[size_t(i)];
    Pose& pose = poses[size_t(i)];
    pose.at = Matrix::Compose({v[kX], v[kY]}, v[kTurn], {v[kWide], v[kHigh]});
    pose.color = {v[kRed], v[kGreen], v[kBlue], v[kAlpha]};
    pose.region = int(v[kRegion]);
    int up = parts[size_t(i)].parent;
    if (up < 0) continue;
    pose.at = poses[size_t(up)].at * pose.at;
    pose.color = poses[size_t(up)].color * pose.color;
  }
}

// The bounding box of the whole animation, sampled often enough.
Rect FigureData::Body::BoxOf(const Motion& motion) const {
  constexpr int kMoments = 16;
  if (motion.measured) return motion.box;
  std::vector<Pose> poses;
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (int m = 0; m <= (motion.length > 0 ? kMoments : 0); m++) {
    ComputePoses(motion, motion.length * float(m) / kMoments, nullptr, poses);
    for (int i : motion.shown) {
      const Pose& pose = poses[size_t(i)];
      if (pose.region < 0 || pose.color.a < kFaint) continue;
      Rect r = RectRelativeToJoint(regions[size_t(pose.region)]);
      for (Vec2 corner : {r.min(), Vec2{r.right(), r.y}, Vec2{r.x, r.top()}, r.min() + r.size()}) {
        Vec2 p = pose.at * corner;
        low = {std::min(low.x, p.x), std::min(low.y, -p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, -p.y)};
      }
    }
  }
  motion.measured = true;
  return motion.box = low.x > high.x ? Rect() : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

Ref<FigureData> FigureData::Load(std::string name, const Json& json, List<Ref<Texture>> pictures) {
  if (!json["parts"].IsArray() || pictures.empty() || pictures.Contains(nullptr)) return nullptr;
  auto body = std::make_shared<Body>();
  body->pictures = std::move(pictures);
  body->scale = json["scale"].Float() > 0 ? json["scale"].Float() : 1;
  body->ReadPartsAndSkins(json);
  std::string prefix = json["prefix"].Str();
  json["animations"].Each([&](const std::string& animation, const Json& a) {
    std::string full = prefix + animation;
    bool mirror = a.Has("mirror");
    body->animations.push_back({full, mirror ? prefix + a["mirror"].Str() : full, mirror});
    if (!mirror) body->ReadMotion(body->motions[full], a);
  });
  Ref<FigureData> data(new FigureData);
  data->name = std::move(name);
  data->body = std::move(body);
  return data;
}

List<std::string> FigureData::Animations() const {
  List<std::string> names;
  for (const Animation& a : body->animations) names.push_back(a.name);
  return names;
}
bool FigureData::Has(std::string_view animation) const { return body->FindMotion(animation); }
float FigureData::Length(std::string_view animation) const {
  const Motion* motion = body->FindMotion(animation);
  return motion ? motion->length : 0;
}

void ahead::Prefetch(const Ref<FigureData>& figure) {
  if (!figure) return;
  for (const auto& picture : figure->body->pictures) picture->Prefetch();
}

// --- playback

struct FigurePlayer::State {
  std::string skin;
  std::map<int, int> hung;  // attached regions by part; -1 for none
  std::deque<std::pair<std::string, bool>> queue;
  const Motion* motion = nullptr;
  bool mirror = false;
  std::vector<Pose> poses;
  float posed_at = -1;  // time for which `poses` was computed; -1 for none
  std::shared_ptr<Film> film;

  const Motion& Now(const FigureData::Body& body) const { return motion ? *motion : body.rest; }
  int RegionOf(int part) const {
    const auto own = hung.find(part);
    return own == hung.end() ? poses[size_t(part)].region : own->second;
  }
  void UpdatePoses(const FigureData::Body& body, float time) {
    if (posed_at == time) return;
    auto it = body.skins.find(skin);
    body.ComputePoses(Now(body), time, it == body.skins.end() ? nullptr : &it->second, poses);
    posed_at = time;
  }
};

FigurePlayer::FigurePlayer() : state_(std::make_unique<State>()) {}
FigurePlayer::~FigurePlayer() = default;

void FigurePlayer::CopyFrom(const FigurePlayer& o) {
  data_ = o.data_, animation_ = o.animation_, time_ = o.time_, loop_ = o.loop_, over_ = o.over_;
  time_scale = o.time_scale, frozen = o.frozen, tint = o.tint;
  *state_ = *o.state_;
}

void FigurePlayer::SetData(Ref<FigureData> data) {
  if (data_ == data) return;
  data_ = std::move(data);
  animation_.clear();
  time_ = 0, loop_ = over_ = false;
  *state_ = {};
  loop::Redraw();
}

void FigurePlayer::SetSkin(std::string_view skin) {
  if (!data_ || state_->skin == skin || !data_->body->skins.Has(skin)) return;
  state_->skin = skin;
  state_->posed_at = -1;
  state_->film = nullptr;
  loop::Redraw();
}

void FigurePlayer::StartAnimation(std::string_view animation, bool loop) {
  const Animation* found = data_->body->Find(animation);
  animation_ = animation;
  time_ = 0, loop_ = loop, over_ = false;
  state_->motion = data_->body->FindMotion(animation);
  state_->film = nullptr;
  state_->mirror = found && found->mirror;
  state_->posed_at = -1;
  loop::Redraw();
}

void FigurePlayer::Set(std::string_view animation, bool loop) {
  if (!data_ || !data_->Has(animation)) return;
  state_->queue.clear();
  StartAnimation(animation, loop);
}

void FigurePlayer::Queue(std::string_view animation, bool loop) {
  if (!data_ || !data_->Has(animation)) return;
  if (!state_->motion) return StartAnimation(animation, loop);
  state_->queue.push_back({std::string(animation), loop});
}

float FigurePlayer::Length() const { return state_->motion ? state_->motion->length : 0; }

void FigurePlayer::SetTime(float seconds) {
  time_ = std::clamp(seconds, 0.f, Length());
  over_ = false;
  loop::Redraw();
}

void FigurePlayer::Attach(std::string_view slot, std::string_view region) {
  int part = data_ ? data_->body->PartNamed(slot) : -1;
  int shown = part >= 0 ? data_->body->RegionNamed(region) : -1;
  if (part < 0 || (shown < 0 && !region.empty())) return;
  state_->hung[part] = shown;
  loop::Redraw();
}

bool FigurePlayer::AdvanceAndCheckMoved(float seconds) {
  const Motion* motion = state_->motion;
  if (!motion || frozen || seconds <= 0 || time_scale <= 0) return false;
  if (over_ && state_->queue.empty()) return false;
  endless = loop_ && state_->queue.empty();
  const bool rests = resting && endless;
  if (rests && time_ == 0) return false;
  float before = time_;
  time_ += seconds * time_scale;
  if (time_ < motion->length) return motion->Moves(before, time_);

  float rest = time_ - motion->length;
  bool moved = motion->Moves(before, motion->length), ended = !over_;
  if (!state_->queue.empty()) {
    auto [next, loop] = state_->queue.front();
    state_->queue.pop_front();
    StartAnimation(next, loop);
    time_ = std::min(rest, Length());
    moved = true;
  } else if (loop_ && motion->length > 0) {
    time_ = rests ? 0 : std::fmod(rest, motion->length);
    moved = !motion->busy.empty();
  } else {
    time_ = motion->length;
    over_ = true;
  }
  if (ended) OnEnd();
  return moved;
}

void FigurePlayer::Paint(Painter& painter, Vec2 flip) const {
  if (!data_) return;
  state_->UpdatePoses(*data_->body, time_);
  EmitTriangles(
      {state_->mirror ? -flip.x : flip.x, flip.y},
      [&](const Ref<Texture>& texture, std::span<const Vertex> vertices,
          std::span<const int> indices) { painter.Triangles(texture, vertices, indices); });
}

void FigurePlayer::PaintWithFilmCache(Painter& painter, Vec2 flip) const {
  constexpr size_t kFew = 5;  // figures with so few parts need no film
  const float sharpness = Film::SharpnessOrZero(painter.PixelsPerUnit());
  if (!data_ || data_->body->pictures.Count() > 1 || !loop_ || !sharpness ||
      !state_->hung.empty() || tint != Color() || state_->Now(*data_->body).shown.size() < kFew)
    return Paint(painter, flip);
  const FigureData::Body& body = *data_->body;
  const Motion& motion = state_->Now(body);
  auto& film = state_->film;
  if (!film || film->sharpness() != sharpness || film->IsDroppedOrLost())
    film =
        Film::Of(data_->body, &motion, state_->skin, motion.length, body.BoxOf(motion), sharpness);
  const Vec2 side{state_->mirror ? -flip.x : flip.x, flip.y};
  const int moment = film->MomentAt(time_);
  if (film->Paint(painter, moment, side)) return;
  film->TryCaptureShot(moment, [&](const Film::Sink& sink) {
    state_->UpdatePoses(body, film->TimeOf(moment));
    EmitTriangles({1, 1}, sink);
  });
  if (!film->Paint(painter, moment, side)) Paint(painter, flip);
}

// Draws the last computed pose.
void FigurePlayer::EmitTriangles(
    Vec2 flip,
    const std::function<void(const Ref<Texture>&, std::span<const Vertex>, std::span<const int>)>&
        sink) const {
  const FigureData::Body& body = *data_->body;
  static std::vector<Vertex> vertices;
  static std::vector<int> indices;
  vertices.clear(), indices.clear();
  const Vec2 side{flip.x, -flip.y};
  int picture = 0;
  auto flush = [&] {
    if (!indices.empty()) sink(body.pictures[picture], vertices, indices);
    vertices.clear(), indices.clear();
  };
  auto add = [&](const Pose& pose, const Region& r, const Rect& at) {
    if (picture != r.picture) flush();
    picture = r.picture;
    const Texture& texture = *body.pictures[picture];
    const float tw = float(texture.width), th = float(texture.height);
    int first = int(vertices.size());
    Color color = pose.color * tint;
    for (int corner = 0; corner < 4; corner++) {
      float u = float(corner == 1 || corner == 2), v = float(corner > 1);
      vertices.push_back({(pose.at * Vec2{at.x + u * at.w, at.y + v * at.h}) * side,
                          {(r.x + u * r.w) / tw, (r.y + v * r.h) / th},
                          color});
    }
    for (int i : {0, 1, 2, 0, 2, 3}) indices.push_back(first + i);
  };
  for (int i : state_->Now(body).shown) {
    const Pose& pose = state_->poses[size_t(i)];
    if (pose.color.a < kFaint) continue;
    const int region = state_->RegionOf(i);
    if (region < 0) continue;
    const Region& r = body.regions[size_t(region)];
    add(pose, r, body.RectRelativeToJoint(r));
  }
  flush();
}

Rect FigurePlayer::AnimationBounds() const {
  if (!data_ || !data_->body) return {};  // the figure couldn't be read
  Rect box = data_->body->BoxOf(state_->Now(*data_->body));
  if (state_->mirror) box.x = -box.right();
  return box;
}

bool FigurePlayer::IsOpaqueAt(Vec2 point) const {
  if (!data_) return false;
  const FigureData::Body& body = *data_->body;
  state_->UpdatePoses(body, time_);
  point = {state_->mirror ? -point.x : point.x, -point.y};
  for (int i : state_->Now(body).shown) {
    const Pose& pose = state_->poses[size_t(i)];
    const int region = state_->RegionOf(i);
    if (region < 0 || pose.color.a < 0.1f) continue;
    const Region& r = body.regions[size_t(region)];
    Vec2 pixel = pose.at.Inverse() * point * body.scale + r.joint;
    if (Rect{0, 0, r.w, r.h}.Contains(pixel) &&
        body.pictures[r.picture]->IsTappableAt(int(r.x + pixel.x), int(r.y + pixel.y)))
      return true;
  }
  return false;
}

// --- components

namespace {

void SetAnimationIfNone(FigurePlayer& player, const std::string& animation, bool loop) {
  if (player.data() && player.animation().empty())
    player.Set(animation.empty() ? player.data()->Animations().Get(0) : animation, loop);
}

// Requests a frame only if the figure was visible in the last one.
void AdvanceAndRedrawIfVisible(const Node* node, FigurePlayer& player, double seconds,
                               int last_visible_frame) {
  if (!player.AdvanceAndCheckMoved(float(seconds)) || last_visible_frame != Screen::FramesDrawn())
    return;
  const RedrawLater pace(endless);
  behind::Redraw(node);
}

bool MarkIfVisible(const FigurePlayer& player, Painter& painter, int& painted_frame) {
  if (!painter.IsVisible(player.AnimationBounds())) return false;
  painted_frame = Screen::FramesDrawn() + 1;
  return true;
}

}  // namespace

void Figure::Start() { SetAnimationIfNone(player, start_animation, start_loop); }
// Figures that also move while the game's time is paused, such as an hourglass, are never paused.
void Figure::Frame() {
  resting = !unscaled && behind::IsInIdleFrontWindow(node());
  AdvanceAndRedrawIfVisible(node(), player, unscaled ? clock::RealDelta() : clock::Delta(),
                            painted_);
  resting = false;
}
void Figure::Paint(Painter& painter) {
  if (MarkIfVisible(player, painter, painted_)) player.Paint(painter);
}
Rect Figure::LocalRect() const {
  return node()->size() == Vec2() ? player.AnimationBounds() : node()->rect();
}
bool Figure::TakesTouchAt(Vec2 local) { return !touch_opaque || player.IsOpaqueAt(local); }
Vec2 Figure::ContentSize() const { return player.AnimationBounds().size(); }
void Figure::CopyFrom(const Component& original) {
  Graphic::CopyFrom(original);
  player.CopyFrom(static_cast<const Figure&>(original).player);
}

void WorldFigure::Start() { SetAnimationIfNone(player, start_animation, start_loop); }
void WorldFigure::Frame() { AdvanceAndRedrawIfVisible(node(), player, clock::Delta(), painted_); }
void WorldFigure::Paint(Painter& painter) {
  if (MarkIfVisible(player, painter, painted_))
    player.PaintWithFilmCache(painter, {flip_x ? -1.f : 1.f, flip_y ? -1.f : 1.f});
}
Rect WorldFigure::LocalRect() const { return player.AnimationBounds(); }
bool WorldFigure::TakesTouchAt(Vec2 local) { return !touch_opaque || player.IsOpaqueAt(local); }
void WorldFigure::CopyFrom(const Component& original) {
  WorldSprite::CopyFrom(original);
  player.CopyFrom(static_cast<const WorldFigure&>(original).player);
}

}  // namespace engine
