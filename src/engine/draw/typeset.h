// A text laid out in lines, and its picture. Positions are in pixels from the block's upper left
// corner.
#pragma once

#include "engine/draw/font.h"

namespace engine {

class Typeset {
 public:
  struct Pixels {
    int left = 0, top = 0;  // of the picture's corner, from that of the block
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;
  };

  // `size` is the letters' size, `box` the available space (0 for no limit), both in units. `scale`
  // is the number of pixels for a unit.
  Typeset(const std::string& text, const Font& font, float size, const Text::Style& style, Vec2 box,
          float scale);

  Vec2 size() const { return size_; }     // of the lines, in units
  float block() const { return block_; }  // width in which the lines are aligned
  float scale() const { return scale_; }
  bool FitsUnchanged(Vec2 box) const;  // the text would look the same in that box
  bool has_own_colors() const { return marked_; }
  std::string shown() const { return pango_layout_get_text(layout_.get()); }
  int MissingLetters() const { return pango_layout_get_unknown_glyphs_count(layout_.get()); }
  // The text's picture, with outline and shadow.
  Pixels Draw(Color color) const;

  // In units from the block's upper left corner, y down.
  Rect Caret(size_t byte) const;
  std::vector<Rect> LineRects(size_t from, size_t to) const;
  size_t ByteAt(Vec2 place) const;
  bool IsParagraphRightToLeft(size_t byte) const;

 private:
  struct Line {
    PangoLayoutLine* line;
    float x, baseline, width;
  };
  void SetLetterSize(float size);
  void SetWidth(float pixels);
  float Width() const;
  float LineHeight() const { return letters_ * 1.2f * style_.line_spacing; }
  int LinesThatFit(float height) const;  // number of lines
  void Wrap(float room);
  void HyphenateOnlyWordsWiderThan(float room);
  bool SplitsWords() const;
  void WrapShrinkOrTruncate(Vec2 room);
  void Truncate(int lines);
  void BalanceCenteredLines(float room);
  void ComputeLinePositionsAndSize(float room);
  Rect InkRect() const;
  void DrawOutlineAndShadow(Pixels& letters, float outline, int dx, int dy) const;

  const Font& font_;
  Text::Style style_;
  float letters_ = 0;  // size of the letters in pixels
  float scale_;
  fonts::Held<PangoLayout> layout_;
  std::vector<Line> lines_;
  Vec2 size_;
  float block_ = 0;
  Vec2 box_;
  bool shortened_ = false;
  bool numbers_ = false;
  bool marked_ = false;
};

}  // namespace engine
