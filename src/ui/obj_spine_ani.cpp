#include "ui/obj_spine_ani.h"

#include "engine/core/loop.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(objSpineAni, Root, animationName)

void objSpineAni::SetSpine(const std::string& folder, const std::string& name, bool) {
  Figure* f = figure();
  if (!f) return;
  f->player.SetData(Core::res()->Get<FigureData>("Animations/" + folder + "/" + name + "/" + name +
                                                 "_SkeletonData"));
  if (!skin.empty()) f->player.SetSkin(skin);
  if (!f->start_animation.empty()) f->player.Set(f->start_animation, f->start_loop);
}

void objSpineAni::PlayAnimation(const std::string& name, bool loop) {
  animationName = name;
  if (Figure* f = figure()) f->player.Set(name, loop);
}

float objSpineAni::PlayAnimation(const std::string& name, Handler callback) {
  PlayAnimation(name, false);
  aniCompleteCallback = std::move(callback);
  Figure* f = figure();
  float length = f && f->player.data() ? f->player.data()->Length(name) : 0;
  Core::time()->Invoke(Handler(this, [this] { aniCompleteCallback(); }), length);
  return length;
}

void objSpineAni::SkipToEnd() {
  if (Figure* f = figure()) f->player.SetTime(f->player.Length());
}

void objSpineAni::AddAnimation(const std::string& name, bool loop) {
  animationName = name;
  if (Figure* f = figure()) f->player.Queue(name, loop);
}

std::string objSpineAni::GetAnimationName() {
  if (animationName.empty() && figure()) animationName = figure()->start_animation;
  return animationName;
}

void objSpineAni::SetSkin(const std::string& name) {
  if (!name.empty()) skin = name;
  Figure* f = figure();
  if (!f) return;
  f->player.SetSkin(skin);
  f->player.Set(f->start_animation, f->start_loop);
}

void objSpineAni::SetAttachment(const std::string& slot, const std::string& attachment) {
  if (Figure* f = figure()) f->player.Attach(slot, attachment);
}

void objSpineAni::SetTimeScale(float scale) {
  renderer_scale = scale;
  if (Figure* f = figure()) f->player.time_scale = renderer_scale * state_scale;
}

void objSpineAni::SetSpeed(float scale) {
  state_scale = scale;
  SetTimeScale(renderer_scale);
}

void objSpineAni::SetFreeze(bool flag) {
  if (Figure* f = figure()) f->player.frozen = flag;
}

void objSpineAni::SetColor(Color color) {
  if (Figure* f = figure()) f->player.tint = color;
  loop::Redraw();
}

}  // namespace ostravel
