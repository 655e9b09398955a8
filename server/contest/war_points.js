'use strict';
// The war of the continents in figures: the points that everybody earns week by week, who leads, and the
// prizes. Each of the four weeks counts different deeds. For sites that are taken or held, `earn(war,
// who, points)` adds points.
//
// A war: { game, _id, started, ended, worlds, league }, see continent_war.js; `game.war(kingdom)` is the war that
// runs.
const { EventMastCode } = require('../content/codes');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { tables } = require('../state/tables');
const { points, since } = require('../quest/deeds');

const [WEEKS, SEASON] = [4, 4]; // and the period that is all of them

const MAST = {
  overview: EventMastCode.season_of_war,
  points: EventMastCode.points_of_war,
  kingdoms: EventMastCode.cvc_personal_ranking,
  alliances: EventMastCode.cvc_alliance_ranking,
  continents: EventMastCode.cvc_continent_ranking,
  donation: EventMastCode.supplies_for_war,
  exchange: EventMastCode.spoils_of_war,
};

const ASKED = [tables.cvc_point_1, tables.cvc_point_2, tables.cvc_point_3, tables.cvc_point_4].map(rows => [
  ...new Set(rows.map(({ code }) => code)),
]);

const BEST = 100; // are shown
const warOf = kingdom => kingdom.game.war(kingdom);
const startOf = ({ started, ended }, week) => started + ((ended - started) / WEEKS) * week;

function weekOf(war, now) {
  if (now >= war.ended) return SEASON;
  return Math.max(0, Math.floor(((now - war.started) / (war.ended - war.started)) * WEEKS));
}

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
    kingdom.standing = { war: war._id, deeds: Array(WEEKS).fill(0), claimed: [[], [], []] };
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

// Neighbours are busy, too, in each week others: some begin early, others catch up.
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
  const deeds = person.isNeighbour ? neighbourPoints(person, war, week, now) : own(person, war).deeds[week];
  return deeds + extra(war, person._id, week);
}

const sum = (period, ofWeek) =>
  period === SEASON ? [0, 1, 2, 3].reduce((all, week) => all + ofWeek(week), 0) : ofWeek(period);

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

const shown =
  game =>
  ({ person, alliance, worldId, point, rank }) => {
    if (person) return { kingdom: game.world(person.worldId).brief(person), point, rank };
    if (alliance) return { alliance: game.world(worldId).record(alliance), point, rank };
    const king = game.world(worldId).reign.king();
    return { worldId, ...(king ? { kingdom: game.world(worldId).brief(king) } : {}), point, rank };
  };

// Who has no points yet has a line, too: the lord, or among alliances his own.
function board(kingdom, lines, mast) {
  const { game, world, worldId } = kingdom;
  const show = shown(game);
  const alliance = mast === MAST.alliances && world.allianceOf(kingdom);
  const who = alliance ? { alliance } : { person: kingdom };
  return {
    ranking: lines.slice(0, BEST).map(show),
    myRanking: show(lines.find(isOwn(kingdom)) || { ...who, worldId, point: 0, rank: 0 }),
  };
}

const known = war => ({ worlds: war.worlds, league: war.league });
const mastOf = eventId => Number(String(eventId).split('/')[0].split('-')[1]);

module.exports = {
  MAST,
  startOf,
  weekOf,
  extra,
  own,
  measure,
  weekPoints,
  sum,
  isOwn,
  placeOf,
  earn,
  continents,
  warOf,
  known,
  mastOf,
  places,
  board,
  kingdoms,
  SEASON,
};
