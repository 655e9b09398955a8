'use strict';
// Prizes of the war of the continents: chests for points, and prizes for the best of each week and of the
// whole war. Unclaimed chests come by mail.
const { emit } = require('../state/events');
const { tables, rewardsOf } = require('../state/tables');
const { ItemCode, ResourceCode, MailType, MailModType } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { mailPrizes } = require('../social/mail_box');
const { itemList, mergeItems } = require('../social/mail_parts');
const {
  SEASON,
  MAST,
  warOf,
  startOf,
  pointsWithoutActions,
  savedWarState,
  updatePointsForActions,
  weekPoints,
  sumOfPeriod,
  rankPeople,
  rankContinents,
  ownRankingLine,
} = require('./war_points');

const WEEKS = 4;
const CHESTS = [tables.cvc_point_reward, tables.cvc_point_alliance_reward, tables.cvc_point_continent_reward];
const LEAGUES = { 1: 3, 2: 2, 3: 1, 4: 0.5, 5: 0.5 }; // factor for the numbers of tokens in the tables
// Players with fewer points get no prizes of their alliance and continent.
const MIN_POINTS = CHESTS[0][0].point / 2;
const isMajor = ({ league }) => league in LEAGUES;

const finalPoints = new WeakMap();
// Caches the continents' points, which are final once a war is over.
function pointsCachedAfterWar(world, war, compute) {
  if (war.game.now() < war.ended) return compute();
  if (!finalPoints.has(war)) finalPoints.set(war, new Map());
  const points = finalPoints.get(war);
  if (!points.has(world.id)) points.set(world.id, compute());
  return points.get(world.id);
}

// Points of the player, his alliance and his continent
function playerAllianceAndContinentPoints(kingdom, war) {
  const { world, worldId, game } = kingdom;
  const now = game.now();
  const sumPoints = people =>
    people.reduce(
      (points, person) => points + sumOfPeriod(SEASON, week => weekPoints(person, war, week, now)),
      0,
    );
  return [
    sumPoints([kingdom]),
    sumPoints(world.allianceOf(kingdom)?.members || []),
    pointsCachedAfterWar(
      world,
      war,
      () =>
        sumPoints(world.playersAndNeighbours()) +
        sumOfPeriod(SEASON, week => pointsWithoutActions(war, worldId, week)),
    ),
  ];
}

// Returns 'claimed', 'missing', 'reached', or the number of own points that an alliance's or continent's
// chest still requires: half of those for the personal chest.
function chestStatusOrMissingPoints(kingdom, war, type, { level, point }, totals) {
  const half = Math.floor(CHESTS[0].find(row => row.level === level).point / 2);
  if (savedWarState(kingdom, war).claimed[type].includes(level)) return 'claimed';
  if (totals[type] < point) return 'missing';
  return type && totals[0] < half ? half : 'reached';
}

function claimChest(kingdom, { cvcEventId, type, level }) {
  const war = warOf(kingdom);
  const row = CHESTS[type]?.find(one => one.level === level);
  if (!war || war._id !== cvcEventId || !row) throw refuse('no_event');
  updatePointsForActions(kingdom, war);
  const status = chestStatusOrMissingPoints(
    kingdom,
    war,
    type,
    row,
    playerAllianceAndContinentPoints(kingdom, war),
  );
  if (Number.isInteger(status)) throw refuse('need_cvc_point', { point: status });
  if (status !== 'reached') throw refuse(status === 'claimed' ? 'claimed' : 'not_complete');
  savedWarState(kingdom, war).claimed[type].push(level);
  for (const [code, amount] of rewardsOf(row)) kingdom.give(code, amount);
  emit('progressChanged', kingdom);
  return { type, level };
}

const claimableChests = (kingdom, war, totals) =>
  CHESTS.flatMap((rows, type) =>
    rows.filter(row => chestStatusOrMissingPoints(kingdom, war, type, row, totals) === 'reached'),
  );

// Mails unclaimed chests of the last war when the next one is announced.
function mailUnclaimedChests(war) {
  for (const kingdom of war.game.kingdoms.values())
    if (war.worlds.includes(kingdom.worldId) && kingdom.warStanding?.war === war._id)
      mailPrizes(
        kingdom,
        { mastCode: MAST.points, isRoot: true },
        claimableChests(kingdom, war, playerAllianceAndContinentPoints(kingdom, war)).flatMap(rewardsOf),
      );
}

const prizeAdjustedToLeague = ({ league }, [code, amount]) => [
  code,
  code === ItemCode.osva_token ? Math.floor(amount * (LEAGUES[league] || 0)) : amount,
];

const prizesAdjustedToLeague = (war, prizes) =>
  prizes.map(item => prizeAdjustedToLeague(war, item)).filter(([, amount]) => amount);

const rankPrizes = (war, table, rank) =>
  rank && tables[table][rank - 1] ? prizesAdjustedToLeague(war, rewardsOf(tables[table][rank - 1])) : [];

const prizeTableNamesByRanking = (war, period) => [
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

// The player's prize for his continent's place in a week. `mailWarResultAndPrizes` pays for the whole war.
function continentWeekPrizes(kingdom, war, week) {
  if (week === SEASON || ownPoints(kingdom, war, week) < MIN_POINTS) return [];
  return rankPrizes(war, 'cvc_continent_ranking', ownRankingLine(kingdom, war, MAST.continents, week).rank);
}

// Mails the prizes of a period, with the places of the player and his alliance. The mail is named after the
// first ranking that has a prize.
function mailPeriodPrizes(kingdom, war, period) {
  if (!ownPoints(kingdom, war, period)) return;
  const eventInfoForMail = mastCode => ({
    mastCode,
    isRoot: period === SEASON,
    idx: Math.min(period, WEEKS - 1),
  });
  const won = prizeTableNamesByRanking(war, period)
    .filter(([mast]) => mast === MAST.kingdoms || ownPoints(kingdom, war, period) >= MIN_POINTS)
    .map(([mast, table], rankType) => {
      const { rank, point } = ownRankingLine(kingdom, war, mast, period);
      return {
        part: {
          type: MailModType.event_reward,
          eventInfo: eventInfoForMail(mast),
          rank,
          point,
          rankType,
        },
        items: rankPrizes(war, table, rank),
      };
    })
    .filter(({ items }) => items.length);
  mailPrizes(
    kingdom,
    won[0]?.part.eventInfo || eventInfoForMail(MAST.continents),
    [...won.flatMap(({ items }) => items), ...continentWeekPrizes(kingdom, war, period)],
    won.map(({ part }) => part),
  );
}

// Mails the result of the war: a prize for everybody who took part, and shares for the best players of the
// continent.
function mailWarResultAndPrizes(kingdom, war) {
  if (ownPoints(kingdom, war, SEASON) < MIN_POINTS) return;
  const { game } = kingdom;
  const results = rankContinents(game, war);
  const { rank } = results.find(({ worldId }) => worldId === kingdom.worldId);
  const place = rankPeople(game, war, SEASON, [kingdom.worldId]).find(
    ({ person }) => person === kingdom,
  )?.rank;
  const shares =
    tables[isMajor(war) ? 'cvc_continent_kingdom_ranking' : 'cvc_continent_kingdom_ranking_minor'][place - 1];
  const bonusForContinentRank = continentRank =>
    shares
      ? [
          [
            isMajor(war) ? ItemCode.osva_token : ResourceCode.crystal,
            shares[`ranking_${continentRank}`] || 0,
          ],
        ].map(item => prizeAdjustedToLeague(war, item))
      : [];
  const cvcResults = results.map(({ worldId, rank }) => ({
    worldId,
    rank,
    baseRewards: itemList(rankPrizes(war, 'cvc_continent_ranking_total', rank)),
    bonusRewards: itemList(bonusForContinentRank(rank)),
  }));
  kingdom.sendMail(MailType.system_cvc_reward, {}, [
    { type: MailModType.cvc_result, cvcResults },
    {
      type: MailModType.claim_items,
      items: mergeItems([rankPrizes(war, 'cvc_continent_ranking_total', rank), bonusForContinentRank(rank)]),
      claimed: false,
    },
  ]);
}

// Pays the prizes of all weeks that are over and unpaid, and in the end those of the whole war.
function mailDuePrizes(war) {
  const { game, worlds } = war;
  const now = game.now();
  const over = [0, 1, 2, 3].filter(week => startOf(war, week + 1) <= now);
  const players = [...game.kingdoms.values()].filter(({ worldId }) => worlds.includes(worldId));
  for (const period of [...over, ...(now >= war.ended ? [SEASON] : [])]) {
    if (war.paid.has(period)) continue;
    war.paid.add(period);
    for (const kingdom of players) mailPeriodPrizes(kingdom, war, period);
    if (period === SEASON) for (const kingdom of players) mailWarResultAndPrizes(kingdom, war);
  }
}

module.exports = {
  prizesAdjustedToLeague,
  playerAllianceAndContinentPoints,
  ownPoints,
  claimableChests,
  mailDuePrizes,
  mailUnclaimedChests,
  claimChest,
};
