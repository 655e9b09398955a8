'use strict';
// The calendar of events: which are running or over, and their targets.
const { EventType, EventMastCode } = require('../content/codes');
const invitedFriends = require('../chain/invited_friends');
const { tables } = require('../state/tables');
const { currentSeason, currentMonthBounds } = require('./seasons');
const { DAY } = require('../services/durations');

const CONTEST = 6; // days of a contest, each with its own ranking

// Targets by event and stage: a target's code begins with both.
const targets = new Map();
for (const row of tables.events) {
  const long = Math.floor(row.code / 100000) === 601; // six digits for the event, one for the stage
  const key = long
    ? `${Math.floor(row.code / 100)}/${(Math.floor(row.code / 10) % 10) - 1}`
    : `${Math.floor(row.code / 100000)}/${(Math.floor(row.code / 100) % 1000) - 1}`;
  targets.set(key, [...(targets.get(key) || []), row]);
}
const targetsOf = (mast, stage) => targets.get(`${mast}/${stage}`) || [];

// Functions for the events of the war between continents, set by contest/war_events.js
const war = {};

function contestEvent(mast, start, firstStageLength = DAY) {
  const stageStart = i => start + (i && firstStageLength + (i - 1) * DAY);
  return {
    mast,
    type: EventType.point_ranking,
    start,
    end: stageStart(CONTEST),
    stages: Array.from({ length: CONTEST }, (_, i) => [stageStart(i), stageStart(i + 1)]),
  };
}

const singleStageEvent = (mast, type, start, end) => ({ mast, type, start, end, stages: [[start, end]] });
const withId = event => ({ ...event, _id: `event${event.mast}-${event.start}` });

const monday = now => (Math.floor((now / DAY - 4) / 7) * 7 + 4) * DAY;
const weeklyEvents = start =>
  [EventMastCode.growing_power, EventMastCode.master_hunter, EventMastCode.master_gatherer].map(mast =>
    singleStageEvent(mast, EventType.personal, start, start + 7 * DAY),
  );

function runningEvents(kingdom) {
  const now = kingdom.game.now();
  const today = Math.floor(now / DAY);
  const week = monday(now);
  const feast = currentSeason(kingdom);
  const [from, to] = currentMonthBounds(kingdom);
  const first = Math.floor(kingdom.founded / DAY) * DAY;
  // The first stage of a kingdom that was founded late in the day lasts until the end of the next day.
  const isLate = kingdom.founded - first > DAY / 2;
  return [
    {
      ...singleStageEvent(feast.gathering, EventType.gathering, from, to),
      stages: Array(5).fill([from, to]),
      byWork: true,
      period: from === feast.start ? feast.key : undefined, // in later months of a season only the month counts
    },
    { ...singleStageEvent(feast.market, EventType.exchange, from, to), seasonEnd: feast.end },
    contestEvent(EventMastCode.settler, first, isLate ? 2 * DAY : DAY),
    // Hidden from beginners
    ...(kingdom.level < 5
      ? []
      : [contestEvent(EventMastCode.best_of_kingdom, Math.floor(today / CONTEST) * CONTEST * DAY)]),
    singleStageEvent(invitedFriends.OWN_GROWTH_EVENT, EventType.unlimited, 0, Date.UTC(2100, 0)),
    ...weeklyEvents(week),
    ...(kingdom.allianceId
      ? [singleStageEvent(EventMastCode.monster_invade, EventType.monster_invade, week, week + 7 * DAY)]
      : []),
  ]
    .filter(({ end }) => end > now)
    .map(withId);
}

// The events of the last week, which the client still shows
const weeklyEventsOfLastWeek = ({ game }) =>
  weeklyEvents(monday(game.now()) - 7 * DAY).map(event => ({ ...withId(event), isOver: true }));

// The endless events for invited friends. The one for the own castle's growth is in both lists, with the same id, so
// that it pays once.
const invitationEvents = () =>
  invitedFriends.EVENTS.map(mast => ({
    ...singleStageEvent(mast, EventType.unlimited, 0, Date.UTC(2100, 0)),
    _id: mast === invitedFriends.OWN_GROWTH_EVENT ? `event${mast}-0` : `klaytn${mast}`,
  }));

const findEventIfListed = (kingdom, id) =>
  [
    ...runningEvents(kingdom),
    ...invitationEvents(),
    ...weeklyEventsOfLastWeek(kingdom),
    ...war.events(kingdom),
  ].find(event => event._id === id);

const stageId = (event, i) => `${event._id}/${i}`;

module.exports = {
  war,
  targetsOf,
  runningEvents,
  weeklyEventsOfLastWeek,
  invitationEvents,
  findEventIfListed,
  stageId,
};
