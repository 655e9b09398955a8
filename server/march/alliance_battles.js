'use strict';
// The list of an alliance's battles: its members' attacks and rallies, and attacks on them. While a player is online,
// neighbours start a battle of each kind that is missing. A red dot shows the number of battles.
const { on } = require('../state/events');
const { isMonster, isRareMonster, isField, countTroops } = require('../state/map_codes');
const { MarchType, MarchState, FoCode, ReddotIdx } = require('../content/codes');
const { troopShare } = require('../state/neighbour_troops');
const { tables } = require('../state/tables');
const { sendMonstersToCastle } = require('./monster_invasion');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');
const { battleRecord, rallyTroopRecords } = require('./alarms');
const { troopsAtHome, strengthOf } = require('./armies');
const { defenceStrength } = require('./castles');
const rallies = require('./rallies');
const { rallyLimit } = require('./setting_out');
const { MINUTE, DAY } = require('../services/durations');
const { distance } = require('../state/land');

const FAR = 60; // cells, a way of some minutes
const TROOP_SHARE = 0.4; // part of a neighbour's troops that marches
const [SHORT_WAIT, LONG_WAIT] = [10, 30]; // minutes until a rally starts
const WEAK_BOSS_HEALTH = 200000; // rallies of average players beat a boss with less
const MIN_RALLY_HEALTH = 50000; // neighbours prefer bosses with more, and leave the others to players

const isCastle = ({ code, occupied }) => code === FoCode.kingdom && Boolean(occupied?.id);
const isAllianceBuilding = ({ param }) => Boolean(param.building);

// The candidate whose distance from `loc` is nearest to `preferredDistance`, or null without candidates
function pickNearestToDistance(candidates, loc, preferredDistance) {
  const deviationFromPreferred = candidate => Math.abs(distance(loc, candidate.loc) - preferredDistance);
  return candidates.reduce(
    (a, b) => (a && deviationFromPreferred(a) <= deviationFromPreferred(b) ? a : b),
    null,
  );
}

// Functions that choose leaders, victims and targets for battles of the player's alliance
function battlePickersFor(kingdom) {
  const { world, allianceId } = kingdom;
  const { land } = world;
  const free = one => land.marchControl.isIdleNeighbour(one);
  const bestMember = fits =>
    world.alliances
      .get(allianceId)
      .members.filter(fits)
      .reduce((a, b) => (a && a.level >= b.level ? a : b), undefined);
  const pickStrongestIdleMember = () => bestMember(free);
  const pickStrongestUnshieldedMember = () =>
    bestMember(one => land.marchControl.isUnshieldedNeighbourHere(one)); // may have other marches
  // A neighbour whom enemies can attack
  const findUnshieldedNeighbourMember = () =>
    world.alliances
      .get(allianceId)
      .members.findLast(one => one.isNeighbour && one.loc?.[0] === world.id && !land.hasActiveShield(one));
  // An idle enemy
  const pickAttacker = (loc, preferredDistance = FAR) =>
    pickNearestToDistance(
      [...world.neighbours.values()].filter(
        one => free(one) && one.allianceId && one.allianceId !== allianceId,
      ),
      loc,
      preferredDistance,
    );
  const pickTarget = (loc, fits, preferredDistance = FAR) =>
    pickNearestToDistance([...land.objects.values()].filter(fits), loc, preferredDistance);
  // A target that this leader's troops can beat alone. `guardStrength(fo)` returns the strength that defends it.
  const pickBeatableTarget = (leader, fits, guardStrength, preferredDistance) => {
    const force = strengthOf(leader, troopShare(leader, TROOP_SHARE));
    return pickTarget(leader.loc, fo => fits(fo) && guardStrength(fo) < force, preferredDistance);
  };
  const isOurs = fo => fo.occupied?.allianceId === allianceId;
  return {
    pickStrongestIdleMember,
    pickStrongestUnshieldedMember,
    findUnshieldedNeighbourMember,
    pickAttacker,
    pickTarget,
    pickBeatableTarget,
    isOurs,
  };
}

const sendTroops = (land, person, marchType, target) =>
  land.marchControl.sendMarch(person, {
    marchType,
    target,
    troops: marchType === MarchType.spy ? [] : troopShare(person, TROOP_SHARE),
  });
// The limit leaves at least as much room for others as the leader's own troops take.
const startRallyAndSendJoiners = (land, leader, marchType, target, minutes, silent, message) => {
  const troops = troopShare(leader, TROOP_SHARE);
  const rally = rallies.startRally(land.marchControl, leader, {
    marchType,
    target,
    troops,
    minutes,
    message,
    silent,
    most: Math.max(rallyLimit(leader), 2 * countTroops(troops)),
  });
  rallies.sendNeighboursToRally(land.marchControl, rally);
  return rally;
};

function startMonsterRally({ land }, { pickStrongestUnshieldedMember, pickBeatableTarget, silent }) {
  const leader = pickStrongestUnshieldedMember();
  const monsterHealth = monster => monster.param.value;
  const isStrongRareMonster = fo => isRareMonster(fo) && monsterHealth(fo) > MIN_RALLY_HEALTH;
  const beast =
    leader &&
    (pickBeatableTarget(leader, isStrongRareMonster, monsterHealth, 1) ||
      pickBeatableTarget(leader, isRareMonster, monsterHealth, 1));
  return (
    beast &&
    startRallyAndSendJoiners(land, leader, MarchType.attack_monster, beast, SHORT_WAIT, silent, [
      'speak',
      'rally',
      0,
    ])
  );
}

function startCastleRally(
  { land, neighbours },
  { pickStrongestUnshieldedMember, pickBeatableTarget, isOurs, silent },
) {
  const leader = pickStrongestUnshieldedMember();
  const neighbourOwnerOf = ({ occupied }) => neighbours.get(occupied.id);
  const isAttackableNeighbourCastle = fo =>
    isCastle(fo) && !isOurs(fo) && !fo.occupied.shield && neighbourOwnerOf(fo);
  const guardStrength = fo =>
    defenceStrength(land.marchControl, neighbourOwnerOf(fo), troopsAtHome(neighbourOwnerOf(fo)));
  const castle = leader && pickBeatableTarget(leader, isAttackableNeighbourCastle, guardStrength);
  return (
    castle &&
    startRallyAndSendJoiners(land, leader, MarchType.battle, castle, LONG_WAIT, silent, ['speak', 'rally', 1])
  );
}

function startFullShrineRally(
  { land },
  { pickStrongestUnshieldedMember, pickTarget, pickBeatableTarget, isOurs, silent },
) {
  const leader = pickStrongestUnshieldedMember();
  const isAttackableShrine = fo =>
    fo.code === FoCode.shrine_3 && !isOurs(fo) && !land.siegeOf(fo).isSparedByNeighbours;
  const shrine =
    leader &&
    (pickBeatableTarget(leader, isAttackableShrine, fo =>
      land.siegeOf(fo).callNeighboursAndGetGarrisonStrength(),
    ) ||
      pickTarget(leader.loc, isAttackableShrine));
  const rally =
    shrine && startRallyAndSendJoiners(land, leader, MarchType.battle, shrine, SHORT_WAIT, silent);
  if (rally) land.marchControl.orderOf(rally).most = land.marchControl.rallyTroopCount(rally); // full
  return rally;
}

function attackEnemyCastle({ land }, { pickStrongestIdleMember, pickTarget, isOurs }) {
  const one = pickStrongestIdleMember();
  const castle = one && pickTarget(one.loc, fo => isCastle(fo) && !isOurs(fo) && !fo.occupied.shield);
  return castle && sendTroops(land, one, MarchType.battle, castle);
}

function scoutEnemyCastle({ land }, { pickStrongestIdleMember, pickTarget, isOurs }) {
  const one = pickStrongestIdleMember();
  const castle = one && pickTarget(one.loc, fo => isCastle(fo) && !isOurs(fo), 2 * FAR);
  return castle && sendTroops(land, one, MarchType.spy, castle);
}

function attackMemberCastle({ land }, { findUnshieldedNeighbourMember, pickAttacker }) {
  const friend = findUnshieldedNeighbourMember();
  const one = friend && pickAttacker(friend.loc);
  return one && sendTroops(land, one, MarchType.battle, land.object(`fo-${friend._id}`));
}

function sendScoutToMember({ land }, { findUnshieldedNeighbourMember, pickAttacker }) {
  const friend = findUnshieldedNeighbourMember();
  const one = friend && pickAttacker(friend.loc, 2 * FAR);
  return one && sendTroops(land, one, MarchType.spy, land.object(`fo-${friend._id}`));
}

// Enemies attack a building of the alliance. They spare buildings that burned within the last day, which would soon
// be destroyed, and alliances without neighbours, whose players may all be offline.
function startEnemyRallyAgainstBuilding(
  { land, alliances },
  { pickAttacker, pickTarget, isOurs, silent },
  kingdom,
) {
  const buildingBurnedLately = ({ param }) =>
    Date.parse(param.building.lastFireUpdated) > kingdom.game.now() - DAY;
  const site =
    alliances.get(kingdom.allianceId).members.some(({ isNeighbour }) => isNeighbour) &&
    pickTarget(kingdom.loc, fo => isAllianceBuilding(fo) && isOurs(fo) && !buildingBurnedLately(fo));
  const leader = site && pickAttacker(site.loc);
  return leader && startRallyAndSendJoiners(land, leader, MarchType.battle, site, SHORT_WAIT, silent);
}

function sendHarmlessMonstersToMember(world, { findUnshieldedNeighbourMember, pickTarget }) {
  const friend = findUnshieldedNeighbourMember();
  const fortress = friend && pickTarget(friend.loc, ({ code }) => code === FoCode.monster_fortress);
  return fortress && sendMonstersToCastle(world, fortress, friend, 1);
}

// For each kind of battle a function that starts one, or returns nothing if it can't. Rallies that players can join
// come first.
const BATTLE_STARTERS = {
  hunt: startMonsterRally,
  revenge: startCastleRally,
  siege: startFullShrineRally,
  attack: attackEnemyCastle,
  scout: scoutEnemyCastle,
  raid: attackMemberCastle,
  spies: sendScoutToMember,
  assault: startEnemyRallyAgainstBuilding,
  monsters: sendHarmlessMonstersToMember,
};

// `silent`: these battles count as known, so that players get no push.
function startMissingBattlesEachMinute(kingdom, silent) {
  const { world, allianceId, game } = kingdom;
  const alliance = world.alliances.get(allianceId);
  if (!alliance || alliance.calm || kingdom.land !== world.land) return;
  if (!kingdom.hasBattleTimer)
    game.schedule(game.now() + MINUTE / game.fast, 'startBattlesIfActive', kingdom);
  kingdom.hasBattleTimer = true;
  const wars = (alliance.wars ||= {});
  for (const [kind, begin] of Object.entries(BATTLE_STARTERS))
    if (!wars[kind] || !isOngoing(world.land, wars[kind]))
      wars[kind] = begin(world, { ...battlePickersFor(kingdom), silent }, kingdom);
}

function startBattlesAndUpdateDots(kingdom) {
  if (kingdom.isNeighbour) return;
  const { loadedLand } = kingdom.game.world(kingdom.loc[0]);
  if (!loadedLand) return;
  if (!kingdom.game.isQuiet) startMissingBattlesEachMinute(kingdom, true);
  updateBattleDots(loadedLand);
}
registerTimers({
  startBattlesIfActive(kingdom) {
    kingdom.hasBattleTimer = false;
    if (kingdom.game.isOnlineAndActive(kingdom)) startBattlesAndUpdateDots(kingdom);
  },
});

// Whether a battle still belongs on the list. The target of monsters is missing when the player has moved to a war.
const isOngoing = (land, march) =>
  land.marches.has(march._id) &&
  [MarchState.march, MarchState.rally].includes(march.state) &&
  Boolean(land.marchControl.orderOf(march) || land.object(`fo-${march.targetKingdomId}`));

const isBattle = ({ isRally, marchType }) =>
  isRally || [MarchType.battle, MarchType.spy, MarchType.monster_invade].includes(marchType);

function battlesOf({ _id, allianceId }, land) {
  const { marches, marchControl, world } = land;
  const isSelfOrAlly = personId =>
    personId === _id ||
    (Boolean(allianceId) && world.findPersonInAnyWorld(personId)?.allianceId === allianceId);
  const targetsOurAlliance = march =>
    Boolean(allianceId) && marchControl.orderOf(march)?.target.occupied?.allianceId === allianceId;
  // False for attacks on a castle that has moved, or on a building that was removed
  const isTargetStillThere = march => {
    const target = marchControl.orderOf(march)?.target || land.object(`fo-${march.targetKingdomId}`);
    return land.object(target._id) === target && String(target.loc) === String(march.toLoc);
  };
  return [...marches.values()].filter(
    march =>
      isBattle(march) &&
      isOngoing(land, march) &&
      (isSelfOrAlly(march.kingdomId) ||
        ((isSelfOrAlly(march.targetKingdomId) || targetsOurAlliance(march)) && isTargetStillThere(march))),
  );
}

function updateBattleDots(land) {
  for (const kingdom of land.game.kingdoms.values())
    if (kingdom.loc[0] === land.world.id)
      kingdom.showDot(ReddotIdx.alliance_battle, kingdom.allianceId ? battlesOf(kingdom, land).length : 0);
}

// In earlier versions, defeated bosses weren't replaced, and fields and monsters moved away from castles with each
// respawn. Refills the surroundings of players on such maps.
const BOSSES = tables.field_monster.filter(
  row => isRareMonster(row) && row.level < 4 && row.hp < WEAK_BOSS_HEALTH,
);
const [HOME, FEW, MORE] = [12, 30, 60]; // cells to each side of a castle; fewer objects there are refilled; objects added
function refillMapAroundCastles(land) {
  const isWeakBoss = fo => isRareMonster(fo) && fo.param.value < WEAK_BOSS_HEALTH;
  const isAtHome = ({ loc, worldId }) => worldId === land.world.id && loc[0] === worldId;
  for (const { loc } of land.world.playersAndNeighbours().filter(one => !one.isNeighbour && isAtHome(one))) {
    const [, x, y] = loc;
    const countObjectsNearCastle = (maxDistance, fits) =>
      [...land.objects.values()].filter(fo => fits(fo) && distance(loc, fo.loc) < maxDistance).length;
    const randomOffset = () => land.roll(FAR) - FAR / 2;
    for (const row of BOSSES.slice(countObjectsNearCastle(FAR, isWeakBoss)))
      land.spawnMonsterWithoutPush(x + randomOffset(), y + randomOffset(), row);
    if (countObjectsNearCastle(HOME, fo => isField(fo) || isMonster(fo)) < FEW)
      land.spawnAreaWithoutPush(x - HOME, y - HOME, 2 * HOME, MORE);
  }
}
const updateBattleDotsAfterMove = (castle, land) => updateBattleDots(land);

on({
  gameOpened: startBattlesAndUpdateDots,
  stillOnline: startBattlesAndUpdateDots,
  mapLoaded: refillMapAroundCastles,
  allianceJoined: startBattlesAndUpdateDots,
  marchesChanged: updateBattleDots,
  castleMoved: updateBattleDotsAfterMove,
});

module.exports = {
  '/alliance/battle/list/v2'({ kingdom }) {
    startMissingBattlesEachMinute(kingdom, !kingdom.world.allianceOf(kingdom)?.wars);
    return { battles: battlesOf(kingdom, kingdom.land).map(march => battleRecord(kingdom, march)) };
  },
  // A rally, or a single march
  '/alliance/battle/info'({ kingdom, ask }) {
    const { marchControl } = kingdom.land;
    const march = marchControl.findMarch(ask.rallyMoId);
    if (!march || !marchControl.orderOf(march)) throw refuse('cant_find');
    return {
      battle: { ...battleRecord(kingdom, march), rallyTroops: rallyTroopRecords(marchControl, march) },
    };
  },
};
