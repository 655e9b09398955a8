'use strict';
// Points and rankings of the war of the continents. Each of its four weeks counts different actions.
// `addPointsDuringWar(war, personOrContinent, amount)` adds points for conquered and held sites.
//
// A war has { game, _id, started, ended, worlds, league }: see continent_war.js. `game.war(kingdom)` returns
// the current one.
const { EventMastCode } = require('../content/codes');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { tables } = require('../state/tables');
const { eventPoints, findOrReplaceCounter } = require('../quest/action_counts');

const [WEEKS, SEASON] = [4, 4]; // SEASON is the period that covers all weeks.

const MAST = {
  overview: EventMastCode.season_of_war,
  points: EventMastCode.points_of_war,
  kingdoms: EventMastCode.cvc_personal_ranking,
  alliances: EventMastCode.cvc_alliance_ranking,
  continents: EventMastCode.cvc_continent_ranking,
  donation: EventMastCode.supplies_for_war,
  exchange: EventMastCode.spoils_of_war,
};

const COUNTED_ACTIONS = [tables.cvc_point_1, tables.cvc_point_2, tables.cvc_point_3, tables.cvc_point_4].map(
  rows => [...new Set(rows.map(({ code }) => code))],
);

const SHOWN_LINES = 100;
const warOf = kingdom => kingdom.game.war(kingdom);
const startOf = ({ started, ended }, week) => started + ((ended - started) / WEEKS) * week;

function weekOf(war, now) {
  if (now >= war.ended) return SEASON;
  return Math.max(0, Math.floor(((now - war.started) / (war.ended - war.started)) * WEEKS));
}

// Adds points to a person, or to a continent by its number.
function addPointsDuringWar(war, personOrContinent, amount) {
  const now = war.game.now();
  const week = weekOf(war, now);
  const key = `${personOrContinent._id || personOrContinent}/${week}`;
  if (week === SEASON || now < war.started) return;
  war.earned.set(key, (war.earned.get(key) || 0) + amount);
}

const pointsWithoutActions = (war, personOrContinentId, week) =>
  war.earned.get(`${personOrContinentId}/${week}`) || 0;

function savedWarState(kingdom, war) {
  if (kingdom.warStanding?.war !== war._id)
    kingdom.warStanding = { war: war._id, deeds: Array(WEEKS).fill(0), claimed: [[], [], []] };
  return kingdom.warStanding;
}

// Updates the player's points for the actions of the current week.
function updatePointsForActions(kingdom, war) {
  const now = kingdom.game.now();
  const week = weekOf(war, now);
  if (now < war.started || week === SEASON) return;
  const countOf = findOrReplaceCounter(kingdom, `${war._id}/${week}`);
  savedWarState(kingdom, war).deeds[week] = COUNTED_ACTIONS[week].reduce(
    (sum, code) => sum + eventPoints[code](kingdom, countOf),
    0,
  );
}

// A neighbour's points follow from random values: different ones each week, earned early or late in it.
function neighbourPoints(person, war, week, now) {
  const [start, end] = [startOf(war, week), startOf(war, week + 1)];
  const share = (now - start) / (end - start);
  if (share <= 0) return 0;
  const roll = dice(numberIn(war) + numberIn(person) * 7919 + week * 104729);
  const pace = 0.4 + roll(200) / 100;
  const most = (roll(10000) / 10000) ** 2 * (400 + person.zeal * 8);
  return Math.floor(share < 1 ? most * share ** pace : most);
}

function weekPoints(person, war, week, now) {
  const actionPoints = person.isNeighbour
    ? neighbourPoints(person, war, week, now)
    : savedWarState(person, war).deeds[week];
  return actionPoints + pointsWithoutActions(war, person._id, week);
}

const sumOfPeriod = (period, pointsOfWeek) =>
  period === SEASON ? [0, 1, 2, 3].reduce((all, week) => all + pointsOfWeek(week), 0) : pointsOfWeek(period);

const rankLinesWithPoints = lines =>
  lines
    .filter(({ point }) => point > 0)
    .sort((a, b) => b.point - a.point)
    .map((line, i) => ({ ...line, rank: i + 1 }));

function rankPeople(game, war, period, worlds = war.worlds) {
  const now = game.now();
  return rankLinesWithPoints(
    worlds
      .flatMap(id => game.world(id).playersAndNeighbours())
      .map(person => ({ person, point: sumOfPeriod(period, week => weekPoints(person, war, week, now)) })),
  );
}

function rankAlliances(game, war, period) {
  const all = new Map();
  for (const { person, point } of rankPeople(game, war, period)) {
    const alliance = game.world(person.worldId).allianceOf(person);
    if (alliance)
      all.set(alliance, {
        alliance,
        worldId: person.worldId,
        point: (all.get(alliance)?.point || 0) + point,
      });
  }
  return rankLinesWithPoints([...all.values()]);
}

// Ranks all continents, including those without points.
function rankContinents(game, war, period = SEASON) {
  const all = new Map(
    war.worlds.map(id => [id, sumOfPeriod(period, week => pointsWithoutActions(war, id, week))]),
  );
  for (const { person, point } of rankPeople(game, war, period))
    all.set(person.worldId, all.get(person.worldId) + point);
  return [...all].sort((a, b) => b[1] - a[1]).map(([worldId, point], i) => ({ worldId, point, rank: i + 1 }));
}

const rankings = {
  [MAST.kingdoms]: rankPeople,
  [MAST.alliances]: rankAlliances,
  [MAST.continents]: rankContinents,
};

const isOwnLine = (kingdom, { person, alliance, worldId }) =>
  person ? person === kingdom : alliance ? alliance._id === kingdom.allianceId : worldId === kingdom.worldId;

const ownRankingLine = (kingdom, war, mast, period) =>
  rankings[mast](kingdom.game, war, period).find(line => isOwnLine(kingdom, line)) || { rank: 0, point: 0 };

function rankingLineRecord(game, { person, alliance, worldId, point, rank }) {
  if (person) return { kingdom: game.world(person.worldId).personSummary(person), point, rank };
  if (alliance) return { alliance: game.world(worldId).allianceRecord(alliance), point, rank };
  const king = game.world(worldId).reign.king();
  return { worldId, ...(king ? { kingdom: game.world(worldId).personSummary(king) } : {}), point, rank };
}

// The reply with the first lines of a ranking. `myRanking` is the player's own, or his alliance's, with zeros
// when it has no points.
function rankingReply(kingdom, lines, mast) {
  const { game, world, worldId } = kingdom;
  const alliance = mast === MAST.alliances && world.allianceOf(kingdom);
  const who = alliance ? { alliance } : { person: kingdom };
  return {
    ranking: lines.slice(0, SHOWN_LINES).map(line => rankingLineRecord(game, line)),
    myRanking: rankingLineRecord(
      game,
      lines.find(line => isOwnLine(kingdom, line)) || { ...who, worldId, point: 0, rank: 0 },
    ),
  };
}

const worldsAndLeague = war => ({ worlds: war.worlds, league: war.league });
const eventCodeOf = eventId => Number(String(eventId).split('/')[0].split('-')[1]);

module.exports = {
  MAST,
  startOf,
  weekOf,
  pointsWithoutActions,
  savedWarState,
  updatePointsForActions,
  weekPoints,
  sumOfPeriod,
  isOwnLine,
  ownRankingLine,
  addPointsDuringWar,
  rankContinents,
  warOf,
  worldsAndLeague,
  eventCodeOf,
  rankings,
  rankingReply,
  rankPeople,
  SEASON,
};
