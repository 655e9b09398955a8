'use strict';
// What a lord brings to a fight beside his troops: treasures, masteries, and all that makes his troops
// stronger.
const { AbilityCode, AbilityType } = require('../content/codes');
const { collect } = require('../state/events');
const mastery = require('./mastery');
const treasures = require('./treasures');

const ARMS = ['troops', 'infantry', 'ranged', 'cavalry'].flatMap(who =>
  ['attack', 'defense', 'hp'].map(what => AbilityCode[`${who}_${what}`]),
);

function sum(list) {
  const sums = new Map();
  for (const [code, type, value] of list) {
    const key = `${code}/${type}`;
    sums.set(key, [code, type, (sums.get(key)?.[2] || 0) + value]);
  }
  return [...sums.values()].map(([code, type, value]) => [code, type, Number(value.toFixed(4))]);
}

function measure(person) {
  const { isNeighbour, lord, totalBoosts } = person;
  const worn = treasures.wornBy(person);
  const gifts = isNeighbour
    ? sum([
        ...worn.flatMap(({ item }) => treasures.gives(item)),
        ...mastery.boosts({ mastery: mastery.learnt(person) }),
        ...collect('neighbourBoosts', person),
      ])
    : sum(totalBoosts);
  return {
    boosts: gifts.filter(([code, , value]) => ARMS.includes(code) && value),
    treasures: worn,
    mastery: { level: lord.level, groups: mastery.dashboard(person, false).groups },
  };
}

// The bonuses of neighbours, worked out once for each level and title: else they learn and find nothing new.
const known = new WeakMap();
function prowess(person) {
  if (!person.isNeighbour) return measure(person);
  const state = `${person.level}/${person.look.titleCode}`;
  if (known.get(person)?.state !== state) known.set(person, { state, ...measure(person) });
  return known.get(person);
}

// Arms of a neighbour's troops
function strengthen(neighbour, codes, base) {
  const sum = kind =>
    prowess(neighbour).boosts.reduce(
      (all, [code, type, value]) => all + (type === kind && codes.includes(code) ? value : 0),
      0,
    );
  return (base + sum(AbilityType.plus)) * (1 + sum(AbilityType.multi));
}

module.exports = { prowess, strengthen };
