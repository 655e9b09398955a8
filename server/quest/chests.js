'use strict';
// The contents of chests.
const { tables, findRow, costsOf, packsOfSameResource } = require('../state/tables');
const { ResourceCode, ItemCode, BuildingCode } = require('../content/codes');
const { read } = require('../content/table');
const { pieceCodesOfGrade } = require('../profile/treasures');

// A chest has drawers, and each drawer gives one of its items: [weight of the draw, code, amount].
const CHESTS = { [ItemCode.skin_chest]: [tables.skin.map(({ code, prob }) => [prob, code, 1])] };
const addToDrawer = ({ chest, drawer, weight, amount }, codes) => {
  const drawers = (CHESTS[chest] ||= []);
  (drawers[drawer - 1] ||= []).push(...codes.map(code => [weight, code, amount]));
};
const chests = read('chests');
for (const row of chests.things) addToDrawer(row, [row.thing]);
for (const row of chests.pieces) addToDrawer(row, pieceCodesOfGrade(row.grade));

// Replaces a resource pack that is worth more than a twentieth of the castle's next level by one smaller pack.
const totalCastleUpgradeCost = toLevel =>
  costsOf(findRow('building', BuildingCode.castle, Math.min(30, toLevel))).reduce(
    (sum, [code, amount]) => sum + (code <= ResourceCode.gold ? amount : 0),
    0,
  );
function fitPackToCastle([, code, amount], castle) {
  const most = totalCastleUpgradeCost(castle + 1) / 20;
  const sizes = packsOfSameResource(code);
  const own = sizes.findIndex(row => row.code === code);
  const small = sizes.slice(0, own + 1).findLast(row => row.ability_value_1 <= most) || sizes[0];
  return small && small.code !== code ? [small.code, 1] : [code, amount];
}

function drawFrom(drawer) {
  let left = Math.random() * drawer.reduce((sum, [weight]) => sum + weight, 0);
  return drawer.find(([weight]) => (left -= weight) < 0) || drawer[0];
}

// Returns the contents of `count` chests as [[code, amount], ...], or null if the item is no chest.
function drawChestContents(code, count = 1, castle = 30) {
  const drawers = CHESTS[code];
  const found = new Map();
  if (!drawers) return null;
  for (let i = 0; i < count; i++)
    for (const drawer of drawers) {
      const [thing, amount] = fitPackToCastle(drawFrom(drawer), castle);
      found.set(thing, (found.get(thing) || 0) + amount);
    }
  return [...found];
}

module.exports = { drawChestContents };
