#include "engine/draw/text.h"

#include <algorithm>
#include <string_view>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/draw/decoder.h"
#include "engine/draw/device.h"
#include "engine/draw/screen.h"
#include "engine/draw/text_atlas.h"
#include "engine/draw/typeset.h"

namespace engine {

FIELDS(Text, Graphic)

namespace {

// Pixels for a unit on a canvas that fills the screen.
float ScreenScale() {
  return Screen::IsOpen() ? (Screen::ToPixels({1, 0}) - Screen::ToPixels({0, 0})).x : 1;
}

// Whether a picture is still sharp enough: labels that are scaled a little keep theirs.
bool IsSharpEnough(float drawn, float wanted) {
  return drawn > wanted * 0.75f && drawn < wanted * 2.1f;
}

// Limits how many labels are drawn again in each frame, while the player zooms a map full of names.
bool ReserveRedraw() {
  static int frame = -1, renewed = 0;
  if (frame != clock::FrameCount()) frame = clock::FrameCount(), renewed = 0;
  if (renewed++ < 8) return true;
  loop::Redraw();
  return false;
}

// Maps bytes of the text to those of the laid-out text: in Arabic, invisible marks are added to
// keep tags and signs in place.
struct Place {
  size_t written = 0, laid = 0;
};
template <class F>
Place WalkUntil(const std::string& written, const std::string& laid, F reached) {
  constexpr std::string_view kMarks[] = {"\u200e", "\u2066", "\u2069"};
  Place at;
  while (at.written < written.size() && at.laid < laid.size() && !reached(at)) {
    const auto next = std::string_view(laid).substr(at.laid);
    const bool added = std::ranges::any_of(kMarks, [&](std::string_view mark) {
      return next.starts_with(mark) && written.compare(at.written, mark.size(), mark) != 0;
    });
    at.laid += added ? kMarks[0].size() : 1;
    at.written += added ? 0 : 1;
  }
  return at;
}
size_t LaidOutByte(const std::string& written, const std::string& laid, size_t byte) {
  return WalkUntil(written, laid, [byte](const Place& at) { return at.written >= byte; }).laid;
}

}  // namespace

struct Text::Drawn {
  std::unique_ptr<Typeset> measured, shown;
  int generation = 0;
  float asked = -1;  // width for which the text was measured, and the result
  Vec2 answer;

  std::shared_ptr<const AtlasPiece> piece;
  Rect at;  // position of the picture, from the block's upper left corner
  Color color;
  bool own_color = false;  // the picture has colours of its own
  bool grey = false;
  float screen = 0;
  double drawn = -10;  // time of the last drawing

  void Clear() {
    measured.reset(), shown.reset(), piece.reset();
    generation = fonts::Generation();
  }
};

Text::Text() : drawn_(std::make_shared<Drawn>()) {}

void Text::Invalidate() {
  Drawn& d = *drawn_;
  d.Clear();
  behind::Redraw(node());
  if (d.asked < 0) return;
  // A countdown mostly keeps its size when its text changes. Then the container isn't laid out
  // again.
  Vec2 before = d.answer;
  if (ActiveAndEnabled() && Measure(d.asked) == before) return;
  ContentSizeChanged();
}

void Text::SetText(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  Invalidate();
}

void Text::SetFont(Ref<Font> font) {
  if (font == font_) return;
  font_ = std::move(font);
  Invalidate();
}

void Text::SetFontSize(float size) {
  if (size == size_) return;
  size_ = size;
  Invalidate();
}

void Text::SetStyle(const Style& style) {
  if (style == style_) return;
  style_ = style;
  Invalidate();
}

void Text::CopyFrom(const Component& original) {
  Graphic::CopyFrom(original);
  auto& from = static_cast<const Text&>(original);
  text_ = from.text_, font_ = from.font_, size_ = from.size_, style_ = from.style_;
}

const Typeset& Text::Set(Vec2 box, float scale) const {
  Drawn& d = *drawn_;
  if (d.generation != fonts::Generation()) d.Clear();
  auto suits = [&](auto& set) { return set && set->scale() == scale && set->FitsUnchanged(box); };
  if (suits(d.shown)) return *d.shown;
  if (!suits(d.measured))
    d.measured = std::make_unique<Typeset>(text_, font_ ? *font_ : *Font::Get("Lato"), size_,
                                           style_, box, scale);
  return *d.measured;
}

Vec2 Text::Measure(float width) const {
  Drawn& d = *drawn_;
  float scale = d.shown ? d.shown->scale() : ScreenScale();
  d.asked = width;
  return d.answer = Set({width, 0}, scale).size();
}

std::vector<size_t> LetterEdges(std::string_view text) {
  if (text.empty()) return {0};
  std::vector<PangoLogAttr> attributes(size_t(g_utf8_strlen(text.data(), long(text.size()))) + 1);
  pango_get_log_attrs(text.data(), int(text.size()), -1, pango_language_get_default(),
                      attributes.data(), int(attributes.size()));
  std::vector<size_t> edges;
  const char* at = text.data();
  for (const PangoLogAttr& letter : attributes) {
    if (letter.is_cursor_position) edges.push_back(size_t(at - text.data()));
    at = g_utf8_next_char(at);
  }
  return edges;
}

Vec2 Text::ContentSize() const { return Measure(style_.wrap ? node()->size().x : 0); }

// Upper left corner of the lines, in the object's own space.
Vec2 Text::UpperLeft(const Typeset& set) const {
  Rect r = node()->rect();
  float across = float(style_.align) / 2, down = float(style_.vertical) / 2;
  if (fonts::IsRightToLeft()) across = 1 - across;
  return {r.x + across * (r.w - set.block()), r.top() - down * (r.h - set.size().y)};
}

Rect Text::Caret(size_t byte) const {
  const Typeset& set = Set(node()->size(), ScreenScale());
  Rect down = set.Caret(LaidOutByte(text_, set.shown(), byte));
  Vec2 from = UpperLeft(set);
  return {from.x + down.x, from.y - down.y - down.h, down.w, down.h};
}

std::vector<Rect> Text::LineRects(size_t from, size_t to) const {
  const Typeset& set = Set(node()->size(), ScreenScale());
  Vec2 corner = UpperLeft(set);
  const std::string laid = set.shown();
  std::vector<Rect> parts =
      set.LineRects(LaidOutByte(text_, laid, from), LaidOutByte(text_, laid, to));
  for (Rect& r : parts) r = {corner.x + r.x, corner.y - r.y - r.h, r.w, r.h};
  return parts;
}

size_t Text::ByteAt(Vec2 point) const {
  const Typeset& set = Set(node()->size(), ScreenScale());
  Vec2 from = UpperLeft(set);
  const size_t byte = set.ByteAt({point.x - from.x, from.y - point.y});
  return WalkUntil(text_, set.shown(), [byte](const auto& at) { return at.laid >= byte; }).written;
}

bool Text::IsParagraphRightToLeft(size_t byte) const {
  const Typeset& set = Set(node()->size(), ScreenScale());
  return set.IsParagraphRightToLeft(LaidOutByte(text_, set.shown(), byte));
}

void Text::Paint(Painter& painter) {
  if (text_.empty()) return;
  Drawn& d = *drawn_;
  float screen = ScreenScale(), wanted = painter.PixelsPerUnit();
  if (wanted <= 0) return;
  float scale = IsSharpEnough(screen, wanted) ? screen : wanted;
  if (d.piece && d.screen == screen &&
      (IsSharpEnough(d.shown->scale(), wanted) || !ReserveRedraw()))
    scale = d.shown->scale();

  const Typeset& set = Set(node()->size(), scale);
  Vec2 from = UpperLeft(set);
  float reach = style_.outline + size_;
  if (!painter.IsVisible({from.x - reach, from.y - set.size().y - reach, set.block() + 2 * reach,
                          set.size().y + 2 * reach}))
    return;
  bool own_color = style_.outline > 0 || style_.shadow.a > 0 || set.has_own_colors();
  const bool grey = color_effect() == ColorEffect::kGrey;
  if (!d.piece || &set != d.shown.get() || d.grey != grey ||
      (own_color && d.color != color_.Alpha(1))) {
    if (&set != d.shown.get()) d.shown = std::move(d.measured);
    d.color = color_.Alpha(1);
    d.own_color = own_color, d.grey = grey;
    d.screen = screen;
    Typeset::Pixels picture = set.Draw(own_color ? d.color : Color());
    if (picture.width == 0) return;
    if (grey) Prepare(picture.rgba.data(), picture.rgba.size() / 4, true, false);
    d.piece = AddToAtlas(picture.width, picture.height, picture.rgba.data(),
                         clock::RealNow() - d.drawn < 2);
    d.drawn = clock::RealNow();
    d.at = {float(picture.left) / scale, float(picture.top) / scale, float(picture.width) / scale,
            float(picture.height) / scale};
  }

  Rect at{from.x + d.at.x, from.y - d.at.y - d.at.h, d.at.w, d.at.h};
  const Matrix& world = node()->ToWorld();
  if (std::abs(wanted - scale) < 0.001f * scale && world.b == 0 && world.a > 0 && world.d > 0) {
    // Aligned to pixels, so that the letters are sharp.
    Vec2 corner = Screen::ToPixels(world * at.min());
    at.x += (std::round(corner.x) - corner.x) / scale;
    at.y += (std::round(corner.y) - corner.y) / scale;
  }
  if (d.own_color) painter.SetTint(Color().Alpha(color_.a));
  // Half a pixel less on each side, to exclude the neighbours in the atlas.
  Rect uv = d.piece->uv;
  float u = 0.5f / float(d.piece->texture->width), v = 0.5f / float(d.piece->texture->height);
  float half = 0.5f / scale;
  device.version = d.piece->version;
  painter.Quad(d.piece->texture, {at.x + half, at.y + half, at.w - 2 * half, at.h - 2 * half},
               {uv.x + u, uv.y + v, uv.w - 2 * u, uv.h - 2 * v});
  device.version = 0;
}

}  // namespace engine
