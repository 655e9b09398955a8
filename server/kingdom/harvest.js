'use strict';
// What the fields in the city bear, one by one or, with a skill, all at once.
const { on } = require('../state/events');
const { abilitiesOf, findRow, resourceOf } = require('../state/tables');
const { ResourceCode, AbilityCode, AbilityType } = require('../content/codes');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');

const GOODS = 4; // food, wood, stone and gold, in this order also in other codes

// What a field makes in an hour, and holds
function measure(kingdom, b) {
  const kind = resourceOf(b) - ResourceCode.food;
  if (kind < 0 || kind >= GOODS || !b.level) return;
  const row = findRow('building', b.code, b.level);
  const own = ability => abilitiesOf(row).find(([code]) => code === ability)?.[2] || 0;
  const factor =
    1 +
    kingdom.totalBoosts
      .filter(([code, type]) => code === AbilityCode.food_production + kind && type === AbilityType.multi)
      .reduce((sum, [, , value]) => sum + value, 0);
  b.param = {
    prod: Math.floor(Number((own(AbilityCode.food_production + kind) * factor).toFixed(4))), // 3450, not 3449.99
    cap: own(AbilityCode.food_capacity + kind),
  };
}

// What stands there. Fields work all the time; it is worked out when it matters.
function ready({ game }, b) {
  if (!b.param?.prod) return 0;
  const seconds = Math.floor((game.now() - Date.parse(b.lastHarvested)) / 1000);
  const made = Math.floor((b.param.prod * seconds) / 3600);
  return Math.min(b.param.cap, b.harvested + made);
}

on({
  statsWillChange(kingdom) {
    for (const b of kingdom.buildings.filter(({ param }) => param?.prod))
      Object.assign(b, { harvested: ready(kingdom, b), lastHarvested: kingdom.game.date() });
  },
  statsChanged(kingdom) {
    for (const b of kingdom.buildings) {
      const before = b.param?.prod;
      measure(kingdom, b);
      if (before && b.param.prod !== before) kingdom.push('/building/update', b, 3);
    }
  },
});

// What stands on the fields, and what they would bear in some hours more
function harvest(kingdom, hours) {
  const fields = kingdom.buildings.filter(({ param }) => param?.prod);
  if (!fields.length) throw refuse('nothing_to_harvest'); // and the skill needn't rest
  for (const b of fields) {
    const amount = ready(kingdom, b) + b.param.prod * hours;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.date() });
    kingdom.give(resourceOf(b), amount);
    kingdom.push('/building/update', b, 3);
    kingdom.countAction('harvest', 1);
    kingdom.countAction(`harvest${resourceOf(b)}`, amount);
  }
}
effects.set(AbilityCode.instant_harvest, harvest);

module.exports = {
  ready,

  '/kingdom/resource/harvest'({ kingdom, ask, game }) {
    const b = kingdom.buildingAt(ask.position);
    if (!b?.param?.prod) throw refuse('no_building');
    const harvested = ready(kingdom, b);
    const lastHarvested = game.date();
    Object.assign(b, { harvested: 0, lastHarvested });
    kingdom.resources[resourceOf(b) - ResourceCode.food] += harvested;
    return { harvested: [{ position: b.position, harvested, lastHarvested }], resources: kingdom.resources };
  },
};
