// Moving figures: pictures cut into parts, with key frames. One track; a missing animation, skin or
// slot does nothing.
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

  List<std::string> Animations() const;  // in the order of the file
  bool Has(std::string_view animation) const;
  float Length(std::string_view animation) const;  // seconds; 0 when missing
};

// What a figure does now. Figure and WorldFigure have a player each.
class FigurePlayer {
 public:
  const Ref<FigureData>& data() const { return data_; }
  void SetData(Ref<FigureData> data);  // also forgets animation, skin and attachments
  void SetSkin(std::string_view skin);
  // Replaces what plays. The next animation queued follows when this one ends (when it loops: after
  // its round).
  void Set(std::string_view animation, bool loop);
  void Queue(std::string_view animation, bool loop);
  const std::string& animation() const { return animation_; }
  float Length() const;  // of what plays
  float time() const { return time_; }
  void SetTime(float seconds);
  void Attach(std::string_view slot, std::string_view region);  // "" takes the region off

  float time_scale = 1;
  bool frozen = false;
  Color tint;
  Event<> OnEnd;  // a round is over, also of a looping animation

  bool Advance(float seconds);  // true when the figure looks different now
  void Paint(Painter& painter, Vec2 flip = {1, 1}) const;
  // Paints a figure among hundreds: from afar a picture of the moment does.
  void PaintSmall(Painter& painter, Vec2 flip) const;
  Rect Bounds() const;             // of all moments of what plays
  bool SolidAt(Vec2 point) const;  // the figure isn't transparent at the point now
  void CopyFrom(const FigurePlayer& other);
  ~FigurePlayer();
  FigurePlayer();

 private:
  void Begin(std::string_view animation, bool loop);
  void Draw(Vec2 flip, const std::function<void(const Ref<Texture>&, std::span<const Vertex>,
                                                std::span<const int>)>& sink) const;
  Ref<FigureData> data_;
  std::string animation_;
  float time_ = 0;
  bool loop_ = false;
  bool over_ = false;
  struct State;
  std::unique_ptr<State> state_;
};

// On a canvas.
class Figure : public Graphic {
 public:
  FigurePlayer player;
  std::string start_animation;
  bool start_loop = true;
  bool unscaled = false;  // plays on while the game's time stands still
  void Start() override;
  void Frame() override;
  void Paint(Painter& painter) override;
  Rect Area() const override;
  bool HitBy(Vec2 local) override;
  Vec2 NaturalSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  int painted_ = 0;
};

// In the world, sorted like a WorldSprite.
class WorldFigure : public WorldSprite {
 public:
  FigurePlayer player;
  std::string start_animation;
  bool start_loop = true;
  void Start() override;
  void Frame() override;
  void Paint(Painter& painter) override;
  Rect Area() const override;
  bool HitBy(Vec2 local) override;
  void CopyFrom(const Component& original) override;

 private:
  int painted_ = 0;
};

}  // namespace engine
