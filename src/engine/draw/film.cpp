#include "engine/draw/film.h"

#include <tuple>

#include "engine/core/loop.h"
#include "engine/draw/device.h"
#include "engine/draw/screen.h"

namespace engine {
namespace {

constexpr int kSide = 1024, kHigh = 512, kPages = 16;
constexpr int kLargest = 256;  // in pixels; larger figures are drawn by their parts
constexpr float kRate = 10;    // pictures a second
constexpr int kMostAFrame = 24;
constexpr double kRest = 10;  // seconds between two attempts, and until an unused film is released

// The pictures of all films, side by side in rows that are as high as their tallest picture.
struct Store {
  using Key = std::tuple<const void*, std::string, float>;
  std::map<Key, std::shared_ptr<Film>> films;
  std::vector<Ref<Texture>> pages;
  int x = 0, y = 0, row = 0;
  int edition = 0, generation = 0;
  double begun = 0, seen = 0;

  void Clear() {
    films.clear();
    pages.clear();
    x = y = row = 0;
    edition++;
    generation = device.generation;
    begun = clock::RealNow();
  }

  // Null if all pages are full.
  Ref<Texture> MakeRoomOnPageOrNull(int width, int height) {
    if (x + width > kSide) x = 0, y += row, row = 0;
    if (pages.empty() || y + height > kHigh) {
      if (pages.size() == kPages) return nullptr;
      Ref<Texture> page = MakeRendererTexture(kSide, kHigh, true);
      if (SDL_SetRenderTarget(device.renderer, RequestTexture(*page, false)) != 0) return nullptr;
      SDL_SetRenderDrawColor(device.renderer, 0, 0, 0, 0);
      SDL_RenderClear(device.renderer);
      pages.push_back(page);
      x = y = row = 0;
    }
    row = std::max(row, height);
    return pages.back();
  }
};

Store& FilmStore() {
  static auto* store = new Store;  // never destroyed, since pictures may be destroyed very late
  return *store;
}

struct Point {
  Vec2 at;
  SDL_Color color;
  Vec2 uv;
};

uint8_t Byte(float share) { return uint8_t(std::clamp(share, 0.f, 1.f) * 255 + 0.5f); }

}  // namespace

float Film::SharpnessOrZero(float pixels_per_unit) {
  if (!device.renderer || !device.multiplied) return 0;
  for (float sharpness : {0.6f, 1.f, 1.5f})
    if (pixels_per_unit <= sharpness * 1.03f) return sharpness;
  return 0;
}

std::shared_ptr<Film> Film::Of(const std::shared_ptr<const void>& figure, const void* motion,
                               const std::string& skin, float length, const Rect& box,
                               float sharpness) {
  Store& all = FilmStore();
  if (all.generation != device.generation) all.Clear();
  auto& film = all.films[{motion, skin, sharpness}];
  if (film) return film;
  film = std::make_shared<Film>();
  film->figure_ = figure;
  film->length_ = length, film->box_ = box, film->sharpness_ = sharpness;
  film->edition_ = all.edition;
  film->width_ = int(std::ceil(box.w * sharpness)) + 2;
  film->height_ = int(std::ceil(box.h * sharpness)) + 2;
  if (std::max(film->width_, film->height_) <= kLargest)
    film->shots_.resize(size_t(std::clamp(int(length * kRate + 0.5f), 1, 40)));
  return film;
}

void Film::ForgetAll() { FilmStore().Clear(); }

void Film::ReleaseAllIfNoneUsedLately() {
  if (!FilmStore().pages.empty() && std::abs(clock::RealNow() - FilmStore().seen) > kRest)
    FilmStore().Clear();
}

bool Film::IsDroppedOrLost() const {
  return edition_ != FilmStore().edition || FilmStore().generation != device.generation;
}

int Film::MomentAt(float time) const {
  const int count = int(shots_.size());
  return length_ > 0 && count ? int(time / length_ * float(count)) % count : 0;
}

float Film::TimeOf(int moment) const { return length_ * float(moment) / float(shots_.size()); }

bool Film::Paint(Painter& painter, int moment, Vec2 flip) const {
  if (shots_.empty() || !shots_[size_t(moment)].page) return false;
  const Shot& shot = shots_[size_t(moment)];
  FilmStore().seen = clock::RealNow();
  constexpr float wide = kSide, high = kHigh;
  // Includes the empty pixel around the figure, for soft edges.
  Rect at{box_.x - 1 / sharpness_, box_.top() + 1 / sharpness_ - float(height_) / sharpness_,
          float(width_) / sharpness_, float(height_) / sharpness_};
  if (flip.x < 0) at = {-at.x, at.y, -at.w, at.h};
  if (flip.y < 0) at = {at.x, -at.y, at.w, -at.h};
  painter.Quad(
      shot.page, at,
      {float(shot.x) / wide, float(shot.y) / high, float(width_) / wide, float(height_) / high});
  return true;
}

void Film::TryCaptureShot(int moment, const std::function<void(const Sink&)>& draw) {
  static int frame = 0, taken = 0;
  if (shots_.empty()) return;
  if (std::exchange(frame, clock::FrameCount()) != clock::FrameCount()) taken = 0;
  if (taken >= kMostAFrame) return;
  Store& all = FilmStore();
  all.seen = clock::RealNow();
  Ref<Texture> page = all.MakeRoomOnPageOrNull(width_ + 1, height_ + 1);
  if (!page) {
    if (clock::RealNow() - all.begun > kRest) all.Clear();
    return;
  }
  SDL_Texture* target = RequestTexture(*page, false);
  if (SDL_GetRenderTarget(device.renderer) != target) SDL_SetRenderTarget(device.renderer, target);
  bool whole = true;
  std::vector<Point> points;
  const Vec2 corner{float(all.x + 1), float(all.y + 1)};
  draw([&](const Ref<Texture>& texture, std::span<const Vertex> vertices,
           std::span<const int> indices) {
    SDL_Texture* from = texture ? RequestTexture(*texture, false) : nullptr;
    whole &= from != nullptr;
    if (!whole || indices.empty()) return;
    points.clear();
    for (const Vertex& v : vertices) {
      const Color& c = v.color;
      points.push_back({corner + Vec2{v.at.x - box_.x, box_.top() - v.at.y} * sharpness_,
                        {Byte(c.r * c.a), Byte(c.g * c.a), Byte(c.b * c.a), Byte(c.a)},
                        v.uv});
    }
    constexpr int kStride = sizeof(Point);
    SDL_RenderGeometryRaw(device.renderer, from, &points[0].at.x, kStride, &points[0].color,
                          kStride, &points[0].uv.x, kStride, int(points.size()), indices.data(),
                          int(indices.size()), sizeof(int));
  });
  taken++;
  if (!whole) return;  // the figure's picture isn't loaded yet, so nothing was drawn
  shots_[size_t(moment)] = {page, all.x, all.y};
  all.x += width_ + 1;
}

}  // namespace engine
