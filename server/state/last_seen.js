'use strict';
// The times at which people were last online. Neighbours count as online for four hours every three days, and whenever
// they do something that players can see.
const { MINUTE, HOUR } = require('../services/durations');

const [STAY, PAUSE] = [4 * HOUR, 72 * HOUR];
const AWHILE = 5 * MINUTE;

// Called when a neighbour writes, helps or brings troops home
function markNeighbourSeen(person, time) {
  if (person.isNeighbour) person.lastActive = Math.max(person.lastActive || 0, time);
}

function lastSeen(game, { isNeighbour, lastLogined, lastActive = 0, founded, marching }) {
  if (!isNeighbour) return lastActive || founded;
  const now = game.now();
  if (marching) return now;
  const first = Date.parse(lastLogined);
  const came = first + Math.floor((now - first) / PAUSE) * PAUSE;
  return Math.max(lastActive, Math.min(now, came + STAY));
}
const isOnline = (game, person) =>
  person.isNeighbour ? game.now() - lastSeen(game, person) < AWHILE : game.isOnlineAndActive(person);

module.exports = { markNeighbourSeen, lastSeen, isOnline };
