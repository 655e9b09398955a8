'use strict';
// Rankings of events, for people and for alliances.
const { ResourceCode, ItemCode, EventType } = require('../content/codes');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { refuse } = require('../services/refuse');
const { findEventIfListed, stageId } = require('./event_calendar');
const { currentWeekNumber } = require('./action_counts');

const BEST = 100; // places that are shown and get a prize

const PRIZES = [1500, 1000, 700, 500, 400, 350, 300, 250, 220, 200];
const prizeListOf = rank => [
  { code: ResourceCode.crystal, amount: PRIZES[rank - 1] || Math.max(20, 200 - rank * 2) },
  { code: rank <= 10 ? ItemCode.gold_chest : ItemCode.silver_chest, amount: rank <= 10 ? 11 - rank : 3 },
  { code: ItemCode.hourglass_1h, amount: rank <= 10 ? 5 : 2 },
];

const prizesForRank = rank => (rank > 0 && rank <= BEST ? prizeListOf(rank) : []);

// Neighbours get random points for each event, which rise until its end. Stronger ones get more.
function neighbourPoints(neighbour, event, stage, now) {
  const [start, end] = event.stages[stage];
  const share = Math.min(1, Math.max(0, (now - start) / (end - start)));
  const roll = dice(numberIn(neighbour) * 7919 + event.mast * 31 + stage * 104729 + start / 1000);
  return Math.floor((roll(10000) / 10000) ** 2 * (2000 + neighbour.zeal * 40) * share);
}

// The player's points against invading monsters this week
const invasionPoints = ({ game, invasions }) =>
  (invasions?.turn === currentWeekNumber(game) && invasions.points) || 0;

// The points of a contest as last counted. Another player's stage may have started on another day.
const savedStagePoints = ({ eventPoints }, event, i) => eventPoints.get(stageId(event, i)) || 0;

function ranking(kingdom, event, i) {
  const now = kingdom.game.now();
  const earned =
    { [EventType.point_ranking]: savedStagePoints, [EventType.monster_invade]: invasionPoints }[event.type] ||
    (() => 0);
  const pointsOfPerson = person =>
    person.isNeighbour ? neighbourPoints(person, event, i, now) : earned(person, event, i);
  const lines = kingdom.world
    .playersAndNeighbours()
    .map(person => ({ person, point: pointsOfPerson(person) }))
    .filter(({ point }) => point > 0)
    .sort((a, b) => b.point - a.point);
  const own = lines.findIndex(({ person }) => person === kingdom);
  return { lines, mine: { rank: own + 1, point: lines[own]?.point || 0 } };
}

function rankingReply(kingdom, event, i, alliances) {
  const { world } = kingdom;
  const { lines, mine } = ranking(kingdom, event, i);
  const isPaid = !alliances && event.type === EventType.point_ranking;
  const line = (who, point, rank) => ({ ...who, point, rank, rewards: isPaid ? prizesForRank(rank) : [] });
  if (!alliances) {
    return {
      ranking: lines
        .slice(0, BEST)
        .map(({ person, point }, n) => line({ kingdom: world.personSummary(person) }, point, n + 1)),
      myRanking: line({ kingdom: world.personSummary(kingdom) }, mine.point, mine.rank),
    };
  }
  const sums = new Map();
  for (const { person, point } of lines) {
    const alliance = world.allianceOf(person);
    if (alliance) sums.set(alliance, (sums.get(alliance) || 0) + point);
  }
  const best = [...sums].sort((a, b) => b[1] - a[1]);
  const alliance = world.allianceOf(kingdom);
  const own = best.findIndex(([one]) => one === alliance);
  const who = alliance
    ? { alliance: world.allianceRecord(alliance) }
    : { kingdom: world.personSummary(kingdom) };
  const list = best.map(([one, point], n) => line({ alliance: world.allianceRecord(one) }, point, n + 1));
  return { ranking: list, myRanking: list[own] || line(who, 0, 0) };
}

module.exports = {
  ranking,
  prizesForRank,

  '/event/ranking'({ kingdom, ask }) {
    const event = findEventIfListed(kingdom, ask.rootEventId);
    if (!event?.stages[ask.idx]) throw refuse('no_event');
    return { idx: ask.idx, ...rankingReply(kingdom, event, ask.idx, ask.type === 1) };
  },
};
