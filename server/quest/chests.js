'use strict';
// What chests hold. Each chest gives one thing from each of its drawers. The numbers are the weight of
// the draw, the thing and its amount. Equal things are counted together.
const { tables, find, needs, packsLike } = require('../state/tables');
const { ResourceCode, ItemCode, PieceCode, BuildingCode } = require('../content/codes');
const { pieces } = require('../profile/treasures');

const packs = (size, weight, amount) =>
  [0, 1, 2, 3].map(kind => [weight, ItemCode.food_1k + kind * 9 + size, amount]);
const found = (grade, weight, amount) => pieces(grade).map(code => [weight, code, amount]);
const CHESTS = {
  [ItemCode.silver_chest]: [
    [...packs(1, 4, 2), ...packs(2, 2, 1)],
    [
      [30, ItemCode.hourglass_1m, 3],
      [24, ItemCode.hourglass_5m, 1],
      [10, ItemCode.small_waterskin, 1],
      [24, PieceCode.normal, 2],
      [12, PieceCode.magic, 1],
      ...found(1, 2, 3),
      ...found(2, 0.8, 2),
      ...found(3, 0.2, 1),
    ],
  ],
  [ItemCode.gold_chest]: [
    [...packs(3, 4, 2), ...packs(4, 2, 1)],
    [
      [24, ItemCode.hourglass_15m, 2],
      [16, ItemCode.hourglass_1h, 1],
      [8, ItemCode.gathering_bell_8h, 1],
      [6, ItemCode.hunters_meal, 1],
    ],
    [
      [30, PieceCode.magic, 3],
      [20, PieceCode.epic, 2],
      [4, PieceCode.legendary, 1],
      ...found(3, 1.5, 3),
      ...found(4, 0.3, 2),
    ],
  ],
  [ItemCode.platinum_chest]: [
    [...packs(5, 3, 2), ...packs(6, 2, 2), [2, ItemCode.crystal_500, 1]],
    [
      [20, ItemCode.hourglass_3h, 2],
      [14, ItemCode.hourglass_8h, 1],
      [6, ItemCode.golden_hammer_3, 1],
      [6, ItemCode.kingdom_shield_1d, 1],
    ],
    [[24, PieceCode.epic, 5], [16, PieceCode.legendary, 3], [5, PieceCode.mythic, 1], ...found(5, 0.5, 2)],
  ],
  [ItemCode.skin_chest]: [tables.skin.map(({ code, prob }) => [prob, code, 1])],
};

// A chest holds packs that suit the castle: none brings more than a twentieth of what its next level costs. Of
// the smaller ones there is one.
const price = level =>
  needs(find('building', BuildingCode.castle, Math.min(30, level))).reduce(
    (sum, [code, amount]) => sum + (code <= ResourceCode.gold ? amount : 0),
    0,
  );
function fitting([, code, amount], castle) {
  const most = price(castle + 1) / 20;
  const sizes = packsLike(code);
  const own = sizes.findIndex(row => row.code === code);
  const small = sizes.slice(0, own + 1).findLast(row => row.ability_value_1 <= most) || sizes[0];
  return small && small.code !== code ? [small.code, 1] : [code, amount];
}

function draw(drawer) {
  let left = Math.random() * drawer.reduce((sum, [weight]) => sum + weight, 0);
  return drawer.find(([weight]) => (left -= weight) < 0) || drawer[0];
}

// Gives [[code, amount], ...] for so many chests; none for what is no chest.
function open(code, count = 1, castle = 30) {
  const drawers = CHESTS[code];
  const found = new Map();
  if (!drawers) return null;
  for (let i = 0; i < count; i++)
    for (const drawer of drawers) {
      const [thing, amount] = fitting(draw(drawer), castle);
      found.set(thing, (found.get(thing) || 0) + amount);
    }
  return [...found];
}

module.exports = { open };
