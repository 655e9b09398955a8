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
const promotionValue = (now, before) => Math.ceil((now - before) * 1.1);
function promotionColumns(kind, one) {
  const before = troopCost(kind, tierBefore(one));
  const costs = troopCost(kind, one).map(([code, amount], i) => [code, promotionValue(amount, before[i][1])]);
  return numberedColumns(
    costs.filter(([, amount]) => amount > 0),
    ['promote_code_#', 'promote_value_#'],
  );
}

function troopRow(kind, type, one) {
  const { tier } = one;
  const code = troopOf(type, tier);
  const extraGold = !kind.gold && tier >= MORE_GOLD ? nice(one.cost * 0.1) : 0;
  return {
    code,
    name: english(`troop_${code}`),
    name_code: 0,
    type,
    hp: Math.round(one.hp * kind.hp),
    attack: Math.round(one.attack * kind.attack),
    defense: Math.round(one.defense * kind.defense),
    speed: kind.speed,
    power: one.power,
    carry: kind.load + 2 * (tier - 1),
    time: one.training,
    heal_time: one.healing,
    promote_time: tier > 1 ? promotionValue(one.training, tierBefore(one).training) : 0,
    ...needs([...troopCost(kind, one), [ResourceCode.gold, extraGold]]),
    ...(tier > 1 ? promotionColumns(kind, one) : {}),
  };
}

exports.tables = { troop: kinds.flatMap((kind, i) => tiers.map(one => troopRow(kind, i + 1, one))) };
