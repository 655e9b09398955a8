'use strict';
// What comes back when a field is used up, a monster has fallen or a charm was fetched.
const { DAY } = require('../services/durations');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/events');
const { isField, isCharm, isAllianceResource, tableRowOf } = require('../state/map_codes');

// Another one somewhere near, and a monster as strong as before: else only those would be left that nobody can
// beat. Fields of an alliance don't come back, nor does what a player has called, nor do monsters of his quests,
// which `feed` puts there.
function renew(land, { _id, code, level, loc: [, x, y], param }) {
  const isLast = isAllianceResource({ code }) || param.caller || land.questMonsters.has(land.object(_id));
  land.remove(_id);
  if (isLast) return;
  const [nx, ny] = land.findPlaceNearby(x, y, code);
  land.upsert(
    isField({ code }) ? land.spawnField(nx, ny) : land.spawnMonster(nx, ny, tableRowOf({ code, level })),
  );
}

// Charms are rare: another one lies there a day later.
const renewCharm = (land, { code, loc }) =>
  land.game.schedule(land.game.now() + DAY, 'charmAppears', land, code, loc);
registerTimers({
  charmAppears: (land, code, [, x, y]) => land.upsert(land.spawnCharm(...land.findPlaceNearby(x, y, code))),
});

on({
  // In earlier worlds the greatest charm had the level of the smallest.
  mapLoaded(land) {
    for (const object of land.objects.values()) if (isCharm(object)) object.level = object.code % 100;
  },
});

module.exports = { renew, renewCharm };
