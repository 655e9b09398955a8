'use strict';
// The names of all saved members, by the class of their object or else by the members that refer to it: 'Kingdom.loc',
// 'building.level'.
const isObject = value => typeof value === 'object' && value !== null && !Buffer.isBuffer(value);
const COPIES = { periods: 'actionCounts' }; // the counts at the start of each period
const plain = name => String(name).replace(/\d+/g, '#'); // unites ids and codes

function namesIn(game) {
  const owners = new Map([[game, new Set(['game'])]]);
  for (const [thing, own] of owners) {
    const isList = thing instanceof Map || thing instanceof Set || Array.isArray(thing);
    const inside = isList
      ? [...thing].flatMap(entry => (thing instanceof Map ? entry : [entry])).map(value => [own, value])
      : Object.entries(thing).map(([name, value]) => [[plain(name)], value]);
    for (const [names, value] of inside) {
      if (!isObject(value)) continue;
      if (!owners.has(value)) owners.set(value, new Set(value.isA ? [value.isA] : []));
      if (!value.isA) for (const name of names) owners.get(value).add(COPIES[name] ?? name);
    }
  }
  return [...owners]
    .filter(([thing]) => !(thing instanceof Map || thing instanceof Set || Array.isArray(thing)))
    .flatMap(([thing, own]) =>
      Object.keys(thing).map(name => [...own].map(owner => `${owner}.${plain(name)}`)),
    );
}

// The names in the game `old` that don't exist in `game`
function unknown(old, game) {
  const known = new Set(namesIn(game).flat());
  const lost = namesIn(old).filter(ways => !ways.some(way => known.has(way)));
  return [...new Set(lost.map(([way]) => way))].sort();
}

module.exports = { unknown };
