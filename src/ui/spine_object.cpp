#include "ui/spine_object.h"

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/draw/ahead.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(SpineObject, Root)

FigurePlayer* SpineObject::player() const {
  auto* figure = node()->Get<WorldFigure>();
  return figure ? &figure->player : nullptr;
}

void SpineObject::Load(const std::string& path, const std::string& code, int /*count*/,
                       const std::string& skin) {
  if (code == currentCode) return;
  currentCode = code;
  currentAnim.clear();
  auto* figure = node()->GetOrAdd<WorldFigure>();
  figure->player.SetData(Core::res()->Get<FigureData>("Animations/" + path + "/" + code + "/" +
                                                      code + "_SkeletonData"));
  ahead::Prefetch(figure->player.data());
  figure->player.SetSkin(skin);
  if (!figure->start_animation.empty())
    figure->player.Set(figure->start_animation, figure->start_loop);
}

void SpineObject::Play(const std::string& anim) {
  auto* figure = node()->Get<WorldFigure>();
  if (!figure || !figure->player.data() || anim == currentAnim) return;
  currentAnim = anim;
  figure->player.Set(anim, figure->start_loop);
}

float SpineObject::PlayOnce(const std::string& anim, Handler callback) {
  FigurePlayer* p = player();
  if (!p || !p->data() || anim == currentAnim || !p->data()->Has(anim)) return 0;
  Play(anim);
  p->OnEnd.Add(Handler(this, [this, callback] {
    if (node()->destroyed()) return;
    node()->Destroy();
    callback();
  }));
  return p->Length();
}

void SpineObject::RandomPlay() {
  if (FigurePlayer* p = player(); p && p->data()) p->SetTime(random::Range(0.f, p->Length()));
}

std::string SpineObject::GetAnim() {
  if (FigurePlayer* p = player(); currentAnim.empty() && p) currentAnim = p->animation();
  return currentAnim;
}

std::string SpineObject::GetFirstAnim() const {
  FigurePlayer* p = player();
  auto all = p && p->data() ? p->data()->Animations() : List<std::string>();
  return all.empty() ? "" : all[0];
}

std::string SpineObject::GetSkeletonDataName() const {
  FigurePlayer* p = player();
  return p && p->data() ? p->data()->name : "";
}

void SpineObject::SetAttachment(const std::string& slot, const std::string& attachment) {
  if (FigurePlayer* p = player()) p->Attach(slot, attachment);
}

void SpineObject::SetColor(Color color) {
  if (FigurePlayer* p = player()) p->tint = color;
  loop::Redraw();
}

}  // namespace ostravel
