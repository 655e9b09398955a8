'use strict';
// Main quests, one after the other, and side quests. Rewards are paid when the player claims them.
const { QuestGroup, QuestStatus, QuestType, ReddotIdx } = require('../content/codes');
const { on } = require('../state/events');
const { tables, rewardsOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { closePastBoardAndGetCurrent, claimableBoxes } = require('./daily_quests');
const { questProgress } = require('./action_counts');
const events = require('./events');
const { questRecord, giveRewardsAndUpdateQuests } = require('./quest_record');
const { mailPrizesOfEndedHunts } = require('./treasure_hunt');

const MOST_SIDE = 12;
const MOST_PREY = 5; // monsters that are reserved for the current main quest
const WITH_FRIENDS = [QuestType.help, QuestType.alliance_join];
const LONER = 5; // from this castle level on, players without an alliance skip the main quests that need one

const story = tables.quest.filter(row => row.group === QuestGroup.main && questProgress[row.type]);
const side = tables.quest.filter(row => row.group === QuestGroup.side && questProgress[row.type]);

const isOfferedTo = ({ allianceId, level }, { type, group }) =>
  Boolean(allianceId) || !WITH_FRIENDS.includes(type) || (group === QuestGroup.main && level < LONER);

// A complete quest stays complete until it is claimed, even if the kingdom loses the troops or power that it asked for.
function questRecordStayingComplete(kingdom, row) {
  const one = questRecord(kingdom, row);
  if (one.status === QuestStatus.complete) kingdom.reached.add(row.code);
  if (!kingdom.reached.has(row.code)) return one;
  return { ...one, value: row.value, completeRate: 1, status: QuestStatus.complete };
}

const nextMainQuest = kingdom =>
  story.find(row => !kingdom.quests.has(row.code) && isOfferedTo(kingdom, row));
// One quest, or none after the last
const mainQuests = kingdom =>
  [nextMainQuest(kingdom)].filter(Boolean).map(row => questRecordStayingComplete(kingdom, row));

// The next quest of each series, sorted by progress, complete ones first
function sideQuests(kingdom) {
  return side
    .filter(({ code, pre }) => !kingdom.quests.has(code) && (!pre || kingdom.quests.has(pre)))
    .filter(row => isOfferedTo(kingdom, row))
    .map(row => questRecordStayingComplete(kingdom, row))
    .sort((a, b) => b.status - a.status || b.completeRate - a.completeRate || a.code - b.code)
    .slice(0, MOST_SIDE);
}

// Keeps monsters for the current main quest near the castle.
function reserveQuestMonsters(
  kingdom,
  { questType, targetCode: code, targetCode2: level, value, targetValue },
) {
  if (!kingdom.bf.status)
    kingdom.world.loadedLand?.reserveOrSpawnMonsters(
      kingdom,
      { code, level },
      questType === QuestType.monster_target ? Math.min(MOST_PREY, targetValue - value) : 0,
    );
}

function updateProgressAndMailPrizes(kingdom) {
  events.updateEventsAndGivePrizes(kingdom);
  mailPrizesOfEndedHunts(kingdom);
  const [main] = mainQuests(kingdom);
  const sides = sideQuests(kingdom);
  const shown = kingdom.shownQuests;
  // Complete quests are always pushed, since the client's list may not have had them.
  const pushIfChanged = (quest, ...paths) => {
    const text = JSON.stringify(quest);
    const isKnown = shown.has(quest.code) || quest.status === QuestStatus.complete;
    if (isKnown && shown.get(quest.code) !== text) for (const path of paths) kingdom.push(path, quest);
    shown.set(quest.code, text);
  };
  if (main && shown.get(QuestGroup.main) !== main.code) kingdom.push('/quest/main/update', main);
  shown.set(QuestGroup.main, main?.code);
  if (main) pushIfChanged(main, '/quest/main/update', '/quest/update'); // for the main screen and for the quest window
  if (main) reserveQuestMonsters(kingdom, main);
  const day = closePastBoardAndGetCurrent(kingdom, 'daily');
  const week = closePastBoardAndGetCurrent(kingdom, 'weekly');
  for (const quest of [...sides, ...day.quests, ...week.quests]) pushIfChanged(quest, '/quest/update');
  const countComplete = quests => quests.filter(({ status }) => status === QuestStatus.complete).length;
  kingdom.showDot(ReddotIdx.quest_main, countComplete(main ? [main, ...sides] : sides));
  kingdom.showDot(
    ReddotIdx.quest_daily,
    countComplete(day.quests) + claimableBoxes(kingdom, day.state).length,
  );
}

function startWithoutQuestProgress(kingdom) {
  kingdom.quests = new Set(); // codes of claimed quests
  kingdom.reached = new Set(); // codes of complete quests that aren't claimed
  kingdom.shownQuests = new Map();
}
on({
  initKingdom: startWithoutQuestProgress,
  progressChanged: updateProgressAndMailPrizes,
});

module.exports = {
  '/quest/main': ({ kingdom }) => ({ mainQuest: mainQuests(kingdom)[0] }),
  '/quest/list': ({ kingdom }) => ({ mainQuests: mainQuests(kingdom), sideQuests: sideQuests(kingdom) }),

  '/quest/claim'({ kingdom, ask }) {
    if (kingdom.quests.has(ask.code)) throw refuse('claimed');
    const row = [
      nextMainQuest(kingdom),
      ...side.filter(({ code }) => sideQuests(kingdom).some(quest => quest.code === code)),
    ].find(row => row?.code === ask.code);
    if (!row || questRecordStayingComplete(kingdom, row).status !== QuestStatus.complete)
      throw refuse('not_complete');
    kingdom.quests.add(row.code);
    kingdom.reached.delete(row.code);
    giveRewardsAndUpdateQuests(kingdom, rewardsOf(row));
    return { questCode: row.code, mainQuests: mainQuests(kingdom), sideQuests: sideQuests(kingdom) };
  },
};
