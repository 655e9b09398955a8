'use strict';
// The story, quest after quest, and side quests. Every deed counts at once, and pays when the player calls
// for it.
const { QuestGroup, QuestStatus, QuestType, ReddotIdx } = require('../content/codes');
const { on } = require('../state/events');
const { tables, rewardsOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { board, waiting } = require('./daily_quests');
const { count } = require('./deeds');
const events = require('./events');
const { quest, pay } = require('./quest_record');
const { endHunts } = require('./treasure_hunt');

const MOST_SIDE = 12;
const MOST_PREY = 5;
const WITH_FRIENDS = [QuestType.help, QuestType.alliance_join];
const LONER = 5; // who raises his castle so high without friends hears the rest of the story without them

const story = tables.quest.filter(row => row.group === QuestGroup.main && count[row.type]);
const side = tables.quest.filter(row => row.group === QuestGroup.side && count[row.type]);

const isFor = ({ allianceId, level }, { type, group }) =>
  Boolean(allianceId) || !WITH_FRIENDS.includes(type) || (group === QuestGroup.main && level < LONER);

// What was reached stays done until it is claimed, though the kingdom may lose troops and power before.
function tale(kingdom, row) {
  const one = quest(kingdom, row);
  if (one.status === QuestStatus.complete) kingdom.reached.add(row.code);
  if (!kingdom.reached.has(row.code)) return one;
  return { ...one, value: row.value, completeRate: 1, status: QuestStatus.complete };
}

const open = kingdom => story.filter(row => !kingdom.quests.has(row.code) && isFor(kingdom, row)).slice(0, 1);
const mainQuests = kingdom => open(kingdom).map(row => tale(kingdom, row));

// The next quest of each line; what is done, or nearly, comes first.
function sideQuests(kingdom) {
  return side
    .filter(({ code, pre }) => !kingdom.quests.has(code) && (!pre || kingdom.quests.has(pre)))
    .filter(row => isFor(kingdom, row))
    .map(row => tale(kingdom, row))
    .sort((a, b) => b.status - a.status || b.completeRate - a.completeRate || a.code - b.code)
    .slice(0, MOST_SIDE);
}

// The monsters that the story asks for are never far from home.
function callPrey(kingdom, { questType, targetCode: code, targetCode2: level, value, targetValue }) {
  if (!kingdom.bf.status)
    kingdom.world.loadedLand?.reserveMonsters(
      kingdom,
      { code, level },
      questType === QuestType.monster_target ? Math.min(MOST_PREY, targetValue - value) : 0,
    );
}

function progress(kingdom) {
  events.progress(kingdom);
  endHunts(kingdom);
  const [main] = mainQuests(kingdom);
  const sides = sideQuests(kingdom);
  const shown = kingdom.shownQuests;
  // What is done is told in any case: the list may have had no room for it before.
  const tell = (quest, ...paths) => {
    const text = JSON.stringify(quest);
    const isKnown = shown.has(quest.code) || quest.status === QuestStatus.complete;
    if (isKnown && shown.get(quest.code) !== text) for (const path of paths) kingdom.push(path, quest);
    shown.set(quest.code, text);
  };
  if (main && shown.get(QuestGroup.main) !== main.code) kingdom.push('/quest/main/update', main);
  shown.set(QuestGroup.main, main?.code);
  if (main) tell(main, '/quest/main/update', '/quest/update'); // for the main screen, and for the window
  if (main) callPrey(kingdom, main);
  const day = board(kingdom, 'daily');
  const week = board(kingdom, 'weekly');
  for (const quest of [...sides, ...day.quests, ...week.quests]) tell(quest, '/quest/update');
  const done = quests => quests.filter(({ status }) => status === QuestStatus.complete).length;
  kingdom.showDot(ReddotIdx.quest_main, done(main ? [main, ...sides] : sides));
  kingdom.showDot(ReddotIdx.quest_daily, done(day.quests) + waiting(kingdom, day.state).length);
}

on({
  kingdomCreated(kingdom) {
    kingdom.quests = new Set(); // those that are claimed
    kingdom.reached = new Set(); // and those that can be
    kingdom.shownQuests = new Map();
  },
  progressChanged: progress,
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
    if (!row || tale(kingdom, row).status !== QuestStatus.complete) throw refuse('not_complete');
    kingdom.quests.add(row.code);
    kingdom.reached.delete(row.code);
    pay(kingdom, rewardsOf(row));
    return { questCode: row.code, mainQuests: mainQuests(kingdom), sideQuests: sideQuests(kingdom) };
  },
};
