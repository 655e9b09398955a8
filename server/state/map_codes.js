'use strict';
// Kinds of map objects by their codes, and sums over troops.
const { findRow, tables } = require('./tables');
const { ResourceCode, ItemCode, FoCode } = require('../content/codes');

const RESOURCES = [
  ResourceCode.food,
  ResourceCode.wood,
  ResourceCode.stone,
  ResourceCode.gold,
  ResourceCode.crystal,
  ItemCode.dsa,
];

// Ranges of codes: in the continents, in the world of the war, and on battlefields
const hasCodeInRanges =
  (...ranges) =>
  ({ code }) =>
    ranges.some(([first, last]) => code >= first && code <= last);
const isField = hasCodeInRanges(
  [FoCode.mine_food, FoCode.alliance_crystal],
  [FoCode.cvc_mine_food, FoCode.cvc_mine_crystal],
  [FoCode.bf_mine_food, FoCode.bf_mine_crystal],
);
const isAllianceResource = hasCodeInRanges([FoCode.alliance_food, FoCode.alliance_crystal]);
const isMonster = hasCodeInRanges(
  [FoCode.monster_0, FoCode.monster_max],
  [FoCode.cvc_monster_0, FoCode.cvc_monster_max],
  [FoCode.bf_monster_0, FoCode.bf_monster_max],
);
// Monsters that need a rally
const isRareMonster = hasCodeInRanges(
  [FoCode.rare_monster_1, FoCode.monster_max],
  [FoCode.cvc_rare_monster_1, FoCode.cvc_monster_max],
  [FoCode.bf_rare_monster_1, FoCode.bf_monster_max],
);
const isCharm = hasCodeInRanges([FoCode.charm_1, FoCode.charm_4]);
const resourceIndex = ({ code }) => (code % 100) - (isAllianceResource({ code }) ? 7 : 1); // index in RESOURCES
const tableRowOf = object =>
  [tables.field_object, tables.field_monster, tables.bf_field_object, tables.bf_field_monster].flatMap(
    rows => rows.find(({ code, level }) => code === object.code && level === object.level) || [],
  )[0];

// The member `param` of a monster with this much health left. The Skybreaker loses one of five shields with each fifth
// of his health.
const monsterParam = ({ code, hp: fullHealth }, healthLeft) => ({
  value: healthLeft,
  ...(code === FoCode.monster_gargantua && {
    shield: [0, 1, 2, 3, 4].map(layer => healthLeft > (fullHealth * layer) / 5),
  }),
});

const countTroops = troops => troops.reduce((sum, { amount }) => sum + amount, 0);
const powerOf = troops =>
  troops.reduce((sum, { code, amount }) => sum + findRow('troop', code).power * amount, 0);

module.exports = {
  RESOURCES,
  isField,
  isAllianceResource,
  isMonster,
  isRareMonster,
  isCharm,
  resourceIndex,
  tableRowOf,
  monsterParam,
  countTroops,
  powerOf,
};
