'use strict';
// Respawns fields, monsters and charms near the place where they were used up.
const { DAY } = require('../services/durations');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/events');
const { isField, isCharm, isAllianceResource, tableRowOf } = require('../state/map_codes');

// A monster is replaced by one of the same level; otherwise only those that nobody can beat would be left in the end.
// Fields of alliances, summoned objects and monsters reserved for quests (`reserveOrSpawnMonsters`) aren't replaced.
function removeAndRespawn(land, { _id, code, level, loc: [, x, y], param }) {
  const isLast = isAllianceResource({ code }) || param.caller || land.questMonsters.has(land.object(_id));
  land.remove(_id);
  if (isLast) return;
  const [nx, ny] = land.findRandomPlaceNearby(x, y, code);
  land.upsert(
    isField({ code })
      ? land.spawnResourceFieldWithoutPush(nx, ny)
      : land.spawnMonsterWithoutPush(nx, ny, tableRowOf({ code, level })),
  );
}

// Charms respawn after a day.
const scheduleNextCharm = (land, { code, loc }) =>
  land.game.schedule(land.game.now() + DAY, 'spawnCharm', land, code, loc);
registerTimers({
  spawnCharm: (land, code, [, x, y]) =>
    land.upsert(land.spawnCharmWithoutPush(...land.findRandomPlaceNearby(x, y, code))),
});

// Earlier versions saved wrong levels of charms.
function correctCharmLevels(land) {
  for (const object of land.objects.values()) if (isCharm(object)) object.level = object.code % 100;
}

on({ mapLoaded: correctCharmLevels });

module.exports = { removeAndRespawn, scheduleNextCharm };
