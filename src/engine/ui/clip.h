// Named animations, such as the opening of a window, and the component that plays them.
//
//   <clips>
//     <clip name="PopupOpen" seconds="0.15">
//       <scale from="0.9" to="1" ease="OutQuad"/>
//     </clip>
//   </clips>
#pragma once

#include "engine/core/node.h"

namespace engine {

struct Clip : Record {
  struct NotMapped {};
  // All clips of a file. Invalid ones are logged and skipped.
  static List<Ref<Clip>> Parse(std::string_view xml, std::string_view file);

  std::string name;
  float length = 0;
  bool loop = false;
  struct Body;
  std::shared_ptr<const Body> body;
};

// Plays clips on its object. A clip is relative to the object's position, which other code may
// change at the same time.
class Animation : public Component {
 public:
  void Add(Ref<Clip> clip);
  bool Has(std::string_view name) const { return clips_.Has(name); }
  bool Play(std::string_view name);  // from the start; false if there is no such clip
  void StopAndReset();               // resets it to the first moment
  bool playing() const { return bool(playing_); }
  void Frame() override;
  void CopyFrom(const Component& original) override {
    clips_ = static_cast<const Animation&>(original).clips_;
  }

 private:
  void Show(const Clip& clip, float time);
  Map<Ref<Clip>> clips_;
  Ref<Clip> playing_;
  float time_ = 0;
  Vec2 moved_;  // current offset of the clip
  float scaled_ = 1, turned_ = 0;
};

}  // namespace engine
