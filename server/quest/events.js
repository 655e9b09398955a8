'use strict';
// Events as players see them: their lists and pages, and what they claim there.
const { EventType, EventStatus, QuestStatus, ReddotIdx, QuestType } = require('../content/codes');
const { emit } = require('../state/events');
const { rewardsOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { claimRefusal } = require('../social/mail_box');
const invitedFriends = require('../chain/invited_friends');
const { itemList } = require('../social/mail_parts');
const { since, measure } = require('./deeds');
const { war, targetsOf, running, past, ofInvitations, find, stageId } = require('./event_calendar');
const { settle } = require('./event_prizes');
const { ranking } = require('./event_ranking');
const { periodOf, target, pointsOf, current, ready } = require('./event_tasks');
const { payPieces } = require('./season_feast');
const { isoDate } = require('../services/dates');

const entry = kingdom => (event, i) => ({
  _id: event._id,
  mastCode: event.mast,
  order: i + 1,
  startDate: isoDate(event.start),
  endDate: isoDate(event.end),
  seasonEnd: event.seasonEnd && isoDate(event.seasonEnd),
  time: event.type === EventType.unlimited ? 0 : (event.end - event.start) / 1000,
  status: event.isOver ? EventStatus.finished : EventStatus.run,
  reddot: ready(kingdom, event) + (event.ofWar ? war.countChests(kingdom, event) : 0),
});

function stage(kingdom, event, i) {
  const [start, end] = event.stages[i];
  const now = kingdom.game.now();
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

function work(kingdom, event, i) {
  const isClosed = i > current(kingdom, event); // what is done for such a stage waits until it opens
  return {
    eventId: stageId(event, i),
    kingdomId: kingdom._id,
    eventType: event.type,
    point: event.type === EventType.point_ranking ? pointsOf(kingdom, event, i) : 0,
    rank: event.type === EventType.point_ranking ? ranking(kingdom, event, i).mine.rank : 0,
    events: targetsOf(event.mast, i).map(row => {
      const task = target(kingdom, event, i, row);
      return isClosed ? { ...task, status: QuestStatus.run } : task;
    }),
  };
}

// How often an exchange was asked for, and paid
function exchange(kingdom, row, id, amount) {
  const done = kingdom.claims.get(id) || 0;
  const times = amount === undefined ? 1 : amount / row.value;
  if (!Number.isInteger(times) || times < 1) throw refuse('wrong_amount');
  if (done + times > row.limit) throw refuse(done < row.limit ? 'few_left' : 'sold_out');
  kingdom.pay([[row.purpose_1, row.value * times]], 0, false);
  return times;
}

const waiting = (kingdom, events) => events.reduce((sum, event) => sum + ready(kingdom, event), 0);

// Others earn points for his chests, too: what waits is counted anew whenever he looks.
function eventsOfWar(kingdom) {
  const events = war.events(kingdom);
  war.updateDots(kingdom, waiting(kingdom, events));
  return events;
}

// The war's weeks are periods of the rankings, not stages.
function ofWar(kingdom, event) {
  eventsOfWar(kingdom);
  const { worlds, league, idx = 0, done, periods } = war.progressRecord(kingdom, event);
  const told = stage(kingdom, event, 0);
  const own = work(kingdom, event, 0);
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

function info(kingdom, id) {
  const event = find(kingdom, id);
  if (!event) throw refuse('no_event');
  const idx = current(kingdom, event);
  const several = event.stages.length > 1;
  if (event.ofWar) return ofWar(kingdom, event);
  return {
    mastCode: event.mast,
    idx,
    rootEvent: {
      ...stage(kingdom, event, 0),
      _id: event._id,
      isRoot: true,
      startDate: isoDate(event.start),
      endDate: isoDate(event.end),
      time: entry(kingdom)(event, 0).time,
    },
    event: stage(kingdom, event, idx),
    eventKingdom: work(kingdom, event, idx),
    ...(several
      ? {
          events: event.stages.map((_, i) => stage(kingdom, event, i)),
          eventKingdoms: event.stages.map((_, i) => work(kingdom, event, i)),
        }
      : {}),
  };
}

// Something has changed that events may count.
function progress(kingdom) {
  const events = running(kingdom);
  const contests = events.filter(({ type }) => type === EventType.point_ranking);
  const tasks = war.events(kingdom).filter(({ end }) => end > kingdom.game.now());
  settle(kingdom, [...events, ...tasks]); // before anything counts for the next ones
  for (const event of contests) since(kingdom, stageId(event, current(kingdom, event))); // then power counts from the start
  for (const event of war.events(kingdom))
    if (event.start <= kingdom.game.now()) since(kingdom, periodOf(event)); // also before he looks at them
  measure(kingdom);
  payPieces(kingdom);
  for (const event of contests) pointsOf(kingdom, event, current(kingdom, event));
  eventsOfWar(kingdom);
  kingdom.showDot(ReddotIdx.quest_event, waiting(kingdom, events));
  invitedFriends.updateWaitingPrizes(
    kingdom,
    waiting(
      kingdom,
      ofInvitations().filter(({ mast }) => mast !== invitedFriends.OWN_GROWTH_EVENT),
    ),
  );
}

module.exports = {
  war,
  progress,

  '/event/list': ({ kingdom }) => ({
    events: running(kingdom).map(entry(kingdom)),
    klaytnEvent: invitedFriends.buttonRecord(kingdom),
  }),
  '/event/list/closed': ({ kingdom }) => ({ events: past(kingdom).map(entry(kingdom)) }),
  '/event/list/cvc': ({ kingdom }) => ({ events: eventsOfWar(kingdom).map(entry(kingdom)) }),

  '/event/info': ({ kingdom, ask }) => info(kingdom, ask.rootEventId),

  '/event/klaytn/list': ({ kingdom }) => ({
    events: ofInvitations().map(entry(kingdom)),
    klipInfo: invitedFriends.klipInfo(kingdom),
    dashboard: invitedFriends.dashboard(kingdom),
  }),
  '/event/klaytn/info/invite': ({ kingdom, ask }) => ({
    ...info(kingdom, ask.rootEventId),
    invite: invitedFriends.invitationStats(kingdom),
  }),
  '/event/klaytn/withdraw'({ kingdom }) {
    invitedFriends.payOut(kingdom);
    return {};
  },

  '/event/claim'({ kingdom, ask }) {
    const event = find(kingdom, ask.eventId.split('/')[0]);
    const i = event ? event.stages.findIndex((_, stage) => stageId(event, stage) === ask.eventId) : -1;
    const row = i >= 0 && targetsOf(event.mast, i).find(row => row.code === ask.code);
    if (!row || event.isOver || event.type === EventType.monster_invade)
      throw claimRefusal(kingdom, 'no_event');
    if (event.type === EventType.cvc_donation && event.start > kingdom.game.now())
      throw refuse('war_not_begun'); // it would earn nothing
    const id = `${ask.eventId}/${row.code}`;
    const { status } = target(kingdom, event, i, row);
    if (row.type !== QuestType.recycle && status !== QuestStatus.complete)
      throw claimRefusal(kingdom, status === QuestStatus.claim ? 'claimed' : 'not_complete');
    const times = row.type === QuestType.recycle ? exchange(kingdom, row, id, ask.amount) : 1;
    kingdom.claims.set(id, (kingdom.claims.get(id) || 0) + times);
    for (const [code, amount] of rewardsOf(row)) kingdom.give(code, amount * times);
    if (event.mast === invitedFriends.OWN_GROWTH_EVENT) invitedFriends.payForGrowth(kingdom);
    if (event.ofWar) war.addDonationPoints(kingdom, event, times);
    emit('progressChanged', kingdom);
    return {
      eventKingdom: work(kingdom, event, i),
      eventId: event._id,
      reddot: ready(kingdom, event),
    };
  },
};
