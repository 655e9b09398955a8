'use strict';
// The neighbours in the war of the continents: their camps, their arrival with players, and their attacks and
// reinforcements.
const { MarchType } = require('../content/codes');
const { troopsOfStrength, travelTime } = require('../march/armies');
const { growTowards } = require('../state/neighbour_growth');
const { troopsOfSize } = require('../state/neighbour_troops');
const { neighboursFreeForWar } = require('./common_world');
const { distance } = require('../state/land');

const [NEIGHBOURS_PER_CONTINENT, FRIENDS_PER_ALLIANCE] = [14, 4]; // neighbours from each continent, and from each player's alliance
const [MIN_ARRIVAL, ARRIVAL_SPREAD] = [12, 25]; // An army arrives after 12 to 37 seconds.

// The home of each continent: position of its gate, and the direction from there to the castles. Players live
// closer to the gate.
const HOMES = [
  [400, 1800, -1, 0],
  [997, 1600, 0, 1],
  [1600, 1800, 1, 0],
  [1600, 1000, 1, 0],
  [1601, 200, 1, 0],
  [1002, 400, 0, -1],
  [401, 200, -1, 0],
  [400, 1000, -1, 0],
];
const [PLAYER_DISTANCE, NEIGHBOUR_DISTANCE, ENEMY_DISTANCE] = [7, 18, 45]; // cells from the gate
const positionBehindGate = ({ worldId }, cellsFromGate) => {
  const [x, y, dx, dy] = HOMES[worldId - 1];
  return [x + dx * cellsFromGate, y + dy * cellsFromGate];
};
const playerEntryPosition = player => positionBehindGate(player, PLAYER_DISTANCE);
// Places half of a continent's neighbours behind the home of the next continent, so that enemies are close to
// everybody.
const positionBehindEnemies = ({ worldId }) =>
  positionBehindGate({ worldId: (worldId % HOMES.length) + 1 }, ENEMY_DISTANCE);

// Picks `most` people with evenly spread power, so that every player finds equal opponents.
const sampleByPower = (people, most) =>
  people
    .sort((a, b) => a.power - b.power)
    .filter((_, i) => Math.floor((i * most) / people.length) < Math.floor(((i + 1) * most) / people.length));

// Moves neighbours of each continent to the war, after raising some to the power of the strongest player.
function strengthenAndBringNeighbours({ game, world }) {
  const [player] = [...game.kingdoms.values()].sort((a, b) => b.power - a.power);
  for (const home of world.homeWorlds) {
    const lords = sampleByPower(neighboursFreeForWar(home), NEIGHBOURS_PER_CONTINENT);
    if (player) growTowards(lords, player, Infinity);
    lords.forEach((lord, i) =>
      world.enter(lord, i % 2 ? positionBehindGate(lord, NEIGHBOUR_DISTANCE) : positionBehindEnemies(lord)),
    );
  }
}

// Moves the strongest neighbours of the player's alliance to the war, so that they can join his rallies
// there. Guards, and members of another player's rally, stay.
function bringFriends({ world }, { allianceId, world: home }) {
  const { marchControl } = home.land;
  const isInPlayersAlliance = one => Boolean(allianceId) && one.allianceId === allianceId;
  const isOfPlayer = march => !marchControl.orderOf(march).person.isNeighbour;
  const marchesOfSameRally = march => marchControl.rallyMarches(marchControl.orderOf(march).rally || march);
  const isGuardOrWithPlayers = march =>
    march.marchType === MarchType.support || marchesOfSameRally(march).some(isOfPlayer);
  const missing = Math.max(
    0,
    FRIENDS_PER_ALLIANCE - world.neighboursWithCastleHere().filter(isInPlayersAlliance).length,
  );
  const friends = home
    .neighboursWithCastleHere()
    .filter(one => isInPlayersAlliance(one) && !marchControl.marchesOf(one).some(isGuardOrWithPlayers));
  for (const one of friends.sort((a, b) => b.power - a.power).slice(0, missing)) {
    marchControl.endAllMarches(one);
    world.enter(one, positionBehindGate(one, NEIGHBOUR_DISTANCE));
  }
}

// Neighbours at the war, starting with a random one. Includes those who are marching, since marches take long
// here.
function matchingNeighbours(land, matches) {
  const found = land.world.neighboursWithCastleHere().filter(matches);
  const first = land.roll(found.length || 1);
  return [...found.slice(first), ...found.slice(0, first)];
}
function startMarchNearSite({ land, site }, neighbour, marchType, troops) {
  const { marchControl, roll } = land;
  const way = travelTime(neighbour, troops, distance(neighbour.loc, site.loc), marchType, site);
  marchControl.sendMarch(neighbour, {
    marchType,
    target: site,
    troops,
    done: Math.max(0, 1 - (MIN_ARRIVAL + roll(ARRIVAL_SPREAD)) / way),
  });
}

// Chooses two attackers: the strongest neighbour of the continent whose home is near, or of any, and one of
// another continent.
function chooseAttackers({ land, site, side: holder }) {
  const all = matchingNeighbours(land, ({ worldId }) => worldId !== holder);
  const livesNearSite = ({ loc }) => distance(loc, site.loc) < 2 * NEIGHBOUR_DISTANCE;
  const first = (all.find(livesNearSite) || all[0])?.worldId;
  const [best] = all.filter(({ worldId }) => worldId === first).sort((a, b) => b.power - a.power);
  return [best, all.find(({ worldId }) => worldId !== first)].filter(Boolean);
}
// Sends attackers to an open site, matched to its guards if players are among them.
function sendAttackers(siege) {
  const { game, roll } = siege.land;
  const guards = siege.strengthOf(siege.fightingGuards());
  const isPlayers = siege.presentAndApproachingGuards().some(({ kingdomId }) => game.kingdoms.has(kingdomId));
  for (const enemy of chooseAttackers(siege)) {
    const troops = isPlayers
      ? troopsOfStrength(enemy, (guards * (40 + roll(70))) / 100)
      : troopsOfSize(enemy, 20000);
    startMarchNearSite(siege, enemy, MarchType.battle, troops);
  }
}

// Sends a neighbour of the winning continent to reinforce the site.
function sendReinforcement(siege) {
  const [friend] = matchingNeighbours(siege.land, ({ worldId }) => worldId === siege.side);
  if (friend) startMarchNearSite(siege, friend, MarchType.support, troopsOfSize(friend, 10000));
}

module.exports = {
  playerEntryPosition,
  strengthenAndBringNeighbours,
  bringFriends,
  sendAttackers,
  sendReinforcement,
};
