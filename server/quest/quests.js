'use strict';
// The story, quest after quest, and side quests. Every deed counts at once, and pays when the player calls
// for it.
const { on } = require('../state/news');
const { tables, rewards } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { board, waiting } = require('./daily_quests');
const { count } = require('./deeds');
const events = require('./events');
const { COMPLETE, quest, pay } = require('./quest_record');
const { endHunts } = require('./treasure_hunt');

const [MAIN, SIDE] = [1, 2];
const DOTS = { story: 0, daily: 1 }; // places of the red dots
const MOST_SIDE = 12;
const [HUNT, MOST_PREY] = [107, 5];
const WITH_FRIENDS = [113, 116]; // kinds of quests
const LONER = 5; // who raises his castle so high without friends hears the rest of the story without them

const story = tables.quest.filter(row => row.group === MAIN && count[row.type]);
const side = tables.quest.filter(row => row.group === SIDE && count[row.type]);

const isFor = ({ allianceId, level }, { type, group }) =>
  Boolean(allianceId) || !WITH_FRIENDS.includes(type) || (group === MAIN && level < LONER);
const open = kingdom => story.filter(row => !kingdom.quests.has(row.code) && isFor(kingdom, row)).slice(0, 1);
const mainQuests = kingdom => open(kingdom).map(row => quest(kingdom, row));

// The next quest of each line; what is done, or nearly, comes first.
function sideQuests(kingdom) {
  return side
    .filter(({ code, pre }) => !kingdom.quests.has(code) && (!pre || kingdom.quests.has(pre)))
    .filter(row => isFor(kingdom, row))
    .map(row => quest(kingdom, row))
    .sort((a, b) => b.status - a.status || b.completeRate - a.completeRate || a.code - b.code)
    .slice(0, MOST_SIDE);
}

// The monsters that the story asks for are never far from home.
function callPrey(kingdom, { questType, targetCode: code, targetCode2: level, value, targetValue }) {
  if (!kingdom.bf.status)
    kingdom.world.ground?.feed(
      kingdom,
      { code, level },
      questType === HUNT ? Math.min(MOST_PREY, targetValue - value) : 0,
    );
}

function progress(kingdom) {
  events.progress(kingdom);
  endHunts(kingdom);
  const [main] = mainQuests(kingdom);
  const sides = sideQuests(kingdom);
  const shown = kingdom.shownQuests;
  const tell = (quest, ...paths) => {
    const text = JSON.stringify(quest);
    if (shown.has(quest.code) && shown.get(quest.code) !== text)
      for (const path of paths) kingdom.push(path, quest);
    shown.set(quest.code, text);
  };
  if (main && shown.get(MAIN) !== main.code) kingdom.push('/quest/main/update', main);
  shown.set(MAIN, main?.code);
  if (main) tell(main, '/quest/main/update', '/quest/update'); // for the main screen, and for the window
  if (main) callPrey(kingdom, main);
  const day = board(kingdom, 'daily');
  const week = board(kingdom, 'weekly');
  for (const quest of [...sides, ...day.quests, ...week.quests]) tell(quest, '/quest/update');
  const done = quests => quests.filter(({ status }) => status === COMPLETE).length;
  kingdom.showDot(DOTS.story, done(main ? [main, ...sides] : sides));
  kingdom.showDot(DOTS.daily, done(day.quests) + waiting(kingdom, day.state).length);
}

on({
  newKingdom(kingdom) {
    kingdom.quests = new Set();
    kingdom.shownQuests = new Map();
  },
  progress,
});

module.exports = {
  '/quest/main': ({ kingdom }) => ({ mainQuest: mainQuests(kingdom)[0] }),
  '/quest/list': ({ kingdom }) => ({ mainQuests: mainQuests(kingdom), sideQuests: sideQuests(kingdom) }),

  '/quest/claim'({ kingdom, ask }) {
    if (kingdom.quests.has(ask.code)) throw refuse('claimed');
    const row = [
      ...open(kingdom),
      ...side.filter(({ code }) => sideQuests(kingdom).some(quest => quest.code === code)),
    ].find(row => row.code === ask.code);
    if (!row || quest(kingdom, row).status !== COMPLETE) throw refuse('not_complete');
    kingdom.quests.add(row.code);
    pay(kingdom, rewards(row));
    return { questCode: row.code, mainQuests: mainQuests(kingdom), sideQuests: sideQuests(kingdom) };
  },
};
