'use strict';
// Costs and strengths of all troops.
const { ResourceCode, troopOf } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { needs, nice, numberedColumns } = require('../rows');

const { kinds, tiers } = read('troops');
const BEST = 6; // both forms of this tier are promoted from the one below
const MORE_GOLD = 5; // from this tier on infantry and archers cost gold, too

const troopCost = (kind, { cost }) =>
  [kind.food, kind.wood, kind.stone, kind.gold].map((share, i) => [
    ResourceCode.food + i,
    Math.round(cost * share),
  ]);
const tierBefore = ({ tier }) => tiers[Math.min(tier, BEST) - 2];

// A promotion costs the difference to the tier below, and a tenth more.
const promotionCostOrTime = (value, valueOfTierBelow) => Math.ceil((value - valueOfTierBelow) * 1.1);
function promotionCostColumns(kind, tierRow) {
  const before = troopCost(kind, tierBefore(tierRow));
  const costs = troopCost(kind, tierRow).map(([code, amount], i) => [
    code,
    promotionCostOrTime(amount, before[i][1]),
  ]);
  return numberedColumns(
    costs.filter(([, amount]) => amount > 0),
    ['promote_code_#', 'promote_value_#'],
  );
}

function troopRow(kind, type, tierRow) {
  const { tier } = tierRow;
  const code = troopOf(type, tier);
  const extraGold = !kind.gold && tier >= MORE_GOLD ? nice(tierRow.cost * 0.1) : 0;
  return {
    code,
    name: english(`troop_${code}`),
    name_code: 0,
    type,
    hp: Math.round(tierRow.hp * kind.hp),
    attack: Math.round(tierRow.attack * kind.attack),
    defense: Math.round(tierRow.defense * kind.defense),
    speed: kind.speed,
    power: tierRow.power,
    carry: kind.load + 2 * (tier - 1),
    time: tierRow.training,
    heal_time: tierRow.healing,
    promote_time: tier > 1 ? promotionCostOrTime(tierRow.training, tierBefore(tierRow).training) : 0,
    ...needs([...troopCost(kind, tierRow), [ResourceCode.gold, extraGold]]),
    ...(tier > 1 ? promotionCostColumns(kind, tierRow) : {}),
  };
}

exports.tables = { troop: kinds.flatMap((kind, i) => tiers.map(one => troopRow(kind, i + 1, one))) };
