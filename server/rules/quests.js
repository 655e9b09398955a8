'use strict';
// The story, quest after quest, and the events that are open.
const { tables, find, rewards } = require('../tables');
const { refuse } = require('../refuse');

const RUN = 1;
const COMPLETE = 2;

// What each kind of quest counts. The story leaves out the kinds whose screens are still to come.
const count = {
  101: (kingdom, row) => kingdom.best(row.purpose_1),
  102: (kingdom, row) => kingdom.researched(row.purpose_1),
  112: kingdom => kingdom.deeds.hourglass || 0,
  114: (kingdom, row) => kingdom.deeds[`train${row.purpose_1}`] || 0,
  115: kingdom => kingdom.deeds.train || 0,
  119: kingdom => kingdom.power,
  124: (kingdom, row) => kingdom.buildings.filter(b => b.code === row.purpose_1 && b.level).length,
  131: kingdom => kingdom.troopList().reduce((sum, { amount }) => sum + amount, 0),
};
const story = tables.quest.filter(row => row.group === 1 && count[row.type]);

function quest(kingdom, row) {
  const value = Math.min(row.value, count[row.type](kingdom, row));
  return {
    _id: `${kingdom._id}-quest${row.code}`, group: row.group, code: row.code, questType: row.type, value, status: value >= row.value ? COMPLETE : RUN,
    targetCode: row.purpose_1 || 0, targetCode2: row.purpose_2 || 0, targetValue: row.value, completeRate: value / row.value, count: 0,
  };
}

const open = kingdom => story.filter(row => !kingdom.quests.has(row.code)).slice(0, 1);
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
  const [main] = mainQuests(kingdom),
    shown = JSON.stringify(main);
  if (main && shown !== kingdom.shownQuest) kingdom.push('/quest/main/update', main);
  kingdom.shownQuest = shown;
};
