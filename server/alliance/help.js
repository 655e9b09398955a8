'use strict';
// Members help each other: each help shortens a task. Neighbours help players and request help themselves.
const dice = require('../services/dice');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/events');
const { findRow } = require('../state/tables');
const { AbilityCode, BuildingCode, ReddotIdx, TaskCode, TaskStatus } = require('../content/codes');
const { markNeighbourSeen } = require('../state/last_seen');
const { requireAlliance, otherPlayersInAlliance } = require('../state/membership');
const { giveShopPoints } = require('./alliance_shop');
const { memberStateWithWelcomeGifts } = require('./gifts');
const { HOUR, DAY } = require('../services/durations');

const MAX_HELPS = 10;
const HELP_INTERVAL = 20 * 1000; // A neighbour helps with a task at this interval.
const HELP_POINTS = [10, 2000]; // Shop points for one help, and at most in a day
const NEIGHBOUR_TASKS = {
  [TaskCode.build]: [
    { buildingCode: BuildingCode.castle },
    { buildingCode: BuildingCode.arcademy },
    { buildingCode: BuildingCode.farm },
  ],
  [TaskCode.research]: [{ researchCode: 30101001 }, { researchCode: 30102001 }],
};

// The record of the player's help, with today's counters
function todaysHelp(kingdom) {
  const fellowship = memberStateWithWelcomeGifts(kingdom);
  const day = kingdom.game.dayNumber();
  if (fellowship.day !== day) Object.assign(fellowship, { day, points: 0, helped: new Set() });
  return fellowship;
}
const taskHelpState = ({ game }, { _id: taskId }) =>
  (game.taskRecords.get(taskId).help ||= { count: 0, came: 0, saved: 0, by: new Set() });
// Maximum of helps for a task: one from each other member. Members who have helped and left since count, too.
const maxHelpsFor = (kingdom, helpsSoFar = 1) =>
  Math.max(helpsSoFar, Math.min(MAX_HELPS, requireAlliance(kingdom).members.length - 1));
const runningBuildAndResearchTasks = kingdom =>
  kingdom.tasks.filter(
    ({ code, status }) =>
      status === TaskStatus.run && [TaskCode.build, TaskCode.research, TaskCode.adv_build].includes(code),
  );

function shortenTask(kingdom, task, helps) {
  const help = taskHelpState(kingdom, task);
  const now = kingdom.game.now();
  const helped = Math.min(helps, MAX_HELPS - help.count);
  if (helped < 1) return;
  const each =
    Math.max(60, kingdom.boosted([AbilityCode.alliance_help_time], 0), task.time / 100) *
    (1 + kingdom.boosted([AbilityCode.alliance_help_speedup], 0));
  const cut = Math.min(helped * each, Math.max(0, (Date.parse(task.expectedEnded) - now) / 1000));
  help.count += helped;
  help.saved += cut;
  task.expectedEnded = new Date(Date.parse(task.expectedEnded) - cut * 1000).toISOString();
  kingdom.scheduleEnd(task);
  kingdom.push('/task/update', task);
}

function taskRecord(kingdom, task) {
  const { _id, code, expectedEnded, time, param } = task;
  const { count, saved } = taskHelpState(kingdom, task);
  return {
    _id,
    code,
    expectedEnded,
    time,
    param,
    numHelp: count,
    maxHelp: maxHelpsFor(kingdom, count || 1),
    totalReductTime: Math.round(saved),
    kingdomId: kingdom._id,
    kingdomName: kingdom.name,
    faceCode: kingdom.faceCode,
  };
}

const neighbourMembers = kingdom => requireAlliance(kingdom).members.filter(({ isNeighbour }) => isNeighbour);

// Applies the neighbours' helps since the last call. Returns the player's tasks for the help list.
function applyNeighbourHelpAndListTasks(kingdom) {
  const friends = neighbourMembers(kingdom);
  const shown = runningBuildAndResearchTasks(kingdom).map(task => {
    const help = taskHelpState(kingdom, task);
    const due = Math.max(
      help.came,
      Math.min(friends.length, Math.floor((kingdom.game.now() - Date.parse(task.started)) / HELP_INTERVAL)),
    );
    shortenTask(kingdom, task, due - help.came);
    if (due && !help.came) {
      markNeighbourSeen(friends[0], kingdom.game.now());
      kingdom.push('/help/new', { helper: kingdom.world.personSummary(friends[0]), task });
    }
    help.came = due;
    return taskRecord(kingdom, task);
  });
  scheduleNeighbourHelp(kingdom);
  return shown;
}

// Schedules the next neighbour's help, so that it also comes while the player doesn't look at the list.
function scheduleNeighbourHelp(kingdom) {
  const { game } = kingdom;
  for (const task of runningBuildAndResearchTasks(kingdom)) {
    const help = taskHelpState(kingdom, task);
    if (help.isExpected || help.count >= MAX_HELPS || help.came >= neighbourMembers(kingdom).length) continue;
    help.isExpected = true;
    game.schedule(game.now() + HELP_INTERVAL, 'neighbourHelps', kingdom, task);
  }
}
registerTimers({
  neighbourHelps(kingdom, task) {
    if (!runningBuildAndResearchTasks(kingdom).includes(task)) return;
    taskHelpState(kingdom, task).isExpected = false;
    if (kingdom.allianceId) applyNeighbourHelpAndListTasks(kingdom);
  },
});

const othersHelpableTasksWithOwners = kingdom =>
  otherPlayersInAlliance(kingdom).flatMap(one =>
    runningBuildAndResearchTasks(one)
      .filter(task => taskHelpState(one, task).count < MAX_HELPS && !taskHelpState(one, task).by.has(kingdom))
      .map(task => [one, task]),
  );

// Updates the help lists of the other players, after a task has started or ended.
function scheduleHelpAndUpdateOthersDots(kingdom) {
  if (!kingdom.allianceId) return;
  scheduleNeighbourHelp(kingdom);
  for (const one of otherPlayersInAlliance(kingdom)) listHelpAndUpdateDot(one);
}

// Tasks of neighbours that the player can help with. Each neighbour requests help in most quarters of an
// hour.
function listNeighbourHelpRequests(kingdom) {
  const { helped } = todaysHelp(kingdom);
  const period = Math.floor(kingdom.game.now() / (HOUR / 4));
  if (requireAlliance(kingdom).calm) return [];
  return neighbourMembers(kingdom)
    .map((friend, i) => {
      const roll = dice(period * 31 + i * 977);
      const code = roll(3) ? TaskCode.build : TaskCode.research;
      const request = NEIGHBOUR_TASKS[code][roll(NEIGHBOUR_TASKS[code].length)];
      const most = request.researchCode ? findRow('research', request.researchCode, 1).max_level : 20;
      const numHelp = roll(maxHelpsFor(kingdom)); // leaves one help for the player
      return (
        roll(5) < 4 && {
          _id: `${friend._id}-${period}`,
          code,
          expectedEnded: new Date((period + 1) * (HOUR / 4)).toISOString(),
          time: 900,
          param: { ...request, level: Math.max(2, Math.min(most, friend.level)) },
          numHelp,
          maxHelp: maxHelpsFor(kingdom),
          totalReductTime: numHelp * 60,
          kingdomId: friend._id,
          kingdomName: friend.name,
          faceCode: friend.faceCode,
        }
      );
    })
    .filter(wish => wish && !helped.has(wish._id));
}

const nextQuarterHour = ({ game }) => (Math.floor(game.now() / (HOUR / 4)) + 1) * (HOUR / 4);
function scheduleHelpDotUpdate(kingdom, time) {
  const fellowship = todaysHelp(kingdom);
  if (fellowship.nextWishes === time) return;
  fellowship.nextWishes = time;
  kingdom.game.schedule(time, 'updateHelpDot', kingdom);
}
registerTimers({
  updateHelpDot(kingdom) {
    if (kingdom.allianceId && kingdom.game.isOnlineAndActive(kingdom)) listHelpAndUpdateDot(kingdom);
  },
});

function listHelpAndUpdateDot(kingdom) {
  const { day, points } = todaysHelp(kingdom);
  const otherTasks = [
    ...othersHelpableTasksWithOwners(kingdom).map(call => taskRecord(...call)),
    ...listNeighbourHelpRequests(kingdom),
  ];
  // Neighbours have new requests then.
  if (!requireAlliance(kingdom).calm) scheduleHelpDotUpdate(kingdom, nextQuarterHour(kingdom));
  kingdom.showDot(ReddotIdx.alliance_help, otherTasks.length);
  return {
    myTasks: applyNeighbourHelpAndListTasks(kingdom),
    otherTasks,
    maxHP: HELP_POINTS[1],
    todayHP: points,
    expired: new Date((day + 1) * DAY).toISOString(),
  };
}

// A member who joins or leaves changes the tasks that the others can help with.
const updateMembersDots = ({ members }) =>
  members.filter(({ isNeighbour }) => !isNeighbour).forEach(listHelpAndUpdateDot);
const updateMembersDotsAfterJoining = (person, world) => updateMembersDots(world.allianceOf(person));
const updateMembersDotsAfterLeaving = (_, alliance) => updateMembersDots(alliance);

on({
  tasksChanged: scheduleHelpAndUpdateOthersDots,
  allianceJoined: updateMembersDotsAfterJoining,
  allianceLeft: updateMembersDotsAfterLeaving,
});

module.exports = {
  updateDots: listHelpAndUpdateDot,

  '/alliance/help/list': ({ kingdom }) => listHelpAndUpdateDot(kingdom),
  '/alliance/help/all'({ kingdom }) {
    const fellowship = todaysHelp(kingdom);
    const [players, neighbours] = [
      othersHelpableTasksWithOwners(kingdom),
      listNeighbourHelpRequests(kingdom),
    ];
    for (const [one, task] of players) {
      taskHelpState(one, task).by.add(kingdom);
      shortenTask(one, task, 1);
      one.push('/help/new', { helper: kingdom.world.personSummary(kingdom), task });
    }
    for (const { _id } of neighbours) fellowship.helped.add(_id);
    const helped = players.length + neighbours.length;
    const earned = Math.min(helped * HELP_POINTS[0], HELP_POINTS[1] - fellowship.points);
    fellowship.points += earned;
    if (earned) giveShopPoints(kingdom, earned);
    if (helped) kingdom.countAction('help', helped);
    return listHelpAndUpdateDot(kingdom);
  },
};
