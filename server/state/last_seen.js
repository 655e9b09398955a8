'use strict';
// When people were at their game last. Neighbours come every three days, and stay for some hours; whoever is seen
// doing something is there, too.
const { MINUTE, HOUR } = require('../services/durations');

const [STAY, PAUSE] = [4 * HOUR, 72 * HOUR];
const AWHILE = 5 * MINUTE;

// Others see this neighbour write, help or bring his troops home.
function markSeen(person, time) {
  if (person.isNeighbour) person.lastActive = Math.max(person.lastActive || 0, time);
}

function lastSeen(game, { isNeighbour, lastLogined, lastActive = 0, founded, marching }) {
  if (!isNeighbour) return lastActive || founded;
  const now = game.now();
  if (marching) return now; // whoever leads troops is there
  const first = Date.parse(lastLogined);
  const came = first + Math.floor((now - first) / PAUSE) * PAUSE;
  return Math.max(lastActive, Math.min(now, came + STAY));
}
const isOnline = (game, person) =>
  person.isNeighbour ? game.now() - lastSeen(game, person) < AWHILE : game.isActive(person);

module.exports = { markSeen, lastSeen, isOnline };
