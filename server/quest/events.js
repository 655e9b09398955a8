'use strict';
// Events: what they ask for, what the kingdom has done for them, and who leads.
const { on, tell } = require('../state/news');
const { tables, rewards, R } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { count, points, ever, since, measure } = require('./deeds');
const { payPieces, give } = require('./season_feast');
const { season } = require('./seasons');
const { award } = require('../social/mail_box');
const { PART } = require('../social/mail_parts');
const campaign = require('../chain/invited_friends');

const DAY = 86400 * 1000;
const [RUN, COMPLETE, CLAIMED] = [1, 2, 3];
const FINISHED = 99;
const TYPE = {
  personal: 2,
  unlimited: 3,
  points: 4,
  exchange: 7,
  gathering: 8,
  invasion: 16,
  supplies: 21,
};
const [EXCHANGE, POINTS] = [148, 139];
const DOT = 12; // the place of the red dot
const BEST = 100;
const CONTEST = 6; // days, each with a ranking of its own

const iso = time => new Date(time).toISOString();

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
// { events, progress, donated, remind }
const war = {};

// --- what runs now

function contest(mast, start) {
  return {
    mast,
    type: TYPE.points,
    start,
    end: start + CONTEST * DAY,
    stages: Array.from({ length: CONTEST }, (_, i) => [start + i * DAY, start + (i + 1) * DAY]),
  };
}

const single = (mast, type, start, end) => ({ mast, type, start, end, stages: [[start, end]] });

function running(kingdom) {
  const now = kingdom.game.now();
  const today = Math.floor(now / DAY);
  const week = (Math.floor((today - 4) / 7) * 7 + 4) * DAY;
  const feast = season(kingdom);
  const first = Math.floor(kingdom.founded / DAY) * DAY;
  return [
    {
      ...single(feast.gathering, TYPE.gathering, feast.start, feast.end),
      stages: Array(5).fill([feast.start, feast.end]),
      byWork: true,
      period: feast.key,
    },
    single(feast.market, TYPE.exchange, feast.start, feast.end),
    contest(605, first),
    // Newcomers have enough to see.
    ...(kingdom.level < 5 ? [] : [contest(602, Math.floor(today / CONTEST) * CONTEST * DAY)]),
    single(campaign.GROWTH, TYPE.unlimited, 0, Date.UTC(2100, 0)),
    ...[601002, 601003, 601004].map(mast => single(mast, TYPE.personal, week, week + 7 * DAY)),
    ...(kingdom.allianceId ? [single(601073, TYPE.invasion, week, week + 7 * DAY)] : []),
  ]
    .filter(({ end }) => end > now)
    .map(event => ({ ...event, _id: `event${event.mast}-${event.start}` }));
}

// What is over can still be looked at.
function past(kingdom) {
  const [start, end] = [kingdom.game.now() - 12 * DAY, kingdom.game.now() - 5 * DAY].map(
    time => Math.floor(time / DAY) * DAY,
  );
  return [601003, 601004].map(mast => ({
    ...single(mast, TYPE.personal, start, end),
    isOver: true,
    _id: `past${mast}-${start}`,
  }));
}

// The events of the campaign for inviting friends, which never end. The own castle stands in both lists, and
// pays once.
const ofCampaign = () =>
  campaign.EVENTS.map(mast => ({
    ...single(mast, TYPE.unlimited, 0, Date.UTC(2100, 0)),
    _id: mast === campaign.GROWTH ? `event${mast}-0` : `klaytn${mast}`,
  }));

const find = (kingdom, id) =>
  [...running(kingdom), ...ofCampaign(), ...past(kingdom), ...war.events(kingdom)].find(
    event => event._id === id,
  );

// --- what the kingdom has done

const stageId = (event, i) => `${event._id}/${i}`;

// The name under which an event's deeds are counted
const periodOf = ({ _id, mast, period = _id, ofWar: war }) => (war ? `event${mast}-${war._id}` : period);

function target(kingdom, event, i, row) {
  const id = `${stageId(event, i)}/${row.code}`;
  const claims = kingdom.claims.get(id) || 0;
  const record = {
    _id: `${event.mast}-${row.code}`,
    code: row.code,
    questType: row.type,
    targetCode: row.purpose_1 || 0,
    targetValue: row.value,
    count: claims,
  };
  const isOn = !event.isOver && event.start <= kingdom.game.now();
  if (row.type === EXCHANGE || !isOn) return { ...record, status: RUN, value: 0 };
  if (event.end <= kingdom.game.now() && kingdom.eventPoints.has(id))
    // a war that is over can still be looked at
    return { ...record, status: claims ? CLAIMED : RUN, value: kingdom.eventPoints.get(id) };
  const deeds = event.type === TYPE.unlimited ? ever(kingdom) : since(kingdom, periodOf(event));
  const done = row.type === POINTS ? pointsOf(kingdom, event, i) : count[row.type](kingdom, row, deeds);
  return {
    ...record,
    value: Math.min(done, row.value),
    status: claims ? CLAIMED : done >= row.value ? COMPLETE : RUN,
  };
}

// The points of a stage. They stand still once the stage is over.
function pointsOf(kingdom, event, i) {
  const id = stageId(event, i);
  const [start, end] = event.stages[i];
  const now = kingdom.game.now();
  const code = targetsOf(event.mast, i)[0]?.purpose_1;
  if (start <= now && now < end && points[code])
    kingdom.eventPoints.set(id, points[code](kingdom, since(kingdom, id)));
  return kingdom.eventPoints.get(id) || 0;
}

// The stage that runs. A feast opens its next stage when the last is done, a contest opens one each day.
function current(kingdom, event) {
  const { stages } = event;
  if (event.byWork) {
    const open = stages.findIndex((_, i) =>
      targetsOf(event.mast, i).some(row => target(kingdom, event, i, row).status === RUN),
    );
    return open < 0 ? stages.length - 1 : open;
  }
  const now = kingdom.game.now();
  const i = stages.findIndex(([start, end]) => start <= now && now < end);
  return i < 0 ? stages.length - 1 : i;
}

function work(kingdom, event, i) {
  return {
    eventId: stageId(event, i),
    kingdomId: kingdom._id,
    eventType: event.type,
    point: event.type === TYPE.points ? pointsOf(kingdom, event, i) : 0,
    rank: event.type === TYPE.points ? ranking(kingdom, event, i).mine.rank : 0,
    events: targetsOf(event.mast, i).map(row => target(kingdom, event, i, row)),
  };
}

// Where something can be claimed: of a feast also the stages that are done, of a contest only what the day asks
function openStages(kingdom, event) {
  const last = current(kingdom, event);
  return event.byWork ? event.stages.map((_, i) => i).slice(0, last + 1) : [last];
}

// How much can be claimed. The invasion's prizes come by themselves.
function ready(kingdom, event) {
  if (event.isOver || event.type === TYPE.invasion) return 0;
  return openStages(kingdom, event)
    .flatMap(i => targetsOf(event.mast, i).map(row => target(kingdom, event, i, row)))
    .filter(({ status }) => status === COMPLETE).length;
}

// --- who leads

const PRIZES = [1500, 1000, 700, 500, 400, 350, 300, 250, 220, 200];
const prize = rank => [
  { code: R.crystal, amount: PRIZES[rank - 1] || Math.max(20, 200 - rank * 2) },
  { code: rank <= 10 ? 10104025 : 10104024, amount: rank <= 10 ? 11 - rank : 3 },
  { code: 10103004, amount: rank <= 10 ? 5 : 2 },
];

// Neighbours are busy, too: the stronger ones a little more.
function neighbourPoints(person, event, i, now) {
  const [start, end] = event.stages[i];
  const share = Math.min(1, Math.max(0, (now - start) / (end - start)));
  const luck =
    ([...`${person._id}${event.mast}${i}`].reduce(
      (sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973,
      7,
    ) /
      9973) **
    2;
  return Math.floor(luck * (2000 + person.zeal * 40) * share);
}

function ranking(kingdom, event, i) {
  const now = kingdom.game.now();
  const pointOf = person =>
    person.isNeighbour
      ? neighbourPoints(person, event, i, now)
      : event.type === TYPE.points
        ? pointsOf(person, event, i)
        : 0;
  const lines = kingdom.world
    .people()
    .map(person => ({ person, point: pointOf(person) }))
    .filter(({ point }) => point > 0)
    .sort((a, b) => b.point - a.point);
  const own = lines.findIndex(({ person }) => person === kingdom);
  return { lines, mine: { rank: own + 1, point: lines[own]?.point || 0 } };
}

function rankingReply(kingdom, event, i, alliances) {
  const { world } = kingdom;
  const { lines, mine } = ranking(kingdom, event, i);
  const isPaid = rank => rank > 0 && rank <= BEST && !alliances && event.type === TYPE.points;
  const line = (who, point, rank) => ({ ...who, point, rank, rewards: isPaid(rank) ? prize(rank) : [] });
  if (!alliances) {
    return {
      ranking: lines
        .slice(0, BEST)
        .map(({ person, point }, n) => line({ kingdom: world.brief(person) }, point, n + 1)),
      myRanking: line({ kingdom: world.brief(kingdom) }, mine.point, mine.rank),
    };
  }
  const sums = new Map();
  for (const { person, point } of lines) {
    const alliance = world.allianceOf(person);
    if (alliance) sums.set(alliance, (sums.get(alliance) || 0) + point);
  }
  const best = [...sums].sort((a, b) => b[1] - a[1]);
  const own = best.findIndex(([alliance]) => alliance._id === kingdom.allianceId);
  const list = best.map(([alliance, point], n) => line({ alliance: world.record(alliance) }, point, n + 1));
  return { ranking: list, myRanking: own < 0 ? line({ kingdom: world.brief(kingdom) }, 0, 0) : list[own] };
}

// What a stage has brought, and nobody has claimed
function takeUnclaimed(kingdom, event, i) {
  const rows = targetsOf(event.mast, i).filter(row => target(kingdom, event, i, row).status === COMPLETE);
  for (const { code } of rows) kingdom.claims.set(`${stageId(event, i)}/${code}`, 1);
  return rows.flatMap(rewards);
}

// Players who did well on a day of a contest find their prize in the mail.
function closeDay(kingdom, event, i) {
  const { mine } = ranking(kingdom, event, i);
  const won = mine.rank && mine.rank <= BEST ? prize(mine.rank) : [];
  const eventInfo = { mastCode: event.mast, isRoot: false, idx: i };
  award(
    kingdom,
    eventInfo,
    [...won.map(({ code, amount }) => [code, amount]), ...takeUnclaimed(kingdom, event, i)],
    [{ type: PART.prize, eventInfo, ...mine, rankType: 0 }],
  );
}

function close(kingdom, event) {
  const prizes = openStages(kingdom, event).flatMap(i => takeUnclaimed(kingdom, event, i));
  if (event.ofWar)
    for (const row of targetsOf(event.mast, 0))
      kingdom.eventPoints.set(`${stageId(event, 0)}/${row.code}`, target(kingdom, event, 0, row).value);
  award(kingdom, { mastCode: event.mast, isRoot: true }, prizes);
}

// When an event or a day of a contest is over, its page is gone. So what wasn't claimed comes by mail.
function settle(kingdom, events) {
  const now = kingdom.game.now();
  const endOf = ({ event, i }) => (i === undefined ? event.end : event.stages[i][1]);
  const over = [...kingdom.contests.values()].filter(one => endOf(one) <= now);
  kingdom.contests = events
    .filter(({ type }) => type !== TYPE.invasion) // whose prizes come by themselves
    .map(event => (event.type === TYPE.points ? { event, i: current(kingdom, event) } : { event }));
  for (const { event, i } of over)
    if (i === undefined) close(kingdom, event);
    else closeDay(kingdom, event, i);
}

// --- records

const entry = kingdom => (event, i) => ({
  _id: event._id,
  mastCode: event.mast,
  order: i + 1,
  startDate: iso(event.start),
  endDate: iso(event.end),
  time: event.type === TYPE.unlimited ? 0 : (event.end - event.start) / 1000,
  status: event.isOver ? FINISHED : RUN,
  reddot: ready(kingdom, event),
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
    startDate: iso(start),
    endDate: iso(end),
    time: event.type === TYPE.unlimited ? 0 : (end - start) / 1000,
    status: end <= now ? FINISHED : RUN,
    eventType: event.type,
    events: targetsOf(event.mast, i).map(row => ({
      _id: `${event.mast}-${row.code}`,
      code: row.code,
      questType: row.type,
      purpose: [row.purpose_1 || 0],
      value: row.value,
      rewards: rewards(row).map(([code, amount]) => ({ code, amount })),
    })),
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

// The war's weeks are periods of the rankings, not stages.
function ofWar(kingdom, event) {
  const { worlds, league, idx = 0, done, periods } = war.progress(kingdom, event);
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
      startDate: iso(event.start),
      endDate: iso(event.end),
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

on({
  newKingdom(kingdom) {
    kingdom.claims = new Map(); // of events' targets
    kingdom.eventPoints = new Map();
    kingdom.contests = []; // events that were open when he was seen last, and the day of a contest
  },
});

module.exports = {
  war,

  '/event/list': ({ kingdom }) => ({
    events: running(kingdom).map(entry(kingdom)),
    klaytnEvent: campaign.open(kingdom),
  }),
  '/event/list/closed': ({ kingdom }) => ({ events: past(kingdom).map(entry(kingdom)) }),
  '/event/list/cvc': ({ kingdom }) => ({ events: war.events(kingdom).map(entry(kingdom)) }),

  '/event/info': ({ kingdom, ask }) => info(kingdom, ask.rootEventId),

  '/event/klaytn/list': ({ kingdom }) => ({
    events: ofCampaign().map(entry(kingdom)),
    klipInfo: campaign.klipInfo(kingdom),
    dashboard: campaign.dashboard(kingdom),
  }),
  '/event/klaytn/info/invite': ({ kingdom, ask }) => ({
    ...info(kingdom, ask.rootEventId),
    invite: campaign.invited(kingdom),
  }),
  '/event/klaytn/withdraw'({ kingdom }) {
    campaign.withdraw(kingdom);
    return {};
  },

  '/event/claim'({ kingdom, ask }) {
    const event = find(kingdom, ask.eventId.split('/')[0]);
    const i = event ? event.stages.findIndex((_, stage) => stageId(event, stage) === ask.eventId) : -1;
    const row = i >= 0 && targetsOf(event.mast, i).find(row => row.code === ask.code);
    if (!row || event.isOver || event.type === TYPE.invasion) throw refuse('no_event');
    if (event.type === TYPE.supplies && event.start > kingdom.game.now()) throw refuse('war_not_begun'); // it would earn nothing
    const id = `${ask.eventId}/${row.code}`;
    const { status } = target(kingdom, event, i, row);
    if (row.type !== EXCHANGE && status !== COMPLETE)
      throw refuse(status === CLAIMED ? 'claimed' : 'not_complete');
    const times = row.type === EXCHANGE ? exchange(kingdom, row, id, ask.amount) : 1;
    kingdom.claims.set(id, (kingdom.claims.get(id) || 0) + times);
    for (const [code, amount] of rewards(row)) give(kingdom, code, amount * times);
    if (event.mast === campaign.GROWTH) campaign.earnGrowth(kingdom);
    if (event.ofWar) war.donated(kingdom, event, times);
    tell('progress', kingdom);
    return {
      eventKingdom: work(kingdom, event, i),
      eventId: event._id,
      reddot: ready(kingdom, event),
    };
  },

  '/event/ranking'({ kingdom, ask }) {
    const event = find(kingdom, ask.rootEventId);
    if (!event?.stages[ask.idx]) throw refuse('no_event');
    return { idx: ask.idx, ...rankingReply(kingdom, event, ask.idx, ask.type === 1) };
  },
};

module.exports.progress = kingdom => {
  const events = running(kingdom);
  const contests = events.filter(({ type }) => type === TYPE.points);
  const tasks = war.events(kingdom).filter(({ end }) => end > kingdom.game.now());
  settle(kingdom, [...events, ...tasks]); // before anything counts for the next ones
  for (const event of contests) since(kingdom, stageId(event, current(kingdom, event))); // then power counts from the start
  for (const event of war.events(kingdom))
    if (event.start <= kingdom.game.now()) since(kingdom, periodOf(event)); // also before he looks at them
  measure(kingdom);
  payPieces(kingdom);
  for (const event of contests) pointsOf(kingdom, event, current(kingdom, event));
  const waiting = list => list.reduce((sum, event) => sum + ready(kingdom, event), 0);
  war.remind(kingdom, waiting(war.events(kingdom)));
  kingdom.showDot(DOT, waiting(events));
};
