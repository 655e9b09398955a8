'use strict';
// The wars of an alliance: its members' attacks and rallies, and attacks on them. While a player is there,
// there is always a war of every kind. A red dot counts them, whether he looks at the list or not.
const { on } = require('../state/events');
const { isMonster, isRareMonster, isField, countTroops } = require('../state/map_codes');
const { MarchType, MarchState, FoCode, ReddotIdx } = require('../content/codes');
const { troopShare } = require('../state/neighbour_troops');
const { tables } = require('../state/tables');
const { prowl } = require('./monster_invasion');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');
const { battleOf, memberRecords } = require('./alarms');
const { atHome, might } = require('./armies');
const { defence } = require('./castles');
const rallies = require('./rallies');
const { rallySize } = require('./setting_out');
const { MINUTE, DAY } = require('../services/durations');
const { distance } = require('../state/land');

const FAR = 60; // cells: a way of some minutes
const SHARE = 0.4; // of his troops that a neighbour takes along
const [SOON, LATER] = [10, 30]; // minutes that a leader waits for friends
const WEAK = 200000; // health of a boss that ordinary lords beat together
const SMALLEST = 50000; // of a boss that friends leave to players who call them

const isCastle = ({ code, occupied }) => code === FoCode.kingdom && Boolean(occupied?.id);
const isSite = ({ param }) => Boolean(param.building);

// Who can go, and where: friends and enemies of the player's alliance
function sides(kingdom) {
  const { world, allianceId } = kingdom;
  const { land } = world;
  const free = one => land.marshal.isFree(one);
  const best = fits =>
    world.alliances
      .get(allianceId)
      .members.filter(fits)
      .reduce((a, b) => (a && a.level >= b.level ? a : b), undefined);
  const friend = () => best(free);
  const captain = () => best(one => land.marshal.canMarch(one)); // other armies of his may be out
  // Who can be attacked: troops of his may be out
  const victim = () =>
    world.alliances
      .get(allianceId)
      .members.findLast(one => one.isNeighbour && one.loc?.[0] === world.id && !land.isAtPeace(one));
  // An enemy who lives about so far away
  const enemy = (loc, far = FAR) => {
    const off = ({ loc: there }) => Math.abs(distance(loc, there) - far);
    return [...world.neighbours.values()]
      .filter(one => free(one) && one.allianceId && one.allianceId !== allianceId)
      .reduce((a, b) => (a && off(a) <= off(b) ? a : b), null);
  };
  const target = (loc, fits, far = FAR) => {
    const off = ({ loc: there }) => Math.abs(distance(loc, there) - far);
    return [...land.objects.values()].filter(fits).reduce((a, b) => (a && off(a) <= off(b) ? a : b), null);
  };
  // A target that this leader's troops can beat, whoever comes along. `guards`: the might that defends it
  const prey = (leader, fits, guards, far) => {
    const force = might(leader, troopShare(leader, SHARE));
    return target(leader.loc, fo => fits(fo) && guards(fo) < force, far);
  };
  const ours = fo => fo.occupied?.allianceId === allianceId;
  return { friend, captain, victim, enemy, target, prey, ours };
}

const go = (land, person, marchType, target) =>
  land.marshal.send(person, {
    marchType,
    target,
    troops: marchType === MarchType.spy ? [] : troopShare(person, SHARE),
  });
// Whoever grows mighty with a player still leaves him and others as much room as he takes himself.
const gather = (land, person, marchType, target, minutes, old, message) => {
  const troops = troopShare(person, SHARE);
  const rally = rallies.begin(land.marshal, person, {
    marchType,
    target,
    troops,
    minutes,
    message,
    old,
    most: Math.max(rallySize(person), 2 * countTroops(troops)),
  });
  rallies.invite(land.marshal, rally);
  return rally;
};

// Each kind of war, and how such a war begins. The rallies that can be joined come first.
const KINDS = {
  hunt({ land }, { captain, prey, old }) {
    const leader = captain();
    const health = ({ param }) => param.value;
    const isGreat = fo => isRareMonster(fo) && health(fo) > SMALLEST;
    const beast = leader && (prey(leader, isGreat, health, 1) || prey(leader, isRareMonster, health, 1));
    return beast && gather(land, leader, MarchType.attack_monster, beast, SOON, old, ['speak', 'rally', 0]);
  },
  revenge({ land, neighbours }, { captain, prey, ours, old }) {
    const leader = captain();
    const lordOf = ({ occupied }) => neighbours.get(occupied.id);
    const isFoe = fo => isCastle(fo) && !ours(fo) && !fo.occupied.shield && lordOf(fo);
    const guards = fo => defence(land.marshal, lordOf(fo), atHome(lordOf(fo)));
    const castle = leader && prey(leader, isFoe, guards);
    return castle && gather(land, leader, MarchType.battle, castle, LATER, old, ['speak', 'rally', 1]);
  },
  siege({ land }, { captain, target, prey, ours, old }) {
    const leader = captain();
    const isFoe = fo => fo.code === FoCode.shrine_3 && !ours(fo) && !land.siege(fo).isSparedByNeighbours;
    const shrine =
      leader && (prey(leader, isFoe, fo => land.siege(fo).defenceStrength()) || target(leader.loc, isFoe));
    const rally = shrine && gather(land, leader, MarchType.battle, shrine, SOON, old);
    if (rally) land.marshal.order(rally).most = land.marshal.size(rally); // full
    return rally;
  },
  attack({ land }, { friend, target, ours }) {
    const one = friend();
    const castle = one && target(one.loc, fo => isCastle(fo) && !ours(fo) && !fo.occupied.shield);
    return castle && go(land, one, MarchType.battle, castle);
  },
  scout({ land }, { friend, target, ours }) {
    const one = friend();
    const castle = one && target(one.loc, fo => isCastle(fo) && !ours(fo), 2 * FAR);
    return castle && go(land, one, MarchType.spy, castle);
  },
  raid({ land }, { victim, enemy }) {
    const friend = victim();
    const one = friend && enemy(friend.loc);
    return one && go(land, one, MarchType.battle, land.object(`fo-${friend._id}`));
  },
  spies({ land }, { victim, enemy }) {
    const friend = victim();
    const one = friend && enemy(friend.loc, 2 * FAR);
    return one && go(land, one, MarchType.spy, land.object(`fo-${friend._id}`));
  },
  // Enemies march on a building of the alliance. They leave in peace what has burned within a day, or soon
  // nothing would stand, and an alliance of players alone, who may be out.
  assault({ land, alliances }, { enemy, target, ours, old }, kingdom) {
    const rests = ({ param }) => Date.parse(param.building.lastFireUpdated) > kingdom.game.now() - DAY;
    const site =
      alliances.get(kingdom.allianceId).members.some(({ isNeighbour }) => isNeighbour) &&
      target(kingdom.loc, fo => isSite(fo) && ours(fo) && !rests(fo));
    const leader = site && enemy(site.loc);
    return leader && gather(land, leader, MarchType.battle, site, SOON, old);
  },
  monsters(world, { victim, target }) {
    const friend = victim();
    const fortress = friend && target(friend.loc, ({ code }) => code === FoCode.monster_fortress);
    return fortress && prowl(world, fortress, friend, 1);
  },
};

// `old`: they were at war before the player looked.
function keepWars(kingdom, old) {
  const { world, allianceId, game } = kingdom;
  const alliance = world.alliances.get(allianceId);
  if (!alliance || alliance.calm || kingdom.land !== world.land) return;
  if (!kingdom.awaitsWars) game.schedule(game.now() + MINUTE / game.fast, 'warsGoOn', kingdom);
  kingdom.awaitsWars = true;
  const wars = (alliance.wars ||= {});
  for (const [kind, begin] of Object.entries(KINDS))
    if (!wars[kind] || !isOn(world.land, wars[kind]))
      wars[kind] = begin(world, { ...sides(kingdom), old }, kingdom);
}

// Who comes, or joins an alliance, finds its wars going on.
function findWars(kingdom) {
  const { loadedLand } = kingdom.game.world(kingdom.loc[0]);
  if (!loadedLand) return; // nobody has looked at the map yet
  if (!kingdom.game.isQuiet) keepWars(kingdom, true);
  countWars(loadedLand);
}
registerTimers({
  warsGoOn(kingdom) {
    kingdom.awaitsWars = false;
    if (kingdom.game.isActive(kingdom)) findWars(kingdom);
  },
});

// Whether a war still belongs on the list. Monsters find nobody when their victim has gone to a war.
const isOn = (land, march) =>
  land.marches.has(march._id) &&
  [MarchState.march, MarchState.rally].includes(march.state) &&
  Boolean(land.marshal.order(march) || land.object(`fo-${march.targetKingdomId}`));

const fights = ({ isRally, marchType }) =>
  isRally || [MarchType.battle, MarchType.spy, MarchType.monster_invade].includes(marchType);

function warsOf({ _id, allianceId }, land) {
  const { marches, marshal, world } = land;
  const concerns = id => id === _id || (Boolean(allianceId) && world.person(id)?.allianceId === allianceId);
  const isOurs = march =>
    Boolean(allianceId) && marshal.order(march)?.target.occupied?.allianceId === allianceId;
  // Whoever marches on a castle that has moved, or on a building that was torn down, finds nobody.
  const finds = march => {
    const target = marshal.order(march)?.target || land.object(`fo-${march.targetKingdomId}`);
    return land.object(target._id) === target && String(target.loc) === String(march.toLoc);
  };
  return [...marches.values()].filter(
    march =>
      fights(march) &&
      isOn(land, march) &&
      (concerns(march.kingdomId) || ((concerns(march.targetKingdomId) || isOurs(march)) && finds(march))),
  );
}

// Shows every player there how many wars his alliance has.
function countWars(land) {
  for (const kingdom of land.game.kingdoms.values())
    if (kingdom.loc[0] === land.world.id)
      kingdom.showDot(ReddotIdx.alliance_battle, kingdom.allianceId ? warsOf(kingdom, land).length : 0);
}

// In earlier worlds no boss followed one that had fallen, and rallies found none any more. Fields and smaller
// monsters wandered off from castles.
const BOSSES = tables.field_monster.filter(row => isRareMonster(row) && row.level < 4 && row.hp < WEAK);
const [HOME, FEW, MORE] = [12, 30, 60]; // cells to each side of a castle, and what stands there
function restock(land) {
  const isWeak = fo => isRareMonster(fo) && fo.param.value < WEAK;
  const isAtHome = ({ loc, worldId }) => worldId === land.world.id && loc[0] === worldId;
  for (const { loc } of land.world.people().filter(one => !one.isNeighbour && isAtHome(one))) {
    const [, x, y] = loc;
    const near = (far, fits) =>
      [...land.objects.values()].filter(fo => fits(fo) && distance(loc, fo.loc) < far).length;
    const some = () => land.roll(FAR) - FAR / 2;
    for (const row of BOSSES.slice(near(FAR, isWeak))) land.spawnMonster(x + some(), y + some(), row);
    if (near(HOME, fo => isField(fo) || isMonster(fo)) < FEW)
      land.spawnArea(x - HOME, y - HOME, 2 * HOME, MORE);
  }
}

on({
  gameOpened: findWars,
  stillOnline: findWars,
  mapLoaded: restock,
  allianceJoined(person) {
    if (!person.isNeighbour) findWars(person);
  },
  marchesChanged: countWars,
  castleMoved: (castle, land) => countWars(land),
});

module.exports = {
  '/alliance/battle/list/v2'({ kingdom }) {
    keepWars(kingdom, !kingdom.world.allianceOf(kingdom)?.wars);
    return { battles: warsOf(kingdom, kingdom.land).map(march => battleOf(kingdom, march)) };
  },
  // A rally, or somebody who set out alone
  '/alliance/battle/info'({ kingdom, ask }) {
    const { marshal } = kingdom.land;
    const march = marshal.find(ask.rallyMoId);
    if (!march || !marshal.order(march)) throw refuse('cant_find');
    return { battle: { ...battleOf(kingdom, march), rallyTroops: memberRecords(marshal, march) } };
  },
};
