'use strict';
// The neighbours at the war of the continents: where they live there, who comes along with a player, and who fights
// for which site.
const { MarchType } = require('../content/codes');
const { rival, wayTime } = require('../march/armies');
const { grow } = require('../state/neighbour_growth');
const { company } = require('../state/neighbour_troops');
const { availableNeighbours } = require('./common_world');
const { distance } = require('../state/land');

const [LORDS, FRIENDS] = [14, 4]; // of each continent, and of each player's alliance
const [NEAR, SOON] = [12, 25]; // seconds until armies are there

// Continents live in the corners and at the sides of the land, each before a gate. For each, in the order
// of the map: the gate's place, and the direction from there to the castles. Players live closer to the
// gate.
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
const [PLAYERS, NEIGHBOURS, FOES] = [7, 18, 45]; // cells from it
const homeOf = ({ worldId }, cells) => {
  const [x, y, dx, dy] = HOMES[worldId - 1];
  return [x + dx * cells, y + dy * cells];
};
const gateOf = player => homeOf(player, PLAYERS);
// Half of a continent's lords camp behind the homes of the next one, so that nobody has far to his enemies.
const campOf = ({ worldId }) => homeOf({ worldId: (worldId % HOMES.length) + 1 }, FOES);

// So many of them, from weak ones to the mightiest: everybody finds his equals.
const ofAllRanks = (lords, most) =>
  lords
    .sort((a, b) => a.power - b.power)
    .filter((_, i) => Math.floor((i * most) / lords.length) < Math.floor(((i + 1) * most) / lords.length));

// Brings neighbours of each continent to the war. Those who keep pace with players have armed themselves for
// the mightiest.
function gather({ game, world }) {
  const [player] = [...game.kingdoms.values()].sort((a, b) => b.power - a.power);
  for (const home of world.homeWorlds) {
    const lords = ofAllRanks(availableNeighbours(home), LORDS);
    if (player) grow(lords, player, Infinity);
    lords.forEach((lord, i) => world.enter(lord, i % 2 ? homeOf(lord, NEIGHBOURS) : campOf(lord)));
  }
}

// The mightiest friends of a player go with him, but for those who stand guard or march with another player. So
// they come when he calls a rally there.
function bringFriends({ world }, { allianceId, world: home }) {
  const { marshal } = home.land;
  const isFriend = one => Boolean(allianceId) && one.allianceId === allianceId;
  const isPlayers = march => !marshal.order(march).person.isNeighbour;
  const party = march => marshal.members(marshal.order(march).rally || march);
  const isNeeded = march => march.marchType === MarchType.support || party(march).some(isPlayers);
  const missing = Math.max(0, FRIENDS - world.dwellers().filter(isFriend).length);
  const friends = home.dwellers().filter(one => isFriend(one) && !marshal.of(one).some(isNeeded));
  for (const one of friends.sort((a, b) => b.power - a.power).slice(0, missing)) {
    marshal.disband(one);
    world.enter(one, homeOf(one, NEIGHBOURS));
  }
}

// Ways are long here: a lord's next army sets out before his last one is home.
function lords(land, fits) {
  const found = land.world.dwellers().filter(fits);
  const first = land.roll(found.length || 1);
  return [...found.slice(first), ...found.slice(0, first)];
}
function send({ land, site }, lord, marchType, troops) {
  const { marshal, roll } = land;
  const way = wayTime(lord, troops, distance(lord.loc, site.loc), marchType, site);
  marshal.send(lord, { marchType, target: site, troops, done: Math.max(0, 1 - (NEAR + roll(SOON)) / way) });
}

// Those who live before a site want it back; otherwise it may be anybody. Their mightiest lord comes, and one of
// another continent.
function enemies({ land, site, side }) {
  const all = lords(land, ({ worldId }) => worldId !== side);
  const lives = ({ loc }) => distance(loc, site.loc) < 2 * NEIGHBOURS;
  const first = (all.find(lives) || all[0])?.worldId;
  const [best] = all.filter(({ worldId }) => worldId === first).sort((a, b) => b.power - a.power);
  return [best, all.find(({ worldId }) => worldId !== first)].filter(Boolean);
}
// Against a player they are about as strong as he.
function attack(siege) {
  const { game, roll } = siege.land;
  const guards = siege.strengthOf(siege.activeGuards());
  const isPlayers = siege.guards().some(({ kingdomId }) => game.kingdoms.has(kingdomId));
  for (const enemy of enemies(siege)) {
    const troops = isPlayers ? rival(enemy, (guards * (40 + roll(70))) / 100) : company(enemy, 20000);
    send(siege, enemy, MarchType.battle, troops);
  }
}

// Somebody of the winners' continent comes to hold a site with them.
function help(siege) {
  const [friend] = lords(siege.land, ({ worldId }) => worldId === siege.side);
  if (friend) send(siege, friend, MarchType.support, company(friend, 10000));
}

module.exports = { gateOf, gather, bringFriends, attack, help };
