'use strict';
// The combat bonuses of a person, with the treasures and masteries that battle reports show.
const { AbilityCode, AbilityType } = require('../content/codes');
const { collect } = require('../state/events');
const mastery = require('./mastery');
const treasures = require('./treasures');

const COMBAT_ABILITIES = ['troops', 'infantry', 'ranged', 'cavalry'].flatMap(who =>
  ['attack', 'defense', 'hp'].map(what => AbilityCode[`${who}_${what}`]),
);

function sumBonuses(list) {
  const sums = new Map();
  for (const [code, type, value] of list) {
    const key = `${code}/${type}`;
    sums.set(key, [code, type, (sums.get(key)?.[2] || 0) + value]);
  }
  return [...sums.values()].map(([code, type, value]) => [code, type, Number(value.toFixed(4))]);
}

function computeCombatBonusRecord(person) {
  const { isNeighbour, lord, totalBoosts } = person;
  const equipped = treasures.treasureSlotsOf(person);
  const bonuses = isNeighbour
    ? sumBonuses([
        ...equipped.flatMap(({ item }) => treasures.treasureBonuses(item)),
        ...mastery.masteryBonuses({ mastery: mastery.neighbourMastery(person) }),
        ...collect('neighbourBoosts', person),
      ])
    : sumBonuses(totalBoosts);
  return {
    boosts: bonuses.filter(([code, , value]) => COMBAT_ABILITIES.includes(code) && value),
    treasures: equipped,
    mastery: { level: lord.level, groups: mastery.masteryDashboard(person, false).groups },
  };
}

const cache = new WeakMap();
// Caches the result for neighbours, whose bonuses change only with level and title.
function combatBonusRecord(person) {
  if (!person.isNeighbour) return computeCombatBonusRecord(person);
  const state = `${person.level}/${person.look.titleCode}`;
  if (cache.get(person)?.state !== state) cache.set(person, { state, ...computeCombatBonusRecord(person) });
  return cache.get(person);
}

// A value of a neighbour's troops with his bonuses
function boostNeighbourValue(neighbour, codes, base) {
  const sumBoostsOfType = abilityType =>
    combatBonusRecord(neighbour).boosts.reduce(
      (all, [code, type, value]) => all + (type === abilityType && codes.includes(code) ? value : 0),
      0,
    );
  return (base + sumBoostsOfType(AbilityType.plus)) * (1 + sumBoostsOfType(AbilityType.multi));
}

module.exports = { combatBonusRecord, boostNeighbourValue };
