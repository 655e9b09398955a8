#include "engine/draw/painter.h"

#include <array>
#include <cstring>

#include "engine/draw/device.h"
#include "engine/draw/patches.h"

namespace engine {

struct Painter::Point {
  Vec2 at;
  SDL_Color color;
  Vec2 uv;
};

namespace {

// A half-plane: x * px + y * py + d is not negative.
struct Plane {
  float x, y, d;
  float ScaledSignedDistance(Vec2 p) const { return x * p.x + y * p.y + d; }
};

struct Clip {
  Rect box;  // in pixels
  std::vector<Plane> planes;
};

Rect BoundingBox(const Matrix& m, const Rect& r) {
  float w = std::abs(m.a * r.w) + std::abs(m.c * r.h);
  float h = std::abs(m.b * r.w) + std::abs(m.d * r.h);
  Vec2 middle = m * r.center();
  return {middle.x - w / 2, middle.y - h / 2, w, h};
}

bool Within(const Rect& in, const Rect& out) {
  return in.x >= out.x && in.y >= out.y && in.right() <= out.right() && in.top() <= out.top();
}

Rect Union(const Rect& a, const Rect& b) {
  float l = std::min(a.x, b.x), t = std::min(a.y, b.y);
  return {l, t, std::max(a.right(), b.right()) - l, std::max(a.top(), b.top()) - t};
}

// The area of a batch, as boxes for rows or columns of things.
struct Cover {
  std::array<Rect, 8> boxes;
  size_t count = 0;

  bool Overlaps(const Rect& box) const {
    for (size_t i = 0; i < count; i++)
      if (boxes[i].Overlaps(box)) return true;
    return false;
  }
  void Add(const Rect& box) {
    if (count) {
      Rect& last = boxes[count - 1];
      Rect both = Union(last, box);
      bool row = both.h <= 1.3f * std::min(last.h, box.h);
      bool column = both.w <= 1.3f * std::min(last.w, box.w);
      if (row || column || both == last || count == boxes.size()) {
        last = both;
        return;
      }
    }
    boxes[count++] = box;
  }
};

uint8_t Byte(float share) { return uint8_t(std::clamp(share, 0.f, 1.f) * 255 + 0.5f); }

constexpr uint64_t kOdd = 0xD6E8FEB86659FD93;

// Combines hash values.
uint64_t CombineHash(uint64_t sum, uint64_t more) {
  sum = (sum ^ more) * kOdd;
  return sum ^ sum >> 32;
}

template <class T>
uint64_t CombineHash(uint64_t sum, std::span<const T> list) {
  const auto* bytes = reinterpret_cast<const char*>(list.data());
  size_t left = list.size_bytes();
  for (uint64_t word; left >= sizeof word; bytes += sizeof word, left -= sizeof word)
    std::memcpy(&word, bytes, sizeof word), sum = CombineHash(sum, word);
  uint64_t last = 0;
  if (left) std::memcpy(&last, bytes, left);
  return CombineHash(sum, last + left);
}

}  // namespace

struct Painter::Work {
  using BatchCount = int;

  static Point Interpolate(const Point& a, const Point& b, float share) {
    auto mix = [share](uint8_t x, uint8_t y) {
      return uint8_t(float(x) + (float(y) - float(x)) * share + 0.5f);
    };
    return {a.at + (b.at - a.at) * share,
            {mix(a.color.r, b.color.r), mix(a.color.g, b.color.g), mix(a.color.b, b.color.b),
             mix(a.color.a, b.color.a)},
            a.uv + (b.uv - a.uv) * share};
  }

  enum class Kind : uint8_t { kDraw, kMask, kUnmask };
  struct Batch {
    Kind kind = Kind::kDraw;
    bool grey = false;
    Ref<Texture> texture;
    Rect box;  // of a mask
    Cover cover;
    std::vector<Point> points;
    std::vector<int> indices;
    // The indices that are drawn, in runs that may each have a clip
    struct Run {
      SDL_Rect clip;  // empty without one
      size_t end;
    };
    std::vector<int> selected;
    std::vector<Run> runs;
    std::vector<SDL_FRect> emptied;  // areas of the layer for a mask
    SDL_Texture* shown = nullptr;    // texture on the renderer
    PixelVersion edition;
    bool missing = false;  // the texture isn't loaded yet
  };
  // the first `used` belong to this frame; the others keep their memory
  std::vector<Batch> batches;
  size_t used = 0;
  // The output of a single call: a range of points and indices in a batch.
  struct Piece {
    size_t batch, point, index, points, indices;
    Rect box;
    uint64_t version;  // of its pixels if they share their texture; else 0
  };
  std::vector<Piece> pieces;  // in the order of the calls, which batches don't preserve
  std::vector<Clip> clips;
  std::vector<Batch> masks;  // open masks
  std::vector<SDL_Texture*> layers;
  // number of batches of earlier views, which may have a lower resolution
  size_t soft = 0;
  SDL_Texture* low_res = nullptr;     // the target of these batches, with a lower resolution
  SDL_Texture* background = nullptr;  // what lies below the things that move
  Patches* patches = nullptr;         // knows which parts of the frame have changed
  int generation = 0;
  Vec2 size;
  Ref<Texture> white;

  Batch& Add(Kind kind, const Ref<Texture>& texture, bool grey, const Rect& box) {
    if (used == batches.size()) batches.emplace_back();
    Batch& batch = batches[used++];
    batch.kind = kind, batch.grey = grey, batch.texture = texture, batch.box = box;
    batch.points.clear(), batch.indices.clear(), batch.runs.clear();
    batch.cover.count = 0;
    return batch;
  }

  // The last batch with this texture, unless something drawn later overlaps the box. So a list
  // whose rows have a frame, an icon and a text makes three batches, not three for each row.
  Batch& BatchFor(const Ref<Texture>& texture, bool grey, const Rect& box) {
    for (size_t i = used, look = 0; i-- > soft && look < 12; look++) {
      Batch& batch = batches[i];
      if (batch.kind != Kind::kDraw) break;
      if (batch.texture == texture && batch.grey == grey) {
        batch.cover.Add(box);
        return batch;
      }
      if (batch.cover.Overlaps(box)) break;
    }
    Batch& batch = Add(Kind::kDraw, texture, grey, box);
    batch.cover.Add(box);
    return batch;
  }

  // Records the output of a call, which begins at this point and index.
  void AddPiece(const Batch& batch, size_t point, size_t index, const Rect& box) {
    pieces.push_back({size_t(&batch - batches.data()), point, index, batch.points.size(),
                      batch.indices.size(), box, device.version});
  }

  // Requests the textures of the whole frame, even of parts that needn't be redrawn, so that they
  // stay loaded.
  void FetchTextures() {
    device.missing = 0;
    for (size_t i = 0; i < used; i++) {
      Batch& batch = batches[i];
      const int missing = device.missing;
      batch.shown = batch.texture ? RequestTexture(*batch.texture, batch.grey) : nullptr;
      batch.edition = VersionOf(batch.shown);
      batch.missing = device.missing > missing;
    }
  }

  SDL_Texture* MaskLayer(size_t depth) {
    Renew();
    while (layers.size() <= depth) {
      SDL_Texture* layer = SDL_CreateTexture(device.renderer, SDL_PIXELFORMAT_RGBA32,
                                             SDL_TEXTUREACCESS_TARGET, int(size.x), int(size.y));
      SDL_SetTextureBlendMode(layer, device.over);
      layers.push_back(layer);
    }
    return layers[depth];
  }

  SDL_Texture* Background() {
    Renew();
    if (background) return background;
    background = SDL_CreateTexture(device.renderer, SDL_PIXELFORMAT_RGBA32,
                                   SDL_TEXTUREACCESS_TARGET, int(size.x), int(size.y));
    if (background) SDL_SetTextureBlendMode(background, SDL_BLENDMODE_NONE);
    return background;
  }

  // The texture for the lower resolution.
  SDL_Texture* LowResTarget(float sharpness) {
    Renew();
    const int wide = int(std::ceil(size.x * sharpness)), high = int(std::ceil(size.y * sharpness));
    int width = 0, height = 0;
    if (low_res) SDL_QueryTexture(low_res, nullptr, nullptr, &width, &height);
    if (width == wide && height == high) return low_res;
    if (low_res) SDL_DestroyTexture(low_res);
    low_res = SDL_CreateTexture(device.renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET,
                                wide, high);
    if (!low_res) return nullptr;
    SDL_SetTextureScaleMode(low_res, SDL_ScaleModeLinear);
    SDL_SetTextureBlendMode(low_res, SDL_BLENDMODE_NONE);
    return low_res;
  }

  // Textures of an earlier renderer are lost.
  void Renew() {
    if (generation != device.generation) layers.clear(), low_res = background = nullptr;
    generation = device.generation;
  }

  void DestroyTargets() {
    Renew();
    for (SDL_Texture* layer : layers) SDL_DestroyTexture(layer);
    if (low_res) SDL_DestroyTexture(low_res);
    if (background) SDL_DestroyTexture(background);
    layers.clear(), low_res = background = nullptr;
  }

  void Clear(SDL_Texture* target) {
    SDL_SetRenderTarget(device.renderer, target);
    SDL_SetRenderDrawColor(device.renderer, 0, 0, 0, 255);
    SDL_RenderClear(device.renderer);
  }

  // A white texture isn't needed, since the colour is enough. An `opaque` one needs no blending,
  // which would take a processor twice as long.
  static void Draw(SDL_Texture* texture, std::vector<Point>& points, std::vector<int>& indices,
                   std::span<const Batch::Run> runs, bool white_texture = false,
                   bool opaque = false) {
    if (!texture || indices.empty()) return;
    if (!device.multiplied) AdaptForSoftware(texture, points, indices);
    SDL_Texture* unblended = nullptr;
    if (device.by_processor && device.multiplied) {
      const auto is_solid = [&points](int i) { return points[size_t(i)].color.a == 255; };
      opaque = opaque && std::all_of(indices.begin(), indices.end(), is_solid);
      if (white_texture) {
        SDL_SetRenderDrawBlendMode(device.renderer, opaque ? SDL_BLENDMODE_NONE : device.over);
        texture = nullptr;
      } else if (opaque) {
        SDL_SetTextureBlendMode(unblended = texture, SDL_BLENDMODE_NONE);
      }
    }
    constexpr int kStride = sizeof(Point);
    const Batch::Run all{{}, indices.size()};
    size_t from = 0;
    for (const Batch::Run& run : runs.empty() || !device.multiplied ? std::span(&all, 1) : runs) {
      if (run.clip.w) SetClip(run.clip);
      SDL_RenderGeometryRaw(device.renderer, texture, &points[0].at.x, kStride, &points[0].color,
                            kStride, &points[0].uv.x, kStride, int(points.size()), &indices[from],
                            int(run.end - from), sizeof(int));
      if (run.clip.w) SDL_RenderSetClipRect(device.renderer, nullptr);
      from = run.end;
    }
    if (unblended) SDL_SetTextureBlendMode(unblended, device.over);
  }

  // SDL ignores a clip that equals the last one, but textures and the window count rows from
  // opposite ends, so an equal clip may mean another area. Setting a different one first avoids
  // that.
  static void SetClip(const SDL_Rect& clip) {
    const SDL_Rect different{clip.x, clip.y, clip.w + 1, clip.h};
    SDL_RenderSetClipRect(device.renderer, &different);
    SDL_RenderSetClipRect(device.renderer, &clip);
  }

  // Whether two triangles form an upright rectangle of one colour, like a sprite.
  static bool IsUprightOneColorRect(const std::vector<Point>& points,
                                    std::span<const int> corners) {
    if (corners.size() < 6 || corners[3] != corners[0] || corners[4] != corners[2]) return false;
    const Point &a = points[size_t(corners[0])], &b = points[size_t(corners[1])],
                &c = points[size_t(corners[2])], &d = points[size_t(corners[5])];
    auto same = [&a](const Point& p) { return !std::memcmp(&a.color, &p.color, sizeof a.color); };
    return a.at.x == d.at.x && b.at.x == c.at.x && a.at.y == b.at.y && c.at.y == d.at.y &&
           same(b) && same(c) && same(d);
  }

  // SDL's software renderer handles upright rectangles well, but computes texture coordinates of
  // other triangles with 32 bits: above a certain size, and at the far edge of a mirrored one, it
  // would read outside the texture. So these are cut into smaller ones.
  static void AdaptForSoftware(SDL_Texture* texture, std::vector<Point>& points,
                               std::vector<int>& indices) {
    int width = 1, height = 1;
    SDL_QueryTexture(texture, nullptr, nullptr, &width, &height);
    const Vec2 last{1 - 0.5f / float(width), 1 - 0.5f / float(height)};
    const float largest = 5e8f / float(std::max(width, height));
    std::vector<int> whole = std::move(indices);
    indices.clear();
    auto add = [&](auto& again, int a, int b, int c) -> void {
      auto side = [&](int from, int to) { return points[size_t(to)].at - points[size_t(from)].at; };
      Vec2 ab = side(a, b), ac = side(a, c), bc = side(b, c);
      if (std::abs(ab.x * ac.y - ab.y * ac.x) < largest)
        return void(indices.insert(indices.end(), {a, b, c}));
      if (ac.Length() > std::max(ab.Length(), bc.Length())) return again(again, c, a, b);
      if (bc.Length() > ab.Length()) return again(again, b, c, a);
      int half = int(points.size());
      points.push_back(Interpolate(points[size_t(a)], points[size_t(b)], 0.5f));
      again(again, a, half, c);
      again(again, half, b, c);
    };
    for (size_t i = 0; i + 2 < whole.size(); i += 3) {
      std::span<const int> corners = std::span(whole).subspan(i);
      if (IsUprightOneColorRect(points, corners)) {
        // SDL truncates positions and sizes separately, which would leave gaps between adjacent
        // rectangles.
        for (int corner : {corners[0], corners[1], corners[2], corners[5]}) {
          Vec2& at = points[size_t(corner)].at;
          at = {std::round(at.x), std::round(at.y)};
        }
        indices.insert(indices.end(), corners.begin(), corners.begin() + 6);
        i += 3;
        continue;
      }
      for (int corner : corners.first(3)) {
        Vec2& uv = points[size_t(corner)].uv;
        uv = {std::min(uv.x, last.x), std::min(uv.y, last.y)};
      }
      add(add, corners[0], corners[1], corners[2]);
    }
  }

  // The renderer resets its scale whenever its target changes.
  SDL_Texture* base = nullptr;
  float scale = 1;
  void SetTarget(SDL_Texture* target) const {
    SDL_SetRenderTarget(device.renderer, target);
    if (target == base && scale != 1) SDL_RenderSetScale(device.renderer, scale, scale);
  }

  // The area in which this output hides everything below.
  Rect OpaqueArea(const Piece& piece) const {
    const Batch& batch = batches[piece.batch];
    if (batch.kind != Kind::kDraw || !batch.edition.opaque) return {};
    const std::span<const int> corners =
        std::span(batch.indices).subspan(piece.index, piece.indices - piece.index);
    if (corners.size() != 6 || !IsUprightOneColorRect(batch.points, corners)) return {};
    const Point &from = batch.points[size_t(corners[0])], &to = batch.points[size_t(corners[2])];
    if (from.color.a < 255) return {};
    return Union({from.at.x, from.at.y, 0, 0}, {to.at.x, to.at.y, 0, 0});
  }

  // Selects what is visible: everything from the last piece that covers the whole screen.
  void SelectFromLastScreenCover() {
    DeselectAll();
    const Rect screen{0, 0, size.x, size.y};
    size_t first = pieces.size();
    for (int masks = 0; first > 0; first--) {
      const Piece& piece = pieces[first - 1];
      masks += batches[piece.batch].kind == Kind::kUnmask;
      masks -= batches[piece.batch].kind == Kind::kMask;
      if (!masks && Within(screen, OpaqueArea(piece))) break;
    }
    for (const Piece& piece : std::span(pieces).subspan(first ? first - 1 : 0)) Select(piece);
  }

  // Selects what must be drawn to renew the changed parts. The pieces are cut at their edges, so
  // that all parts are drawn together: each change of the renderer's state takes as long as
  // thousands of pixels.
  void SelectChanged(const Patches& patches, Patches::Target target) {
    DeselectAll();
    Patches::Areas areas;
    for (size_t i = 0; i < pieces.size(); i++) {
      const Piece& piece = pieces[i];
      patches.Find(target, int(i), piece.box, areas);
      if (areas.all) Select(piece);
      for (const SDL_Rect& part : areas.parts) Select(piece, part);
    }
  }

  void DeselectAll() {
    for (size_t i = 0; i < used; i++)
      batches[i].selected.clear(), batches[i].runs.clear(), batches[i].emptied.clear();
  }

  void Select(const Piece& piece) {
    Batch& batch = batches[piece.batch];
    if (batch.kind == Kind::kMask)
      batch.emptied.push_back({piece.box.x - 1, piece.box.y - 1, piece.box.w + 2, piece.box.h + 2});
    const auto from = batch.indices.begin();
    batch.selected.insert(batch.selected.end(), from + long(piece.index),
                          from + long(piece.indices));
    EndRun(batch, {});
  }

  // Selects only what lies in this part.
  void Select(const Piece& piece, const SDL_Rect& part) {
    Batch& batch = batches[piece.batch];
    const Rect within{float(part.x), float(part.y), float(part.w), float(part.h)};
    if (batch.kind == Kind::kMask)
      batch.emptied.push_back({within.x, within.y, within.w, within.h});
    const std::span<const int> corners =
        std::span(batch.indices).subspan(piece.index, piece.indices - piece.index);
    if (corners.size() == 6 && TrySelectClippedSprite(batch, corners, within))
      return EndRun(batch, {});
    // Where a slanted edge is cut, rounding would move it.
    batch.selected.insert(batch.selected.end(), corners.begin(), corners.end());
    EndRun(batch, part);
  }

  static void EndRun(Batch& batch, const SDL_Rect& clip) {
    if (!batch.runs.empty() && SDL_RectEquals(&batch.runs.back().clip, &clip))
      batch.runs.back().end = batch.selected.size();
    else if (!batch.selected.empty())
      batch.runs.push_back({clip, batch.selected.size()});
  }

  // Selects what lies in `clip` of a sprite; false for other shapes.
  static bool TrySelectClippedSprite(Batch& batch, std::span<const int> sprite_corners,
                                     const Rect& clip) {
    if (!IsUprightOneColorRect(batch.points, sprite_corners)) return false;
    const Point a = batch.points[size_t(sprite_corners[0])],
                b = batch.points[size_t(sprite_corners[1])],
                c = batch.points[size_t(sprite_corners[2])],
                d = batch.points[size_t(sprite_corners[5])];
    const Vec2 size = c.at - a.at, skew = a.uv + c.uv - b.uv - d.uv;
    constexpr float kNone = 1e-6f;
    if (std::abs(skew.x) > kNone || std::abs(skew.y) > kNone) return false;
    const Rect box = Union({a.at.x, a.at.y, 0, 0}, {c.at.x, c.at.y, 0, 0});
    if (!box.Overlaps(clip)) return true;
    const int first = int(batch.points.size());
    for (Point p : {a, b, c, d}) {
      p.at = {std::clamp(p.at.x, clip.x, clip.right()), std::clamp(p.at.y, clip.y, clip.top())};
      const Vec2 share{(p.at.x - a.at.x) / size.x, (p.at.y - a.at.y) / size.y};
      p.uv = a.uv + (b.uv - a.uv) * share.x + (d.uv - a.uv) * share.y;
      batch.points.push_back(p);
    }
    for (int i : {0, 1, 2, 0, 2, 3}) batch.selected.push_back(first + i);
    return true;
  }

  // A graphics card draws hidden triangles in less time than it takes to find them.
  std::vector<int>& IndicesToDraw(Batch& batch) const {
    return device.by_processor ? batch.selected : batch.indices;
  }

  static void Fill(const std::vector<SDL_FRect>& areas, uint8_t strength) {
    if (areas.empty()) return;
    SDL_SetRenderDrawBlendMode(device.renderer, SDL_BLENDMODE_NONE);
    SDL_SetRenderDrawColor(device.renderer, 0, 0, 0, strength);
    SDL_RenderFillRectsF(device.renderer, areas.data(), int(areas.size()));
  }

  size_t EndOfMask(size_t i) const {
    for (int depth = 0; i < used; i++) {
      depth += batches[i].kind == Kind::kMask;
      depth -= batches[i].kind == Kind::kUnmask;
      if (!depth) break;
    }
    return i;
  }

  // Scales the lower resolution up to the screen. Everything that follows has the full resolution.
  void UpscaleAndContinueOn(SDL_Texture* target) {
    base = target, scale = 1;
    SDL_SetRenderTarget(device.renderer, target);
    const SDL_FRect whole{0, 0, size.x, size.y};
    SDL_RenderCopyF(device.renderer, low_res, nullptr, &whole);
  }

  void DrawMaskedLayer(Batch& mask, SDL_Texture* layer, SDL_Texture* below) {
    // Draws nothing until the mask is loaded. Then the frame may be drawn again.
    if (mask.missing) return SetTarget(below);
    if (mask.shown && device.multiplied) {  // SDL's software renderer only clips to the outline
      SDL_SetTextureBlendMode(mask.shown, device.within);
      Draw(mask.shown, mask.points, IndicesToDraw(mask), mask.runs);
      SDL_SetTextureBlendMode(mask.shown, device.over);
    }
    SetTarget(below);
    std::vector<Point> points = mask.points;
    for (Point& p : points)
      p.uv = {std::clamp(p.at.x / size.x, 0.f, 1.f), std::clamp(p.at.y / size.y, 0.f, 1.f)};
    Draw(layer, points, IndicesToDraw(mask), mask.runs);
  }

  // Draws the changes of the screen or the background, and returns the number of batches.
  BatchCount DrawChanges(SDL_Texture* target, const Patches& patches, Patches::Target layer) {
    SelectChanged(patches, layer);
    base = target, scale = 1;
    SetTarget(target);
    std::vector<SDL_FRect> bare;
    for (const SDL_Rect& part : patches.AreasToClear(layer))
      bare.push_back({float(part.x), float(part.y), float(part.w), float(part.h)});
    Fill(bare, 255);
    if (layer == Patches::Target::kScreen)
      for (const SDL_Rect& part : patches.AreasToCopyFromBackground())
        SDL_RenderCopy(device.renderer, background, &part, &part);
    return DrawBatches(target, nullptr);
  }

  // Draws the whole screen, and returns the number of batches.
  BatchCount DrawAll(SDL_Texture* target) {
    if (device.by_processor) SelectFromLastScreenCover();
    const float sharpness = device.sharpness;
    SDL_Texture* low_res = sharpness < 1 && soft ? LowResTarget(sharpness) : nullptr;
    base = low_res ? low_res : target;
    Clear(base);
    if (low_res) SDL_RenderSetScale(device.renderer, sharpness, sharpness);
    SDL_RenderGetScale(device.renderer, &scale, nullptr);
    return DrawBatches(target, low_res);
  }

  BatchCount DrawBatches(SDL_Texture* upscale_target, SDL_Texture* low_res) {
    std::vector<SDL_Texture*> targets{base};
    int drawn = 0;
    for (size_t i = 0; i < used; i++) {
      if (low_res && i == soft) UpscaleAndContinueOn(targets[0] = upscale_target);
      Batch& batch = batches[i];
      if (batch.kind == Kind::kDraw) {
        Draw(batch.shown, batch.points, IndicesToDraw(batch), batch.runs, batch.texture == white,
             batch.edition.opaque);
        drawn += !IndicesToDraw(batch).empty();
      } else if (batch.kind == Kind::kMask) {
        const size_t end = EndOfMask(i);
        if (IndicesToDraw(batches[end]).empty()) {  // nothing of it is visible
          i = end;
          continue;
        }
        targets.push_back(MaskLayer(targets.size() - 1));
        SetTarget(targets.back());
        if (device.by_processor)
          Fill(batch.emptied, 0);
        else
          Fill({{batch.box.x - 1, batch.box.y - 1, batch.box.w + 2, batch.box.h + 2}}, 0);
      } else {
        SDL_Texture* layer = targets.back();
        targets.pop_back();
        DrawMaskedLayer(batch, layer, targets.back());
        drawn += 2;
      }
    }
    if (low_res && soft == used) UpscaleAndContinueOn(upscale_target);
    return drawn;
  }
};

Painter::Painter() : work_(std::make_unique<Work>()) {
  static const std::vector<uint8_t> white(4 * 4 * 4, 255);
  work_->white = Texture::FromPixels(4, 4, white.data());
}
Painter::~Painter() = default;

void Painter::BeginFrame(Vec2 pixels) {
  Work& w = *work_;
  if (w.size != pixels) w.DestroyTargets();
  w.size = pixels;
  for (size_t i = 0; i < w.used; i++) w.batches[i].texture = nullptr;
  w.used = w.soft = 0;
  w.pieces.clear();
  w.masks.clear();
  w.clips.assign(1, {{0, 0, pixels.x, pixels.y}, {}});
  tint_ = {}, effect_ = ColorEffect::kNormal;
  SetView({});
}

void Painter::Reset() {
  work_->DestroyTargets();
  BeginFrame({});
}

void Painter::SetView(const Matrix& to_pixels) { view_ = matrix_ = to_pixels; }

void Painter::AllowLowResSoFar() {
  if (work_->masks.empty()) work_->soft = work_->used;
}

void Painter::FetchTexturesAndReportPiecesTo(Patches& patches) {
  Work& w = *work_;
  w.FetchTextures();
  w.patches = &patches;
  patches.BeginFrame(w.size);
  int masks = 0;
  for (const Work::Piece& piece : w.pieces) {
    const Work::Batch& batch = w.batches[piece.batch];
    const bool own = piece.version && batch.shown;
    uint64_t look = CombineHash(uint64_t(batch.kind), own ? piece.version : batch.edition.number);
    look =
        CombineHash(look, std::span(batch.points).subspan(piece.point, piece.points - piece.point));
    uint64_t order = 0;
    for (size_t i = piece.index; i < piece.indices; i++)
      order = order * kOdd + uint64_t(batch.indices[i]) - piece.point;
    masks += batch.kind == Work::Kind::kMask;
    masks -= batch.kind == Work::Kind::kUnmask;
    const bool plain = !masks && batch.kind == Work::Kind::kDraw;
    patches.Add(piece.box, CombineHash(look, order), masks ? Rect() : w.OpaqueArea(piece), plain);
  }
}

void Painter::Submit(SDL_Texture* target, std::span<const SDL_Rect> parts) {
  Work& w = *work_;
  w.FetchTextures();
  SDL_Texture* background = parts.empty() || !w.patches ? nullptr : w.Background();
  if (!background) {
    batches_ = w.DrawAll(target);
    return;
  }
  if (w.patches->PlanBackgroundRedraw())
    w.DrawChanges(background, *w.patches, Patches::Target::kBackground);
  batches_ = w.DrawChanges(target, *w.patches, Patches::Target::kScreen);
}

Painter::Point Painter::MakePoint(Vec2 at, Vec2 uv, Color color) const {
  color = color * tint_;
  float strength = device.multiplied ? color.a : 1;
  bool light = effect_ == ColorEffect::kLight && device.multiplied;
  return {matrix_ * at,
          {Byte(color.r * strength), Byte(color.g * strength), Byte(color.b * strength),
           light ? uint8_t(0) : Byte(color.a)},
          {std::clamp(uv.x, 0.f, 1.f), std::clamp(uv.y, 0.f, 1.f)}};
}

void Painter::Polygon(const Ref<Texture>& texture, std::span<const Point> corners) {
  Vec2 low = corners[0].at, high = low;
  for (const Point& p : corners) {
    low = {std::min(low.x, p.at.x), std::min(low.y, p.at.y)};
    high = {std::max(high.x, p.at.x), std::max(high.y, p.at.y)};
  }
  Rect box{low.x, low.y, high.x - low.x, high.y - low.y};
  const Clip& clip = work_->clips.back();
  if (!texture || !box.Overlaps(clip.box)) return;

  std::vector<Point> cut;
  if (!clip.planes.empty() || !Within(box, clip.box)) {
    const Rect& r = clip.box;
    std::vector<Plane> planes{{1, 0, -r.x}, {-1, 0, r.right()}, {0, 1, -r.y}, {0, -1, r.top()}};
    planes.insert(planes.end(), clip.planes.begin(), clip.planes.end());
    cut.assign(corners.begin(), corners.end());
    for (const Plane& plane : planes) {
      std::vector<Point> kept;
      for (size_t i = 0; i < cut.size(); i++) {
        const Point &a = cut[i], &b = cut[(i + 1) % cut.size()];
        float da = plane.ScaledSignedDistance(a.at), db = plane.ScaledSignedDistance(b.at);
        if (da >= 0) kept.push_back(a);
        if ((da >= 0) == (db >= 0)) continue;
        kept.push_back(Work::Interpolate(a, b, da / (da - db)));
      }
      cut = std::move(kept);
      if (cut.size() < 3) return;
    }
    corners = cut;
    box = box.Common(r);
  }

  Work::Batch& batch = work_->BatchFor(texture, effect_ == ColorEffect::kGrey, box);
  const int first = int(batch.points.size());
  const size_t index = batch.indices.size();
  batch.points.insert(batch.points.end(), corners.begin(), corners.end());
  for (int i = 2; i < int(corners.size()); i++)
    batch.indices.insert(batch.indices.end(), {first, first + i - 1, first + i});
  work_->AddPiece(batch, size_t(first), index, box);
}

void Painter::Quad(const Ref<Texture>& texture, const Rect& at, const Rect& uv) {
  if (tint_.a <= 0) return;
  const SDL_Color color = MakePoint({}, {}, {}).color;
  auto corner = [&](float x, float y, float u, float v) -> Point {
    return {matrix_ * Vec2{x, y}, color, {std::clamp(u, 0.f, 1.f), std::clamp(v, 0.f, 1.f)}};
  };
  const Point corners[] = {
      corner(at.x, at.top(), uv.x, uv.y), corner(at.right(), at.top(), uv.right(), uv.y),
      corner(at.right(), at.y, uv.right(), uv.top()), corner(at.x, at.y, uv.x, uv.top())};
  Polygon(texture, corners);
}

void Painter::Fill(const Rect& at, Color color) {
  Color tint = tint_;
  tint_ = tint * color;
  Quad(work_->white, at, {0.5f, 0.5f, 0, 0});
  tint_ = tint;
}

void Painter::Stroke(Vec2 from, Vec2 to, float width) {
  Vec2 way = to - from;
  float length = way.Length(), pixel = 1 / std::max(PixelsPerUnit(), 1e-6f);
  if (length <= 0) return;
  // Four lines along the way: the outer two are transparent, a pixel away from the inner ones.
  Vec2 side = Vec2{-way.y, way.x} / length;
  float inner = std::max(width - pixel, 0.f) / 2;
  std::array<Vertex, 8> points;
  std::array<int, 18> indices;
  for (int i = 0; i < 4; i++) {
    Vec2 off = side * ((i < 2 ? 1.f : -1.f) * (inner + (i % 3 == 0 ? pixel : 0)));
    Color color = Color().Alpha(i % 3 == 0 ? 0.f : std::min(width / pixel, 1.f));
    points[size_t(2 * i)] = {from + off, {0.5f, 0.5f}, color};
    points[size_t(2 * i + 1)] = {to + off, {0.5f, 0.5f}, color};
  }
  for (int i = 0; i < 18; i++)
    indices[size_t(i)] = i / 6 * 2 + std::array{0, 1, 2, 1, 2, 3}[size_t(i % 6)];
  Triangles(work_->white, points, indices);
}

void Painter::Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                        std::span<const int> indices) {
  if (!texture || vertices.empty() || tint_.a <= 0) return;
  std::vector<Point> points;
  points.reserve(vertices.size());
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Vertex& v : vertices) {
    points.push_back(MakePoint(v.at, v.uv, v.color));
    Vec2 p = points.back().at;
    low = {std::min(low.x, p.x), std::min(low.y, p.y)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y)};
  }
  Rect box{low.x, low.y, high.x - low.x, high.y - low.y};
  const Clip& clip = work_->clips.back();
  if (!box.Overlaps(clip.box)) return;
  if (clip.planes.empty() && Within(box, clip.box)) {
    Work::Batch& batch = work_->BatchFor(texture, effect_ == ColorEffect::kGrey, box);
    const int first = int(batch.points.size());
    const size_t index = batch.indices.size();
    batch.points.insert(batch.points.end(), points.begin(), points.end());
    for (int i : indices) batch.indices.push_back(first + i);
    return work_->AddPiece(batch, size_t(first), index, box);
  }
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const Point corners[] = {points[size_t(indices[i])], points[size_t(indices[i + 1])],
                             points[size_t(indices[i + 2])]};
    Polygon(texture, corners);
  }
}

void Painter::Sprite(const engine::Sprite& sprite, const Rect& at, Vec2 slice_scale) {
  if (!sprite.texture) return;
  float tw = float(sprite.texture->width), th = float(sprite.texture->height);
  if (!sprite.sliced()) {
    return Quad(
        sprite.texture, at,
        {float(sprite.x) / tw, float(sprite.y) / th, float(sprite.w) / tw, float(sprite.h) / th});
  }
  if (at.w <= 0 || at.h <= 0) return;  // an empty gauge
  // Four lines in each direction: margins keep their size, or shrink together if there is no room.
  const Edges& s = sprite.slice;
  Vec2 margins{(s.left + s.right) * slice_scale.x, (s.top + s.bottom) * slice_scale.y};
  float fx = slice_scale.x * (margins.x > at.w ? at.w / margins.x : 1);
  float fy = slice_scale.y * (margins.y > at.h ? at.h / margins.y : 1);
  const float x[] = {at.x, at.x + s.left * fx, at.right() - s.right * fx, at.right()};
  const float y[] = {at.top(), at.top() - s.top * fy, at.y + s.bottom * fy, at.y};
  float px = sprite.size.x > 0 ? float(sprite.w) / sprite.size.x : 1;
  float py = sprite.size.y > 0 ? float(sprite.h) / sprite.size.y : 1;
  const float u[] = {float(sprite.x), float(sprite.x) + s.left * px,
                     float(sprite.x + sprite.w) - s.right * px, float(sprite.x + sprite.w)};
  const float v[] = {float(sprite.y), float(sprite.y) + s.top * py,
                     float(sprite.y + sprite.h) - s.bottom * py, float(sprite.y + sprite.h)};
  for (int row = 0; row < 3; row++)
    for (int column = 0; column < 3; column++) {
      Rect part{x[column], y[row + 1], x[column + 1] - x[column], y[row] - y[row + 1]};
      if (part.w <= 0 || part.h <= 0) continue;
      Quad(sprite.texture, part,
           {u[column] / tw, v[row] / th, (u[column + 1] - u[column]) / tw,
            (v[row + 1] - v[row]) / th});
    }
}

void Painter::PushClip(const Rect& world) {
  const Clip& now = work_->clips.back();
  work_->clips.push_back({BoundingBox(view_, world).Common(now.box), now.planes});
}

void Painter::PushClip(std::span<const Side> sides) {
  Clip clip = work_->clips.back();
  for (const Side& side : sides) {
    // The matrix may mirror the line, so a point inside determines the side.
    Vec2 a = matrix_ * side.at, b = matrix_ * (side.at + Vec2{-side.inward.y, side.inward.x});
    Vec2 in = matrix_ * (side.at + side.inward);
    Plane plane{a.y - b.y, b.x - a.x, 0};
    plane.d = -plane.ScaledSignedDistance(a);
    if (plane.ScaledSignedDistance(in) < 0) plane = {-plane.x, -plane.y, -plane.d};
    clip.planes.push_back(plane);
  }
  work_->clips.push_back(std::move(clip));
}

void Painter::PopClip() {
  if (work_->clips.size() > 1) work_->clips.pop_back();
}

// The mask's triangles are kept until the mask ends. Then they cut what was drawn inside it.
void Painter::BeginMask(const engine::Sprite& mask, const Matrix& to_world, const Rect& at) {
  Work& w = *work_;
  Matrix matrix = matrix_;
  Color tint = tint_;
  ColorEffect effect = effect_;
  SetMatrix(to_world);
  Rect box = BoundingBox(matrix_, at).Common(w.clips.back().box);
  w.AddPiece(w.Add(Work::Kind::kMask, nullptr, false, box), 0, 0, box);
  const size_t pieces = w.pieces.size();
  tint_ = {}, effect_ = ColorEffect::kNormal;
  Sprite(mask, at);
  w.pieces.resize(pieces);
  Work::Batch shape;
  if (w.batches[w.used - 1].kind == Work::Kind::kDraw) shape = std::move(w.batches[--w.used]);
  shape.kind = Work::Kind::kUnmask, shape.box = box;
  w.masks.push_back(std::move(shape));
  matrix_ = matrix, tint_ = tint, effect_ = effect;
  w.clips.push_back({box, w.clips.back().planes});
}

void Painter::EndMask() {
  Work& w = *work_;
  if (w.masks.empty()) return;
  PopClip();
  if (w.used == w.batches.size()) w.batches.emplace_back();
  Work::Batch& end = w.batches[w.used++] = std::move(w.masks.back());
  w.masks.pop_back();
  w.AddPiece(end, 0, 0, end.box);
}

bool Painter::IsVisible(const Rect& at) const {
  return BoundingBox(matrix_, at).Overlaps(work_->clips.back().box);
}

float Painter::PixelsPerUnit() const { return std::hypot(matrix_.a, matrix_.b); }

}  // namespace engine
