'use strict';
// The watchtower's scouts look for fields and monsters, and report what they found.
const { tables } = require('../state/tables');
const { AbilityCode, MailType, MailModType, TaskCode } = require('../content/codes');
const { taskEffects } = require('../state/kingdom');
const { ZONE } = require('../state/land');
const { countTroops, isMonster, isField } = require('../state/map_codes');
const { marchSize } = require('../kingdom/troops');
const { strengthOf: might } = require('../march/armies');
const { refuse } = require('../services/refuse');

const FOUND = 8; // places, for each step of the search

// What one march of all his people can do to a monster
function strengthOf(kingdom) {
  const troops = kingdom.troopList();
  return might(kingdom, troops) * Math.min(1, marchSize(kingdom, true) / Math.max(1, countTroops(troops)));
}

// Scouts also see land at which nobody has looked: so many zones, the nearest first. Each has some of the best
// places, and what lies further away is no better.
function explore(land, way, distance, most) {
  const middle = zone => [0, ...[zone % land.row, Math.floor(zone / land.row)].map(at => (at + 0.5) * ZONE)];
  [...Array(land.row ** 2).keys()]
    .map(zone => ({ zone, far: way({ loc: middle(zone) }) }))
    .filter(({ far }) => far <= distance)
    .sort((a, b) => a.far - b.far)
    .slice(0, most)
    .forEach(({ zone }) => land.zone(zone));
}

// The best fields that scouts can reach, or the greatest monsters that their lord can beat; of these the
// nearest. If there are few, the weakest of the others follow. Who is away longer finds more.
function scouted(kingdom, searchType, { code, distance }) {
  const { loc: home, land } = kingdom;
  const strength = strengthOf(kingdom);
  const way = ({ loc }) => Math.hypot(loc[1] - home[1], loc[2] - home[2]);
  explore(land, way, distance, FOUND * code);
  const wanted = searchType ? isMonster : fo => isField(fo) && !fo.occupied;
  const rank = fo => (isMonster(fo) && fo.param.value >= strength ? fo.level : -fo.level);
  return [...land.objects.values()]
    .filter(fo => wanted(fo) && way(fo) <= distance)
    .sort((a, b) => rank(a) - rank(b) || way(a) - way(b))
    .slice(0, FOUND * code);
}

taskEffects.set(TaskCode.search, (kingdom, { searchType, level }) => {
  const row = tables.watchtower.find(({ code }) => code === level + 1);
  kingdom.mail(MailType.report_search, { searchType }, [
    { type: MailModType.search_result, objects: scouted(kingdom, searchType, row) },
  ]);
});

module.exports = {
  strengthOf,

  '/kingdom/watchtower/search'({ kingdom, ask }) {
    const { level } = ask;
    const searchType = ask.searchType ? 1 : 0;
    const row = tables.watchtower.find(({ code }) => code === level + 1);
    if (!row || Math.floor(kingdom.boosted([AbilityCode.spying_level], 0)) < row.code)
      throw refuse('not_enough_building');
    if (kingdom.runningTask(TaskCode.search)) throw refuse('full_task', { param: { code: TaskCode.search } });
    return { newTask: kingdom.startTask(TaskCode.search, row.time * 60, { searchType, level }, []) };
  },
};
