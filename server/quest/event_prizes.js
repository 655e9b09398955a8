'use strict';
// Mails unclaimed rewards when an event ends.
const { on } = require('../state/events');
const { rewardsOf } = require('../state/tables');
const { mailPrizes } = require('../social/mail_box');
const { MailModType, QuestStatus, EventType } = require('../content/codes');
const { targetsOf, weeklyEventsOfLastWeek, stageId } = require('./event_calendar');
const { ranking, prizesForRank } = require('./event_ranking');
const { targetProgressRecord, currentStageIndex, openStageIndexes } = require('./event_tasks');
const { withCurrentPiece } = require('./seasons');

// Marks the complete targets of a stage as claimed and returns their rewards. Pieces of a former season become current
// ones.
function takeUnclaimedRewards(kingdom, event, i) {
  const rows = targetsOf(event.mast, i).filter(
    row => targetProgressRecord(kingdom, event, i, row).status === QuestStatus.complete,
  );
  for (const { code } of rows) kingdom.claims.set(`${stageId(event, i)}/${code}`, 1);
  return rows.flatMap(rewardsOf).map(gain => withCurrentPiece(kingdom, gain));
}

// Mails the prize for the player's rank on that day of a contest, and the day's rewards that he hasn't claimed.
function mailPrizesEarnedOnDay(kingdom, contest, day) {
  const { mine } = ranking(kingdom, contest, day);
  const eventInfo = { mastCode: contest.mast, isRoot: false, idx: day };
  mailPrizes(
    kingdom,
    eventInfo,
    [
      ...prizesForRank(mine.rank).map(({ code, amount }) => [code, amount]),
      ...takeUnclaimedRewards(kingdom, contest, day),
    ],
    [{ type: MailModType.event_reward, eventInfo, ...mine, rankType: 0 }],
  );
}

function mailEventPrizes(kingdom, event) {
  const prizes = openStageIndexes(kingdom, event).flatMap(i => takeUnclaimedRewards(kingdom, event, i));
  mailPrizes(kingdom, { mastCode: event.mast, isRoot: true }, prizes);
}

// The client still shows some events after their end.
function saveFinalProgress(kingdom, event) {
  if (event.ofWar || event.type === EventType.personal)
    for (const row of targetsOf(event.mast, 0))
      kingdom.eventPoints.set(
        `${stageId(event, 0)}/${row.code}`,
        targetProgressRecord(kingdom, event, 0, row).value,
      );
}

// Closes events and days of contests that have ended since the last call, and stores the running ones for the next.
function mailEndedPrizesAndStoreRunning(kingdom, runningEvents) {
  const now = kingdom.game.now();
  const endOf = ({ event, i }) => (i === undefined ? event.end : event.stages[i][1]);
  // A newer version may have changed the dates of an event.
  const isNoLongerListed = ({ event }) => runningEvents.every(({ _id }) => _id !== event._id);
  const over = [...kingdom.contests.values()].filter(one => endOf(one) <= now || isNoLongerListed(one));
  kingdom.contests = runningEvents
    .filter(({ type }) => type !== EventType.monster_invade) // monster_invasion.js mails these prizes
    .map(event =>
      event.type === EventType.point_ranking ? { event, i: currentStageIndex(kingdom, event) } : { event },
    );
  for (const { event, i } of over)
    if (i === undefined) {
      mailEventPrizes(kingdom, event);
      saveFinalProgress(kingdom, event);
    } else mailPrizesEarnedOnDay(kingdom, event, i);
  if (over.length) removeOldClaims(kingdom, runningEvents);
}

// Deletes claims and points of former runs of recurring events. An id has the number of the event and its start.
function removeOldClaims(kingdom, events) {
  const shown = new Set([...events, ...weeklyEventsOfLastWeek(kingdom)].map(({ _id }) => _id));
  const isIdOfMast = (eventId, mast) => eventId.split(/\D+/).includes(String(mast));
  for (const book of [kingdom.claims, kingdom.eventPoints])
    for (const id of book.keys()) {
      const [eventId] = id.split('/');
      if (!shown.has(eventId) && events.some(({ mast }) => isIdOfMast(eventId, mast))) book.delete(id);
    }
}

on({
  initKingdom(kingdom) {
    // Events that were running at the last call of `mailEndedPrizesAndStoreRunning`, with the day of contests
    kingdom.contests = [];
  },
});

module.exports = { mailEndedPrizesAndStoreRunning };
