#include "engine/draw/typeset.h"

#include "engine/data/text.h"

namespace engine {
namespace {

constexpr float kLine = 1.2f;  // line height for letters of size 1
constexpr float kSmallest = 0.8f;
// in units; larger letters may be reduced to this size
constexpr float kReadable = 24;
constexpr int kLargest = 8192;                      // pixels of a picture's side
constexpr std::string_view kSoftHyphen = "\u00ad";  // allows a hyphenation
constexpr std::string_view kGlue = "\u034f";        // replaces a soft hyphen where none is needed
constexpr char kJoiner[] = "\u2060";  // invisible; EscapeMarks puts it after every "<"

// Removes tags such as <color> from a text, and converts them to attributes.
class Marks {
 public:
  explicit Marks(std::string_view text) {
    for (size_t i = 0; i < text.size();) {
      size_t length = text[i] == '<' ? ReadTag(text.substr(i)) : 0;
      if (length == 0) plain += text[i++];
      i += length;
    }
    while (!open_.empty()) CloseTag(open_.back().end);
  }
  ~Marks() { pango_attr_list_unref(attributes); }

  std::string plain;
  PangoAttrList* attributes = pango_attr_list_new();
  bool colored = false;

 private:
  struct Open {
    std::string_view end;
    PangoAttribute* attribute;
  };

  // Length of the tag at the start of the text, or 0.
  size_t ReadTag(std::string_view text) {
    if (text.starts_with("<b>")) {
      OpenTag("</b>", pango_attr_weight_new(PANGO_WEIGHT_ULTRABOLD));
      return 3;
    }
    for (std::string_view end : {"</b>", "</color>"})
      if (text.starts_with(end)) return CloseTag(end) ? end.size() : 0;
    size_t to = text.find('>');
    if (!text.starts_with("<color=") || to == text.npos) return 0;
    PangoColor c;
    if (!pango_color_parse(&c, std::string(text.substr(7, to - 7)).c_str())) return 0;
    OpenTag("</color>", pango_attr_foreground_new(c.red, c.green, c.blue));
    colored = true;
    return to + 1;
  }

  void OpenTag(std::string_view end, PangoAttribute* attribute) {
    attribute->start_index = guint(plain.size());
    open_.push_back({end, attribute});
  }

  bool CloseTag(std::string_view end) {
    for (size_t i = open_.size(); i-- > 0;) {
      if (open_[i].end != end) continue;
      open_[i].attribute->end_index = guint(plain.size());
      // Attributes of nested tags were added before, and take precedence.
      pango_attr_list_insert_before(attributes, open_[i].attribute);
      open_.erase(open_.begin() + long(i));
      return true;
    }
    return false;
  }

  std::vector<Open> open_;
};

void KeepTogether(PangoAttrList* attributes, size_t from, size_t to) {
  PangoAttribute* whole = pango_attr_allow_breaks_new(false);
  whole->start_index = guint(from);
  whole->end_index = guint(to);
  pango_attr_list_insert(attributes, whole);
}

// Prevents breaks in "Lv.5", and in Korean words that fit into a line.
void KeepKoreanWordsAndLevelsWhole(std::string_view text, float letters_a_line,
                                   PangoAttrList* attributes) {
  int left = 500;  // limits the attributes, since each makes the layout of the whole text slower
  for (size_t i = text.find('.'); i != text.npos; i = text.find('.', i + 1))
    if (i > 0 && left > 0 && i + 1 < text.size() && g_ascii_isalpha(text[i - 1]) &&
        g_ascii_isdigit(text[i + 1]))
      KeepTogether(attributes, i, i + 2), left--;
  auto syllable = [&](size_t i) {
    return i + 2 < text.size() && uint8_t(text[i]) >= 0xEA && uint8_t(text[i]) <= 0xED &&
           (uint8_t(text[i]) > 0xEA || uint8_t(text[i + 1]) >= 0xB0);
  };
  for (size_t i = 0; i < text.size() && left > 0;) {
    size_t from = i;
    while (syllable(i)) i += 3;
    if (i - from > 3 && float(i - from) / 3 <= letters_a_line)
      KeepTogether(attributes, from, i), left--;
    if (i == from) i++;
  }
}

// Chinese quotes, dots and dashes are as high as the characters around them; a Latin font would
// place them too low.
void RaiseChineseMarks(std::string_view text, PangoAttrList* attributes) {
  const std::string& family = fonts::FamilyIfChineseOrJapanese();
  const auto is_character = [](char c) { return uint8_t(c) >= 0xE3 && uint8_t(c) <= 0xE9; };
  if (family.empty() || std::ranges::none_of(text, is_character)) return;
  const auto is_mark = [&](size_t at) {
    constexpr std::string_view kMarks[] = {"“", "”", "…", "—"};
    return std::ranges::any_of(kMarks, [&](auto mark) { return text.substr(at, 3) == mark; });
  };
  int left = 500;  // limits the attributes, since each makes the layout of the whole text slower
  for (size_t at = text.find('\xE2'); at < text.size() && left > 0;
       at = text.find('\xE2', at + 1)) {
    const size_t from = at;
    while (is_mark(at)) at += 3;
    if (at == from) continue;
    PangoAttribute* raised = pango_attr_family_new(family.c_str());
    raised->start_index = guint(from);
    raised->end_index = guint(at);
    pango_attr_list_insert(attributes, raised);
    left--;
  }
}

// No hyphens in addresses and transaction numbers, since they must be exact.
void DisableHexNumberHyphens(std::string_view text, PangoAttrList* attributes) {
  for (size_t from = text.find("0x"), to = 0; from != text.npos; from = text.find("0x", to)) {
    to = std::min(text.find_first_of(" \n", from), text.size());
    PangoAttribute* plain = pango_attr_insert_hyphens_new(false);
    plain->start_index = guint(from);
    plain->end_index = guint(to);
    pango_attr_list_insert(attributes, plain);
  }
}

// Splits very long words into pieces, which look the same: for each line, Pango would search
// through the whole rest of the word, which could take minutes.
void SplitLongWordsForSpeed(std::string_view text, PangoAttrList* attributes) {
  constexpr size_t kPiece = 256;  // in bytes
  for (size_t from = 0, to = 0; to < text.size(); from = to + 1) {
    to = std::min(text.find_first_of(" \n", from), text.size());
    if (to - from <= kPiece) continue;
    size_t start = 0;
    for (size_t edge : LetterEdges(text.substr(from, to - from))) {
      if (edge - start < kPiece) continue;
      PangoAttribute* piece = pango_attr_fallback_new(true);  // an attribute without an effect
      piece->start_index = guint(from + start);
      piece->end_index = guint(from + edge);
      pango_attr_list_insert(attributes, piece);
      start = edge;
    }
  }
}

// Attributes must end with the text: Pango reads up to their end, even beyond the text.
void SetAttributesCutToText(PangoLayout* layout, PangoAttrList* attributes) {
  guint end = guint(std::strlen(pango_layout_get_text(layout)));
  auto lies_behind = [](PangoAttribute* attribute, gpointer text_end) -> gboolean {
    attribute->end_index = std::min(attribute->end_index, *static_cast<guint*>(text_end));
    return attribute->start_index >= attribute->end_index;
  };
  PangoAttrList* own = pango_attr_list_copy(attributes);
  pango_attr_list_unref(pango_attr_list_filter(own, lies_behind, &end));
  pango_layout_set_attributes(layout, own);
  pango_attr_list_unref(own);
}

size_t EndOfFirstLines(const std::string& text, int most_lines) {
  size_t end = 0;
  for (int lines = 0; lines < most_lines && end < text.size(); lines++)
    end = std::min(text.find('\n', end), text.size() - 1) + 1;
  return end;
}

// The largest number of bytes that can fit into the box, with the narrowest letters.
size_t MaxBytes(const Text::Style& style, float size, Vec2 box) {
  const bool one_line = !style.wrap && style.shorten == Text::Shorten::kEllipsis;
  const bool endless = box.x <= 0 || (box.y <= 0 && !one_line);
  if (style.shorten == Text::Shorten::kNone || endless) return std::string::npos;
  constexpr float kInPlaceOfOne = 40;
  const float letter = size * kSmallest, lines = one_line ? 1 : 1 + box.y / letter;
  return size_t(lines * (1 + box.x / letter) * kInPlaceOfOne);
}

// The maximum of two rows of pixels, the second one weakened. Simple loops over 14,000 pixels and
// 50 neighbours, which profit from vector instructions.
[[gnu::optimize("O3")]] void TakeMaximum(uint8_t* __restrict out, const uint8_t* __restrict in,
                                         int count, int share) {
  if (share == 256)
    for (int x = 0; x < count; x++) out[x] = out[x] > in[x] ? out[x] : in[x];
  else
    for (int x = 0; x < count; x++) {
      auto weak = uint8_t(uint16_t(in[x] * share) >> 8);
      out[x] = out[x] > weak ? out[x] : weak;
    }
}

// Enlarges the letters by a radius, for outlines.
std::vector<uint8_t> EnlargeLetters(const std::vector<uint8_t>& mask, int width, int height,
                                    float radius) {
  std::vector<uint8_t> out(mask.size());
  int reach = int(std::ceil(radius));
  for (int dy = -reach; dy <= reach; dy++)
    for (int dx = -reach; dx <= reach; dx++) {
      float weight = std::clamp(radius + 0.5f - std::hypot(float(dx), float(dy)), 0.f, 1.f);
      int from = std::max(0, -dx), to = width - std::max(0, dx);
      if (weight == 0 || from >= to) continue;
      for (int y = std::max(0, -dy); y < height - std::max(0, dy); y++)
        TakeMaximum(&out[size_t(y * width + from)], &mask[size_t((y + dy) * width + from + dx)],
                    to - from, int(weight * 256));
    }
  return out;
}

// From 0 to 255, with premultiplied colours.
struct Pixel {
  float r = 0, g = 0, b = 0, a = 0;
  void Blend(Color c, uint8_t strength) {
    float alpha = c.a * float(strength), rest = 1 - alpha / 255;
    r = c.r * alpha + r * rest;
    g = c.g * alpha + g * rest;
    b = c.b * alpha + b * rest;
    a = alpha + a * rest;
  }
};

// Writes a pixel in the textures' format.
void Finish(uint8_t* to, Pixel p) {
  float whole = p.a > 0 ? 255 / p.a : 0;
  to[0] = uint8_t(std::min(p.r * whole, 255.f) + 0.5f);
  to[1] = uint8_t(std::min(p.g * whole, 255.f) + 0.5f);
  to[2] = uint8_t(std::min(p.b * whole, 255.f) + 0.5f);
  to[3] = uint8_t(std::min(p.a, 255.f) + 0.5f);
}

}  // namespace

std::string EscapeMarks(std::string_view words) {
  std::string out;
  for (char c : words) {
    out += c;
    if (c == '<') out += kJoiner;
  }
  return out;
}

static bool HasLetters(const char* text) {
  for (; *text; text = g_utf8_next_char(text))
    if (g_unichar_isalpha(g_utf8_get_char(text))) return true;
  return false;
}

// Whether a text begins with an Arabic letter: then all of it is laid out from right to left.
static bool BeginsInArabic(const std::string& text) {
  for (const char* at = text.c_str(); *at; at = g_utf8_next_char(at))
    if (const gunichar letter = g_utf8_get_char(at); g_unichar_isalpha(letter))
      return g_unichar_get_script(letter) == G_UNICODE_SCRIPT_ARABIC;
  return false;
}

// Whether an Arabic line begins with a name, which doesn't change its direction: "Hedwig يهاجمك!"
static bool IsArabicAfterLatinName(const std::string& text) {
  if (!fonts::IsRightToLeft() || text.find('\n') != text.npos || BeginsInArabic(text)) return false;
  for (const char* at = text.c_str(); *at; at = g_utf8_next_char(at))
    if (g_unichar_get_script(g_utf8_get_char(at)) == G_UNICODE_SCRIPT_ARABIC) return true;
  return false;
}

// Adds a mark before the bracket, so that "[OAK]Hedwig" reads from left to right in an Arabic
// sentence, too.
static std::string KeepTagsLeftToRight(const std::string& text) {
  std::string marked;
  for (size_t i = 0; i < text.size(); i++) {
    const size_t end = text[i] == '[' ? text.find_first_of("[] ", i + 1) : text.npos;
    const bool tag = end != text.npos && text[end] == ']' && end + 1 < text.size() &&
                     !std::strchr(" \n.,:;!?)", text[end + 1]);
    marked += tag ? "\u200e[" : text.substr(i, 1);
  }
  return marked;
}

// The end of a number with its sign that begins here: "+8", "-1,200", "22.5%"; also of dates.
static size_t EndOfDateOrSignedNumber(const std::string& text, size_t from) {
  if (from > 0 &&
      (std::isalnum(uint8_t(text[from - 1])) || std::strchr(".,:/=#\"", text[from - 1])))
    return from;
  size_t dates = std::min(text.find_first_not_of("0123456789-:~ ", from), text.size());
  while (dates > from && !std::isdigit(uint8_t(text[dates - 1]))) dates--;
  if (dates >= from + 10 && text[from + 4] == '-' && text[from + 7] == '-') return dates;
  const size_t first = from + (text[from] == '+' || text[from] == '-');
  size_t end = std::min(text.find_first_not_of("0123456789.,", first), text.size());
  if (end == first || !std::isdigit(uint8_t(text[first]))) return from;
  while (!std::isdigit(uint8_t(text[end - 1]))) end--;  // excludes a full stop after the number
  if (end < text.size() && text[end] == '%') return end + 1;
  return first > from ? end : from;
}

// In an Arabic sentence, such a number also reads from left to right, including its sign.
static std::string KeepNumbersLeftToRight(const std::string& text) {
  std::string marked;
  for (size_t i = 0; i < text.size();) {
    const size_t end = EndOfDateOrSignedNumber(text, i);
    marked += end > i ? "\u2066" + text.substr(i, end - i) + "\u2069" : text.substr(i, 1);
    i = std::max(end, i + 1);
  }
  return marked;
}

Typeset::Typeset(const std::string& given, const Font& font, float size, const Text::Style& style,
                 Vec2 box, float scale)
    : font_(font), style_(style), scale_(scale), layout_(pango_layout_new(fonts::Context())) {
  box_ = box;
  std::string readable;  // replaces invalid UTF-8
  if (!g_utf8_validate(given.data(), gssize(given.size()), nullptr))
    readable = Utf8(Characters(given));
  if (given.find_first_of("[+-%") != given.npos) {
    const std::string& tagged = readable.empty() ? given : readable;
    if (fonts::IsRightToLeft() || BeginsInArabic(tagged))
      readable = KeepNumbersLeftToRight(KeepTagsLeftToRight(tagged));
  }
  const std::string& text = readable.empty() ? given : readable;
  if (IsArabicAfterLatinName(text)) {
    layout_.reset(pango_layout_new(fonts::Context(true)));
    pango_layout_set_auto_dir(layout_.get(), false);
  }
  PangoLayout* layout = layout_.get();
  PangoAttrList* attributes = nullptr;
  auto set = [&](const std::string& words) {
    constexpr int kMostLines = 2000;  // a picture has no room for more
    size_t end = std::min(MaxBytes(style, size, box), EndOfFirstLines(words, kMostLines));
    while (end < words.size() && (uint8_t(words[end]) & 0xC0) == 0x80) end--;
    pango_layout_set_text(layout, words.c_str(), int(end));
    shortened_ = end < words.size();
  };
  if (style.marks && text.find('<') != text.npos) {
    Marks marks(text);
    set(marks.plain);
    attributes = pango_attr_list_ref(marks.attributes);
    marked_ = marks.colored;
  } else {
    set(text);
    attributes = pango_attr_list_new();
  }
  // Text without letters reads from left to right in every language: "+8", "20 / 300".
  numbers_ = !HasLetters(pango_layout_get_text(layout));
  if (numbers_ && fonts::IsRightToLeft()) {
    std::string words = pango_layout_get_text(layout) + std::string("\u200e");
    pango_layout_set_text(layout, words.c_str(), int(words.size()));
  }
  // Digits with equal height and width, so that a countdown doesn't move.
  pango_attr_list_insert(attributes, pango_attr_font_features_new("lnum=1, tnum=1"));
  RaiseChineseMarks(pango_layout_get_text(layout), attributes);
  if (box.x > 0) {
    KeepKoreanWordsAndLevelsWhole(pango_layout_get_text(layout), box.x / size, attributes);
    SplitLongWordsForSpeed(pango_layout_get_text(layout), attributes);
    DisableHexNumberHyphens(pango_layout_get_text(layout), attributes);
  }
  SetAttributesCutToText(layout, attributes);
  pango_attr_list_unref(attributes);
  pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
  SetLetterSize(size * scale);
  WrapShrinkOrTruncate(box * scale);
  BalanceCenteredLines(box.x * scale);
  ComputeLinePositionsAndSize(box.x * scale);
}

void Typeset::SetLetterSize(float size) {
  letters_ = size;
  PangoFontDescription* description = fonts::NewDescription(font_, size, style_.weight);
  pango_layout_set_font_description(layout_.get(), description);
  pango_font_description_free(description);
}

// Adds a little, so that a label with the width of its text doesn't break because of rounding.
void Typeset::SetWidth(float pixels) {
  pango_layout_set_width(layout_.get(), int((pixels + 0.5f) * PANGO_SCALE));
}

float Typeset::Width() const {
  int width;
  pango_layout_get_size(layout_.get(), &width, nullptr);
  return float(width) / PANGO_SCALE;
}

int Typeset::LinesThatFit(float height) const {
  if (height <= 0) return 1 << 20;
  return std::max(1, 1 + int((height - letters_ * kLine + 0.5f) / LineHeight()));
}

// Hyphenates words as the language allows, but only if no line has room for the whole word.
void Typeset::Wrap(float room) {
  HyphenateOnlyWordsWiderThan(room);
  SetWidth(room);
}

// Pango always allows a break at a soft hyphen, so it is replaced in words that fit.
void Typeset::HyphenateOnlyWordsWiderThan(float room) {
  PangoLayout* layout = layout_.get();
  std::string text = pango_layout_get_text(layout);
  auto seam = [&](size_t from) {
    return std::min(text.find(kSoftHyphen, from), text.find(kGlue, from));
  };
  size_t at = seam(0);
  if (at == text.npos) return;
  pango_layout_set_width(layout, -1);  // each word on its own
  auto place = [&](size_t byte) {
    PangoRectangle here;
    pango_layout_index_to_pos(layout, int(byte), &here);
    return float(here.x) / PANGO_SCALE;
  };
  while (at != text.npos) {
    const size_t from = text.find_last_of(" \n", at) + 1;
    const size_t to = std::min(text.find_first_of(" \n", at), text.size());
    const bool fits = std::abs(place(to) - place(from)) <= room;
    for (; at < to; at = seam(at + kGlue.size()))
      text.replace(at, kGlue.size(), fits ? kGlue : kSoftHyphen);
  }
  pango_layout_set_text(layout, text.c_str(), int(text.size()));
}

// Whether a line begins within a word.
bool Typeset::SplitsWords() const {
  PangoLayout* layout = layout_.get();
  int letters = 0;
  const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &letters);
  const char* text = pango_layout_get_text(layout);
  for (GSList* at = pango_layout_get_lines_readonly(layout); at; at = at->next) {
    const int start = static_cast<PangoLayoutLine*>(at->data)->start_index;
    if (start == 0 || text[start - 1] == '\n') continue;
    if (std::string_view(text, size_t(start)).ends_with(kSoftHyphen) ||
        !attributes[g_utf8_pointer_to_offset(text, text + start)].is_line_break)
      return true;
  }
  return false;
}

void Typeset::WrapShrinkOrTruncate(Vec2 room) {
  if (room.x <= 0) return;
  bool wrap = style_.wrap;
  if (wrap) Wrap(room.x);
  if (style_.shorten == Text::Shorten::kNone) return;
  const bool shrinks = style_.shorten == Text::Shorten::kShrink;
  auto fits = [&] {
    return (wrap || Width() <= room.x + 0.5f) &&
           pango_layout_get_line_count(layout_.get()) <= LinesThatFit(room.y) &&
           !(shrinks && SplitsWords());
  };
  if (fits()) return;
  shortened_ = true;
  const float full = letters_;
  if (shrinks) {
    for (float share : {0.95f, 0.9f, 0.85f, kSmallest}) {
      // In a few steps, since each new font size costs memory.
      if (!wrap && share > kSmallest && Width() * share * full / letters_ > room.x) continue;
      SetLetterSize(full * share);
      if (wrap) Wrap(room.x);
      if (fits()) return;
    }
    wrap = true;
  }
  Wrap(room.x);
  // Before a word is split or cut off, large letters are reduced a little more.
  const float least = std::max(0.7f, kReadable * scale_ / full);
  if (shrinks && least < kSmallest && !fits()) {
    SetLetterSize(full * least);
    Wrap(room.x);
    if (fits()) return;
    SetLetterSize(full * kSmallest);
    Wrap(room.x);
  }
  Truncate(wrap ? LinesThatFit(room.y) : 1);
}

// Cuts the text after this number of lines, with "…" at the end.
void Typeset::Truncate(int lines) {
  PangoLayout* layout = layout_.get();
  int count = pango_layout_get_line_count(layout);
  if (count <= lines) return;
  std::string text = pango_layout_get_text(layout);
  auto start = [&](int line) {
    return line < count ? size_t(pango_layout_get_line_readonly(layout, line)->start_index)
                        : text.size();
  };
  // The cut is in the last line, or in the next one.
  size_t from = start(lines - 1), to = start(lines + 1);
  int letters = 0;
  const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &letters);
  std::vector<size_t> ends;
  size_t byte = 0;
  for (int i = 0; i < letters && byte <= to; i++) {
    if (byte >= from && attributes[i].is_cursor_position) ends.push_back(byte);
    if (byte < text.size()) byte = size_t(g_utf8_next_char(text.c_str() + byte) - text.c_str());
  }
  PangoAttrList* whole = pango_attr_list_ref(pango_layout_get_attributes(layout));
  auto set = [&](size_t end) {
    while (end > 0 && (text[end - 1] == ' ' || text[end - 1] == '\n')) end--;
    std::string cut = text.substr(0, end) + "…";
    pango_layout_set_text(layout, cut.c_str(), int(cut.size()));
    SetAttributesCutToText(layout, whole);
    return pango_layout_get_line_count(layout) <= lines;
  };
  size_t low = 0, high = ends.size();
  while (high - low > 1) {
    size_t middle = (low + high) / 2;
    (set(ends[middle]) ? low : high) = middle;
  }
  set(ends.empty() ? from : ends[low]);
  pango_attr_list_unref(whole);
}

namespace {

// A part of a line that can't be broken: its width without and with the following blank.
struct Piece {
  float letters, all;
  bool ends;  // the piece ends its paragraph
};

// A blank at the end of a line has no width, but gets one when the line is continued.
std::vector<Piece> MeasureUnbreakablePieces(PangoLayout* layout, float blank) {
  const char* text = pango_layout_get_text(layout);
  int count = 0;
  const PangoLogAttr* attributes = pango_layout_get_log_attrs_readonly(layout, &count);
  std::vector<Piece> pieces;
  for (GSList* at = pango_layout_get_lines_readonly(layout); at; at = at->next) {
    auto* line = static_cast<PangoLayoutLine*>(at->data);
    auto edge = [&](const char* letter, bool behind) {
      int x = 0;
      pango_layout_line_index_to_x(line, int(letter - text), behind, &x);
      return float(x) / PANGO_SCALE;
    };
    const char *from = text + line->start_index, *end = from + line->length, *last = from;
    for (const char *letter = from, *next; letter < end; letter = next) {
      next = g_utf8_next_char(letter);
      const bool is_blank = g_unichar_isspace(g_utf8_get_char(letter));
      if (!is_blank) last = letter;
      if (next < end && !attributes[g_utf8_pointer_to_offset(text, next)].is_line_break) continue;
      const float letters = std::abs(edge(last, true) - edge(from, false));
      pieces.push_back({letters, letters + (is_blank ? blank : 0), next >= end && *next == '\n'});
      from = last = next;
    }
  }
  return pieces;
}

int CountLines(const std::vector<Piece>& pieces, float width) {
  int lines = 1;
  float taken = 0;
  for (const Piece& piece : pieces) {
    if (taken > 0 && taken + piece.letters > width) lines++, taken = 0;
    taken += piece.all;
    if (piece.ends) lines++, taken = 0;
  }
  return lines;
}

}  // namespace

// Makes centred lines about equally long, so that none has only one word. Computes the width in
// advance, since laying out a text is slow.
void Typeset::BalanceCenteredLines(float room) {
  constexpr int kMost = 4;  // longer texts aren't balanced
  PangoLayout* layout = layout_.get();
  if (style_.align != Text::Align::kCenter || !pango_layout_is_wrapped(layout)) return;
  const int lines = pango_layout_get_line_count(layout);
  if (lines > kMost || SplitsWords()) return;
  const auto pieces = MeasureUnbreakablePieces(layout, letters_ / 4);
  float narrow = 0, wide = room;
  for (const Piece& piece : pieces) narrow = std::max(narrow, piece.letters);
  while (wide - narrow > 1) {
    const float middle = (narrow + wide) / 2;
    (CountLines(pieces, middle) <= lines ? wide : narrow) = middle;
  }
  SetWidth(std::min(wide + 1, room));
  if (pango_layout_get_line_count(layout) != lines || SplitsWords()) SetWidth(room);
}

bool Typeset::FitsUnchanged(Vec2 box) const {
  if (box == box_) return true;
  if (shortened_ || (style_.wrap && box.x != box_.x)) return false;
  if (style_.shorten == Text::Shorten::kNone || box.x <= 0) return true;
  return size_.x * scale_ <= box.x * scale_ + 0.5f &&
         int(lines_.size()) <= LinesThatFit(box.y * scale_);
}

void Typeset::ComputeLinePositionsAndSize(float room) {
  PangoLayout* layout = layout_.get();
  float baseline = letters_ * (kLine + fonts::CapitalHeightRatio(font_)) / 2, widest = 0;
  for (GSList* at = pango_layout_get_lines(layout); at; at = at->next) {
    auto* line = static_cast<PangoLayoutLine*>(at->data);
    // If a line begins with a Chinese character, Pango moves other scripts off the baseline.
    for (GSList* run = line->runs; run; run = run->next)
      static_cast<PangoLayoutRun*>(run->data)->y_offset = 0;
    PangoRectangle logical;
    pango_layout_line_get_extents(line, nullptr, &logical);
    float width = float(logical.width) / PANGO_SCALE;
    widest = std::max(widest, width);
    lines_.push_back({line, 0, baseline + float(lines_.size()) * LineHeight(), width});
  }
  float block = style_.wrap && room > 0 ? room : widest;
  for (Line& line : lines_) {
    // Long texts are aligned by their own script, short ones by the interface's language.
    bool mirrored = style_.wrap && !numbers_
                        ? pango_layout_line_get_resolved_direction(line.line) == PANGO_DIRECTION_RTL
                        : fonts::IsRightToLeft();
    float share = float(style_.align) / 2;
    line.x = (mirrored ? 1 - share : share) * (block - line.width);
  }
  float height = float(lines_.size() - 1) * LineHeight() + letters_ * kLine;
  size_ = Vec2{widest, height} / scale_;
  block_ = block / scale_;
}

// The bounding box of the letters, in pixels from the block's upper left corner, y down.
Rect Typeset::InkRect() const {
  float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;
  for (const Line& line : lines_) {
    PangoRectangle ink;
    pango_layout_line_get_extents(line.line, &ink, nullptr);
    if (ink.width == 0) continue;
    float x = std::round(line.x) + float(ink.x) / PANGO_SCALE;
    float y = std::round(line.baseline) + float(ink.y) / PANGO_SCALE;
    left = std::min(left, x);
    top = std::min(top, y);
    right = std::max(right, x + float(ink.width) / PANGO_SCALE);
    bottom = std::max(bottom, y + float(ink.height) / PANGO_SCALE);
  }
  return right <= left ? Rect{} : Rect{left, top, right - left, bottom - top};
}

Typeset::Pixels Typeset::Draw(Color color) const {
  Rect ink = InkRect();
  Pixels out;
  if (ink.w == 0) return out;
  float outline = style_.outline * scale_, edge = outline + 1;
  Vec2 shadow;
  if (style_.shadow.a > 0) shadow = Vec2{style_.shadow_offset.x, -style_.shadow_offset.y} * scale_;
  out.left = int(std::floor(ink.x - edge + std::min(0.f, shadow.x)));
  out.top = int(std::floor(ink.y - edge + std::min(0.f, shadow.y)));
  out.width = int(std::ceil(ink.right() + edge + std::max(0.f, shadow.x))) - out.left;
  out.height = int(std::ceil(ink.top() + edge + std::max(0.f, shadow.y))) - out.top;
  out.width = std::min(out.width, kLargest);
  out.height = std::min(out.height, kLargest);
  out.rgba.resize(size_t(out.width) * size_t(out.height) * 4);

  // Cairo's format is blue, green, red, alpha, with premultiplied colours.
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      out.rgba.data(), CAIRO_FORMAT_ARGB32, out.width, out.height, out.width * 4);
  cairo_t* pen = cairo_create(surface);
  cairo_set_source_rgb(pen, color.r, color.g, color.b);
  for (const Line& line : lines_) {
    cairo_move_to(pen, std::round(line.x) - out.left, std::round(line.baseline) - out.top);
    pango_cairo_show_layout_line(pen, line.line);
  }
  cairo_destroy(pen);
  cairo_surface_destroy(surface);

  if (outline > 0 || style_.shadow.a > 0)
    DrawOutlineAndShadow(out, outline, int(std::lround(shadow.x)), int(std::lround(shadow.y)));
  else
    for (uint8_t* p = out.rgba.data(); p != out.rgba.data() + out.rgba.size(); p += 4)
      if (p[3] > 0) Finish(p, {float(p[2]), float(p[1]), float(p[0]), float(p[3])});
  return out;
}

// Draws outline and shadow below the letters.
void Typeset::DrawOutlineAndShadow(Pixels& out, float outline, int dx, int dy) const {
  size_t width = size_t(out.width), count = out.rgba.size() / 4;
  std::vector<uint8_t> shape(count);
  for (size_t i = 0; i < count; i++) shape[i] = out.rgba[i * 4 + 3];
  if (outline > 0) shape = EnlargeLetters(shape, out.width, out.height, outline);
  bool shadow = style_.shadow.a > 0;
  for (int y = 0; y < out.height; y++)
    for (int x = 0; x < out.width; x++) {
      size_t i = size_t(y) * width + size_t(x);
      if (shape[i] == 0 && !shadow) continue;
      uint8_t* p = &out.rgba[i * 4];
      Pixel pixel;
      if (p[3] < 255) {
        if (shadow && x >= dx && y >= dy && x - dx < out.width && y - dy < out.height)
          pixel.Blend(style_.shadow, shape[size_t(y - dy) * width + size_t(x - dx)]);
        if (outline > 0) pixel.Blend(style_.outline_color, shape[i]);
      }
      float rest = 1 - float(p[3]) / 255;
      Finish(p, {float(p[2]) + pixel.r * rest, float(p[1]) + pixel.g * rest,
                 float(p[0]) + pixel.b * rest, float(p[3]) + pixel.a * rest});
    }
}

Rect Typeset::Caret(size_t byte) const {
  byte = std::min(byte, std::strlen(pango_layout_get_text(layout_.get())));
  int line = 0, x = 0;
  const char* text = pango_layout_get_text(layout_.get());
  // At the end of the text, the edge is after the last letter, which is its left side in Arabic.
  bool behind = byte > 0 && text[byte] == 0 && text[byte - 1] != '\n';
  if (behind) byte = size_t(g_utf8_prev_char(text + byte) - text);
  pango_layout_index_to_line_x(layout_.get(), int(byte), behind, &line, &x);
  const Line& at = lines_[size_t(std::clamp(line, 0, int(lines_.size()) - 1))];
  float top = float(line) * LineHeight();
  return {(at.x + float(x) / PANGO_SCALE) / scale_, top / scale_, 0, letters_ * kLine / scale_};
}

bool Typeset::IsParagraphRightToLeft(size_t byte) const {
  auto behind = [byte](const Line& line) { return size_t(line.line->start_index) > byte; };
  const auto next = std::ranges::find_if(lines_, behind);
  return pango_layout_line_get_resolved_direction(std::prev(next)->line) == PANGO_DIRECTION_RTL;
}

std::vector<Rect> Typeset::LineRects(size_t from, size_t to) const {
  std::vector<Rect> parts;
  float top = 0;
  for (const Line& line : lines_) {
    int start = line.line->start_index, end = start + line.line->length;
    // Pango counts from the layout's left edge, which is that of the line's first part.
    auto ranges = [&](int a, int b) {
      int* list = nullptr;
      int count = 0;
      pango_layout_line_get_x_ranges(line.line, a, b, &list, &count);
      std::vector<int> copy(list, list + 2 * count);
      g_free(list);
      return copy;
    };
    int a = std::max(start, int(from)), b = std::min(end, int(to));
    if (a < b) {
      auto whole = ranges(start, end), part = ranges(a, b);
      int left = *std::min_element(whole.begin(), whole.end());
      for (size_t i = 0; i + 1 < part.size(); i += 2)
        parts.push_back({(line.x + float(part[i] - left) / PANGO_SCALE) / scale_, top / scale_,
                         float(part[i + 1] - part[i]) / PANGO_SCALE / scale_,
                         letters_ * kLine / scale_});
    }
    top += LineHeight();
  }
  return parts;
}

size_t Typeset::ByteAt(Vec2 place) const {
  int row = std::clamp(int(place.y * scale_ / LineHeight()), 0, int(lines_.size()) - 1);
  const Line& line = lines_[size_t(row)];
  int byte = 0, trailing = 0;
  pango_layout_line_x_to_index(line.line, int((place.x * scale_ - line.x) * PANGO_SCALE), &byte,
                               &trailing);
  const char* text = pango_layout_get_text(layout_.get());
  return size_t(g_utf8_offset_to_pointer(text + byte, trailing) - text);
}

}  // namespace engine
