'use strict';
// Requests for events: lists, details and claims.
const { EventType, EventStatus, QuestStatus, ReddotIdx, QuestType } = require('../content/codes');
const { emit } = require('../state/events');
const { rewardsOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { paidByMailOrOtherRefusal } = require('../social/mail_box');
const invitedFriends = require('../chain/invited_friends');
const { itemList } = require('../social/mail_parts');
const { findOrReplaceCounter, updateHighestPowerCounts } = require('./action_counts');
const {
  war,
  targetsOf,
  runningEvents,
  weeklyEventsOfLastWeek,
  invitationEvents,
  findEventIfListed,
  stageId,
} = require('./event_calendar');
const { mailEndedPrizesAndStoreRunning } = require('./event_prizes');
const { ranking } = require('./event_ranking');
const {
  periodNameOf,
  targetProgressRecord,
  updateAndGetStagePoints,
  currentStageIndex,
  countClaimable,
} = require('./event_tasks');
const { giveEarnedPieces } = require('./season_feast');
const { isoDate } = require('../services/dates');

const eventRecord = (kingdom, event, listIndex) => ({
  _id: event._id,
  mastCode: event.mast,
  order: listIndex + 1,
  startDate: isoDate(event.start),
  endDate: isoDate(event.end),
  seasonEnd: event.seasonEnd && isoDate(event.seasonEnd),
  time: event.type === EventType.unlimited ? 0 : (event.end - event.start) / 1000,
  status: event.isOver ? EventStatus.finished : EventStatus.run,
  reddot:
    countClaimable(kingdom, event) + (event.ofWar ? war.countClaimableChestsOfEvent(kingdom, event) : 0),
});

function stageRecord({ game }, event, i) {
  const [start, end] = event.stages[i];
  const now = game.now();
  return {
    _id: stageId(event, i),
    isRoot: false,
    mastCode: event.mast,
    rootEventId: event._id,
    idx: i,
    startDate: isoDate(start),
    endDate: isoDate(end),
    time: event.type === EventType.unlimited ? 0 : (end - start) / 1000,
    status: end <= now ? EventStatus.finished : EventStatus.run,
    eventType: event.type,
    events: targetsOf(event.mast, i).map(row => ({
      _id: `${event.mast}-${row.code}`,
      code: row.code,
      questType: row.type,
      purpose: [row.purpose_1 || 0],
      value: row.value,
      rewards: itemList(rewardsOf(row)),
    })),
  };
}

function stageProgressRecord(kingdom, event, i) {
  const isClosed = i > currentStageIndex(kingdom, event); // progress of later stages is hidden until they open
  return {
    eventId: stageId(event, i),
    kingdomId: kingdom._id,
    eventType: event.type,
    point: event.type === EventType.point_ranking ? updateAndGetStagePoints(kingdom, event, i) : 0,
    rank: event.type === EventType.point_ranking ? ranking(kingdom, event, i).mine.rank : 0,
    events: targetsOf(event.mast, i).map(row => {
      const task = targetProgressRecord(kingdom, event, i, row);
      return isClosed ? { ...task, status: QuestStatus.run } : task;
    }),
  };
}

// Takes the price, and returns for how many exchanges `paidAmount` pays. The caller adds them to `claims`.
function payAndGetExchangeCount(kingdom, row, claimId, paidAmount) {
  const done = kingdom.claims.get(claimId) || 0;
  const times = paidAmount === undefined ? 1 : paidAmount / row.value;
  if (!Number.isInteger(times) || times < 1) throw refuse('wrong_amount');
  if (done + times > row.limit) throw refuse(done < row.limit ? 'few_left' : 'sold_out');
  kingdom.pay([[row.purpose_1, row.value * times]], 0, false);
  return times;
}

const countAllClaimable = (kingdom, events) =>
  events.reduce((sum, event) => sum + countClaimable(kingdom, event), 0);

// The chests of the player's alliance and continent fill through others, so the dots are updated with each query.
function updateWarDots(kingdom) {
  war.updateDots(kingdom, countAllClaimable(kingdom, war.events(kingdom)));
}

// The weeks of the war are sent as periods of one event, not as stages.
function warEventInfo(kingdom, event) {
  updateWarDots(kingdom);
  const { worlds, league, idx = 0, done, periods } = war.progressRecord(kingdom, event);
  const told = stageRecord(kingdom, event, 0);
  const own = stageProgressRecord(kingdom, event, 0);
  return {
    mastCode: event.mast,
    worlds,
    league,
    idx,
    rootEvent: { ...told, _id: event._id, isRoot: true },
    event: told,
    eventKingdom: { ...own, ...done },
    ...(periods.length ? { eventKingdoms: periods.map(period => ({ ...own, ...period })) } : {}),
  };
}

function eventInfo(kingdom, id) {
  const event = findEventIfListed(kingdom, id);
  if (!event) throw refuse('no_event');
  const idx = currentStageIndex(kingdom, event);
  const several = event.stages.length > 1;
  if (event.ofWar) return warEventInfo(kingdom, event);
  return {
    mastCode: event.mast,
    idx,
    rootEvent: {
      ...stageRecord(kingdom, event, 0),
      _id: event._id,
      isRoot: true,
      startDate: isoDate(event.start),
      endDate: isoDate(event.end),
      time: eventRecord(kingdom, event, 0).time,
    },
    event: stageRecord(kingdom, event, idx),
    eventKingdom: stageProgressRecord(kingdom, event, idx),
    ...(several
      ? {
          events: event.stages.map((_, i) => stageRecord(kingdom, event, i)),
          eventKingdoms: event.stages.map((_, i) => stageProgressRecord(kingdom, event, i)),
        }
      : {}),
  };
}

function updateEventsAndGivePrizes(kingdom) {
  const events = runningEvents(kingdom);
  const contests = events.filter(({ type }) => type === EventType.point_ranking);
  const tasks = war.events(kingdom).filter(({ end }) => end > kingdom.game.now());
  // Called before the current action counts for the next events
  mailEndedPrizesAndStoreRunning(kingdom, [...events, ...tasks]);
  // Starts the period, so that power counts from its start
  for (const event of contests)
    findOrReplaceCounter(kingdom, stageId(event, currentStageIndex(kingdom, event)));
  // Starts the periods of the war's events, too
  for (const event of war.events(kingdom))
    if (event.start <= kingdom.game.now()) findOrReplaceCounter(kingdom, periodNameOf(event));
  updateHighestPowerCounts(kingdom);
  giveEarnedPieces(kingdom);
  for (const event of contests) updateAndGetStagePoints(kingdom, event, currentStageIndex(kingdom, event));
  updateWarDots(kingdom);
  kingdom.showDot(ReddotIdx.quest_event, countAllClaimable(kingdom, events));
  invitedFriends.setWaitingPrizeCount(
    kingdom,
    countAllClaimable(
      kingdom,
      invitationEvents().filter(({ mast }) => mast !== invitedFriends.OWN_GROWTH_EVENT),
    ),
  );
}

module.exports = {
  war,
  updateEventsAndGivePrizes,

  '/event/list': ({ kingdom }) => ({
    events: runningEvents(kingdom).map((event, i) => eventRecord(kingdom, event, i)),
    klaytnEvent: invitedFriends.eventButtonRecord(kingdom),
  }),
  '/event/list/closed': ({ kingdom }) => ({
    events: weeklyEventsOfLastWeek(kingdom).map((event, i) => eventRecord(kingdom, event, i)),
  }),
  '/event/list/cvc': ({ kingdom }) => {
    updateWarDots(kingdom);
    return { events: war.events(kingdom).map((event, i) => eventRecord(kingdom, event, i)) };
  },

  '/event/info': ({ kingdom, ask }) => eventInfo(kingdom, ask.rootEventId),

  '/event/klaytn/list': ({ kingdom }) => ({
    events: invitationEvents().map((event, i) => eventRecord(kingdom, event, i)),
    klipInfo: invitedFriends.invitationLinkRecord(kingdom),
    dashboard: invitedFriends.invitationRewardsRecord(kingdom),
  }),
  '/event/klaytn/info/invite': ({ kingdom, ask }) => ({
    ...eventInfo(kingdom, ask.rootEventId),
    invite: invitedFriends.invitationStats(kingdom),
  }),
  '/event/klaytn/withdraw'({ kingdom }) {
    invitedFriends.payOutKlay(kingdom);
    return {};
  },

  '/event/claim'({ kingdom, ask }) {
    const event = findEventIfListed(kingdom, ask.eventId.split('/')[0]);
    const i = event ? event.stages.findIndex((_, stage) => stageId(event, stage) === ask.eventId) : -1;
    const row = i >= 0 && targetsOf(event.mast, i).find(row => row.code === ask.code);
    if (!row || event.isOver || event.type === EventType.monster_invade)
      throw paidByMailOrOtherRefusal(kingdom, 'no_event');
    if (event.type === EventType.cvc_donation && event.start > kingdom.game.now())
      throw refuse('war_not_begun'); // a donation would earn no points yet
    const id = `${ask.eventId}/${row.code}`;
    const { status } = targetProgressRecord(kingdom, event, i, row);
    if (row.type !== QuestType.recycle && status !== QuestStatus.complete)
      throw paidByMailOrOtherRefusal(kingdom, status === QuestStatus.claim ? 'claimed' : 'not_complete');
    const times = row.type === QuestType.recycle ? payAndGetExchangeCount(kingdom, row, id, ask.amount) : 1;
    kingdom.claims.set(id, (kingdom.claims.get(id) || 0) + times);
    for (const [code, amount] of rewardsOf(row)) kingdom.give(code, amount * times);
    if (event.mast === invitedFriends.OWN_GROWTH_EVENT) invitedFriends.addGrowthKlayIfYoung(kingdom);
    if (event.ofWar) war.addPointsIfDonationEvent(kingdom, event, times);
    emit('progressChanged', kingdom);
    return {
      eventKingdom: stageProgressRecord(kingdom, event, i),
      eventId: event._id,
      reddot: countClaimable(kingdom, event),
    };
  },
};
