'use strict';
// What the day and the week ask for. Each quest brings points, and these open boxes.
const { on } = require('../state/events');
const { tables, findRow, rewardsOf } = require('../state/tables');
const { ItemCode, QuestStatus, QuestGroup } = require('../content/codes');
const { refuse } = require('../services/refuse');
const dragons = require('../chain/dragons');
const { mailPrizes, claimRefusal } = require('../social/mail_box');
const { since, periodOf } = require('./deeds');
const { quest, pay } = require('./quest_record');

const asked = (kingdom, name, { claimed }, deeds) =>
  tables.quest
    .filter(row => row.group === QuestGroup[name] && !claimed.has(row.code))
    .map(row => quest(kingdom, row, deeds));

// What the last day or week has brought, and nobody has claimed: quests, and the boxes that they open
function leftovers(kingdom, name, last) {
  const period = `${name}${last.turn}`;
  const quests = kingdom.periods.has(period) ? asked(kingdom, name, last, since(kingdom, period)) : [];
  const done = quests
    .filter(({ status }) => status === QuestStatus.complete)
    .map(({ code }) => findRow('quest', code));
  const point = done.reduce((sum, row) => sum + row.desc_value_1, last.point);
  return [...done.flatMap(rewardsOf), ...waiting(kingdom, { ...last, point }).flatMap(holds(kingdom))];
}

function board(kingdom, name) {
  const { turn, end, name: period } = periodOf(name, kingdom.game.now());
  const last = kingdom.boards[name];
  if (last?.turn !== turn) {
    const prizes = last && (name === 'daily' || last.isSeen) ? leftovers(kingdom, name, last) : [];
    kingdom.boards[name] = { turn, claimed: new Set(), levels: new Set(), point: 0 };
    mailPrizes(kingdom, { mastCode: QuestGroup[name], isRoot: true }, prizes);
  }
  const state = kingdom.boards[name];
  const quests = asked(kingdom, name, state, since(kingdom, period));
  return { state, quests, expired: new Date(end).toISOString() };
}

const boxes = kingdom =>
  tables.daily_quest_reward.filter(({ min, max }) => min <= kingdom.level && kingdom.level <= max);

const waiting = (kingdom, { point: reached, levels }) =>
  boxes(kingdom).filter(({ level, point }) => reached >= point && !levels.has(level));
// DOV only for who has dragons: whom else would it strengthen?
const holds = kingdom => box =>
  rewardsOf(box).filter(([code]) => code !== ItemCode.dsa || dragons.dragonsOf(kingdom).length);

function record(kingdom, name) {
  const { state, quests, expired } = board(kingdom, name);
  return {
    _id: `${kingdom._id}-${name}`,
    point: state.point,
    expired,
    quests,
    dragoCountSnap: dragons.dragonsOf(kingdom).length,
    rewards: boxes(kingdom).map(({ level, point }) => ({
      level,
      point,
      status: state.levels.has(level) ? 3 : state.point >= point ? 2 : 1,
      rewards: [],
    })),
  };
}

// Nobody is paid by mail for a week's quests that he has never seen: not every client shows them.
function showWeek(kingdom) {
  board(kingdom, 'weekly').state.isSeen = true;
  return record(kingdom, 'weekly');
}

function claimTimed(kingdom, name, code) {
  const { state, quests } = board(kingdom, name);
  if (state.claimed.has(code)) throw refuse('claimed');
  if (quests.find(quest => quest.code === code)?.status !== QuestStatus.complete)
    throw claimRefusal(kingdom, 'not_complete');
  const row = findRow('quest', code);
  state.claimed.add(code);
  state.point += row.desc_value_1;
  pay(kingdom, rewardsOf(row));
  return { questCode: code, [`${name}Quest`]: record(kingdom, name) };
}

function claimBox(kingdom, name, level) {
  const { state } = board(kingdom, name);
  const box = boxes(kingdom).find(row => row.level === level);
  if (state.levels.has(level)) throw refuse('claimed');
  if (!box || state.point < box.point) throw claimRefusal(kingdom, 'not_complete');
  state.levels.add(level);
  pay(kingdom, holds(kingdom)(box));
  return { level };
}

on({
  kingdomCreated(kingdom) {
    kingdom.boards = {}; // the day's quests and the week's
  },
});

module.exports = {
  board,
  waiting,

  '/quest/list/daily': ({ kingdom }) => ({ dailyQuest: record(kingdom, 'daily') }),
  '/quest/list/weekly': ({ kingdom }) => ({ weeklyQuest: showWeek(kingdom) }),
  '/quest/claim/daily': ({ kingdom, ask }) => claimTimed(kingdom, 'daily', ask.code),
  '/quest/claim/weekly': ({ kingdom, ask }) => claimTimed(kingdom, 'weekly', ask.code),
  '/quest/claim/daily/level': ({ kingdom, ask }) => claimBox(kingdom, 'daily', ask.level),
  '/quest/claim/weekly/level': ({ kingdom, ask }) => claimBox(kingdom, 'weekly', ask.level),
};
