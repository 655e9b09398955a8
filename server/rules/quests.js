'use strict';
// The story, quest after quest, and the events that are open.
const { tables, find, rewards } = require('../tables');
const { refuse } = require('../refuse');

const BUILD = 101;
const RUN = 1;
const COMPLETE = 2;
const story = tables.quest.filter(row => row.group === 1);

// Quests about buildings are counted; the others wait for the rules of their screens.
function quest(kingdom, row) {
  const value = row.type === BUILD ? Math.min(row.value, kingdom.best(row.purpose_1)) : 0;
  return {
    _id: `${kingdom._id}-quest${row.code}`, group: row.group, code: row.code, questType: row.type, value, status: value >= row.value ? COMPLETE : RUN,
    targetCode: row.purpose_1 || 0, targetCode2: row.purpose_2 || 0, targetValue: row.value, completeRate: value / row.value, count: 0,
  };
}

const open = kingdom => story.filter(row => !kingdom.quests.has(row.code) && (!row.pre || kingdom.quests.has(row.pre)));
const mainQuests = kingdom => open(kingdom).map(row => quest(kingdom, row));
const closed = { isOpen: false, isOnline: false, time: 0, alarm: false };

module.exports = {
  '/quest/main': ({ kingdom }) => ({ mainQuest: mainQuests(kingdom)[0] }),
  '/quest/list': ({ kingdom }) => ({ mainQuests: mainQuests(kingdom), sideQuests: [] }),

  '/quest/claim'({ kingdom, ask }) {
    const row = open(kingdom).find(row => row.code === ask.code);
    if (!row || quest(kingdom, row).status !== COMPLETE) throw refuse('not_complete');
    kingdom.quests.add(row.code);
    for (const [code, amount] of rewards(find('quest', row.code))) kingdom.give(code, amount);
    return { questCode: row.code, mainQuests: mainQuests(kingdom), sideQuests: [] };
  },

  '/event/list': () => ({ events: [] }),
  '/event/cvc/open': () => ({ cvcEvent: closed }),
  '/event/roulette/open': () => ({ event: closed }),
};

module.exports.progress = kingdom => {
  const [main] = mainQuests(kingdom);
  if (main) kingdom.push('/quest/main/update', main);
};
