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
  float hold = 0;                         // seconds after which OnHold fires, repeating
  Event<> OnHold;
  void Press();  // by code, as if tapped
  void SetInteractable(bool on);
  bool IsPressed() const { return pressed_; }

  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  void Frame() override;

 private:
  bool pressed_ = false;
  double since_ = 0;
};

class Slider : public Touchable {
 public:
  Event<float> OnChange;
  bool whole = false;  // whole numbers only
  bool vertical = false;
  Ptr<Node> fill, handle;
  float value() const { return value_; }
  float min() const { return min_; }
  float max() const { return max_; }
  void SetRange(float min, float max);  // fires no change, though the value may move
  void SetValue(float value);           // fires a change when it moves

  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void Start() override;
  void Resized() override;

 private:
  void Show();
  float value_ = 0, min_ = 0, max_ = 1;
};

// Real text input of the system, so that accents and Korean can be typed.
class Input : public Touchable {
 public:
  enum class Content : uint8_t { kText, kWhole, kDecimal, kPassword };
  Event<std::string> OnChange;
  Event<std::string> OnEnd;  // focus went, or Return in a single line
  Event<std::string> OnReturn;
  Ptr<Text> label, placeholder;
  Content content = Content::kText;
  bool many_lines = false;
  int limit = 0;  // characters; 0: endless
  const std::string& text() const { return text_; }
  void SetText(std::string text);  // fires no change
  void Focus();
  void Blur();
  bool focused() const { return focused_; }
  // As typed: tests use it too.
  void Type(std::string_view utf8);
  void Erase();

  void OnUp(const Touch&, bool inside) override;
  void Start() override;
  void Frame() override;
  void Disabled() override;

 private:
  void Show();
  std::string text_, composing_;
  bool focused_ = false;
};

class Dropdown : public Touchable {
 public:
  Event<int> OnChange;
  Ptr<Text> label;
  const List<std::string>& options() const { return options_; }
  void SetOptions(List<std::string> options);
  int selected() const { return selected_; }
  void Select(int index);  // fires a change when it moves
  void OnUp(const Touch&, bool inside) override;

 private:
  List<std::string> options_;
  int selected_ = 0;
};

// A window onto a larger content, moved by the finger.
class Scroll : public Touchable {
 public:
  enum class Movement : uint8_t { kElastic, kClamped, kUnrestricted };
  Event<Vec2> OnScroll;
  Ptr<Node> content;  // the first child where unset
  Ptr<Node> bar;      // its thumb shows where one is
  bool horizontal = false, vertical = true;
  Movement movement = Movement::kElastic;
  bool inertia = true;
  bool locked = false;
  Vec2 Position() const;  // 1 top and right, 0 bottom and left
  void SetPosition(Vec2 position);
  void SetVertical(float y) { SetPosition({Position().x, y}); }
  Vec2 velocity() const { return velocity_; }
  void Stop();

  void OnDown(const Touch&) override;
  void OnMove(const Touch&) override;
  void OnUp(const Touch&, bool inside) override;
  void OnLost() override;
  void Start() override;
  void Frame() override;

 private:
  Vec2 velocity_;
  bool dragging_ = false;
};

}  // namespace engine
