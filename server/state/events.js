'use strict';
// Events of kingdoms, worlds and lands, which don't require the features. A feature handles them in a file of its own:
//
//   on({ statsChanged(kingdom) { ... } })   adds handlers
//   emit('statsChanged', kingdom)           calls all handlers, those of lower modules first
//   collect('boosts', kingdom)              the same, and returns the lists that the handlers return as one list
//
// The arguments of each event:
const EVENTS = {
  initKingdom: 'kingdom: features add their members; kingdoms of older saved games get missing ones, too',
  kingdomRecordPart: 'kingdom: collects further members of the record that the client gets',
  storedItems: "kingdom: collects items that aren't in the bag, see `itemStores` of kingdom.js",
  gameOpened: 'kingdom: the client has started',
  socketConnected: 'kingdom: pushes reach the client from now on',
  kingdomNamed: 'kingdom: a new player has named his kingdom and seen the prologue',
  stillOnline: 'kingdom: the player is still online some minutes after that',
  emigrating: 'kingdom, world: the player is leaving this world for good, and has left his alliance',
  itemsGained: 'kingdom, code, amount: items were added to the bag',
  progressChanged: 'kingdom: something that quests and events count may have changed',
  boosts: 'kingdom: collects bonuses as [ability, type, value]',
  neighbourBoosts: 'neighbour: collects further bonuses of a neighbour, likewise',
  initBuilding: 'building: features add members for certain kinds of buildings',
  boostsWillChange: 'kingdom: bonuses are about to change; a function that is returned is called afterwards',
  statsWillChange: 'kingdom: levels or bonuses may change now',
  statsChanged: 'kingdom: levels or bonuses have changed',
  tasksChanged: 'kingdom: a task has started or ended',
  emojiSets: 'kingdom: collects sets of emojis that not everybody has',
  chatOpened: 'kingdom: the client has connected to the chat',
  deliverMail: 'kingdom, mail: puts the mail into the mail box, and returns it in a list',

  initWorld: 'world: features add their members',
  landReady: 'world: its map exists now',
  playerArrived: 'kingdom, world: the player lives there from now on',
  castleChanged: "person, land: somebody's name, flag or castle has changed",
  extraMemberSlots: 'alliance, game: collects numbers of additional members that an alliance can have',
  allianceJoined: 'person, world: somebody has joined an alliance',
  allianceLeaving: 'person, alliance, world: somebody is about to leave',
  allianceLeft: 'person, alliance, world: somebody has left',
  allianceDissolved: 'alliance, world: the last member has left',

  placeLandmarks: 'land: features put objects on the new map before the castles',
  placeVillage: 'land, alliance, { left, bottom, side }, number: puts the castles of an alliance there',
  initLand: 'land: features add their members',
  landBoosts: 'land, person: collects bonuses that objects on the map give to this person',
  castleMoved: 'castle, land: a castle stands in a new place',
  objectRemoving: 'object, land: the object is about to be removed',
  marchesChanged: 'land: a march has started, changed or ended',
  zonesOpened: 'land, zones: somebody begins to view these zones',
  machineWoke: 'land: the machine has slept',
  marchTargets: 'land: collects objects that marches are heading for',
  neighbourTargets: 'land: collects objects that neighbours are marching to on their own',
  mapLoaded: 'land: the map was loaded from a saved game',
};

const handlers = new Map(Object.keys(EVENTS).map(name => [name, []]));
const handlersOf = name => {
  if (!handlers.has(name)) throw new Error(`unknown event ${name}`);
  return handlers.get(name);
};

function on(named) {
  for (const [name, handler] of Object.entries(named)) handlersOf(name).push(handler);
}
const emit = (name, ...args) => handlersOf(name).forEach(handler => handler(...args));
const collect = (name, ...args) => handlersOf(name).flatMap(handler => handler(...args));

module.exports = { on, emit, collect };
