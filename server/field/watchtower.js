'use strict';
// The watchtower's search for fields and monsters. A mail brings the result.
const { tables } = require('../state/tables');
const { AbilityCode, MailType, MailModType, TaskCode } = require('../content/codes');
const { taskEffects } = require('../state/kingdom');
const { ZONE } = require('../state/land');
const { countTroops, isMonster, isField } = require('../state/map_codes');
const { maxMarchSize } = require('../kingdom/troops');
const { strengthOf } = require('../march/armies');
const { refuse } = require('../services/refuse');

const FOUND = 8; // results for each level of the search

// The strength of the largest march that the player could send against a monster
function strengthOfLargestMarch(kingdom) {
  const troops = kingdom.troopList();
  return (
    strengthOf(kingdom, troops) * Math.min(1, maxMarchSize(kingdom, true) / Math.max(1, countTroops(troops)))
  );
}

// Generates up to `mostZones` zones that nobody has seen yet, the nearest first. That is enough, since each zone has
// some of the best objects.
function generateMapAround(land, distanceFromHome, radius, mostZones) {
  const middleOfZone = zone => [
    0,
    ...[zone % land.row, Math.floor(zone / land.row)].map(at => (at + 0.5) * ZONE),
  ];
  [...Array(land.row ** 2).keys()]
    .map(zone => ({ zone, far: distanceFromHome({ loc: middleOfZone(zone) }) }))
    .filter(({ far }) => far <= radius)
    .sort((a, b) => a.far - b.far)
    .slice(0, mostZones)
    .forEach(({ zone }) => land.spawnOnceAndListObjects(zone));
}

// The fields with the highest levels within reach, or the strongest monsters that the player can beat, followed by the
// weakest of the others. Longer searches return more.
function searchResults(kingdom, searchType, { code, distance }) {
  const { loc: home, land } = kingdom;
  const strength = strengthOfLargestMarch(kingdom);
  const distanceFromHome = ({ loc }) => Math.hypot(loc[1] - home[1], loc[2] - home[2]);
  generateMapAround(land, distanceFromHome, distance, FOUND * code);
  const wanted = searchType ? isMonster : fo => isField(fo) && !fo.occupied;
  const rank = fo => (isMonster(fo) && fo.param.value >= strength ? fo.level : -fo.level);
  return [...land.objects.values()]
    .filter(fo => wanted(fo) && distanceFromHome(fo) <= distance)
    .sort((a, b) => rank(a) - rank(b) || distanceFromHome(a) - distanceFromHome(b))
    .slice(0, FOUND * code);
}

taskEffects.set(TaskCode.search, (kingdom, { searchType, level }) => {
  const row = tables.watchtower.find(({ code }) => code === level + 1);
  kingdom.sendMail(MailType.report_search, { searchType }, [
    { type: MailModType.search_result, objects: searchResults(kingdom, searchType, row) },
  ]);
});

module.exports = {
  strengthOfLargestMarch,

  '/kingdom/watchtower/search'({ kingdom, ask }) {
    const { level } = ask;
    const searchType = ask.searchType ? 1 : 0;
    const row = tables.watchtower.find(({ code }) => code === level + 1);
    if (!row || Math.floor(kingdom.boosted([AbilityCode.spying_level], 0)) < row.code)
      throw refuse('not_enough_building');
    if (kingdom.findTask(TaskCode.search)) throw refuse('full_task', { param: { code: TaskCode.search } });
    return { newTask: kingdom.startTask(TaskCode.search, row.time * 60, { searchType, level }, []) };
  },
};
