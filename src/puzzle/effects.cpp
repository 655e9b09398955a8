// Particle effects. They use random numbers of their own, so that they never influence the board.
#include "puzzle/effects.h"

#include <random>

#include "puzzle/level_manager.h"
#include "puzzle/sparks.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

struct Tones {
  Color body, light;
};

// The colours of the particles: apple, star, pear, grapes, sapphire, amber, and colourless pieces.
const Tones& TonesOf(int color) {
  static const Tones tones[] = {
      {Color::Rgb(0xe8453f), Color::Rgb(0xff9a86)}, {Color::Rgb(0xffc62e), Color::Rgb(0xffe97a)},
      {Color::Rgb(0x66c83f), Color::Rgb(0xc6f07c)}, {Color::Rgb(0xa35ee8), Color::Rgb(0xd9a8ff)},
      {Color::Rgb(0x3f9af2), Color::Rgb(0xa8e4ff)}, {Color::Rgb(0xff8e38), Color::Rgb(0xffd08a)},
      {Color::Rgb(0xd8d0e8), Color::Rgb(0xffffff)}};
  return tones[color >= 0 && color < 6 ? color : 6];
}

constexpr bool IsFruit(int color) { return color == 0 || color == 2 || color == 3; }

float RandomBetween(float from, float to) {
  static std::minstd_rand source;
  return std::uniform_real_distribution(from, to)(source);
}

Vec2 DirectionOf(float degrees) {
  const float angle = degrees * 3.14159265f / 180;
  return {std::cos(angle), std::sin(angle)};
}

Ref<Sprite> EffectSprite(const std::string& name) {
  return Core::res()->Get<Sprite>("Puzzle/Effects/mote_" + name);
}

Vec2 CellPosition(const Square& square) { return square.place() / FieldBoard::squareWidth; }

// --- shared parts

void AddGlow(Sparks& layer, Vec2 at, float size, Color color, float life, float delay = 0) {
  layer.AddSpark({.sprite = EffectSprite("glow"),
                  .at = at,
                  .from = Vec2{size, size} * 0.6f,
                  .to = {size, size},
                  .color = color,
                  .life = life,
                  .delay = delay});
}

void AddRing(Sparks& layer, Vec2 at, float size, Color color, float life, float delay = 0) {
  layer.AddSpark({.sprite = EffectSprite("ring"),
                  .at = at,
                  .from = Vec2{size, size} * 0.25f,
                  .to = {size, size},
                  .color = color,
                  .life = life,
                  .delay = delay});
}

void AddTwinkle(Sparks& layer, Vec2 at, Vec2 speed, float size, Color color, float delay = 0) {
  layer.AddSpark({.sprite = EffectSprite("spark"),
                  .at = at,
                  .speed = speed,
                  .drag = 3,
                  .from = {size, size},
                  .to = Vec2{size, size} * 0.2f,
                  .turn = RandomBetween(0, 45),
                  .spin = RandomBetween(-120, 120),
                  .color = color,
                  .life = RandomBetween(0.35f, 0.6f),
                  .delay = delay,
                  .hold = 0.4f});
}

void AddTwinkles(Sparks& layer, Vec2 at, int count, float speed, Color color, float delay = 0) {
  for (int i = 0; i < count; i++) {
    const Vec2 way = DirectionOf(RandomBetween(0, 360));
    AddTwinkle(layer, at + way * 0.2f, way * RandomBetween(speed * 0.4f, speed),
               RandomBetween(0.2f, 0.42f), color, delay);
  }
}

// Throws falling particles, such as juice or splinters.
void AddDebris(Sparks& layer, Vec2 at, int count, float speed, int color, float delay = 0) {
  const Ref<Sprite> bit = EffectSprite(IsFruit(color) ? "drop" : "shard");
  for (int i = 0; i < count; i++) {
    const Vec2 way = DirectionOf(RandomBetween(0, 360));
    const float size = RandomBetween(0.17f, 0.36f);
    layer.AddSpark({.sprite = bit,
                    .at = at + way * 0.15f,
                    .speed = way * RandomBetween(speed * 0.4f, speed) + Vec2{0, speed * 0.35f},
                    .pull = {0, -16},
                    .drag = 1.5f,
                    .from = {size, size},
                    .to = Vec2{size, size} * 0.5f,
                    .turn = RandomBetween(0, 360),
                    .spin = RandomBetween(-500, 500),
                    .color = TonesOf(color).body,
                    .life = RandomBetween(0.4f, 0.6f),
                    .delay = delay,
                    .hold = 0.6f,
                    .light = false});
  }
}

void AddBlast(Sparks& layer, Vec2 at, float size, float delay) {
  AddGlow(layer, at, size * 1.7f, Color::Rgb(0xffb52e), 0.45f, delay);
  for (int i = 0; i < 9; i++) {
    const Vec2 way = DirectionOf(float(i) * 40 + RandomBetween(-15, 15));
    const float puff = size * RandomBetween(0.22f, 0.36f);
    layer.AddSpark({.sprite = EffectSprite("puff"),
                    .at = at + way * (size * 0.12f),
                    .speed = way * RandomBetween(size * 1.1f, size * 1.9f),
                    .pull = {0, 1},
                    .drag = 4,
                    .from = Vec2{puff, puff} * 0.5f,
                    .to = {puff, puff},
                    .spin = RandomBetween(-60, 60),
                    .life = RandomBetween(0.5f, 0.75f),
                    .delay = delay,
                    .hold = 0.35f,
                    .light = false});
  }
  layer.AddSpark({.sprite = EffectSprite("blast"),
                  .at = at,
                  .from = Vec2{size, size} * 0.35f,
                  .to = {size, size},
                  .turn = RandomBetween(0, 30),
                  .spin = 40,
                  .life = 0.32f,
                  .delay = delay,
                  .hold = 0.5f,
                  .light = false});
  AddRing(layer, at, size * 1.35f, Color::Rgb(0xfff0b0), 0.4f, delay);
  AddTwinkles(layer, at, 10, size * 3, Color::Rgb(0xffe08a), delay);
}

// A particle that flies along a curve and arrives after `seconds`.
Spark FlyingSpark(Vec2 from, Vec2 over, Vec2 to, float seconds) {
  return {.at = from,
          .speed = (over - from) * (2 / seconds),
          .pull = (from - over * 2 + to) * (2 / (seconds * seconds)),
          .life = seconds,
          .hold = 0.95f};
}

void AddTail(Sparks& layer, const Spark& head, int count, float size, Color color) {
  for (int i = 1; i < count; i++) {
    const float when = head.life * float(i) / float(count);
    const Vec2 aside{RandomBetween(-0.12f, 0.12f), RandomBetween(-0.12f, 0.12f)};
    AddTwinkle(layer, head.At(when) + aside, aside * 4, size * RandomBetween(0.5f, 1), color, when);
  }
}

}  // namespace

// --- pieces

void effects::Burst(const Ptr<SweetItem>& piece) {
  Sparks& layer = *Sparks::Over(piece->field);
  // A piece that is still falling in may be above the board's edge.
  const bool inside = piece->field->SquareAt(piece->place()) != nullptr;
  const Vec2 at = inside ? piece->place() / FieldBoard::squareWidth : CellPosition(*piece->square);
  const Tones& tones = TonesOf(piece->color());
  layer.AddSpark({.sprite = piece->picture->Get<Image>()->sprite(),
                  .at = at,
                  .from = {1, 1},
                  .to = {1.4f, 1.4f},
                  .life = 0.2f});
  layer.AddSpark({.sprite = EffectSprite("splash"),
                  .at = at,
                  .from = {0.5f, 0.5f},
                  .to = {1.35f, 1.35f},
                  .turn = RandomBetween(0, 360),
                  .color = tones.body,
                  .life = 0.26f,
                  .hold = 0.2f,
                  .light = false});
  AddGlow(layer, at, 1.6f, tones.body, 0.25f);
  const int waves = std::min(LevelManager::THIS->comboCount, 6);  // stronger in later waves
  AddDebris(layer, at, 6 + waves, 5.5f + float(waves) * 0.5f, piece->color());
  if (waves > 2) layer.Shake(0.015f * float(waves));
  AddTwinkles(layer, at, 3, 4, tones.light);
}

void effects::FlashAroundNewPiece(const Ptr<SweetItem>& piece) {
  Sparks& layer = *Sparks::Over(piece->field);
  const Vec2 at = piece->place() / FieldBoard::squareWidth;
  const Color light = TonesOf(piece->color()).light;
  AddGlow(layer, at, 2, light, 0.5f);
  AddRing(layer, at, 1.8f, light, 0.45f);
  AddTwinkles(layer, at, 8, 4, light);
}

void effects::Glint(const Ptr<SweetItem>& piece) {
  const Vec2 at = piece->place() / FieldBoard::squareWidth +
                  Vec2{RandomBetween(-0.3f, 0.3f), RandomBetween(0, 0.35f)};
  Sparks::Over(piece->field)
      ->AddSpark({.sprite = EffectSprite("spark"),
                  .at = at,
                  .from = {0.1f, 0.1f},
                  .to = {0.55f, 0.55f},
                  .spin = 90,
                  .life = 0.6f});
}

void effects::Score(const Ptr<Square>& square, int64_t damage, int color) {
  if (damage <= 0) return;
  constexpr float kHigh = 0.4f, kWide = kHigh * 60 / 78, kStep = 0.21f, kRoom = 1;
  const std::vector<char32_t> signs = Characters(Common::ConvertCommaNumber(damage));
  auto isDigit = [](char32_t sign) { return sign >= '0' && sign <= '9'; };
  auto step = [&](char32_t sign) { return isDigit(sign) ? kStep : kStep * 0.55f; };
  float all = 0;
  for (const char32_t sign : signs) all += step(sign);
  const float scale = std::min(1.f, kRoom / all);
  const Vec2 size = Vec2{kWide, kHigh} * scale;
  Sparks& layer = *Sparks::Over(square->field);
  Vec2 at = CellPosition(*square) + Vec2{-all * scale / 2, 0.1f};
  for (const char32_t sign : signs) {
    const Vec2 half{step(sign) * scale / 2, 0};
    at += half * 2;
    const std::string name = isDigit(sign) ? std::string(1, char(sign))
                             : sign == ',' ? "comma"
                             : sign == '.' ? "point"
                                           : "";
    if (name.empty()) continue;  // some languages have a space between thousands
    layer.AddSpark({.sprite = Core::res()->Get<Sprite>("Puzzle/Effects/score_" + name),
                    .at = at - half,
                    .speed = {0, 1.6f},
                    .drag = 3,
                    .from = size * 0.4f,
                    .to = size,
                    .color = TonesOf(color).light,
                    .life = 0.55f,
                    .delay = 0.05f,
                    .hold = 0.6f,
                    .light = false});
  }
}

// --- bonus pieces

void effects::Stripe(const Ptr<Square>& from, bool horizontal, int color) {
  Sparks& layer = *Sparks::Over(from->field);
  const FieldData& data = *from->field->fieldData;
  const Vec2 at = CellPosition(*from);
  const Tones& tones = TonesOf(color);
  const float before = 0.5f + float(horizontal ? from->col : from->row);
  const float all = float(horizontal ? data.maxCols : data.maxRows);
  for (const bool back : {true, false}) {
    const float length = back ? before : all - before;
    const float turn = horizontal ? (back ? 180.f : 0.f) : back ? 90.f : -90.f;
    const Vec2 way = DirectionOf(turn);
    constexpr float kFlight = 0.26f;
    for (const auto& [width, tint] :
         {std::pair{1.9f, tones.body}, {1.1f, tones.light}, {0.6f, Color()}})
      layer.AddSpark({.sprite = EffectSprite("beam"),
                      .at = at - way * 0.5f,
                      .from = {1, width * 0.5f},
                      .to = {length + 1, width},
                      .turn = turn,
                      .color = tint,
                      .life = 0.4f,
                      .hold = 0.3f,
                      .hinge = 0});
    layer.AddSpark({.sprite = EffectSprite("dart"),
                    .at = at,
                    .speed = way * (length / kFlight),
                    .from = {0.8f, 0.8f},
                    .turn = turn,
                    .life = kFlight,
                    .hold = 0.8f,
                    .light = false});
    for (float i = 0.4f; i < length; i += 0.4f)
      AddTwinkle(layer, at + way * i + Vec2{way.y, way.x} * RandomBetween(-0.3f, 0.3f),
                 way * RandomBetween(0.5f, 3), RandomBetween(0.2f, 0.45f), tones.light,
                 kFlight * i / length);
  }
  AddGlow(layer, at, 1.8f, tones.body, 0.3f);
  layer.Shake(0.04f);
}

void effects::Explosion(const Ptr<Square>& middle) {
  constexpr float kFuse = 0.35f;
  Sparks& layer = *Sparks::Over(middle->field);
  const Vec2 at = CellPosition(*middle);
  if (middle->item) middle->item->PlayAnimation(SweetItem::Motion::kSwell);
  for (int i = 0; i < 10; i++) {  // the glow gathers first
    const Vec2 way = DirectionOf(float(i) * 36 + RandomBetween(-10, 10));
    layer.AddSpark({.sprite = EffectSprite("spark"),
                    .at = at + way * 1.4f,
                    .speed = way * -4,
                    .from = {0.15f, 0.15f},
                    .to = {0.4f, 0.4f},
                    .color = Color::Rgb(0xffe08a),
                    .life = kFuse - 0.02f,
                    .hold = 0.7f});
  }
  AddGlow(layer, at, 2.2f, Color::Rgb(0xffd34a), kFuse);
  AddBlast(layer, at, 3.6f, kFuse);
  layer.Shake(0.12f, kFuse);
}

void effects::Lightning(const Ptr<Square>& from, const Ptr<Square>& to) {
  Sparks& layer = *Sparks::Over(from->field);
  const Vec2 start = CellPosition(*from), end = CellPosition(*to), way = end - start;
  const Tones& tones = TonesOf(to->item ? to->item->color() : -1);
  const int count = 2 + int(way.Length() * 0.9f);
  for (const float delay : {0.f, 0.08f}) {
    Vec2 at = start;
    for (int i = 1; i <= count; i++) {
      const float bend = i < count ? RandomBetween(-0.28f, 0.28f) : 0;
      const Vec2 next = start + way * (float(i) / float(count)) +
                        Vec2{-way.y, way.x} * (bend / std::max(1.f, way.Length()));
      const Vec2 step = next - at;
      const float turn = std::atan2(step.y, step.x) * 57.29578f, length = step.Length() * 1.4f;
      for (const auto& [width, tint] : {std::pair{0.6f, tones.body.Alpha(0.7f)}, {0.28f, Color()}})
        layer.AddSpark({.sprite = EffectSprite("beam"),
                        .at = at - step * 0.2f,
                        .from = {length, width},
                        .to = {length, width * 0.5f},
                        .turn = turn,
                        .color = tint,
                        .life = 0.2f,
                        .delay = delay,
                        .hold = 0.4f,
                        .hinge = 0});
      at = next;
    }
  }
  AddGlow(layer, start, 1.5f, tones.light.Alpha(0.5f), 0.25f);
  AddGlow(layer, end, 2, tones.light, 0.3f);
  AddRing(layer, end, 1.4f, Color(), 0.3f);
}

void effects::Wings(const Ptr<SweetItem>& piece, ItemsTypes carried, const Ptr<Square>& to,
                    float seconds) {
  Sparks& layer = *Sparks::Over(piece->field);
  const Vec2 start = piece->place() / FieldBoard::squareWidth, end = CellPosition(*to);
  const Vec2 over = (start + end) * 0.5f +
                    Vec2{RandomBetween(1.2f, 2.4f) * (RandomBetween(-1, 1) < 0 ? -1.f : 1.f), 2.2f};
  Spark flyer = FlyingSpark(start, over, end, seconds);
  flyer.light = false;
  AddTail(layer, flyer, 14, 0.36f, TonesOf(piece->COLOR).light);
  for (const float side : {1.f, -1.f}) {
    Spark wing = flyer;
    wing.sprite = EffectSprite("wing");
    wing.from = Vec2{side, 1} * 1.1f, wing.to = Vec2{side, 1} * 1.35f;
    wing.flaps = 9;
    layer.AddSpark(std::move(wing));
  }
  flyer.sprite = Core::res()->Get<Sprite>(SweetItem::SpriteOf(carried, piece->COLOR));
  flyer.from = {0.74f, 0.74f}, flyer.to = {0.9f, 0.9f};
  layer.AddSpark(std::move(flyer));
  AddRing(layer, end, 1.8f, TonesOf(piece->COLOR).light, 0.35f, seconds);
}

// --- boosts, and the finale after a victory

void effects::Boost(const Ptr<Square>& middle, bool area) {
  constexpr float kFuse = 0.35f;
  Sparks& layer = *Sparks::Over(middle->field);
  const Vec2 at = CellPosition(*middle);
  if (area)
    layer.AddSpark({.sprite = EffectSprite("bomb"),
                    .at = at + Vec2{0, 2},
                    .pull = {0, -4 / (kFuse * kFuse)},
                    .from = {1.5f, 1.5f},
                    .turn = -30,
                    .spin = 90,
                    .life = kFuse,
                    .hold = 0.95f,
                    .light = false});
  else  // a hammer
    layer.AddSpark({.sprite = EffectSprite("hammer"),
                    .at = at + Vec2{0.9f, 0.9f},
                    .speed = {-0.5f, 1.2f},
                    .pull = {-4, -28},
                    .from = {1.6f, 1.6f},
                    .to = {2, 2},
                    .turn = -50,
                    .spin = 240,
                    .life = kFuse + 0.05f,
                    .hold = 0.9f,
                    .light = false});
  AddBlast(layer, at, area ? 3.6f : 1.8f, kFuse);
  layer.Shake(area ? 0.14f : 0.06f, kFuse);
}

void effects::Trail(Vec3 from, const Ptr<Square>& to, float seconds) {
  Sparks& layer = *Sparks::Over(to->field);
  const Vec2 start = layer.node()->FromWorld() * from.xy(), end = CellPosition(*to);
  const Color gold = Color::Rgb(0xffd34a);
  Spark head =
      FlyingSpark(start, (start + end) * 0.5f + Vec2{0, RandomBetween(2, 5)}, end, seconds);
  AddTail(layer, head, 40, 0.6f, gold);
  for (const auto& [name, size, tint] :
       {std::tuple{"glow", 2.2f, gold}, {"spark", 1.2f, Color()}}) {
    Spark light = head;
    light.sprite = EffectSprite(name);
    light.from = {size, size}, light.color = tint, light.spin = 300;
    layer.AddSpark(std::move(light));
  }
  AddRing(layer, end, 2, gold, 0.4f, seconds);
  AddTwinkles(layer, end, 8, 4, gold, seconds);
}

// --- the monster

void effects::MonsterDeath(Vec3 monster) {
  const Ptr<FieldBoard> board = LevelManager::THIS->field();
  if (!board) return;
  Sparks& layer = *Sparks::Over(board);
  const Vec2 at = layer.node()->FromWorld() * monster.xy();
  constexpr float kBeat = 0.12f;
  for (int i = 0; i < 5; i++)
    AddBlast(layer, at + Vec2{RandomBetween(-1.5f, 1.5f), RandomBetween(-2.2f, 1.8f)},
             RandomBetween(1.6f, 2.6f), kBeat * float(i));
  AddBlast(layer, at, 6, kBeat * 5);
  layer.Shake(0.16f, kBeat * 5);
  ScatterCoins(monster, 40);
}

void effects::ScatterCoins(Vec3 from, int count) {
  const Ptr<FieldBoard> board = LevelManager::THIS->field();
  if (!board) return;
  Sparks& layer = *Sparks::Over(board);
  const Vec2 at = layer.node()->FromWorld() * from.xy();
  const float delay = count > 10 ? 0.6f : 0;  // out of the smoke
  for (int i = 0; i < count; i++) {
    const float size = RandomBetween(0.4f, 0.6f);
    layer.AddSpark({.sprite = EffectSprite("coin"),
                    .at = at,
                    .speed = {RandomBetween(-4.5f, 4.5f), RandomBetween(5, 12)},
                    .pull = {0, -20},
                    .from = {size, size},
                    .turn = RandomBetween(-20, 20),
                    .spin = RandomBetween(-200, 200),
                    .life = RandomBetween(0.9f, 1.2f),
                    .delay = delay + RandomBetween(0, 0.12f),
                    .hold = 0.85f,
                    .light = false,
                    .flaps = RandomBetween(1.5f, 3)});
  }
  AddTwinkles(layer, at, count / 2, 6, Color::Rgb(0xffe08a), delay);
}

}  // namespace ostravel
