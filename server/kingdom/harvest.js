'use strict';
// Production and harvest of the city's fields.
const { on } = require('../state/events');
const { abilitiesOf, findRow, resourceProducedBy } = require('../state/tables');
const { ResourceCode, AbilityCode, AbilityType } = require('../content/codes');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');

const GOODS = 4; // food, wood, stone and gold, whose codes follow in this order

// Updates a field's production per hour (`prod`) and its capacity (`cap`).
function setProductionAndCapacity(kingdom, b) {
  const kind = resourceProducedBy(b) - ResourceCode.food;
  if (kind < 0 || kind >= GOODS || !b.level) return;
  const row = findRow('building', b.code, b.level);
  const baseValue = ability => abilitiesOf(row).find(([code]) => code === ability)?.[2] || 0;
  const factor =
    1 +
    kingdom.totalBoosts
      .filter(([code, type]) => code === AbilityCode.food_production + kind && type === AbilityType.multi)
      .reduce((sum, [, , value]) => sum + value, 0);
  b.param = {
    prod: Math.floor(Number((baseValue(AbilityCode.food_production + kind) * factor).toFixed(4))), // 3450, not 3449.99
    cap: baseValue(AbilityCode.food_capacity + kind),
  };
}

// Computed from the time since the last harvest, since fields have no timers
function harvestableAmount({ game }, b) {
  if (!b.param?.prod) return 0;
  const seconds = Math.floor((game.now() - Date.parse(b.lastHarvested)) / 1000);
  const made = Math.floor((b.param.prod * seconds) / 3600);
  return Math.min(b.param.cap, b.harvested + made);
}

function storeHarvestableAmounts(kingdom) {
  for (const b of kingdom.buildings.filter(({ param }) => param?.prod))
    Object.assign(b, { harvested: harvestableAmount(kingdom, b), lastHarvested: kingdom.game.isoNow() });
}

function updateAndPushProductionRates(kingdom) {
  for (const b of kingdom.buildings) {
    const before = b.param?.prod;
    setProductionAndCapacity(kingdom, b);
    if (before && b.param.prod !== before) kingdom.push('/building/update', b, 3);
  }
}

on({
  statsWillChange: storeHarvestableAmounts,
  statsChanged: updateAndPushProductionRates,
});

// The skill: harvests all fields, and the production of some hours in addition
function harvestAllFields(kingdom, extraHours) {
  const fields = kingdom.buildings.filter(({ param }) => param?.prod);
  if (!fields.length) throw refuse('nothing_to_harvest'); // the skill stays ready
  for (const b of fields) {
    const amount = harvestableAmount(kingdom, b) + b.param.prod * extraHours;
    Object.assign(b, { harvested: 0, lastHarvested: kingdom.game.isoNow() });
    kingdom.give(resourceProducedBy(b), amount);
    kingdom.push('/building/update', b, 3);
    kingdom.countAction('harvest', 1);
    kingdom.countAction(`harvest${resourceProducedBy(b)}`, amount);
  }
}
effects.set(AbilityCode.instant_harvest, harvestAllFields);

module.exports = {
  harvestableAmount,

  '/kingdom/resource/harvest'({ kingdom, ask, game }) {
    const b = kingdom.buildingAt(ask.position);
    if (!b?.param?.prod) throw refuse('no_building');
    const harvested = harvestableAmount(kingdom, b);
    const lastHarvested = game.isoNow();
    Object.assign(b, { harvested: 0, lastHarvested });
    kingdom.resources[resourceProducedBy(b) - ResourceCode.food] += harvested;
    return { harvested: [{ position: b.position, harvested, lastHarvested }], resources: kingdom.resources };
  },
};
