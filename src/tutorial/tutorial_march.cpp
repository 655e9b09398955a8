#include "tutorial/tutorial_march.h"

#include <cmath>

#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/march_object.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/troop_codes.h"

namespace ostravel {

FIELDS(TutorialMarch, Root)

namespace {

constexpr float kSize = 0.6f;  // of the figures, relative to the castles

// A part of the troops, with a dragon of its own.
Ref<MarchObject> SampleArmy(int index) {
  static const std::vector<int> troops[] = {
      {Consts::TroopCode::crusader, Consts::TroopCode::sniper, Consts::TroopCode::ironcavalry},
      {Consts::TroopCode::crusader},
      {Consts::TroopCode::sniper},
      {Consts::TroopCode::ironcavalry},
      {Consts::TroopCode::crusader, Consts::TroopCode::ironcavalry}};
  auto army = Make<MarchObject>();
  const int kind = index % 5;
  if (kind >= 0)
    for (int code : troops[kind]) army->troops.Add(Make<TroopsData>(code, 1));
  army->drago = Make<DragoData>();
  for (int i = 0; i < 3; i++) {
    auto part = Make<DragoPartsData>();
    part->attr = kind;
    army->drago->parts.Add(part);
  }
  return army;
}

}  // namespace

// --- sound

void TutorialMarchObj::PlaySound(const std::string& key) {
  if (muted || (sfx && sfx->clip && sfx->clip->name == key)) return;
  StopSound();
  sfx = Core::sound()->Effect(key, 1, true);
}

void TutorialMarchObj::StopSound() {
  if (sfx) Core::sound()->StopEffect(std::exchange(sfx, nullptr), true);
}

// --- geometry

TutorialMarch::Facing::Facing(Vec2 way) {
  constexpr float kDegrees = 57.29578f;
  const float turn = std::fmod(std::atan2(way.y, way.x) * kDegrees - 90 + 360, 360.f);
  direction = int(std::nearbyint((360 - turn) / 45)) * 45 % 360;
  rotation = turn > 180 ? turn - 360 : turn;
}

TutorialMarch::Facing TutorialMarch::Facing::Back() const {
  Facing back = *this;
  back.rotation += 180;
  back.direction = (direction + 180) % 360;
  return back;
}

// A point on the way around the castle in the middle, so that no march goes through it.
Vec2 TutorialMarch::StopPointBypassingCastle(Vec2 from, Vec2 target) {
  constexpr float kShare = 0.8f;
  const float a = from.Length(), b = target.Length();
  const float cosine = a * b > 0 ? (from.x * target.x + from.y * target.y) / (a * b) : 1;
  const float angle = std::acos(std::clamp(cosine, -1.f, 1.f)), sine = std::sin(angle);
  if (sine < 0.01f) return from + (target - from) * kShare;  // both ways around are equally long
  const Vec2 way = from * (std::sin((1 - kShare) * angle) / (a * sine)) +
                   target * (std::sin(kShare * angle) / (b * sine));
  return way * (a + (b - a) * kShare);
}

// --- figures

Ptr<MarchTroop> TutorialMarch::AddTroop(const std::string& figures, int index, Vec2 at,
                                        Facing facing) {
  auto troop = Ptr<MarchTroop>(Core::res()->Instant(figures, Ptr<Node>(node()))->Get<MarchTroop>());
  troop->node()->SetPosition(at);
  troop->node()->SetScale(kSize);
  troop->enableSetTroops = true;
  troop->SetTroops(SampleArmy(index), -1);
  troop->SetOrder(LabelTile::SortOrderOf(DrawingRowAt(at.y)));
  troop->SetRotate(facing.rotation, facing.direction);
  return troop;
}

namespace {

constexpr float kGate = 0.5f;  // seconds until all figures have left the castle

void Walk(const Ptr<MarchTroop>& troop, Vec2 to, float seconds) {
  tween::Move(troop->node(), to, seconds).Ease(Easing::kInSine);
}

void Leave(const Ptr<MarchTroop>& troop) { tween::Scale(troop->node(), 0.05f, kGate).Reverse(); }

void ShrinkIntoGate(const Ptr<MarchTroop>& troop, float arrivesAfter) {
  tween::Scale(troop->node(), 0.05f, kGate).Delay(arrivesAfter - kGate);
}

}  // namespace

// --- marches

TutorialMarch::March TutorialMarch::AddMarchSoundPlayer(bool muted) {
  auto march = Make<TutorialMarchObj>();
  march->muted = muted;
  marches.Add(march);
  return march;
}

void TutorialMarch::StopInPlace() {
  StopSequences();
  for (auto& troop : node()->AllHereOrBelow<MarchTroop>()) tween::Kill(troop->node());
  StopMarchSounds();
}

void TutorialMarch::StopMarchSounds() {
  for (auto& march : std::exchange(marches, {})) march->StopSound();
}

// Of many marches, only every third has a sound.
void TutorialMarch::AttackMarch(Vec2 from, Vec2 to, float moveTime, float attackTime,
                                int marchIdx) {
  if (cntMarch == 0) Core::sound()->Effect("osv_effect_watchtower_click");
  auto march = AddMarchSoundPlayer(cntMarch++ % 3 != 0);
  Run(AttackAndReturn(march, from, to, moveTime, attackTime, marchIdx));
}

Sequence TutorialMarch::AttackAndReturn(March march, Vec2 from, Vec2 to, float moveTime,
                                        float attackTime, int index) {
  const Vec2 stop = StopPointBypassingCastle(from, to);
  const Facing there(stop - from), against(to - stop);
  auto troop = AddTroop("MarchBattle", index, from, there);
  Leave(troop);
  Walk(troop, stop, moveTime);
  march->PlaySound("osv_effect_march_monster");
  co_await Seconds(moveTime);

  march->PlaySound("osv_effect_monster_click");
  troop->node()->SetActive(false);
  auto fight = AddTroop("MarchAttack", index, stop, against);
  co_await Seconds(attackTime);

  march->PlaySound("osv_effect_march_gathering");
  fight->node()->Destroy();
  troop->node()->SetActive(true);
  const Facing back = there.Back();
  troop->SetRotate(back.rotation, back.direction);
  Walk(troop, from, moveTime);
  ShrinkIntoGate(troop, moveTime);
  co_await Seconds(moveTime);

  march->StopSound();
  troop->node()->Destroy();
}

void TutorialMarch::MoveMarch(Vec2 from, Vec2 to, float duration) { Run(Move(from, to, duration)); }

Sequence TutorialMarch::Move(Vec2 from, Vec2 to, float duration) {
  auto troop = AddTroop("MarchBattle", random::Range(0, 5), from, Facing(to - from));
  Leave(troop);
  Walk(troop, to, duration);
  ShrinkIntoGate(troop, duration);
  co_await Seconds(duration);
  troop->node()->Destroy();
}

void TutorialMarch::RallyMarch(Vec2 from, Vec2 to, float moveTime, float attackTime,
                               List<Vec2> homes) {
  auto march = AddMarchSoundPlayer(false);
  Run(Rally(march, from, to, moveTime));
  for (int i = 0; i < homes.Count(); i++) Run(Join(march, homes[i], to, moveTime, attackTime, i));
}

Sequence TutorialMarch::Rally(March march, Vec2 from, Vec2 to, float duration) {
  auto troop = AddTroop("MarchRally", 0, from, Facing(to - from));
  Leave(troop);
  Walk(troop, StopPointBypassingCastle(from, to), duration);
  march->PlaySound("osv_effect_march_attack");
  co_await Seconds(duration);
  troop->node()->Destroy();
}

// Marches that join a fight surround the enemy.
Sequence TutorialMarch::Join(March march, Vec2 home, Vec2 to, float moveTime, float attackTime,
                             int index) {
  static const Vec2 around[] = {{-100, 0}, {-80, 80}, {0, 100}, {80, 80}, {100, 0}, {0, -100}};
  co_await Seconds(moveTime);
  const Vec2 side = index < int(std::size(around)) ? around[index] : Vec2();
  auto fight = AddTroop("MarchAttack", index, to + side, Facing(-side));
  march->PlaySound("osv_effect_battle_kingdom");
  co_await Seconds(attackTime);

  fight->node()->Destroy();
  auto troop = AddTroop("MarchBattle", index, to + side, Facing(home - to));
  Walk(troop, home, moveTime);
  ShrinkIntoGate(troop, moveTime);
  march->PlaySound("osv_effect_march_monster");
  co_await Seconds(moveTime);

  march->StopSound();
  troop->node()->Destroy();
}

}  // namespace ostravel
