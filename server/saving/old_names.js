'use strict';
// Whoever gives a class, a timer or a member of what is kept another name says here what it was called: so the
// kingdoms of earlier versions go on. `undefined` stands for what is no longer needed.

const classes = { Bustle: 'NeighbourMarches', Halls: 'Estate' };
const timers = { fireDies: 'neighbourFireDies', showWall: 'updateWall' };
// Of the game, and of objects by their class. 'World.alliances' are the members of each alliance there.
const lands = { bustle: 'neighbourMarches' };
const members = {
  game: { campaign: 'continentWar', lists: 'latestTournament' },
  Land: lands,
  WarLand: lands,
  BattleLand: lands,
  'World.alliances': { halls: 'estate' },
};

function rename(thing, names = {}) {
  for (const [old, name] of Object.entries(names)) {
    if (!Object.hasOwn(thing, old)) continue;
    if (name) thing[name] = thing[old];
    delete thing[old];
  }
}
// All that an alliance of neighbours held seemed to be nobody's, since its tag was FREE.
function retag(things) {
  const old = things.filter(({ tag, name }) => tag === 'FREE' && name === 'Crownless');
  const ids = new Set(old.map(({ _id }) => _id).filter(Boolean));
  for (const one of old) one.tag = 'PEER';
  for (const one of things) {
    if (one.allianceTag === 'FREE' && ids.has(one.allianceId)) one.allianceTag = 'PEER';
    if (one[1] === 'motto' && one[2] === 'FREE') one[2] = 'PEER';
  }
}
const isThing = value => typeof value === 'object' && value !== null && !Buffer.isBuffer(value);
const within = thing =>
  thing instanceof Map
    ? [...thing.keys(), ...thing.values()]
    : thing instanceof Set
      ? [...thing]
      : Object.values(thing);

// Gives everything in a kept game the names of today.
function translate(game) {
  rename(game, members.game);
  for (const plan of game.plans || []) plan.what = timers[plan.what] || plan.what;
  const seen = new Set([game]);
  for (const thing of seen) {
    if (thing.isA) {
      thing.isA = classes[thing.isA] || thing.isA;
      rename(thing, members[thing.isA]);
      for (const [name, value] of Object.entries(thing))
        if (members[`${thing.isA}.${name}`])
          for (const one of within(value)) if (isThing(one)) rename(one, members[`${thing.isA}.${name}`]);
    }
    for (const value of within(thing)) if (isThing(value)) seen.add(value);
  }
  retag([...seen]);
  return game;
}

module.exports = { translate };
