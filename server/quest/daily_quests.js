'use strict';
// Quests of the day and the week. They bring points, which open boxes.
const { on } = require('../state/events');
const { tables, findRow, rewardsOf } = require('../state/tables');
const { ItemCode, QuestStatus, QuestGroup } = require('../content/codes');
const { refuse } = require('../services/refuse');
const dragons = require('../chain/dragons');
const { mailPrizes, paidByMailOrOtherRefusal } = require('../social/mail_box');
const { findOrReplaceCounter, periodWithBounds } = require('./action_counts');
const { questRecord, giveRewardsAndUpdateQuests } = require('./quest_record');

const unclaimedQuestRecords = (kingdom, dailyOrWeekly, { claimed }, countOf) =>
  tables.quest
    .filter(row => row.group === QuestGroup[dailyOrWeekly] && !claimed.has(row.code))
    .map(row => questRecord(kingdom, row, countOf));

// The unclaimed rewards of the last day or week: of complete quests, and of the boxes that their points open
function unclaimedRewards(kingdom, dailyOrWeekly, lastBoard) {
  const period = `${dailyOrWeekly}${lastBoard.turn}`;
  const quests = kingdom.periods.has(period)
    ? unclaimedQuestRecords(kingdom, dailyOrWeekly, lastBoard, findOrReplaceCounter(kingdom, period))
    : [];
  const done = quests
    .filter(({ status }) => status === QuestStatus.complete)
    .map(({ code }) => findRow('quest', code));
  const point = done.reduce((sum, row) => sum + row.desc_value_1, lastBoard.point);
  return [
    ...done.flatMap(rewardsOf),
    ...claimableBoxes(kingdom, { ...lastBoard, point }).flatMap(box => boxRewards(kingdom, box)),
  ];
}

function closePastBoardAndGetCurrent(kingdom, dailyOrWeekly) {
  const { turn, end, name: period } = periodWithBounds(dailyOrWeekly, kingdom.game.now());
  const last = kingdom.boards[dailyOrWeekly];
  if (last?.turn !== turn) {
    const prizes =
      last && (dailyOrWeekly === 'daily' || last.isSeen)
        ? unclaimedRewards(kingdom, dailyOrWeekly, last)
        : [];
    kingdom.boards[dailyOrWeekly] = { turn, claimed: new Set(), levels: new Set(), point: 0 };
    mailPrizes(kingdom, { mastCode: QuestGroup[dailyOrWeekly], isRoot: true }, prizes);
  }
  const state = kingdom.boards[dailyOrWeekly];
  const quests = unclaimedQuestRecords(kingdom, dailyOrWeekly, state, findOrReplaceCounter(kingdom, period));
  return { state, quests, expired: new Date(end).toISOString() };
}

const boxRowsForLevel = ({ level }) =>
  tables.daily_quest_reward.filter(({ min, max }) => min <= level && level <= max);

const claimableBoxes = (kingdom, { point: reached, levels }) =>
  boxRowsForLevel(kingdom).filter(({ level, point }) => reached >= point && !levels.has(level));
// Players without dragons get no DOV, which they couldn't use.
const boxRewards = (kingdom, box) =>
  rewardsOf(box).filter(([code]) => code !== ItemCode.dsa || dragons.dragonsOf(kingdom).length);

function boardReply(kingdom, dailyOrWeekly) {
  const { state, quests, expired } = closePastBoardAndGetCurrent(kingdom, dailyOrWeekly);
  return {
    _id: `${kingdom._id}-${dailyOrWeekly}`,
    point: state.point,
    expired,
    quests,
    dragoCountSnap: dragons.dragonsOf(kingdom).length,
    rewards: boxRowsForLevel(kingdom).map(({ level, point }) => ({
      level,
      point,
      status: state.levels.has(level) ? 3 : state.point >= point ? 2 : 1,
      rewards: [],
    })),
  };
}

function claimQuest(kingdom, dailyOrWeekly, code) {
  const { state, quests } = closePastBoardAndGetCurrent(kingdom, dailyOrWeekly);
  if (state.claimed.has(code)) throw refuse('claimed');
  if (quests.find(quest => quest.code === code)?.status !== QuestStatus.complete)
    throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
  const row = findRow('quest', code);
  state.claimed.add(code);
  state.point += row.desc_value_1;
  giveRewardsAndUpdateQuests(kingdom, rewardsOf(row));
  return { questCode: code, [`${dailyOrWeekly}Quest`]: boardReply(kingdom, dailyOrWeekly) };
}

function claimBox(kingdom, dailyOrWeekly, level) {
  const { state } = closePastBoardAndGetCurrent(kingdom, dailyOrWeekly);
  const box = boxRowsForLevel(kingdom).find(row => row.level === level);
  if (state.levels.has(level)) throw refuse('claimed');
  if (!box || state.point < box.point) throw paidByMailOrOtherRefusal(kingdom, 'not_complete');
  state.levels.add(level);
  giveRewardsAndUpdateQuests(kingdom, boxRewards(kingdom, box));
  return { level };
}

function startWithoutBoards(kingdom) {
  kingdom.boards = {}; // state of the daily and weekly quests
}
on({ initKingdom: startWithoutBoards });

module.exports = {
  closePastBoardAndGetCurrent,
  claimableBoxes,

  '/quest/list/daily': ({ kingdom }) => ({ dailyQuest: boardReply(kingdom, 'daily') }),
  // Rewards of the week are mailed only if the player has seen the board, since some clients don't show it.
  '/quest/list/weekly'({ kingdom }) {
    closePastBoardAndGetCurrent(kingdom, 'weekly').state.isSeen = true;
    return { weeklyQuest: boardReply(kingdom, 'weekly') };
  },
  '/quest/claim/daily': ({ kingdom, ask }) => claimQuest(kingdom, 'daily', ask.code),
  '/quest/claim/weekly': ({ kingdom, ask }) => claimQuest(kingdom, 'weekly', ask.code),
  '/quest/claim/daily/level': ({ kingdom, ask }) => claimBox(kingdom, 'daily', ask.level),
  '/quest/claim/weekly/level': ({ kingdom, ask }) => claimBox(kingdom, 'weekly', ask.level),
};
