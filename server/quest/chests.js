'use strict';
// Opens chests.
const { tables, findRow, costsOf, packsOfSameResource } = require('../state/tables');
const { ResourceCode, ItemCode, BuildingCode } = require('../content/codes');
const { read } = require('../content/table');
const { pieces } = require('../profile/treasures');

// The drawers of each chest, with the weight of the draw, the thing and its amount
const CHESTS = { [ItemCode.skin_chest]: [tables.skin.map(({ code, prob }) => [prob, code, 1])] };
const fill = ({ chest, drawer, weight, amount }, codes) => {
  const drawers = (CHESTS[chest] ||= []);
  (drawers[drawer - 1] ||= []).push(...codes.map(code => [weight, code, amount]));
};
const chests = read('chests');
for (const row of chests.things) fill(row, [row.thing]);
for (const row of chests.pieces) fill(row, pieces(row.grade));

// A chest holds packs that suit the castle: none brings more than a twentieth of what its next level costs. Of
// the smaller ones there is one.
const price = level =>
  costsOf(findRow('building', BuildingCode.castle, Math.min(30, level))).reduce(
    (sum, [code, amount]) => sum + (code <= ResourceCode.gold ? amount : 0),
    0,
  );
function fitting([, code, amount], castle) {
  const most = price(castle + 1) / 20;
  const sizes = packsOfSameResource(code);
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
