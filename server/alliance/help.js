'use strict';
// Members make each other's work shorter. The neighbours help, and ask for help, on their own.
const dice = require('../services/dice');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/news');
const { find } = require('../state/tables');
const { AbilityCode, BuildingCode, ReddotIdx, TaskCode, TaskStatus } = require('../content/codes');
const { appears } = require('../state/last_seen');
const { own, fellowPlayers } = require('../state/membership');
const { addShopPoints } = require('./alliance_shop');
const { fellowshipOf } = require('./gifts');
const { HOUR, DAY } = require('../services/durations');

const MOST_HELPS = 10;
const EVERY = 20 * 1000; // a friend comes by
const HELP_POINTS = [10, 2000]; // for one, and in a day, to spend in the alliance's shop
const HELPED = {
  [TaskCode.build]: [
    { buildingCode: BuildingCode.castle },
    { buildingCode: BuildingCode.arcademy },
    { buildingCode: BuildingCode.farm },
  ],
  [TaskCode.research]: [{ researchCode: 30101001 }, { researchCode: 30102001 }],
};

// What a member has done today for his friends
function helpsOf(kingdom) {
  const mind = fellowshipOf(kingdom);
  const day = kingdom.game.today();
  if (mind.day !== day) Object.assign(mind, { day, points: 0, helped: new Set() });
  return mind;
}
const helpOf = ({ game }, { _id }) =>
  (game.work.get(_id).help ||= { count: 0, came: 0, saved: 0, by: new Set() });
// How many can help with one task: each of the others once. Who has helped and left counts, too.
const mostHelps = (kingdom, came = 1) =>
  Math.max(came, Math.min(MOST_HELPS, own(kingdom).members.length - 1));
const callsOf = kingdom =>
  kingdom.tasks.filter(
    ({ code, status }) =>
      status === TaskStatus.run && [TaskCode.build, TaskCode.research, TaskCode.adv_build].includes(code),
  );

function shorten(kingdom, task, hands) {
  const help = helpOf(kingdom, task);
  const now = kingdom.game.now();
  const helped = Math.min(hands, MOST_HELPS - help.count);
  if (helped < 1) return;
  const each =
    Math.max(60, kingdom.boost([AbilityCode.alliance_help_time], 0), task.time / 100) *
    (1 + kingdom.boost([AbilityCode.alliance_help_speedup], 0));
  const cut = Math.min(helped * each, Math.max(0, (Date.parse(task.expectedEnded) - now) / 1000));
  help.count += helped;
  help.saved += cut;
  task.expectedEnded = new Date(Date.parse(task.expectedEnded) - cut * 1000).toISOString();
  kingdom.wait(task);
  kingdom.push('/task/update', task);
}

function shownCall(kingdom, task) {
  const { _id, code, expectedEnded, time, param } = task;
  const { count, saved } = helpOf(kingdom, task);
  return {
    _id,
    code,
    expectedEnded,
    time,
    param,
    numHelp: count,
    maxHelp: mostHelps(kingdom, count || 1),
    totalReductTime: Math.round(saved),
    kingdomId: kingdom._id,
    kingdomName: kingdom.name,
    faceCode: kingdom.faceCode,
  };
}

// Neighbours who came by since the last look made the player's own tasks shorter.
const friendsOf = kingdom => own(kingdom).members.filter(({ isNeighbour }) => isNeighbour);
function lendHands(kingdom) {
  const friends = friendsOf(kingdom);
  const shown = callsOf(kingdom).map(task => {
    const help = helpOf(kingdom, task);
    const due = Math.max(
      help.came,
      Math.min(friends.length, Math.floor((kingdom.game.now() - Date.parse(task.started)) / EVERY)),
    );
    shorten(kingdom, task, due - help.came);
    if (due && !help.came) {
      appears(friends[0], kingdom.game.now());
      kingdom.push('/help/new', { helper: kingdom.world.brief(friends[0]), task });
    }
    help.came = due;
    return shownCall(kingdom, task);
  });
  expectFriends(kingdom);
  return shown;
}

// They come one after another, also while nobody looks.
function expectFriends(kingdom) {
  const { game } = kingdom;
  for (const task of callsOf(kingdom)) {
    const help = helpOf(kingdom, task);
    if (help.isExpected || help.count >= MOST_HELPS || help.came >= friendsOf(kingdom).length) continue;
    help.isExpected = true;
    game.schedule(game.now() + EVERY, 'friendComes', kingdom, task);
  }
}
registerTimers({
  friendComes(kingdom, task) {
    if (!callsOf(kingdom).includes(task)) return;
    helpOf(kingdom, task).isExpected = false;
    if (kingdom.allianceId) lendHands(kingdom);
  },
});

// Tasks of other players with which this player hasn't helped yet
const calls = kingdom =>
  fellowPlayers(kingdom).flatMap(one =>
    callsOf(one)
      .filter(task => helpOf(one, task).count < MOST_HELPS && !helpOf(one, task).by.has(kingdom))
      .map(task => [one, task]),
  );

// A task has begun, or is over: the other players see how much there is to help with.
function callFriends(kingdom) {
  if (!kingdom.allianceId) return;
  expectFriends(kingdom);
  for (const one of fellowPlayers(kingdom)) helpList(one);
}

// Neighbours who ask for help: each asks once in a quarter of an hour, so that some do at any time.
function wishes(kingdom) {
  const { helped } = helpsOf(kingdom);
  const period = Math.floor(kingdom.game.now() / (HOUR / 4));
  if (own(kingdom).calm) return [];
  expectWishes(kingdom, (period + 1) * (HOUR / 4));
  return friendsOf(kingdom)
    .map((friend, i) => {
      const roll = dice(period * 31 + i * 977);
      const code = roll(3) ? TaskCode.build : TaskCode.research;
      const wish = HELPED[code][roll(HELPED[code].length)];
      const most = wish.researchCode ? find('research', wish.researchCode, 1).max_level : 20;
      const numHelp = roll(mostHelps(kingdom)); // all but this player, at the most
      return (
        roll(5) < 4 && {
          _id: `${friend._id}-${period}`,
          code,
          expectedEnded: new Date((period + 1) * (HOUR / 4)).toISOString(),
          time: 900,
          param: { ...wish, level: Math.max(2, Math.min(most, friend.level)) },
          numHelp,
          maxHelp: mostHelps(kingdom),
          totalReductTime: numHelp * 60,
          kingdomId: friend._id,
          kingdomName: friend.name,
          faceCode: friend.faceCode,
        }
      );
    })
    .filter(wish => wish && !helped.has(wish._id));
}

// Who is there sees at once that they ask anew.
function expectWishes(kingdom, time) {
  const mind = helpsOf(kingdom);
  if (mind.nextWishes === time) return;
  mind.nextWishes = time;
  kingdom.game.schedule(time, 'friendsAsk', kingdom);
}
registerTimers({
  friendsAsk(kingdom) {
    if (kingdom.allianceId && kingdom.game.isThere(kingdom)) helpList(kingdom);
  },
});

function helpList(kingdom) {
  const { day, points } = helpsOf(kingdom);
  const otherTasks = [...calls(kingdom).map(call => shownCall(...call)), ...wishes(kingdom)];
  kingdom.showDot(ReddotIdx.alliance_help, otherTasks.length);
  return {
    myTasks: lendHands(kingdom),
    otherTasks,
    maxHP: HELP_POINTS[1],
    todayHP: points,
    expired: new Date((day + 1) * DAY).toISOString(),
  };
}

// Who comes in brings his tasks along, and takes them with him when he leaves.
const recount = ({ members }) => members.filter(({ isNeighbour }) => !isNeighbour).forEach(helpList);

on({
  tasks: callFriends,
  joined: (person, world) => recount(world.allianceOf(person)),
  left: (person, alliance) => recount(alliance),
});

module.exports = {
  updateDots: helpList,

  '/alliance/help/list': ({ kingdom }) => helpList(kingdom),
  '/alliance/help/all'({ kingdom }) {
    const mind = helpsOf(kingdom);
    const [players, neighbours] = [calls(kingdom), wishes(kingdom)];
    for (const [one, task] of players) {
      helpOf(one, task).by.add(kingdom);
      shorten(one, task, 1);
      one.push('/help/new', { helper: kingdom.world.brief(kingdom), task });
    }
    for (const { _id } of neighbours) mind.helped.add(_id);
    const helped = players.length + neighbours.length;
    const earned = Math.min(helped * HELP_POINTS[0], HELP_POINTS[1] - mind.points);
    mind.points += earned;
    if (earned) addShopPoints(kingdom, earned);
    if (helped) kingdom.did('help', helped);
    return helpList(kingdom);
  },
};
