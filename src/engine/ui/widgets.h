// Controls: buttons, sliders, text fields, scrolling areas.
#pragma once

#include "engine/draw/text.h"
#include "engine/ui/pointer.h"

namespace engine {

class Button : public Touchable {
 public:
  Event<> OnClick;                        // Clear() removes all listeners
  Event<> OnPress, OnRelease;             // the touch began and ended, for animations
  bool interactable = true;               // if false, taps are absorbed
  Ref<Sprite> normal, pressed, disabled;  // pictures of the object's image
  Ptr<Node> face;                         // content of the button, which moves and fades with it
  float hold = 0;                         // seconds until OnHold is called, repeatedly
  Event<> OnHold;                         // then OnClick isn't called
  void Click();                           // like a tap
  void SetInteractable(bool on);
  bool IsPressed() const { return pressed_; }

  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  void Start() override;
  void Disabled() override;

 private:
  void SetPressedAndNotify(bool on);
  void Show();
  bool pressed_ = false;
  bool sunk_ = false;
  double next_hold_ = 0;
  bool held_ = false;
};

// Shows a value in a range. With a handle, the player can change it.
class Slider : public Touchable {
 public:
  Event<float> OnChange;
  bool whole = false;  // whole numbers only
  bool vertical = false;
  bool interactable = true;
  Ptr<Node> fill, handle;  // positioned by their anchors; margins belong to the parents
  float value() const { return value_; }
  float Share() const { return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0; }
  void SetRange(float min, float max);  // never calls OnChange, though the value may change
  void SetValue(float value);           // calls OnChange if the value changes

  bool AcceptsTouches() const override { return handle && interactable; }
  int TouchPriority(Vec2 moved) const override;
  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void Start() override { Show(); }

 private:
  float UnclampedShareAt(Vec2 pixel) const;
  void SetShare(float share) { SetValue(min_ + share * (max_ - min_)); }
  void Show();
  float value_ = 0, min_ = 0, max_ = 1;
  bool dragging_ = false;
  float grip_ = 0;  // offset of the finger from the handle, as a share
  Vec2 track_;      // position of the track at the last movement
};

// A text field that uses the system's input, so that accents and Korean can be typed. The text is
// scrolled so that the caret is visible.
class Input : public Touchable {
 public:
  enum class Content : uint8_t { kText, kWholeNumber, kPassword };
  Event<std::string> OnChange;
  Event<std::string> OnEnd;  // it has lost the focus, or Return was pressed in a single line
  Event<std::string> OnReturn;
  Ptr<Text> label, placeholder;
  Content content = Content::kText;
  bool many_lines = false;
  int limit = 0;  // in characters; 0 for no limit
  const std::string& text() const { return text_; }
  void SetText(std::string text);  // doesn't call OnChange
  void Focus();
  void FinishEditing();
  bool focused() const { return focused_; }
  void Select(size_t from, size_t to);  // in bytes; the caret is at `to`
  std::string Selected() const;
  // Adds text as if it was typed. Also used by tests.
  void Type(std::string_view utf8);
  void Compose(std::string_view utf8);  // text that an input method is composing
  void Backspace();
  void Press(const InputEvent& key);

  void OnUp(const Touch&, bool inside) override;
  void Start() override;
  void Frame() override;
  void Disabled() override;
  void CopyFrom(const Component& original) override;

 private:
  friend class InputMarks;
  void AddClipAndCaret();
  void OnInput(const InputEvent& event);
  void ReplaceAndNotify(size_t from, size_t to, std::string_view words);
  std::string KeepAllowedUpToLimit(std::string_view words) const;
  size_t CaretMovedBy(int letters) const;  // position this number of letters from the caret
  size_t ToLabelByte(size_t byte) const;   // position in the label's text
  size_t ToTextByte(size_t shown) const;
  std::string CompositionOrDots() const;
  void MoveCaretTo(size_t byte, bool select);
  void Show();
  void ScrollToCaret();
  std::string text_, composing_;
  size_t anchor_ = 0, caret_ = 0;  // the text between both is selected
  bool focused_ = false;
  double caret_since_ = 0;
  double tapped_ = -1;
  Ptr<Node> view_;
};

// A list of options, of which one is selected; a tap opens the others below. They look like the
// control itself, but only have a label.
class Dropdown : public Touchable {
 public:
  Event<int> OnChange;
  Ptr<Text> label;
  void SetOptions(List<std::string> options);
  void Select(int index);  // calls OnChange if another option is selected
  void Open();
  void Close();
  bool IsOpen() const { return bool(list_); }

  void OnUp(const Touch&, bool inside) override;
  void Disabled() override { Close(); }
  void OnDestroy() override { Close(); }

 private:
  void Show();
  List<std::string> options_;
  int selected_ = 0;
  Ptr<Node> list_;
};

// A part of a larger content that is moved with the finger.
class Scroll : public Touchable {
 public:
  enum class Movement : uint8_t { kElastic, kClamped, kUnrestricted };
  Event<Vec2> OnScroll;  // with the new position
  Ptr<Node> content;     // the first child by default
  Ptr<Node> bar;         // the moving part of a scroll bar
  bool horizontal = false, vertical = true;
  Movement movement = Movement::kElastic;
  bool inertia = true;
  bool locked = false;
  Vec2 Position() const;  // 1 top and right, 0 bottom and left
  void SetPosition(Vec2 position);
  void SetVertical(float share_from_bottom) { SetPosition({Position().x, share_from_bottom}); }
  Vec2 velocity() const { return velocity_; }
  void Stop() { velocity_ = {}; }

  int TouchPriority(Vec2 moved) const override;
  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  bool OnWheel(float steps) override;
  void Start() override;
  void Disabled() override;
  void Frame() override;
  void UpdateBar();

 private:
  // In one direction: the distances of the content's ends from those of the visible part.
  struct Span {
    float low, high, window;
  };
  Node* Content() const;
  Span RoomToScroll(bool y) const;
  void MoveUnclamped(Vec2 way);

  Vec2 velocity_;
  bool by_wheel_ = false;  // the movement is short
  bool held_ = false;      // a finger rests on the content
  bool dragging_ = false;  // a finger moves the content
  Vec2 finger_;
};

}  // namespace engine
