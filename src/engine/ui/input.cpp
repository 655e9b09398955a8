#include <glib.h>

#include <algorithm>

#include "engine/core/loop.h"
#include "engine/data/number_signs.h"
#include "engine/data/text.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Input, Touchable, OnChange, OnEnd, OnReturn, label, placeholder, content, many_lines, limit)

namespace {

constexpr float kCaret = 3;          // width in units
constexpr double kBlink = 0.5;       // seconds
constexpr int kBlinks = 20;          // then the caret stays visible, so that the screen can rest
constexpr double kDoubleTap = 0.35;  // seconds
constexpr char kDot[] = "•";

Ptr<Input> writing;  // the focused field

std::string MaskPassword(std::string_view text) {
  std::string dots;
  for (int i = CharacterCount(text); i > 0; i--) dots += kDot;
  return dots;
}

void OpenKeyboard(const Node& field) {
  const Rect all = field.WorldRect();
  const Vec2 from = Screen::ToPixels(all.min()), to = Screen::ToPixels({all.right(), all.top()});
  Screen::StartTyping({from.x, from.y, to.x - from.x, to.y - from.y});
}

// Converts digits and signs of other scripts: ٢ and ２ are 2.
char32_t PlainDigitOrSign(char32_t c) {
  if (const int digit = g_unichar_digit_value(c); digit >= 0) return char32_t('0' + digit);
  return c == U'٫' || c == U'．' ? U'.' : c == U'，' ? U',' : c == U'－' ? U'-' : c;
}

bool IsNumber(Input::Content content) { return content == Input::Content::kWholeNumber; }

}  // namespace

// Draws the caret, the selection, and a line below text that is being composed.
class InputMarks : public Graphic {
 public:
  Ptr<Input> input;
  void Paint(Painter& painter) override;
};
FIELDS(InputMarks, Graphic, input)

void InputMarks::Paint(Painter& painter) {
  if (!input->focused_) return;
  size_t caret = input->ToLabelByte(input->caret_), anchor = input->ToLabelByte(input->anchor_);
  const Text& label = *input->label;
  if (size_t length = input->CompositionOrDots().size())
    for (const Rect& r : label.LineRects(caret - length, caret))
      painter.Fill({r.x, r.y, r.w, kCaret}, label.color());
  else
    for (const Rect& r : label.LineRects(std::min(anchor, caret), std::max(anchor, caret)))
      painter.Fill(r, label.color().Alpha(0.3f));
  const double since = clock::RealNow() - input->caret_since_;
  if (since < kBlinks * kBlink && std::fmod(since, 2 * kBlink) >= kBlink) return;
  Rect at = label.Caret(caret);
  // If a line begins at the right edge, the caret is drawn inside.
  const float edge = label.node()->rect().right() - label.node()->placement().place.x;
  at.x = std::min(at.x, edge - kCaret);
  painter.Fill({at.x, at.y, kCaret, at.h}, label.color());
}

// --- life

void Input::Start() {
  if (!view_) AddClipAndCaret();
  Text::Style style = label->style();
  style.marks = false;
  style.shorten = Text::Shorten::kNone;
  style.wrap = many_lines;
  if (many_lines) style.vertical = Text::Align::kStart;
  label->SetStyle(style);
  Show();
}

// Clips a text that is longer than the field.
void Input::AddClipAndCaret() {
  Node* text = label->node();
  view_ = Node::Create("view", text->parent());
  view_->SetPlacement(text->placement());
  view_->SetSiblingIndex(text->SiblingIndex());
  view_->Add<Mask>();
  text->SetParent(view_.get());
  Placement fill{.anchor_min = {0, 0},
                 .anchor_max = {1, 1},
                 .pivot = text->placement().pivot,
                 .place = {},
                 .size = {}};
  text->SetPlacement(fill);
  Node* marks = Node::Create("marks", text);
  marks->SetPlacement(fill);
  marks->Add<InputMarks>()->input = this;
}

void Input::CopyFrom(const Component& original) {
  auto& from = static_cast<const Input&>(original);
  text_ = from.text_;
  anchor_ = caret_ = text_.size();
  if (from.view_) view_ = label->node()->parent();
}

void Input::Focus() {
  if (focused_ || !ActiveAndEnabled()) return;
  if (writing) writing->FinishEditing();
  writing = this;
  focused_ = true;
  MoveCaretTo(text_.size(), false);
  pointer::SetTyping([self = Ptr<Input>(this)](const InputEvent& event) {
    if (self) Guarded("Input", [&] { self->OnInput(event); });
  });
  OpenKeyboard(*node());
}

void Input::FinishEditing() {
  if (!focused_) return;
  focused_ = false;
  writing = nullptr;
  // a tap on "send" must include the last syllable
  if (!composing_.empty()) Type(std::string(composing_));
  anchor_ = caret_ = text_.size();
  pointer::SetTyping(nullptr);
  Screen::StopTyping();
  Show();
  for (const Node* n = node(); n; n = n->parent())
    if (n->destroyed()) return;  // the window is closing
  OnEnd(text_);
}

void Input::Disabled() { FinishEditing(); }

void Input::Frame() {
  if (!focused_) return;
  auto phase = [&](double time) { return std::min(int((time - caret_since_) / kBlink), kBlinks); };
  if (phase(clock::RealNow()) != phase(clock::RealNow() - clock::RealDelta())) loop::Redraw();
  for (const Touch& touch : pointer::Touches())
    if (touch.phase == Touch::Phase::kBegan && touch.id >= 0 && !pointer::IsAimedAtOldView(touch) &&
        !node()->rect().Contains(pointer::ToLocal(node(), touch.at)))
      return FinishEditing();
}

void Input::OnUp(const Touch& touch, bool inside) {
  if (!inside) return;
  bool again = focused_ && clock::RealNow() - tapped_ < kDoubleTap;
  tapped_ = clock::RealNow();
  const size_t shown = label->ByteAt(pointer::ToLocal(label->node(), touch.at));
  if (!composing_.empty()) {
    Type(std::string(composing_));
    Screen::StopTyping();  // otherwise the input method would continue the syllable elsewhere
    OpenKeyboard(*node());
  }
  size_t at = ToTextByte(shown);
  if (IsNumber(content) && !focused_) {
    Focus();
    return Select(0, text_.size());  // the first digit replaces the old amount
  }
  Focus();  // scrolls to the end of the text
  if (!again) return MoveCaretTo(at, false);
  // Selects the word after a double tap.
  size_t from = at == 0 ? at : text_.find_last_of(" \n", at - 1) + 1;
  Select(content == Content::kPassword ? 0 : from,
         std::min(text_.find_first_of(" \n", at), text_.size()));
}

// --- text

void Input::SetText(std::string text) {
  text = Utf8(Characters(text));
  if (text == text_) return;
  text_ = std::move(text);
  // Keeps the caret's position if possible.
  size_t caret = focused_ ? std::min(caret_, text_.size()) : text_.size();
  for (size_t edge : LetterEdges(text_))
    if (edge <= caret) caret_ = edge;
  anchor_ = caret_;
  Show();
}

std::string Input::KeepAllowedUpToLimit(std::string_view words) const {
  int left = limit > 0 ? limit - CharacterCount(text_) + CharacterCount(Selected()) : 1 << 30;
  std::vector<char32_t> kept;
  for (char32_t c : Characters(words)) {
    if (int(kept.size()) >= left) break;
    if (c == '\n' ? !many_lines : c < ' ' || c == 127) continue;
    if (IsNumber(content)) {
      c = PlainDigitOrSign(c);
      bool minus = c == '-' && kept.empty() && std::min(anchor_, caret_) == 0;
      // Keeps the decimal point: otherwise, 1.5 would become 15.
      if (!(c >= '0' && c <= '9') && !minus && c != '.' && c != ',') continue;
    }
    kept.push_back(c);
  }
  return Utf8(kept);
}

void Input::ReplaceAndNotify(size_t from, size_t to, std::string_view words) {
  if (from == to && words.empty()) return;
  // After a change, the separators of "1,500" would be in the wrong places, so they are removed.
  if (IsNumber(content) && HasThousandsSeparators(text_) && words.find_first_of(".,") != 0) {
    for (size_t* at : {&from, &to}) *at = NormalizeSeparators(text_.substr(0, *at)).size();
    text_ = NormalizeSeparators(text_);
  }
  text_.replace(from, to - from, words);
  anchor_ = caret_ = from + words.size();
  Show();
  OnChange(text_);
}

void Input::Type(std::string_view utf8) {
  composing_.clear();
  ReplaceAndNotify(std::min(anchor_, caret_), std::max(anchor_, caret_),
                   KeepAllowedUpToLimit(utf8));
}

void Input::Backspace() {
  if (anchor_ == caret_) anchor_ = CaretMovedBy(-1);
  ReplaceAndNotify(std::min(anchor_, caret_), std::max(anchor_, caret_), "");
}

void Input::Select(size_t from, size_t to) {
  anchor_ = std::min(from, text_.size());
  MoveCaretTo(to, true);
}

std::string Input::Selected() const {
  return text_.substr(std::min(anchor_, caret_),
                      std::max(anchor_, caret_) - std::min(anchor_, caret_));
}

// --- keys

void Input::OnInput(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::kText) Type(event.text);
  if (event.kind == InputEvent::Kind::kCompose) Compose(event.text);
  if (event.kind == InputEvent::Kind::kKey) Press(event);
}

void Input::Compose(std::string_view utf8) {
  if (utf8 == composing_) return;
  if (anchor_ != caret_) Backspace();
  composing_ = KeepAllowedUpToLimit(utf8);
  Show();
}

void Input::Press(const InputEvent& key) {
  using Key = InputEvent::Key;
  if (!composing_.empty()) return;  // the input method handles these keys
  bool one_line = !many_lines;
  switch (key.key) {
    case Key::kReturn:
      if (many_lines) return Type("\n");
      FinishEditing();
      return OnReturn(text_);  // the handler can set the focus again
    case Key::kBackspace:
      return Backspace();
    case Key::kDelete:
      if (anchor_ == caret_ && (anchor_ = CaretMovedBy(1)) == caret_) return;  // nothing follows
      return Backspace();
    case Key::kLeft:
    case Key::kRight: {
      // Within an Arabic paragraph, a key always moves in the same direction: in numbers and names,
      // which run the other way, the caret would otherwise move back and forth.
      const bool on = (key.key == Key::kLeft) == label->IsParagraphRightToLeft(ToLabelByte(caret_));
      if (!key.shift && anchor_ != caret_)  // to the end of the selection
        return MoveCaretTo(on ? std::max(anchor_, caret_) : std::min(anchor_, caret_), false);
      return MoveCaretTo(CaretMovedBy(on ? 1 : -1), key.shift);
    }
    case Key::kUp:
    case Key::kDown: {
      if (one_line) return MoveCaretTo(key.key == Key::kUp ? 0 : text_.size(), key.shift);
      Rect at = label->Caret(ToLabelByte(caret_));
      float way = at.h * label->style().line_spacing * (key.key == Key::kUp ? 1 : -1);
      return MoveCaretTo(ToTextByte(label->ByteAt({at.x, at.center().y + way})), key.shift);
    }
    case Key::kHome:
      return MoveCaretTo(caret_ == 0 ? 0 : text_.rfind('\n', caret_ - 1) + 1, key.shift);
    case Key::kEnd:
      return MoveCaretTo(std::min(text_.find('\n', caret_), text_.size()), key.shift);
    case Key::kSelectAll:
      return Select(0, text_.size());
    case Key::kPaste:
      return Type(Screen::Clipboard());
    case Key::kCopy:
    case Key::kCut:
      if (anchor_ == caret_ || content == Content::kPassword) return;
      Screen::SetClipboard(Selected());
      if (key.key == Key::kCut) Backspace();
      return;
    default:
      return;
  }
}

size_t Input::CaretMovedBy(int letters) const {
  auto edges = LetterEdges(text_);
  auto at = std::lower_bound(edges.begin(), edges.end(), caret_) - edges.begin() + letters;
  return edges[size_t(std::clamp<long>(at, 0, long(edges.size()) - 1))];
}

void Input::MoveCaretTo(size_t byte, bool select) {
  caret_ = std::min(byte, text_.size());
  if (!select) anchor_ = caret_;
  ScrollToCaret();
}

// --- rendering

std::string Input::CompositionOrDots() const {
  return content == Content::kPassword ? MaskPassword(composing_) : composing_;
}

size_t Input::ToLabelByte(size_t byte) const {
  size_t at = byte;
  if (content == Content::kPassword)
    at = MaskPassword(std::string_view(text_).substr(0, byte)).size();
  return byte >= caret_ ? at + CompositionOrDots().size() : at;
}

size_t Input::ToTextByte(size_t shown) const {
  if (content != Content::kPassword) return std::min(shown, text_.size());
  auto letters = Characters(text_);
  letters.resize(std::min(letters.size(), shown / (sizeof(kDot) - 1)));
  return Utf8(letters).size();
}

void Input::Show() {
  if (!label) return;
  std::string text = content == Content::kPassword ? MaskPassword(text_) : text_;
  if (!composing_.empty())
    text.insert(ToLabelByte(caret_) - CompositionOrDots().size(), CompositionOrDots());
  if (placeholder) placeholder->node()->SetActive(text.empty());
  label->SetText(std::move(text));
  ScrollToCaret();
}

void Input::ScrollToCaret() {
  loop::Redraw();
  caret_since_ = clock::RealNow();
  if (!view_) return;
  Placement place = label->node()->placement();
  place.place = {};
  if (focused_) {
    Rect room = label->node()->rect(), at = label->Caret(ToLabelByte(caret_));
    Vec2 text = label->Measure(many_lines ? room.w : 0);
    Vec2 now = label->node()->placement().place;
    // Scrolls as little as possible, without a gap at the end.
    if (!many_lines && text.x + kCaret > room.w) {
      float first = std::min(label->Caret(0).x, label->Caret(label->text().size()).x);
      float x = std::clamp(now.x, room.x - at.x, room.right() - kCaret - at.x);
      place.place.x = std::clamp(x, room.right() - kCaret - first - text.x, room.x - first);
    }
    if (many_lines && text.y > room.h)
      place.place.y =
          std::clamp(std::clamp(now.y, room.y - at.y, room.top() - at.top()), 0.f, text.y - room.h);
  }
  label->node()->SetPlacement(place);
}

}  // namespace engine
