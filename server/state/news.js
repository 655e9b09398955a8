'use strict';
// Kingdoms, worlds and lands know no feature. They tell what happens, and a feature hears it in a file of its
// own room:
//
//   on({ growth(kingdom) { ... } })      what the feature does then
//   tell('growth', kingdom)              where it happens
//   collect('boosts', kingdom)           everything that the features answer, in one list
//
// Lower rooms hear it first. Of each thing that is told:
const NEWS = {
  newKingdom: 'kingdom: the feature puts on it what it will keep there',
  record: 'kingdom: members of the record that the game has of its kingdom',
  items: 'kingdom: things that lie on a shelf of their own, see `shelves` of kingdom.js',
  enters: 'kingdom: the player opens his game',
  listens: 'kingdom: pushes reach him from now on',
  named: 'kingdom: a new lord has named it, and seen the prologue',
  stays: 'kingdom: he is still there, some minutes later',
  emigrates: 'kingdom, world: he leaves his world for good, and his alliance before',
  gains: 'kingdom, code, amount: so many of a thing have come into the bag',
  progress: 'kingdom: something has changed that quests and events may count',
  boosts: 'kingdom: what strengthens it, as [ability, type, value]',
  honours: 'neighbour: what strengthens him beside what he wears and has learned, likewise',
  newBuilding: 'building: it gets what only such a building has',
  boostsChange:
    'kingdom: it still has the old boosts. A function that is given is called when it has the new ones',
  grows: 'kingdom: its levels or boosts may change now',
  growth: 'kingdom: its levels or boosts have changed',
  tasks: 'kingdom: a task has begun or is over',
  emoji: 'kingdom: sets of emojis that not everybody has',
  chats: 'kingdom: the player opens the chat',
  mail: 'kingdom, mail: it comes into his box',

  newWorld: 'world: the feature puts on it what it will keep there',
  settled: 'world: it has its land now',
  arrives: 'kingdom, world: he lives there from now on',
  looksNew: 'person, land: his name, banner or castle has changed',
  room: 'alliance, game: how many more members it can have',
  joined: 'person, world: he has an alliance',
  leaves: 'person, alliance, world: he still is in it',
  left: 'person, alliance, world: he is in it no more',
  dissolved: 'alliance, world: nobody is in it any more',

  landmarks: 'land: what has its place before anybody settles',
  village: 'land, alliance, { left, bottom, side }, number: the alliance settles there',
  newLand: 'land: the feature puts on it what it will keep there',
  landBoosts: 'land, person: what stands there and strengthens him',
  moved: 'castle, land: it stands in a new place',
  vanishes: 'object, land: it will stand there no more',
  marches: 'land: marches have changed',
  watched: 'land, zones: somebody begins to look there',
  wakes: 'land: the machine has slept',
  targets: 'land: where marches go',
  sought: 'land: where neighbours go by themselves',
  reopened: 'land: it comes from a file',
};

const hearers = new Map(Object.keys(NEWS).map(name => [name, []]));
const of = name => {
  if (!hearers.has(name)) throw new Error(`news.js doesn't say what ${name} is`);
  return hearers.get(name);
};

function on(named) {
  for (const [name, hear] of Object.entries(named)) of(name).push(hear);
}
const tell = (name, ...who) => of(name).forEach(hear => hear(...who));
const collect = (name, ...who) => of(name).flatMap(hear => hear(...who));

module.exports = { on, tell, collect };
