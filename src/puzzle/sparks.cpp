/*
 * Draws short-lived particles on a layer above the board. Callers add them to a list; while it
 * isn't empty, Frame drops the expired ones and asks for a redraw, and Paint works out position,
 * size and opacity from the age alone, so nothing is advanced between frames. The layer also moves
 * its parent node to shake the board, and now and then animates a bonus piece.
 */
#include "puzzle/sparks.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/ui/tween.h"
#include "puzzle/effects.h"
#include "puzzle/sweet_item.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(Sparks, Graphic)

namespace {

constexpr int kMost = 2000;
constexpr float kShake = 0.35f;  // seconds

}  // namespace

Ptr<Sparks> Sparks::Over(const Ptr<FieldBoard>& board) {
  if (const Node* layer = board->node()->Child("Sparks")) return layer->Get<Sparks>();
  Node* layer = Node::Create("Sparks", board->node());
  layer->SetScale(FieldBoard::squareWidth);
  return layer->Add<Sparks>();
}

void Sparks::Wake() {
  // Shakes are offsets from this position, so a board moved later would jump back here at the next
  // shake.
  rest = node()->parent()->position().xy();
  for (const char* picture : {"mote_blast", "mote_glow", "mote_wing", "score_0"}) {
    const auto sprite = Core::res()->Get<Sprite>(std::string("Puzzle/Effects/") + picture);
    if (!sprite) continue;
    sprite->texture->stays = true;  // keeps it in memory for the first use
    sprite->texture->Prefetch();
  }
}

void Sparks::AddSpark(Spark spark) {
  if (!spark.sprite || flying.Count() >= kMost) return;
  // A zero end size means that the size doesn't change.
  if (spark.to == Vec2()) spark.to = spark.from;
  spark.born = clock::Now() + spark.delay;
  flying.Add(std::move(spark));
}

void Sparks::Shake(float by, float delay) {
  // A weaker shake doesn't replace one that is running or still delayed; an equal or stronger one
  // restarts it.
  if (shaken > 0 && by < strength) return;
  strength = by;
  shaken = clock::Now() + delay;
}

void Sparks::UpdateBoardShake() {
  // The offset fades with the square of the remaining share, so halfway it is a quarter of the
  // strength. At the end it is 0, which puts the board exactly back at rest.
  const float age = float(clock::Now() - shaken) / kShake, left = std::max(0.f, 1 - age);
  if (age < 0) return;
  if (left == 0) shaken = 0;
  const Vec2 way{std::sin(age * 31), std::cos(age * 37)};
  node()->parent()->SetPosition(rest + way * (left * left * strength * FieldBoard::squareWidth));
}

void Sparks::Frame() {
  if (shaken > 0) UpdateBoardShake();
  if (clock::Now() > enlivened) WiggleOneBonusPiece();
  if (flying.empty()) return;
  const double now = clock::Now();
  // The redraw follows even when this empties the list, so the last particle disappears from the
  // screen.
  std::erase_if(flying, [now](const Spark& spark) { return now >= spark.born + spark.life; });
  behind::Redraw(node());
}

// Animates a random bonus piece from time to time.
void Sparks::WiggleOneBonusPiece() {
  constexpr double kRest = 0.6;
  enlivened = clock::Now() + kRest;
  const auto waiting = node()->parent()->Get<FieldBoard>()->GetAllExtaItems();
  if (waiting.empty()) return;
  const Ptr<SweetItem> piece = waiting[stirred++ % waiting.Count()];
  if (piece->falling || tween::IsRunning(piece->picture.get())) return;
  piece->PlayAnimation(SweetItem::Motion::kStir);
  effects::Glint(piece);
}

Vec2 Spark::At(float age) const {
  // With friction the distance from the starting speed approaches speed / drag: a drag of 2 stops
  // it at half the speed's value.
  const float way = drag > 0 ? (1 - std::exp(-drag * age)) / drag : age;
  return at + speed * way + pull * (age * age / 2);
}

void Sparks::Paint(Painter& painter) {
  const Matrix here = node()->ToWorld();
  const double now = clock::Now();
  for (const Spark& spark : flying) {
    const float age = float(now - spark.born), share = age / spark.life;
    if (age < 0 || share >= 1) continue;
    const float left = 1 - share, grown = 1 - left * left * left;
    Vec2 size = spark.from + (spark.to - spark.from) * grown;
    if (spark.flaps > 0) size.x *= 0.65f + 0.35f * std::cos(age * spark.flaps * 6.2832f);
    // With a hold of 0.6, the opacity stays full until 0.4 of the life is left, then falls evenly
    // to 0.
    const float strength = std::min(1.f, left / (1 - spark.hold));
    painter.SetMatrix(here * Matrix::Compose(spark.At(age), spark.turn + spark.spin * age, size));
    painter.SetTint(color_ * spark.color.Alpha(spark.color.a * strength));
    painter.SetColorEffect(spark.light ? ColorEffect::kLight : ColorEffect::kNormal);
    painter.Sprite(*spark.sprite, {-spark.hinge, -0.5f, 1, 1});
  }
}

}  // namespace ostravel
