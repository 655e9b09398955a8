'use strict';
// The academy's research.
const { findRow, costsOf, numberedColumns } = require('../state/tables');
const { AbilityCode, TaskCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { taskEffects } = require('../state/kingdom');

const completeResearch = (kingdom, { researchCode, level }) => kingdom.setResearch(researchCode, level);
taskEffects.set(TaskCode.research, completeResearch);

module.exports = {
  '/kingdom/arcademy/research/list': ({ kingdom }) => ({ researches: kingdom.researches }),

  '/kingdom/arcademy/research'({ kingdom, ask }) {
    const { researchCode } = ask;
    const level = kingdom.researchLevel(researchCode) + 1;
    const row = findRow('research', researchCode, level);
    if (!row) throw refuse('max_level');
    if (row.building_1 && kingdom.highestLevel(row.building_1) < row.building_level_1)
      throw refuse('not_enough_building');
    if (
      numberedColumns(row, 'pre_#', 'pre_#_level').some(
        ([code, least]) => kingdom.researchLevel(code) < least,
      )
    )
      throw refuse('not_enough_research');
    if (kingdom.findTask(TaskCode.research))
      throw refuse('full_task', { param: { code: TaskCode.research } });
    const seconds = Math.ceil(Math.fround(row.time / kingdom.boosted([AbilityCode.research_speed], 1)));
    const cost = costsOf(row);
    kingdom.pay(cost, seconds, Boolean(ask.instant));
    if (!ask.instant)
      return {
        newTask: kingdom.startTask(TaskCode.research, seconds, { researchCode, level }, cost),
        resources: kingdom.resources,
      };
    completeResearch(kingdom, { researchCode, level });
    return { resources: kingdom.resources };
  },
};
