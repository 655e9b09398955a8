'use strict';
// The war of the continents in figures: the points that everybody earns week by week, who leads, and the
// prizes. Each of the four weeks counts different deeds. For sites that are taken or held, `earn(war,
// who, points)` adds points.
//
// A war: { game, _id, started, ended, worlds, league }, see continent_war.js; `game.war(kingdom)` is the war that
// runs.
const { tell } = require('../state/news');
const { tables, rewards } = require('../state/tables');
const { war: ofEvents } = require('../quest/events');
const { points, since } = require('../quest/deeds');
const { refuse } = require('../services/refuse');
const { award } = require('../social/mail_box');
const { MAIL, PART, goods, together } = require('../social/mail_parts');

const [WEEKS, SEASON] = [4, 4]; // and the period that is all of them
const MAST = {
  overview: 601078,
  points: 601079,
  kingdoms: 601080,
  alliances: 601081,
  continents: 601082,
  donation: 601083,
  exchange: 601084,
};
const TYPE = {
  [MAST.overview]: 18,
  [MAST.points]: 19,
  [MAST.kingdoms]: 20,
  [MAST.alliances]: 20,
  [MAST.continents]: 20,
  [MAST.donation]: 21,
  [MAST.exchange]: 22,
};
const ASKED = [tables.cvc_point_1, tables.cvc_point_2, tables.cvc_point_3, tables.cvc_point_4].map(rows => [
  ...new Set(rows.map(({ code }) => code)),
]);
const CHESTS = [tables.cvc_point_reward, tables.cvc_point_alliance_reward, tables.cvc_point_continent_reward];
const TOKEN = 10104136;
const LEAGUES = { 1: 3, 2: 2, 3: 1, 4: 0.5, 5: 0.5 }; // what a token of the tables is worth there
const BEST = 100; // are shown
const DOT = 15; // the place of the red dot
const GIFT = 50; // points for each donation
const OWN = CHESTS[0][0].point / 2; // points; whoever has fewer has no part in what his alliance and his continent win

const warOf = kingdom => kingdom.game.war(kingdom);
const isMajor = ({ league }) => league in LEAGUES;

// --- time

const startOf = ({ started, ended }, week) => started + ((ended - started) / WEEKS) * week;
function weekOf(war, now) {
  if (now >= war.ended) return SEASON;
  return Math.max(0, Math.floor(((now - war.started) / (war.ended - war.started)) * WEEKS));
}

// --- points

// `who` is a kingdom or a continent.
function earn(war, who, amount) {
  const now = war.game.now();
  const week = weekOf(war, now);
  const key = `${who._id || who}/${week}`;
  if (week === SEASON || now < war.started) return;
  war.earned.set(key, (war.earned.get(key) || 0) + amount);
}
const extra = (war, id, week) => war.earned.get(`${id}/${week}`) || 0;

function own(kingdom, war) {
  if (kingdom.standing?.war !== war._id)
    kingdom.standing = { war: war._id, deeds: Array(WEEKS).fill(0), claimed: CHESTS.map(() => []) };
  return kingdom.standing;
}

// Deeds count while their week lasts.
function measure(kingdom, war) {
  const now = kingdom.game.now();
  const week = weekOf(war, now);
  if (now < war.started || week === SEASON) return;
  const deeds = since(kingdom, `${war._id}/${week}`);
  own(kingdom, war).deeds[week] = ASKED[week].reduce((sum, code) => sum + points[code](kingdom, deeds), 0);
}

// Neighbours are busy, too: some begin early, others catch up.
const luck = text => [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7) / 9973;
function neighbourPoints(person, war, week, now) {
  const most = luck(`${person._id}${week}`) ** 2 * (400 + person.zeal * 8);
  const pace = 0.4 + 2 * luck(`${week}${person._id}`);
  const [start, end] = [startOf(war, week), startOf(war, week + 1)];
  const share = (now - start) / (end - start);
  return share <= 0 ? 0 : Math.floor(share < 1 ? most * share ** pace : most);
}

function weekPoints(person, war, week, now) {
  const deeds = person.isNeighbour ? neighbourPoints(person, war, week, now) : own(person, war).deeds[week];
  return deeds + extra(war, person._id, week);
}
const sum = (period, ofWeek) =>
  period === SEASON ? [0, 1, 2, 3].reduce((all, week) => all + ofWeek(week), 0) : ofWeek(period);

// --- who leads

const ranked = lines =>
  lines
    .filter(({ point }) => point > 0)
    .sort((a, b) => b.point - a.point)
    .map((line, i) => ({ ...line, rank: i + 1 }));

function kingdoms(game, war, period, worlds = war.worlds) {
  const now = game.now();
  return ranked(
    worlds
      .flatMap(id => game.world(id).people())
      .map(person => ({ person, point: sum(period, week => weekPoints(person, war, week, now)) })),
  );
}

function alliances(game, war, period) {
  const all = new Map();
  for (const { person, point } of kingdoms(game, war, period)) {
    const alliance = game.world(person.worldId).allianceOf(person);
    if (alliance)
      all.set(alliance, {
        alliance,
        worldId: person.worldId,
        point: (all.get(alliance)?.point || 0) + point,
      });
  }
  return ranked([...all.values()]);
}

// All continents, also those without points yet
function continents(game, war, period = SEASON) {
  const all = new Map(war.worlds.map(id => [id, sum(period, week => extra(war, id, week))]));
  for (const { person, point } of kingdoms(game, war, period))
    all.set(person.worldId, all.get(person.worldId) + point);
  return [...all].sort((a, b) => b[1] - a[1]).map(([worldId, point], i) => ({ worldId, point, rank: i + 1 }));
}

const places = { [MAST.kingdoms]: kingdoms, [MAST.alliances]: alliances, [MAST.continents]: continents };
const isOwn =
  kingdom =>
  ({ person, alliance, worldId }) =>
    person
      ? person === kingdom
      : alliance
        ? alliance._id === kingdom.allianceId
        : worldId === kingdom.worldId;
const placeOf = (kingdom, war, mast, period) =>
  places[mast](kingdom.game, war, period).find(isOwn(kingdom)) || { rank: 0, point: 0 };

// --- records

const shown =
  game =>
  ({ person, alliance, worldId, point, rank }) => {
    if (person) return { kingdom: game.world(person.worldId).brief(person), point, rank };
    if (alliance) return { alliance: game.world(worldId).record(alliance), point, rank };
    const king = game.world(worldId).reign.king();
    return { worldId, ...(king ? { kingdom: game.world(worldId).brief(king) } : {}), point, rank };
  };

function board(kingdom, lines) {
  const { game, world } = kingdom;
  const show = shown(game);
  const mine = lines.find(isOwn(kingdom));
  return {
    ranking: lines.slice(0, BEST).map(show),
    myRanking: mine ? show(mine) : { kingdom: world.brief(kingdom), point: 0, rank: 0 },
  };
}

const known = war => ({ worlds: war.worlds, league: war.league });
const mastOf = eventId => Number(String(eventId).split('/')[0].split('-')[1]);

// Gifts for a war that is over would be wasted.
function events(kingdom) {
  const war = warOf(kingdom);
  const isOver = war && war.ended <= kingdom.game.now();
  const open = war ? Object.entries(TYPE).filter(([mast]) => !isOver || Number(mast) !== MAST.donation) : [];
  return open.map(([mast, type]) => ({
    _id: `${war._id}-${mast}`,
    mast: Number(mast),
    type,
    start: war.started,
    end: war.ended,
    stages: [[war.started, war.ended]],
    ofWar: war,
  }));
}

// What an event of the war tells besides its targets
function progress(kingdom, { mast, ofWar: war }) {
  const period = weekOf(war, kingdom.game.now());
  const { claimed } = own(kingdom, war);
  measure(kingdom, war);
  const done = { cvcEventId: war._id, cvcPeriod: period };
  const periods = places[mast] ? [0, 1, 2, 3, SEASON] : [];
  if (mast === MAST.points) {
    const [cvcPoint, cvcAlliancePoint, cvcContinentPoint] = totals(kingdom, war);
    Object.assign(done, {
      cvcPoint,
      cvcAlliancePoint,
      cvcContinentPoint,
      cvcRewardClaimed: claimed[0],
      cvcAllianceRewardClaimed: claimed[1],
      cvcContinentRewardClaimed: claimed[2],
    });
  }
  return {
    ...known(war),
    done,
    ...(periods.length ? { idx: period } : {}),
    periods: periods.map(one => {
      const lines = places[mast](kingdom.game, war, one);
      const { rank, point } = lines.find(isOwn(kingdom)) || { rank: 0, point: 0 };
      return {
        ...done,
        cvcPeriod: one,
        rank,
        point,
        ...(mast === MAST.continents
          ? { ranking: lines.map(({ worldId, point, rank }) => ({ worldId, point, rank })) }
          : {}),
      };
    }),
  };
}

// --- chests

// The points of the player, of his alliance and of his continent
function totals(kingdom, war) {
  const { world, worldId, game } = kingdom;
  const now = game.now();
  const all = people =>
    people.reduce((points, person) => points + sum(SEASON, week => weekPoints(person, war, week, now)), 0);
  return [
    all([kingdom]),
    all(world.allianceOf(kingdom)?.members || []),
    all(world.people()) + sum(SEASON, week => extra(war, worldId, week)),
  ];
}

// The state of a chest. Players who have less than half of the points that a personal chest asks for get
// nothing from the chests of alliance and continent.
function statusOf(kingdom, war, type, { level, point }, all) {
  const half = Math.floor(CHESTS[0].find(row => row.level === level).point / 2);
  if (own(kingdom, war).claimed[type].includes(level)) return 'claimed';
  if (all[type] < point) return 'missing';
  return type && all[0] < half ? half : 'reached';
}

function claim(kingdom, { cvcEventId, type, level }) {
  const war = warOf(kingdom);
  const row = CHESTS[type]?.find(one => one.level === level);
  if (!war || war._id !== cvcEventId || !row) throw refuse('no_event');
  measure(kingdom, war);
  const status = statusOf(kingdom, war, type, row, totals(kingdom, war));
  if (Number.isInteger(status)) throw refuse('need_cvc_point', { point: status });
  if (status !== 'reached') throw refuse(status === 'claimed' ? 'claimed' : 'not_complete');
  own(kingdom, war).claimed[type].push(level);
  for (const [code, amount] of rewards(row)) kingdom.give(code, amount);
  tell('progress', kingdom);
  return { type, level };
}

const reached = (kingdom, war, all) =>
  CHESTS.flatMap((rows, type) => rows.filter(row => statusOf(kingdom, war, type, row, all) === 'reached'));

// When the next war is called, the chests of the last one that nobody has opened come by mail.
function leave(war) {
  for (const kingdom of war.game.kingdoms.values())
    if (war.worlds.includes(kingdom.worldId) && kingdom.standing?.war === war._id)
      award(
        kingdom,
        { mastCode: MAST.kingdoms, isRoot: true },
        reached(kingdom, war, totals(kingdom, war)).flatMap(rewards),
      );
}

// What can be claimed: chests, and prizes of the war's tasks
function remind(kingdom, tasks) {
  const war = warOf(kingdom);
  if (war) measure(kingdom, war);
  const all = war && kingdom.game.now() >= war.started ? totals(kingdom, war) : [0, 0, 0];
  kingdom.showDot(DOT, war ? tasks + reached(kingdom, war, all).length : 0);
}

// --- prizes

const inLeague =
  ({ league }) =>
  ([code, amount]) => [code, code === TOKEN ? Math.floor(amount * (LEAGUES[league] || 0)) : amount];
const prize = (war, table, rank) =>
  rank && tables[table][rank - 1]
    ? rewards(tables[table][rank - 1])
        .map(inLeague(war))
        .filter(([, amount]) => amount)
    : [];

const tablesOf = (war, period) => [
  [
    MAST.kingdoms,
    period < SEASON
      ? 'cvc_personal_ranking'
      : isMajor(war)
        ? 'cvc_personal_ranking_total'
        : 'cvc_personal_ranking_total_minor',
  ],
  [MAST.alliances, period < SEASON ? 'cvc_alliance_ranking' : 'cvc_alliance_ranking_total'],
];

const ownPoints = (kingdom, war, period) =>
  sum(period, week => weekPoints(kingdom, war, week, kingdom.game.now()));

// One mail for each period, with the places of the lord and of his alliance
function reward(kingdom, war, period) {
  if (!ownPoints(kingdom, war, period)) return;
  const eventInfo = { mastCode: MAST.kingdoms, isRoot: period === SEASON, idx: Math.min(period, WEEKS - 1) };
  const won = tablesOf(war, period)
    .filter(([mast]) => mast === MAST.kingdoms || ownPoints(kingdom, war, period) >= OWN)
    .map(([mast, table], rankType) => {
      const { rank, point } = placeOf(kingdom, war, mast, period);
      return {
        part: { type: PART.prize, eventInfo: { ...eventInfo, mastCode: mast }, rank, point, rankType },
        items: prize(war, table, rank),
      };
    })
    .filter(({ items }) => items.length);
  award(
    kingdom,
    eventInfo,
    won.flatMap(({ items }) => items),
    won.map(({ part }) => part),
  );
}

// After the war: everybody who fought gets the continent's prize, and the continent's best players share
// what it has won.
function conclude(kingdom, war) {
  if (ownPoints(kingdom, war, SEASON) < OWN) return;
  const { game } = kingdom;
  const results = continents(game, war);
  const { rank } = results.find(({ worldId }) => worldId === kingdom.worldId);
  const place = kingdoms(game, war, SEASON, [kingdom.worldId]).find(({ person }) => person === kingdom)?.rank;
  const shares =
    tables[isMajor(war) ? 'cvc_continent_kingdom_ranking' : 'cvc_continent_kingdom_ranking_minor'][place - 1];
  const share = place =>
    shares ? [[isMajor(war) ? TOKEN : 10100005, shares[`ranking_${place}`] || 0]].map(inLeague(war)) : [];
  const cvcResults = results.map(({ worldId, rank }) => ({
    worldId,
    rank,
    baseRewards: goods(prize(war, 'cvc_continent_ranking_total', rank)),
    bonusRewards: goods(share(rank)),
  }));
  kingdom.mail(MAIL.warPrize, {}, [
    { type: PART.war, cvcResults },
    {
      type: PART.gift,
      items: together([prize(war, 'cvc_continent_ranking_total', rank), share(rank)]),
      claimed: false,
    },
  ]);
}

// Pays for what is over and wasn't paid yet: weeks, and in the end the season.
function settle(war) {
  const { game, worlds } = war;
  const now = game.now();
  const over = [0, 1, 2, 3].filter(week => startOf(war, week + 1) <= now);
  const players = [...game.kingdoms.values()].filter(({ worldId }) => worlds.includes(worldId));
  for (const period of [...over, ...(now >= war.ended ? [SEASON] : [])]) {
    if (war.paid.has(period)) continue;
    war.paid.add(period);
    for (const kingdom of players) reward(kingdom, war, period);
    if (period === SEASON) for (const kingdom of players) conclude(kingdom, war);
  }
}

function donated(kingdom, { mast, ofWar }, times) {
  if (mast === MAST.donation) earn(ofWar, kingdom, GIFT * times);
}

Object.assign(ofEvents, { events, progress, donated, remind });

module.exports = {
  settle,
  leave,
  earn,
  continents,
  claim,
  warOf,
  known,
  mastOf,
  places,
  board,
  kingdoms,
  SEASON,
};
