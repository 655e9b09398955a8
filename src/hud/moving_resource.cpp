#include "hud/moving_resource.h"

#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "hud/panel_top.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(objMovingResource, UI, spineAni)

namespace {

int ResourceIndex(int code) {
  if (code >= Consts::ResourceCode::food && code <= Consts::ResourceCode::gold)
    return code - Consts::ResourceCode::food;
  return code >= 0 && code < 4 ? code : -1;
}

}  // namespace

void objMovingResource::SetInfo(Vec3 startPos, int code) {
  static constexpr const char* figures[] = {"fly_corn", "fly_tree", "fly_stone", "fly_gold"};
  mResourceCode = code;
  int index = ResourceIndex(code);
  spineAni->SetSpine("gui", index < 0 ? "fly_troops" : figures[index]);
  spineAni->PlayAnimation(index < 0 ? "on" : "fly", true);
  node()->SetParent(FindNode("Over"));
  node()->SetWorldPosition(startPos);
  node()->SetScale(random::Range(0.8f, 1.2f));
  SetVisible(spineAni, false);
  Run(Fly());
}

Sequence objMovingResource::Fly() {
  co_await Seconds(random::Range(0.f, 0.7f));
  SetVisible(spineAni, true);
  spineAni->node()->SetRotation(random::Range(0.f, 360.f));
  float angle = float(random::Range(0, 32)) * 3.14159265f / 16, far = random::Range(20.f, 100.f);
  Vec2 scattered = node()->position().xy() + Vec2{std::cos(angle), std::sin(angle)} * far;
  tween::Move(node(), scattered, 0.7f).Ease(Easing::kOutCubic);
  co_await Seconds(0.7f);
  auto top = PanelTop::instance;
  if (top) {
    int index = ResourceIndex(mResourceCode);
    Vec3 target =
        index < 0 ? top->txtPower->node()->WorldPosition() : top->ResourceImgPosition(index);
    tween::MoveWorld(node(), target.xy(), 0.4f).Ease(Easing::kInCirc);
    co_await Seconds(0.4f);
  }
  Core::res()->ReturnToPool(node());
}

}  // namespace ostravel
