'use strict';
// What the war of the continents brings: chests for points, and prizes for those who led a week or the whole
// war. What nobody has claimed comes by mail.
const { emit } = require('../state/events');
const { tables, rewards } = require('../state/tables');
const { ItemCode, ResourceCode, MailType, MailModType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { award } = require('../social/mail_box');
const { goods, together } = require('../social/mail_parts');
const {
  SEASON,
  MAST,
  warOf,
  startOf,
  sitePoints,
  standingOf,
  updateActionPoints,
  weekPoints,
  sumOfPeriod,
  rankPeople,
  rankContinents,
  ownPlace,
} = require('./war_points');

const WEEKS = 4;
const CHESTS = [tables.cvc_point_reward, tables.cvc_point_alliance_reward, tables.cvc_point_continent_reward];
const LEAGUES = { 1: 3, 2: 2, 3: 1, 4: 0.5, 5: 0.5 }; // what a token of the tables is worth there
const OWN = CHESTS[0][0].point / 2; // points; whoever has fewer has no part in what his alliance and his continent win
const isMajor = ({ league }) => league in LEAGUES;

// The points of each continent, which stand once a war is over
const final = new WeakMap();
function continent(world, war, count) {
  if (war.game.now() < war.ended) return count();
  if (!final.has(war)) final.set(war, new Map());
  const known = final.get(war);
  if (!known.has(world.id)) known.set(world.id, count());
  return known.get(world.id);
}

// The points of the player, of his alliance and of his continent
function totals(kingdom, war) {
  const { world, worldId, game } = kingdom;
  const now = game.now();
  const all = people =>
    people.reduce(
      (points, person) => points + sumOfPeriod(SEASON, week => weekPoints(person, war, week, now)),
      0,
    );
  return [
    all([kingdom]),
    all(world.allianceOf(kingdom)?.members || []),
    continent(
      world,
      war,
      () => all(world.people()) + sumOfPeriod(SEASON, week => sitePoints(war, worldId, week)),
    ),
  ];
}

// The state of a chest. Players who have less than half of the points that a personal chest asks for get
// nothing from the chests of alliance and continent.
function statusOf(kingdom, war, type, { level, point }, all) {
  const half = Math.floor(CHESTS[0].find(row => row.level === level).point / 2);
  if (standingOf(kingdom, war).claimed[type].includes(level)) return 'claimed';
  if (all[type] < point) return 'missing';
  return type && all[0] < half ? half : 'reached';
}

function claim(kingdom, { cvcEventId, type, level }) {
  const war = warOf(kingdom);
  const row = CHESTS[type]?.find(one => one.level === level);
  if (!war || war._id !== cvcEventId || !row) throw refuse('no_event');
  updateActionPoints(kingdom, war);
  const status = statusOf(kingdom, war, type, row, totals(kingdom, war));
  if (Number.isInteger(status)) throw refuse('need_cvc_point', { point: status });
  if (status !== 'reached') throw refuse(status === 'claimed' ? 'claimed' : 'not_complete');
  standingOf(kingdom, war).claimed[type].push(level);
  for (const [code, amount] of rewards(row)) kingdom.give(code, amount);
  emit('progressChanged', kingdom);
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
        { mastCode: MAST.points, isRoot: true },
        reached(kingdom, war, totals(kingdom, war)).flatMap(rewards),
      );
}

const inLeague =
  ({ league }) =>
  ([code, amount]) => [
    code,
    code === ItemCode.osva_token ? Math.floor(amount * (LEAGUES[league] || 0)) : amount,
  ];

const worth = (war, list) => list.map(inLeague(war)).filter(([, amount]) => amount);

const prize = (war, table, rank) =>
  rank && tables[table][rank - 1] ? worth(war, rewards(tables[table][rank - 1])) : [];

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
  sumOfPeriod(period, week => weekPoints(kingdom, war, week, kingdom.game.now()));

// What a continent wins in a week, for everybody who did his share. `conclude` pays for the whole war.
function ofContinent(kingdom, war, week) {
  if (week === SEASON || ownPoints(kingdom, war, week) < OWN) return [];
  return prize(war, 'cvc_continent_ranking', ownPlace(kingdom, war, MAST.continents, week).rank);
}

// One mail for each period, with the places of the lord and of his alliance. It is called after the first
// ranking that brought him something.
function reward(kingdom, war, period) {
  if (!ownPoints(kingdom, war, period)) return;
  const infoOf = mastCode => ({ mastCode, isRoot: period === SEASON, idx: Math.min(period, WEEKS - 1) });
  const won = tablesOf(war, period)
    .filter(([mast]) => mast === MAST.kingdoms || ownPoints(kingdom, war, period) >= OWN)
    .map(([mast, table], rankType) => {
      const { rank, point } = ownPlace(kingdom, war, mast, period);
      return {
        part: {
          type: MailModType.event_reward,
          eventInfo: infoOf(mast),
          rank,
          point,
          rankType,
        },
        items: prize(war, table, rank),
      };
    })
    .filter(({ items }) => items.length);
  award(
    kingdom,
    won[0]?.part.eventInfo || infoOf(MAST.continents),
    [...won.flatMap(({ items }) => items), ...ofContinent(kingdom, war, period)],
    won.map(({ part }) => part),
  );
}

// After the war: everybody who fought gets the continent's prize, and the continent's best players share
// what it has won.
function conclude(kingdom, war) {
  if (ownPoints(kingdom, war, SEASON) < OWN) return;
  const { game } = kingdom;
  const results = rankContinents(game, war);
  const { rank } = results.find(({ worldId }) => worldId === kingdom.worldId);
  const place = rankPeople(game, war, SEASON, [kingdom.worldId]).find(
    ({ person }) => person === kingdom,
  )?.rank;
  const shares =
    tables[isMajor(war) ? 'cvc_continent_kingdom_ranking' : 'cvc_continent_kingdom_ranking_minor'][place - 1];
  const share = place =>
    shares
      ? [[isMajor(war) ? ItemCode.osva_token : ResourceCode.crystal, shares[`ranking_${place}`] || 0]].map(
          inLeague(war),
        )
      : [];
  const cvcResults = results.map(({ worldId, rank }) => ({
    worldId,
    rank,
    baseRewards: goods(prize(war, 'cvc_continent_ranking_total', rank)),
    bonusRewards: goods(share(rank)),
  }));
  kingdom.mail(MailType.system_cvc_reward, {}, [
    { type: MailModType.cvc_result, cvcResults },
    {
      type: MailModType.claim_items,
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

module.exports = {
  worth,
  totals,
  ownPoints,
  reached,
  settle,
  leave,
  claim,
};
