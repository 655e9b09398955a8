// Animated figures: pictures cut into parts, with key frames. There is one track; a missing
// animation, skin or slot is ignored.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

class Json;

struct FigureData : Record {
  struct NotMapped {};
  std::string name;
  struct Body;
  std::shared_ptr<const Body> body;
  static Ref<FigureData> Load(std::string name, const Json& description,
                              List<Ref<Texture>> pictures);

  List<std::string> Animations() const;  // in the file's order
  bool Has(std::string_view animation) const;
  float Length(std::string_view animation) const;  // in seconds; 0 if it is missing
};

// The playback state of a figure, for Figure and WorldFigure.
class FigurePlayer {
 public:
  const Ref<FigureData>& data() const { return data_; }
  void SetData(Ref<FigureData> data);  // also resets animation, skin and attachments
  void SetSkin(std::string_view skin);
  // Replaces the current animation. A queued animation follows at its end, or after the current
  // cycle of a loop.
  void Set(std::string_view animation, bool loop);
  void Queue(std::string_view animation, bool loop);
  const std::string& animation() const { return animation_; }
  float Length() const;  // of the current animation
  float time() const { return time_; }
  void SetTime(float seconds);
  void Attach(std::string_view slot, std::string_view region);  // "" removes the region

  float time_scale = 1;
  bool frozen = false;
  Color tint;
  Event<> OnEnd;  // a cycle is complete, also of a loop

  bool AdvanceAndCheckMoved(float seconds);  // true if the figure looks different now
  void Paint(Painter& painter, Vec2 flip = {1, 1}) const;
  // Draws one of hundreds of figures: a film is used if it is small.
  void PaintWithFilmCache(Painter& painter, Vec2 flip) const;
  Rect AnimationBounds() const;       // of the whole current animation
  bool IsOpaqueAt(Vec2 point) const;  // the figure is opaque there now
  void CopyFrom(const FigurePlayer& other);
  ~FigurePlayer();
  FigurePlayer();

 private:
  void StartAnimation(std::string_view animation, bool loop);
  void EmitTriangles(Vec2 flip,
                     const std::function<void(const Ref<Texture>&, std::span<const Vertex>,
                                              std::span<const int>)>& sink) const;
  Ref<FigureData> data_;
  std::string animation_;
  float time_ = 0;
  bool loop_ = false;
  bool over_ = false;
  struct State;
  std::unique_ptr<State> state_;
};

// A figure on a canvas.
class Figure : public Graphic {
 public:
  FigurePlayer player;
  std::string start_animation;
  bool start_loop = true;
  bool unscaled = false;  // also moves while the game's time is paused
  void Start() override;
  void Frame() override;
  void Paint(Painter& painter) override;
  Rect LocalRect() const override;
  bool TakesTouchAt(Vec2 local) override;
  Vec2 ContentSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  int painted_ = 0;
};

// A figure in the world, sorted like a WorldSprite.
class WorldFigure : public WorldSprite {
 public:
  FigurePlayer player;
  std::string start_animation;
  bool start_loop = true;
  void Start() override;
  void Frame() override;
  void Paint(Painter& painter) override;
  Rect LocalRect() const override;
  bool TakesTouchAt(Vec2 local) override;
  void CopyFrom(const Component& original) override;

 private:
  int painted_ = 0;
};

}  // namespace engine
