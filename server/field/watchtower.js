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
function maxHuntStrength(kingdom) {
  const troops = kingdom.troopList();
  return (
    strengthOf(kingdom, troops) * Math.min(1, maxMarchSize(kingdom, true) / Math.max(1, countTroops(troops)))
  );
}

const distanceFromCastle = ({ loc: home }, { loc }) => Math.hypot(loc[1] - home[1], loc[2] - home[2]);

// Generates up to `mostZones` zones that nobody has seen yet, the nearest first. That is enough, since each zone has
// some of the best objects.
function generateMapAroundCastle(kingdom, radius, mostZones) {
  const { land } = kingdom;
  const middleOfZone = zone => [
    0,
    ...[zone % land.row, Math.floor(zone / land.row)].map(at => (at + 0.5) * ZONE),
  ];
  [...Array(land.row ** 2).keys()]
    .map(zone => ({ zone, far: distanceFromCastle(kingdom, { loc: middleOfZone(zone) }) }))
    .filter(({ far }) => far <= radius)
    .sort((a, b) => a.far - b.far)
    .slice(0, mostZones)
    .forEach(({ zone }) => land.spawnOnceAndListObjects(zone));
}

// The fields with the highest levels within reach, or the strongest monsters that the player can beat, followed by the
// weakest of the others
function bestMonstersOrFields(kingdom, searchType, maxDistance, maxCount) {
  const strength = maxHuntStrength(kingdom);
  const wanted = searchType ? isMonster : fo => isField(fo) && !fo.occupied;
  const rank = fo => (isMonster(fo) && fo.param.value >= strength ? fo.level : -fo.level);
  return [...kingdom.land.objects.values()]
    .filter(fo => wanted(fo) && distanceFromCastle(kingdom, fo) <= maxDistance)
    .sort((a, b) => rank(a) - rank(b) || distanceFromCastle(kingdom, a) - distanceFromCastle(kingdom, b))
    .slice(0, maxCount);
}

taskEffects.set(TaskCode.search, (kingdom, { searchType, level }) => {
  const { code, distance } = tables.watchtower.find(row => row.code === level + 1);
  const maxCount = FOUND * code; // longer searches find more
  generateMapAroundCastle(kingdom, distance, maxCount);
  kingdom.sendMail(MailType.report_search, { searchType }, [
    {
      type: MailModType.search_result,
      objects: bestMonstersOrFields(kingdom, searchType, distance, maxCount),
    },
  ]);
});

module.exports = {
  maxHuntStrength,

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
