'use strict';
// Compares the members of kingdoms, worlds, alliances and marches with their JSDoc in server/state.
const fs = require('node:fs');
const path = require('node:path');

const described = Object.fromEntries(
  ['kingdom', 'world', 'alliance', 'march'].map(name => {
    const text = fs.readFileSync(path.join(__dirname, '../../server/state', `${name}.js`), 'utf8');
    return [
      name,
      [...text.matchAll(/^ \* @property \{.*\} (\w+) - (\w+)/gm)].map(([, member, feature]) => [
        member,
        feature,
      ]),
    ];
  }),
);

// The members in a game that have no description, as 'kingdom.name'
function undescribed(game) {
  const continents = [...game.worlds.values()].filter(({ isA }) => isA === 'World');
  const objects = {
    kingdom: [...game.kingdoms.values()],
    world: continents,
    alliance: continents.flatMap(({ alliances }) => [...alliances.values()]),
    march: [...game.worlds.values()].flatMap(({ loadedLand }) => [...(loadedLand?.marches.values() || [])]),
  };
  const missing = Object.entries(objects).flatMap(([name, all]) => {
    const known = new Set(described[name].map(([member]) => member));
    return all.flatMap(one => Object.keys(one).filter(key => !known.has(key))).map(key => `${name}.${key}`);
  });
  return [...new Set(missing)].sort();
}

module.exports = { described, undescribed };
