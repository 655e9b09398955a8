// The kinds of cells, pieces and goals, with the numbers that level files use.
#pragma once

#include "engine/core/fields.h"

namespace ostravel {

namespace Consts {
struct Puzzle_Attribute {
  static constexpr int fire = 1, aqua = 2, light = 3, terra = 4, dark = 5;
};
}  // namespace Consts

enum class SquareTypes : int32_t {
  NONE,  // no cell
  EmptySquare,
  SugarSquare,
  WireBlock,
  SolidBlock,
  ThrivingBlock,
  JellyBlock,
  SpiralBlock,
  UndestrBlock,
  BigBlock,
  Marshmello,
  ChocoSpread,
};

enum class ItemsTypes : int32_t {
  NONE,  // an ordinary coloured piece
  MULTICOLOR,
  MARMALADE,
  PACKAGE,
  VERTICAL_STRIPED,
  HORIZONTAL_STRIPED,
  INGREDIENT,
  SPIRAL,
  TimeBomb,
};
// Whether a piece of this kind has an effect when it is destroyed.
constexpr bool IsBonus(ItemsTypes type) {
  return type >= ItemsTypes::MULTICOLOR && type <= ItemsTypes::HORIZONTAL_STRIPED;
}
// The name of a kind, which is also the name of its template.
constexpr const char* NameOf(ItemsTypes type) {
  constexpr const char* names[] = {"Item",       "MULTICOLOR",       "MARMALADE",
                                   "PACKAGE",    "VERTICAL_STRIPED", "HORIZONTAL_STRIPED",
                                   "INGREDIENT", "SPIRAL",           "TimeBomb"};
  return names[int(type)];
}
constexpr bool IsStriped(ItemsTypes type) {
  return type == ItemsTypes::VERTICAL_STRIPED || type == ItemsTypes::HORIZONTAL_STRIPED;
}

enum class LIMIT : int32_t { MOVES, TIME };

enum class GameState : int32_t {
  Map,
  PrepareGame,
  RegenLevel,
  Tutorial,
  Pause,
  Playing,
  PreFailed,
  GameOver,
  ChangeSubLevel,
  PreWinAnimations,
  Win,
  WaitForPopup,
  WaitAfterClose,
  BlockedGame,
  BombFailed,
};

enum class BoostType : int32_t {
  ExtraMoves,
  Packages,
  Stripes,
  ExtraTime,
  Bomb,
  MulticolorCandy,
  FreeMove,
  ExplodeArea,
  Marmalade,
  None,
};

enum class CollectingTypes : int32_t { Destroy, ReachBottom, Spread, Clear };
enum class SetCount : int32_t { Manually, FromLevel };

}  // namespace ostravel

// Level files store these kinds as whole numbers.
namespace engine::detail {
template <>
struct TypeOf<ostravel::SquareTypes> : Plain<Kind::kInt> {};
template <>
struct TypeOf<ostravel::ItemsTypes> : Plain<Kind::kInt> {};
template <>
struct TypeOf<ostravel::LIMIT> : Plain<Kind::kInt> {};
template <>
struct TypeOf<ostravel::CollectingTypes> : Plain<Kind::kInt> {};
template <>
struct TypeOf<ostravel::SetCount> : Plain<Kind::kInt> {};
}  // namespace engine::detail
