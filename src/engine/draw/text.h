// Labels. A label keeps its picture until its text or look changes.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

// A family of fonts, with others that stand in for the scripts that it lacks.
struct Font : Record {
  struct NotMapped {};
  std::string name;
  static Ref<Font> Get(std::string_view family);  // "Lato", "Vollkorn"
  // Only fonts of these folders are used, never the machine's own.
  static void AddFolder(const std::string& folder);
  // The interface's language ("ko", "zh-TW"): says which form Chinese characters take, and at which
  // side labels start.
  static void SetLanguage(std::string_view code);
  // The width of one character, in whole units.
  int Advance(char32_t character, int size, bool bold = false) const;
};

// A player's words, safe to stand inside a label with marks: what looks like a mark acts as none.
std::string AsWritten(std::string_view words);

// The bytes between which whole letters stand, with their accents and vowel signs, from 0 to the
// end.
std::vector<size_t> LetterEdges(std::string_view utf8);

// A line is 1.2 times the letters' size high, with the capitals in its middle, in every font.
class Text : public Graphic {
 public:
  enum class Align : uint8_t { kStart, kCenter, kEnd };  // the start is right in Arabic
  enum class Shorten : uint8_t {
    kNone,
    kEllipsis,
    kShrink
  };  // shrink: to 80%, then wrap, then cut

  const std::string& text() const { return text_; }
  void SetText(std::string text);
  Ref<Font> font() const { return font_; }
  void SetFont(Ref<Font> font);
  float size() const { return size_; }
  void SetFontSize(float size);

  struct Style {
    int weight = 700;  // 400, 700, 900
    Align align = Align::kStart;
    Align vertical = Align::kCenter;
    bool wrap = false;
    Shorten shorten = Shorten::kNone;
    float line_spacing = 1;
    float outline = 0;  // units
    Color outline_color{0, 0, 0, 1};
    Color shadow{0, 0, 0, 0};
    Vec2 shadow_offset{};
    // Our own marks: <color=#ffe08a>..</color>, <b>..</b>. Off wherever players' words are shown.
    bool marks = false;
    bool operator==(const Style&) const = default;
  };
  const Style& style() const { return style_; }
  void SetStyle(const Style& style);

  // The size of the current text in a box of this width (0: endless) with the label's settings.
  Vec2 Measure(float width = 0) const;
  float PreferredWidth() const { return Measure().x; }

  // The edge before a byte of the text, what lies between two bytes, and the byte nearest to a
  // point: all in the object's own space.
  Rect Caret(size_t byte) const;
  std::vector<Rect> Cover(size_t from, size_t to) const;
  size_t ByteAt(Vec2 point) const;
  bool FromRight(size_t byte) const;  // whether the paragraph there is read from the right

  Text();
  void Paint(Painter& painter) override;
  Vec2 NaturalSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  struct Drawn;  // the text in lines, and their picture
  void Changed();
  const class Typeset& Set(Vec2 box, float scale) const;
  Vec2 UpperLeft(const Typeset& set) const;
  std::string text_;
  Ref<Font> font_;
  float size_ = 30;
  Style style_;
  std::shared_ptr<Drawn> drawn_;
};

}  // namespace engine
