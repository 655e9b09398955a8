// What players press, drag and type into.
#pragma once

#include "engine/draw/text.h"
#include "engine/ui/pointer.h"

namespace engine {

class Button : public Touchable {
 public:
  Event<> OnClick;                        // Clear() takes all listeners away
  Event<> OnPress, OnRelease;             // for animations: the finger came down, left
  bool interactable = true;               // false: takes the tap and does nothing
  Ref<Sprite> normal, pressed, disabled;  // of the object's image, where set
  Ptr<Node> face;                         // what stands on the button: sinks and fades with it
  float hold = 0;                         // seconds after which OnHold fires, repeating
  Event<> OnHold;                         // a held button doesn't click any more
  void Press();                           // by code, as if tapped
  void SetInteractable(bool on);
  bool IsPressed() const { return pressed_; }

  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  void Start() override;
  void Disabled() override;

 private:
  void SetPressed(bool on);
  void Show();
  bool pressed_ = false;
  bool sunk_ = false;
  double next_hold_ = 0;
  bool held_ = false;
};

// Shows a value within a range. Where there is a handle, the player moves the value.
class Slider : public Touchable {
 public:
  Event<float> OnChange;
  bool whole = false;  // whole numbers only
  bool vertical = false;
  bool interactable = true;
  Ptr<Node> fill, handle;  // both move by their anchors; margins belong to the objects around them
  float value() const { return value_; }
  float Share() const { return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0; }
  void SetRange(float min, float max);  // never fires OnChange, though the value may move
  void SetValue(float value);           // fires OnChange when the value moves

  bool Takes() const override { return handle && interactable; }
  int Bid(Vec2 moved) const override;
  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void Start() override { Show(); }

 private:
  float ShareAt(Vec2 pixel) const;
  void SetShare(float share) { SetValue(min_ + share * (max_ - min_)); }
  void Show();
  float value_ = 0, min_ = 0, max_ = 1;
  bool dragging_ = false;
  float grip_ = 0;  // from the finger to the handle's middle, as a share
  Vec2 track_;      // where it lay when the finger last moved
};

// Real text input of the system, so that accents and Korean can be typed. The label moves so that
// the caret is always seen.
class Input : public Touchable {
 public:
  enum class Content : uint8_t { kText, kSnapshot, kPassword };
  Event<std::string> OnChange;
  Event<std::string> OnEnd;  // focus went, or Return in a single line
  Event<std::string> OnReturn;
  Ptr<Text> label, placeholder;
  Content content = Content::kText;
  bool many_lines = false;
  int limit = 0;  // characters; 0: endless
  const std::string& text() const { return text_; }
  void SetText(std::string text);  // doesn't fire OnChange
  void Focus();
  void Blur();
  bool focused() const { return focused_; }
  void Select(size_t from, size_t to);  // bytes; the caret stands at `to`
  std::string Selected() const;
  // Takes text as if the player had typed it; tests type by this function, too.
  void Type(std::string_view utf8);
  void Compose(std::string_view utf8);  // what an input method still works on
  void Erase();
  void Press(const InputEvent& key);

  void OnUp(const Touch&, bool inside) override;
  void Start() override;
  void Frame() override;
  void Disabled() override;
  void CopyFrom(const Component& original) override;

 private:
  friend class InputMarks;
  void MakeView();
  void Hear(const InputEvent& event);
  void Replace(size_t from, size_t to, std::string_view words);
  std::string Allowed(std::string_view words) const;
  size_t Step(int letters) const;   // from the caret
  size_t Shown(size_t byte) const;  // the byte's place in the label's text
  size_t Typed(size_t shown) const;
  std::string ComposingShown() const;
  void MoveTo(size_t byte, bool select);
  void Show();
  void ShowCaret();
  std::string text_, composing_;
  size_t anchor_ = 0, caret_ = 0;  // the text between anchor and caret is selected
  bool focused_ = false;
  double caret_since_ = 0;
  double tapped_ = -1;
  Ptr<Node> view_;
};

// Shows which of a few options is chosen; a tap opens all options below. The options look like the
// drop-down itself, but show nothing beside their label.
class Dropdown : public Touchable {
 public:
  Event<int> OnChange;
  Ptr<Text> label;
  void SetOptions(List<std::string> options);
  void Select(int index);  // fires OnChange when another option is chosen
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

// A window onto a larger content, moved by the finger.
class Scroll : public Touchable {
 public:
  enum class Movement : uint8_t { kElastic, kClamped, kUnrestricted };
  Event<Vec2> OnScroll;  // the new position
  Ptr<Node> content;     // the first child where unset
  Ptr<Node> bar;  // the moving part of a scroll bar: shows which part of the content is in view
  bool horizontal = false, vertical = true;
  Movement movement = Movement::kElastic;
  bool inertia = true;
  bool locked = false;
  Vec2 Position() const;  // 1 top and right, 0 bottom and left
  void SetPosition(Vec2 position);
  void SetVertical(float y) { SetPosition({Position().x, y}); }
  Vec2 velocity() const { return velocity_; }
  void Stop() { velocity_ = {}; }

  int Bid(Vec2 moved) const override;
  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  bool OnWheel(float steps) override;
  void Start() override;
  void Disabled() override;
  void Frame() override;
  void AfterLayout();

 private:
  // Along one direction: how far the content's ends lie beyond the window's.
  struct Span {
    float low, high, window;
  };
  Node* Content() const;
  Span Along(bool y) const;
  void MoveBy(Vec2 way);

  Vec2 velocity_;
  bool by_wheel_ = false;  // the glide is short
  bool held_ = false;      // a finger rests on the content
  bool dragging_ = false;  // the finger moves the content
  Vec2 finger_;
};

}  // namespace engine
