'use strict';
// The kinds of alliance buildings: price, durability, garrison size and bonuses.
const { AbilityCode, ResourceCode, FoCode, AbilityType } = require('../content/codes');
const { needs, numberedColumns } = require('../content/rows');

const priceColumns = (food, wood, stone, gold) =>
  needs([
    [ResourceCode.food, food],
    [ResourceCode.wood, wood],
    [ResourceCode.stone, stone],
    [ResourceCode.gold, gold],
  ]);
const bonusColumns = (...list) => numberedColumns(list, ['buff_#', 'buff_type_#', 'buff_value_#']);

const kinds = [
  {
    code: FoCode.alliance_building_1,
    durability: 200000,
    troops: 100000,
    time: 14400,
    territory: 12,
    ...priceColumns(400000, 400000, 200000, 100000),
    ...bonusColumns(
      [AbilityCode.construction_speed, AbilityType.multi, 0.05],
      [AbilityCode.troops_speed, AbilityType.multi, 0.1],
    ),
  },
  {
    code: FoCode.alliance_building_2,
    durability: 50000,
    troops: 40000,
    time: 3600,
    territory: 6,
    ...priceColumns(150000, 200000, 150000, 0),
    ...bonusColumns([AbilityCode.troops_defense, AbilityType.multi, 0.05]),
  },
  {
    code: FoCode.alliance_building_3,
    durability: 50000,
    troops: 20000,
    time: 3600,
    territory: 6,
    ...priceColumns(200000, 150000, 0, 50000),
    ...bonusColumns([AbilityCode.gathering_speed, AbilityType.multi, 0.1]),
  },
].map((row, i) => ({ ...row, number: i + 1, repair: 1 }));
const kindOf = code => kinds.find(kind => kind.code === code);

// Whether a cell is on a building's territory, a square around it that the map shows
function isOnTerritory({ loc: [, bx, by], param: { info } }, x, y) {
  const half = Math.floor((info?.territory || 0) / 2);
  return x > bx - half && x <= bx + half && y > by - half && y <= by + half;
}

module.exports = { kinds, kindOf, isOnTerritory };
