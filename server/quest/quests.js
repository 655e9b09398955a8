'use strict';
// The story, quest after quest, side quests, and what the day and the week ask for. Every deed counts at
// once, and pays when the player calls for it.
const { on } = require('../state/news');
const { tables, find, rewards } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { count, ever, since, periodOf } = require('./deeds');
const dragons = require('../chain/dragons');
const events = require('./events');
const { endHunts } = require('./treasure_hunt');
const { award } = require('../social/mail_box');

const RUN = 1;
const COMPLETE = 2;
const [MAIN, SIDE, DAILY, WEEKLY] = [1, 2, 11, 12];
const DOTS = { story: 0, daily: 1 }; // places of the red dots
const MOST_SIDE = 12;
const [HUNT, MOST_PREY] = [107, 5];
const DOV = 10104137;

const story = tables.quest.filter(row => row.group === MAIN && count[row.type]);
const side = tables.quest.filter(row => row.group === SIDE && count[row.type]);

function quest(kingdom, row, deeds = ever(kingdom)) {
  const value = Math.min(row.value, count[row.type](kingdom, row, deeds));
  return {
    _id: `${kingdom._id}-quest${row.code}`,
    group: row.group,
    code: row.code,
    questType: row.type,
    value,
    status: value >= row.value ? COMPLETE : RUN,
    targetCode: row.purpose_1 || 0,
    targetCode2: row.purpose_2 || 0,
    targetValue: row.value,
    completeRate: value / row.value,
    count: 0,
  };
}

const open = kingdom => story.filter(row => !kingdom.quests.has(row.code)).slice(0, 1);
const mainQuests = kingdom => open(kingdom).map(row => quest(kingdom, row));

// The next quest of each line; what is done, or nearly, comes first.
function sideQuests(kingdom) {
  return side
    .filter(({ code, pre }) => !kingdom.quests.has(code) && (!pre || kingdom.quests.has(pre)))
    .filter(({ type }) => type !== 113 || kingdom.allianceId)
    .map(row => quest(kingdom, row))
    .sort((a, b) => b.status - a.status || b.completeRate - a.completeRate || a.code - b.code)
    .slice(0, MOST_SIDE);
}

// --- the day and the week

const GROUPS = { daily: DAILY, weekly: WEEKLY };

const asked = (kingdom, name, { claimed }, deeds) =>
  tables.quest
    .filter(row => row.group === GROUPS[name] && !claimed.has(row.code))
    .map(row => quest(kingdom, row, deeds));

// What the last day or week has brought, and nobody has claimed: quests, and the boxes that they open
function leftovers(kingdom, name, last) {
  const period = `${name}${last.turn}`;
  const quests = kingdom.periods.has(period) ? asked(kingdom, name, last, since(kingdom, period)) : [];
  const done = quests.filter(({ status }) => status === COMPLETE).map(({ code }) => find('quest', code));
  const point = done.reduce((sum, row) => sum + row.desc_value_1, last.point);
  return [...done.flatMap(rewards), ...waiting(kingdom, { ...last, point }).flatMap(holds(kingdom))];
}

function board(kingdom, name) {
  const { turn, end, name: period } = periodOf(name, kingdom.game.now());
  const last = kingdom.boards[name];
  if (last?.turn !== turn) {
    const prizes = last ? leftovers(kingdom, name, last) : [];
    kingdom.boards[name] = { turn, claimed: new Set(), levels: new Set(), point: 0 };
    award(kingdom, { mastCode: GROUPS[name], isRoot: true }, prizes);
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
const holds = kingdom => box => rewards(box).filter(([code]) => code !== DOV || dragons.all(kingdom).length);

function record(kingdom, name) {
  const { state, quests, expired } = board(kingdom, name);
  return {
    _id: `${kingdom._id}-${name}`,
    point: state.point,
    expired,
    quests,
    dragoCountSnap: dragons.all(kingdom).length,
    rewards: boxes(kingdom).map(({ level, point }) => ({
      level,
      point,
      status: state.levels.has(level) ? 3 : state.point >= point ? 2 : 1,
      rewards: [],
    })),
  };
}

function claimTimed(kingdom, name, code) {
  const { state, quests } = board(kingdom, name);
  if (state.claimed.has(code)) throw refuse('claimed');
  if (quests.find(quest => quest.code === code)?.status !== COMPLETE) throw refuse('not_complete');
  const row = find('quest', code);
  state.claimed.add(code);
  state.point += row.desc_value_1;
  pay(kingdom, rewards(row));
  return { questCode: code, [`${name}Quest`]: record(kingdom, name) };
}

function claimBox(kingdom, name, level) {
  const { state } = board(kingdom, name);
  const box = boxes(kingdom).find(row => row.level === level);
  if (state.levels.has(level)) throw refuse('claimed');
  if (!box || state.point < box.point) throw refuse('not_complete');
  state.levels.add(level);
  pay(kingdom, holds(kingdom)(box));
  return { level };
}

function pay(kingdom, list) {
  for (const [code, amount] of list) kingdom.give(code, amount);
  progress(kingdom);
}

// --- news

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
  if (main && !shown.has(main.code)) kingdom.push('/quest/main/update', main);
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
    kingdom.boards = {}; // the day's quests and the week's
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

  '/quest/list/daily': ({ kingdom }) => ({ dailyQuest: record(kingdom, 'daily') }),
  '/quest/list/weekly': ({ kingdom }) => ({ weeklyQuest: record(kingdom, 'weekly') }),
  '/quest/claim/daily': ({ kingdom, ask }) => claimTimed(kingdom, 'daily', ask.code),
  '/quest/claim/weekly': ({ kingdom, ask }) => claimTimed(kingdom, 'weekly', ask.code),
  '/quest/claim/daily/level': ({ kingdom, ask }) => claimBox(kingdom, 'daily', ask.level),
  '/quest/claim/weekly/level': ({ kingdom, ask }) => claimBox(kingdom, 'weekly', ask.level),
};
