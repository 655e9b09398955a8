#include "ui/flying.h"

#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "hud/panel_top.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(objMovingResource, UI, spineAni)
FIELDS(FloatingText, UI, desc, targetY, duration)

namespace {

constexpr float kDrift = 50;

int Index(int code) {
  if (code >= 10100001 && code <= 10100004) return code - 10100001;
  return code >= 0 && code < 4 ? code : -1;
}

}  // namespace

void objMovingResource::SetInfo(Vec3 startPos, int code) {
  static constexpr const char* figures[] = {"fly_corn", "fly_tree", "fly_stone", "fly_gold"};
  mResourceCode = code;
  int index = Index(code);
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
  auto top = Core::ui()->top;
  if (top) {
    int index = Index(mResourceCode);
    Vec3 target =
        index < 0 ? top->txtPower->node()->WorldPosition() : top->ResourceImgPosition(index);
    tween::MoveWorld(node(), target.xy(), 0.4f).Ease(Easing::kInCirc);
    co_await Seconds(0.4f);
  }
  Core::res()->ReturnToPool(node());
}

void FloatingText::Show(const Ptr<Text>& beside, int64_t diff) {
  if (!beside || diff == 0 || !beside->node()->ActiveInTree()) return;
  auto text = Core::res()->Instant<FloatingText>(beside->node());
  // The amount stays readable: the change floats at its right, or below where there is no room.
  constexpr float kBelow = -48;
  float wide = text->node()->size().x, half = beside->PreferredWidth() / 2;
  bool room = beside->node()->size().x / 2 >= half + wide;
  Vec2 start{room ? half + wide / 2 : 0, room ? kDrift / 2 : kBelow};
  if (diff > 0) start.y -= kDrift;
  text->node()->SetPosition(start);
  text->SetText(diff);
}

void FloatingText::SetText(int64_t diff) {
  std::string amount = Common::ConvertResourceToString(diff > 0 ? diff : -diff);
  if (diff > 0) return Drift("+ " + amount, {0, 1, 0}, kDrift);
  Drift("- " + amount, {1, 0.92f, 0.016f}, -kDrift);
}

void FloatingText::SetTimeText(int64_t seconds) {
  Drift("- " + Common::ConvertSecToShortString(seconds), {1, 0.92f, 0.016f}, -kDrift);
}

void FloatingText::Drift(const std::string& text, Color color, float way) {
  targetY = way;
  UI::SetText(desc, text);
  desc->SetColor(color);
  SetActive(true);
  tween::Move(node(), node()->position().xy() + Vec2{0, targetY}, duration).Ease(Easing::kLinear);
  tween::Fade(node(), 0, duration)
      .Ease(Easing::kInQuad)
      .Then(Handler(this, &FloatingText::DestroyText));
}

}  // namespace ostravel
