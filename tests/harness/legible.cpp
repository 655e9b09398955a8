#include "harness/legible.h"

#include <algorithm>
#include <optional>
#include <regex>

#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"
#include "harness/ground.h"
#include "harness/screen.h"
#include "ui/popup.h"

namespace harness {

using namespace engine;

namespace {

std::vector<Color> Pixels(const Rect& at) {
  const Vec2 low = Screen::ToPixels(at.min()), high = Screen::ToPixels({at.right(), at.top()});
  const int height = int(Screen::Size().y);
  std::vector<Color> pixels;
  for (int y = height - int(high.y); y < height - int(low.y); y++)
    for (int x = int(low.x); x < int(high.x); x++) pixels.push_back(Screen::PixelAt(x, y));
  return pixels;
}

// Colors set by markup, after the text's own color.
const std::regex kMark("<color=#([0-9A-Fa-f]{6})>");
std::vector<Color> ColorsOf(const Text& text) {
  std::vector<Color> colors{text.color().Alpha(1)};
  const std::string& words = text.text();
  if (text.style().marks)
    for (std::sregex_iterator it(words.begin(), words.end(), kMark), end; it != end; ++it)
      colors.push_back(Color::Rgb(uint32_t(std::stoul((*it)[1], nullptr, 16))));
  return colors;
}

// Colors that are given, though their contrast is too low.
constexpr uint32_t kGiven[] = {
    0x00AEEF,  // the outline separates it from the picture
};
bool IsGiven(const Color& color) {
  return std::ranges::any_of(kGiven, [&](uint32_t given) { return color == Color::Rgb(given); });
}

// A quick check that skips most texts, since drawing is slow.
bool MayBeFaint(const Text& text) {
  constexpr double kSpare = 1.25;  // pictures may be darker or brighter than their middle
  const Color ground = Behind(text.node(), Color{});
  return std::ranges::any_of(ColorsOf(text), [&](const Color& color) {
    return !IsGiven(color) && !Illegible(text, color, ground, kSpare).empty();
  });
}

// Each text, and each colored part of it, is drawn in a unique color. Pixels with exactly this
// color aren't covered by anything.
uint32_t SignOf(size_t nth) {
  constexpr size_t kStep = 20;
  return uint32_t((255 - nth % 8 * kStep) << 16 | (nth / 8 % 6 * kStep) << 8 |
                  (255 - nth / 48 % 8 * kStep));
}

struct Drawn {
  Ptr<Text> text;
  std::string words;
  Color own;
  std::vector<Color> colors, signs{}, letters{};

  Drawn(const Ptr<Text>& shown, size_t& known)
      : text(shown), words(shown->text()), own(shown->color()), colors(ColorsOf(*shown)) {
    std::string marked = words;
    size_t at = 0;
    for (size_t i = 0; i < colors.size(); i++) {
      const uint32_t sign = SignOf(known++);
      signs.push_back(Color::Rgb(sign));
      if (i == 0) continue;
      std::smatch mark;
      std::regex_search(words.cbegin() + long(at), words.cend(), mark, kMark);
      at += size_t(mark.position(1));
      char hex[7];
      std::snprintf(hex, sizeof hex, "%06x", sign);
      marked.replace(at, 6, hex);
    }
    text->SetText(marked);
    text->SetColor(signs[0]);
  }
  void Restore() {
    text->SetText(words);
    text->SetColor(own);
  }
  // Average color behind the letters of one color; none if they aren't visible.
  std::optional<Color> Behind(const Color& sign, const std::vector<Color>& ground) const {
    constexpr float kLittle = 0.03f;
    auto isNear = [](float a, float b) { return std::abs(a - b) < kLittle; };
    Color sum{0, 0, 0, 1};
    float count = 0;
    for (size_t i = 0; i < letters.size(); i++) {
      const Color &shown = letters[i], &below = ground[i];
      if (shown == below || !isNear(shown.r, sign.r) || !isNear(shown.g, sign.g) ||
          !isNear(shown.b, sign.b))
        continue;
      sum.r += below.r, sum.g += below.g, sum.b += below.b, count++;
    }
    if (count == 0) return {};
    return Color{sum.r / count, sum.g / count, sum.b / count, 1};
  }
};

}  // namespace

Rect Letters(const Text& text) {
  const std::vector<Rect> lines = text.LineRects(0, text.text().size());
  if (lines.empty()) return {};
  Vec2 low = lines[0].min(), high = low;
  for (const Rect& line : lines) {
    low = {std::min(low.x, line.x), std::min(low.y, line.y)};
    high = {std::max(high.x, line.right()), std::max(high.y, line.top())};
  }
  const float air = lines[0].h / 4;  // above and below the letters of a line
  const Matrix& world = text.node()->ToWorld();
  low = world * Vec2{low.x, low.y + air}, high = world * Vec2{high.x, high.y - air};
  Rect seen{low.x, low.y, high.x - low.x, high.y - low.y};
  for (const Node* n = text.node(); n; n = n->parent())
    if (n->Get<Mask>() || n->Get<Scroll>()) seen = seen.Common(n->WorldRect());
  return seen;
}

std::string Illegible() {
  std::vector<Drawn> all;
  size_t known = 0;
  const auto* window = Find<ostravel::Popup>();
  for (auto& text : window ? window->node()->AllHereOrBelow<Text>() : FindAllActive<Text>())
    if (text->color().a > 0 && MayBeFaint(*text)) all.emplace_back(text, known);
  if (all.empty()) return "";
  Screen::SetUnseen(false);
  Screen::Paint();
  for (Drawn& one : all) one.letters = Pixels(Letters(*one.text));
  for (Drawn& one : all) one.text->SetAlpha(0);
  Screen::Paint();
  std::string found;
  for (Drawn& one : all) {
    const std::vector<Color> ground = Pixels(Letters(*one.text));
    one.Restore();
    for (size_t i = 0; i < one.colors.size(); i++)
      if (const auto behind = one.Behind(one.signs[i], ground); behind && !IsGiven(one.colors[i]))
        if (const std::string fault = Illegible(*one.text, one.colors[i], *behind); !fault.empty())
          found += one.words + fault + ": " + Way(one.text->node()) + "\n";
  }
  Screen::SetUnseen(true);
  return found;
}

}  // namespace harness
