'use strict';
// What an event has brought and nobody has claimed comes by mail when it is over.
const { on } = require('../state/events');
const { rewardsOf } = require('../state/tables');
const { mailPrizes } = require('../social/mail_box');
const { MailModType, QuestStatus, EventType } = require('../content/codes');
const { targetsOf, past, stageId } = require('./event_calendar');
const { ranking, wonBy } = require('./event_ranking');
const { target, current, openStages } = require('./event_tasks');
const { renew } = require('./seasons');

// What a stage has brought, and nobody has claimed. The feast that is on takes no pieces of the last one.
function takeUnclaimed(kingdom, event, i) {
  const rows = targetsOf(event.mast, i).filter(
    row => target(kingdom, event, i, row).status === QuestStatus.complete,
  );
  for (const { code } of rows) kingdom.claims.set(`${stageId(event, i)}/${code}`, 1);
  return rows.flatMap(rewardsOf).map(gain => renew(kingdom, gain));
}

// Players who did well on a day of a contest find their prize in the mail.
function closeDay(kingdom, event, i) {
  const { mine } = ranking(kingdom, event, i);
  const eventInfo = { mastCode: event.mast, isRoot: false, idx: i };
  mailPrizes(
    kingdom,
    eventInfo,
    [...wonBy(mine.rank).map(({ code, amount }) => [code, amount]), ...takeUnclaimed(kingdom, event, i)],
    [{ type: MailModType.event_reward, eventInfo, ...mine, rankType: 0 }],
  );
}

function close(kingdom, event) {
  const prizes = openStages(kingdom, event).flatMap(i => takeUnclaimed(kingdom, event, i));
  if (event.ofWar || event.type === EventType.personal)
    for (const row of targetsOf(event.mast, 0))
      kingdom.eventPoints.set(`${stageId(event, 0)}/${row.code}`, target(kingdom, event, 0, row).value);
  mailPrizes(kingdom, { mastCode: event.mast, isRoot: true }, prizes);
}

// When an event or a day of a contest is over, its page is gone. So what wasn't claimed comes by mail.
function settle(kingdom, events) {
  const now = kingdom.game.now();
  const endOf = ({ event, i }) => (i === undefined ? event.end : event.stages[i][1]);
  const isGone = ({ event }) => events.every(({ _id }) => _id !== event._id); // newer versions call it at other times
  const over = [...kingdom.contests.values()].filter(one => endOf(one) <= now || isGone(one));
  kingdom.contests = events
    .filter(({ type }) => type !== EventType.monster_invade) // whose prizes come by themselves
    .map(event =>
      event.type === EventType.point_ranking ? { event, i: current(kingdom, event) } : { event },
    );
  for (const { event, i } of over)
    if (i === undefined) close(kingdom, event);
    else closeDay(kingdom, event, i);
  if (over.length) forget(kingdom, events);
}

// Of an event that comes again, only what can still be looked at is remembered: its id has the number of the event,
// and of the time.
function forget(kingdom, events) {
  const shown = new Set([...events, ...past(kingdom)].map(({ _id }) => _id));
  const isOf = (event, mast) => event.split(/\D+/).includes(String(mast));
  for (const book of [kingdom.claims, kingdom.eventPoints])
    for (const id of book.keys()) {
      const [event] = id.split('/');
      if (!shown.has(event) && events.some(({ mast }) => isOf(event, mast))) book.delete(id);
    }
}

on({
  kingdomCreated(kingdom) {
    kingdom.contests = []; // events that were open when he was seen last, and the day of a contest
  },
});

module.exports = { settle };
