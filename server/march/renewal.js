'use strict';
// What comes back when a field is used up or a monster has fallen.
const { isField, isShared, rowOf } = require('../state/map_codes');

// Another one somewhere near, and a monster as strong as before: else only those would be left that nobody can
// beat. Fields of an alliance don't come back, nor do monsters of a player's quests, which `feed` puts there.
function renew(land, { _id, code, level, loc: [, x, y] }) {
  const isLast = isShared({ code }) || land.prey.has(land.object(_id));
  land.remove(_id);
  if (isLast) return;
  const [nx, ny] = land.nearby(x, y, code);
  land.put(isField({ code }) ? land.grow(nx, ny) : land.lurk(nx, ny, rowOf({ code, level })));
}

module.exports = { renew };
