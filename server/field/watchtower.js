'use strict';
// The watchtower's scouts look for fields and monsters, and report what they found.
const { tables, A } = require('../state/tables');
const { ends } = require('../state/kingdom');
const { isBeast, isField } = require('../state/map_codes');
const { refuse } = require('../services/refuse');

const SEARCH = { task: 14, ability: A.spying_level, mail: 34, part: 39, found: 8 };

// The nearest fields or monsters that scouts can reach
function scouted({ loc: [, x, y], land }, searchType, distance) {
  const way = ({ loc }) => Math.hypot(loc[1] - x, loc[2] - y);
  const wanted = searchType ? isBeast : fo => isField(fo) && !fo.occupied;
  return [...land.objects.values()]
    .filter(fo => wanted(fo) && way(fo) <= distance)
    .sort((a, b) => b.level - a.level || way(a) - way(b))
    .slice(0, SEARCH.found);
}

ends.set(SEARCH.task, (kingdom, { searchType, level }) => {
  const { distance } = tables.watchtower.find(({ code }) => code === level + 1);
  kingdom.mail(SEARCH.mail, { searchType }, [
    { type: SEARCH.part, objects: scouted(kingdom, searchType, distance) },
  ]);
});

module.exports = {
  '/kingdom/watchtower/search'({ kingdom, ask }) {
    const { level } = ask;
    const searchType = ask.searchType ? 1 : 0;
    const row = tables.watchtower.find(({ code }) => code === level + 1);
    if (!row || Math.floor(kingdom.boost([SEARCH.ability], 0)) < row.code)
      throw refuse('not_enough_building');
    if (kingdom.busy(SEARCH.task)) throw refuse('full_task', { param: { code: SEARCH.task } });
    return { newTask: kingdom.start(SEARCH.task, row.time * 60, { searchType, level }, []) };
  },
};
