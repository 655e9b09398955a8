// Labels. A label keeps its picture until its text or look changes.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

// A font family with fallbacks for other scripts.
struct Font : Record {
  struct NotMapped {};
  std::string name;
  static Ref<Font> Get(std::string_view family);  // "Lato", "Vollkorn"
  // Only fonts in these folders are used, never the system's.
  static void AddFolder(const std::string& folder);
  // Sets the interface's language ("ko", "zh-TW"), which determines the form of Chinese characters
  // and the side at which labels begin.
  static void SetLanguage(std::string_view code);
  // The width of a character, in whole units.
  int WidthOf(char32_t character, int size, bool bold = false) const;
};

// Makes a player's text safe in a label with marks: none of it is interpreted as a mark.
std::string EscapeMarks(std::string_view words);

// The byte positions between letters, including their accents and vowel signs, from 0 to the end.
std::vector<size_t> LetterEdges(std::string_view utf8);

// A label. In every font, a line is 1.2 times as high as the letters' size, with the capitals in
// its middle.
class Text : public Graphic {
 public:
  enum class Align : uint8_t { kStart, kCenter, kEnd };  // start is the right side in Arabic
  enum class Shorten : uint8_t {
    kNone,
    kEllipsis,
    kShrink
  };  // shrink: to 80%, then wrap, then cut off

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
    // Allows tags: <color=#ffe08a>..</color>, <b>..</b>. Must be off for players' texts.
    bool marks = false;
    bool operator==(const Style&) const = default;
  };
  const Style& style() const { return style_; }
  void SetStyle(const Style& style);

  // Size of the text in a box of this width (0 for no limit), with the label's settings.
  Vec2 Measure(float width = 0) const;
  float PreferredWidth() const { return Measure().x; }

  // The edge before a byte, the area between two bytes, and the byte that is nearest to a point,
  // all in the object's own space.
  Rect Caret(size_t byte) const;
  std::vector<Rect> LineRects(size_t from, size_t to) const;
  size_t ByteAt(Vec2 point) const;
  bool IsParagraphRightToLeft(size_t byte) const;

  Text();
  void Paint(Painter& painter) override;
  Vec2 ContentSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  struct Drawn;  // the text in lines, and their picture
  void Invalidate();
  const class Typeset& Set(Vec2 box, float scale) const;
  Vec2 UpperLeft(const Typeset& set) const;
  std::string text_;
  Ref<Font> font_;
  float size_ = 30;
  Style style_;
  std::shared_ptr<Drawn> drawn_;
};

}  // namespace engine
