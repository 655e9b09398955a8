'use strict';
// The calendar of events: which run now, which are over, and what each asks for.
const { EventType, EventMastCode } = require('../content/codes');
const invitedFriends = require('../chain/invited_friends');
const { tables } = require('../state/tables');
const { season, monthOf } = require('./seasons');
const { DAY } = require('../services/durations');

const CONTEST = 6; // days, each with a ranking of its own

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

// The war of the continents has events of its own. `contest/war_points.js` says which, and what they show:
// { events, progress, donated, chests, remind }
const war = {};

// The first day can be longer than the others.
function contest(mast, start, first = DAY) {
  const begin = i => start + (i && first + (i - 1) * DAY);
  return {
    mast,
    type: EventType.point_ranking,
    start,
    end: begin(CONTEST),
    stages: Array.from({ length: CONTEST }, (_, i) => [begin(i), begin(i + 1)]),
  };
}

const single = (mast, type, start, end) => ({ mast, type, start, end, stages: [[start, end]] });
const named = event => ({ ...event, _id: `event${event.mast}-${event.start}` });

const monday = now => (Math.floor((now / DAY - 4) / 7) * 7 + 4) * DAY;
const ofWeek = start =>
  [EventMastCode.growing_power, EventMastCode.master_hunter, EventMastCode.master_gatherer].map(mast =>
    single(mast, EventType.personal, start, start + 7 * DAY),
  );

function running(kingdom) {
  const now = kingdom.game.now();
  const today = Math.floor(now / DAY);
  const week = monday(now);
  const feast = season(kingdom);
  const [from, to] = monthOf(kingdom);
  const first = Math.floor(kingdom.founded / DAY) * DAY;
  const isLate = kingdom.founded - first > DAY / 2; // he has the next day, too, for what the first one asks
  return [
    {
      ...single(feast.gathering, EventType.gathering, from, to),
      stages: Array(5).fill([from, to]),
      byWork: true,
      period: from === feast.start ? feast.key : undefined, // else what was found in this month counts
    },
    { ...single(feast.market, EventType.exchange, from, to), seasonEnd: feast.end },
    contest(EventMastCode.settler, first, isLate ? 2 * DAY : DAY),
    // Newcomers have enough to see.
    ...(kingdom.level < 5
      ? []
      : [contest(EventMastCode.best_of_kingdom, Math.floor(today / CONTEST) * CONTEST * DAY)]),
    single(invitedFriends.OWN_GROWTH_EVENT, EventType.unlimited, 0, Date.UTC(2100, 0)),
    ...ofWeek(week),
    ...(kingdom.allianceId
      ? [single(EventMastCode.monster_invade, EventType.monster_invade, week, week + 7 * DAY)]
      : []),
  ]
    .filter(({ end }) => end > now)
    .map(named);
}

// What is over can still be looked at: the last week, with what the player did in it.
const past = ({ game }) =>
  ofWeek(monday(game.now()) - 7 * DAY).map(event => ({ ...named(event), isOver: true }));

// The events of the invitations of friends, which never end. The own castle stands in both lists, and
// pays once.
const ofInvitations = () =>
  invitedFriends.EVENTS.map(mast => ({
    ...single(mast, EventType.unlimited, 0, Date.UTC(2100, 0)),
    _id: mast === invitedFriends.OWN_GROWTH_EVENT ? `event${mast}-0` : `klaytn${mast}`,
  }));

const find = (kingdom, id) =>
  [...running(kingdom), ...ofInvitations(), ...past(kingdom), ...war.events(kingdom)].find(
    event => event._id === id,
  );

const stageId = (event, i) => `${event._id}/${i}`;

module.exports = { war, targetsOf, running, past, ofInvitations, find, stageId };
