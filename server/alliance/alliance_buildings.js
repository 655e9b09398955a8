'use strict';
// Buildings of alliances on the map: construction, bonuses, fire and repair.
const { AllianceBuildingStatus, FireType, TaskStatus } = require('../content/codes');
const { registerTimers } = require('../services/timers');
const { on, emit } = require('../state/events');
const { numberedColumns } = require('../state/tables');
const { keepFieldRenewed } = require('./alliance_fields');
const { kinds, kindOf, isOnTerritory } = require('./building_kinds');
const { isoDate } = require('../services/dates');

// A burning building loses a point of durability per second for this time. Then the repair starts, which restores one
// per second.
const BURN_SECONDS = 1800;

const ownerPlayers = (land, { param }) =>
  land.world.alliances.get(param.building.alliance._id)?.members.filter(({ isNeighbour }) => !isNeighbour) ||
  [];
const pushToOwnersAndRefreshStats = (land, site, event) => {
  for (const member of ownerPlayers(land, site)) {
    member.push(event, site.param);
    member.refreshStats();
  }
};

// Creates the record with which the map and the lists show a finished building.
function createBuildingRecord(world, alliance, { _id, code, loc }) {
  const info = kindOf(code);
  const { durability, number } = info;
  return {
    code,
    number,
    building: {
      _id,
      code,
      status: AllianceBuildingStatus.normal,
      durability,
      maxDurability: durability,
      loc,
      alliance: world.allianceSummary(alliance),
      power: 0,
    },
    info,
  };
}

const buildingsOf = ({ land }, { _id }) =>
  [...land.objects.values()].filter(
    ({ param }) => param.building?.alliance?._id === _id && kindOf(param.code),
  );

// Changes a building's state and, after `seconds`, runs `nextStage` of `stages`, unless the state has changed
// again by then.
function changeBuildingState(land, site, changes, seconds, nextStage, fireType = FireType.none) {
  const turn = (site.param.building.turn || 0) + 1;
  site.param = { ...site.param, building: { ...site.param.building, ...changes, turn } };
  site.fireType = fireType;
  if (land.marchControl) {
    // Without march control the map is still being generated, and nobody sees it.
    land.upsert(site);
    pushToOwnersAndRefreshStats(land, site, '/alliance/building/update');
  }
  if (nextStage)
    land.game.schedule(
      land.game.now() + (seconds * 1000) / land.game.fast,
      'runBuildingStage',
      land,
      site,
      turn,
      nextStage,
    );
}
registerTimers({
  runBuildingStage(land, site, turn, stage) {
    if (land.object(site._id)?.param.building.turn === turn) stages[stage](land, site);
  },
});

// Durability after the damage that the fire has done so far
function currentDurability(
  { game },
  {
    param: {
      building: { status, durability, lastFireUpdated },
    },
  },
) {
  return status === AllianceBuildingStatus.in_fire
    ? Math.max(1, durability - Math.round(((game.now() - Date.parse(lastFireUpdated)) / 1000) * game.fast))
    : durability;
}

// Points that a running repair has restored so far, one each second. `durability` doesn't count them before the repair
// ends, because the client adds them itself.
function restoredSoFarByRepair({ game }, { param: { building } }) {
  const { status, durability, maxDurability, lastRepaired } = building;
  if (status !== AllianceBuildingStatus.repair) return 0;
  return Math.min(
    maxDurability - durability,
    Math.floor(((game.now() - Date.parse(lastRepaired)) / 1000) * game.fast),
  );
}

function startRepair(land, site) {
  const { maxDurability } = site.param.building;
  const left = currentDurability(land, site);
  changeBuildingState(
    land,
    site,
    { status: AllianceBuildingStatus.repair, durability: left, lastRepaired: isoDate(land.game.now()) },
    maxDurability - left,
    'mended',
  );
}
const setOnFire = (land, site, damageSoFar = 0) => {
  const { maxDurability } = site.param.building;
  changeBuildingState(
    land,
    site,
    {
      status: AllianceBuildingStatus.in_fire,
      durability: maxDurability - damageSoFar,
      lastFireUpdated: isoDate(land.game.now()),
    },
    BURN_SECONDS,
    'mend',
    FireType.small_fire,
  );
};

// Bonuses of an alliance's finished buildings for a member whose castle is on their territory. Burning
// buildings count, too.
function territoryBonuses({ objects }, { allianceId, loc: [, x, y] }) {
  const givesBonusHere = site => {
    const { building } = site.param;
    return (
      building?.alliance?._id === allianceId &&
      building.status !== AllianceBuildingStatus.building &&
      isOnTerritory(site, x, y)
    );
  };
  return [...objects.values()]
    .filter(givesBonusHere)
    .flatMap(({ param: { info } }) => numberedColumns(info, 'buff_#', 'buff_type_#', 'buff_value_#'));
}

// Removes a building and sends its garrison home.
function destroyBuilding(land, site) {
  for (const march of land.marchControl?.guardsHereAndOnTheWay(site) || [])
    land.marchControl.recall(march, 'march_too_late');
  land.remove(site._id);
  pushToOwnersAndRefreshStats(land, site, '/alliance/build/destroyed');
  emit('marchesChanged', land); // alarms about attacks on it end
}

// Damages a building whose garrison was defeated: it loses a twentieth of its durability and catches fire, or
// is destroyed when nothing is left. A building under construction takes no damage.
function damageAndBurnOrDestroy(land, site) {
  const { status, maxDurability } = site.param.building;
  const left = currentDurability(land, site) + restoredSoFarByRepair(land, site) - maxDurability / 20;
  if (status === AllianceBuildingStatus.building) return;
  if (left > 0) setOnFire(land, site, maxDurability - left);
  else destroyBuilding(land, site);
}

function startConstruction(land, site, doneShare = 0) {
  const { time } = site.param.info;
  const { game } = land;
  const start = game.now() - (doneShare * time * 1000) / game.fast;
  const buildTask = {
    _id: game.newId('task'),
    allianceId: site.param.building.alliance._id,
    code: site.code,
    status: TaskStatus.run,
    started: isoDate(start),
    expectedEnded: isoDate(start + (time * 1000) / game.fast),
    time: Math.ceil(time / game.fast),
  };
  changeBuildingState(
    land,
    site,
    { status: AllianceBuildingStatus.building, buildTask },
    time * (1 - doneShare),
    'built',
  );
}

const finishRepair = (land, site) =>
  changeBuildingState(land, site, {
    status: AllianceBuildingStatus.normal,
    durability: site.param.building.maxDurability,
  });
function finishConstruction(land, site) {
  changeBuildingState(land, site, { status: AllianceBuildingStatus.normal, buildTask: undefined });
  // pushes the new state of the march: it guards the building now
  for (const march of land.marchControl.guardsHereAndOnTheWay(site))
    land.marchControl.pushMarchWithTasksAndAlarms(march);
  pushToOwnersAndRefreshStats(land, site, '/alliance/build/finish');
  keepFieldRenewed(land, site);
}
// By their names in saved timers
const stages = { mend: startRepair, mended: finishRepair, built: finishConstruction };

// Places an alliance's buildings and castles in a new world. Every third village has been attacked: its main
// building burns, and its tower is under construction.
function placeBuildingsAndCastles(land, alliance, { left, bottom, side }, number) {
  const randomOffsetInSquare = () => land.roll(side);
  const [home, tower] = kinds;
  const isAttacked = number % 3 === 1;
  const all = land.roll(3) ? kinds : [home];
  (isAttacked ? [home, tower] : all).forEach(({ code }, i) => {
    const middle = i ? [randomOffsetInSquare(), randomOffsetInSquare()] : [5, 5];
    const object = land.createWithoutPush(code, left + middle[0], bottom + middle[1], {
      occupied: land.allianceOwnerRecord(alliance),
    });
    object.param = createBuildingRecord(land.world, alliance, object);
    if (isAttacked) i ? startConstruction(land, object, 0.4) : setOnFire(land, object, 18000);
    else keepFieldRenewed(land, object);
  });
  for (const member of alliance.members)
    if (member.isNeighbour)
      land.placeCastleNearWithoutPush(member, left + randomOffsetInSquare(), bottom + randomOffsetInSquare());
}

function destroyBuildingsOfAlliance({ _id }, { loadedLand }) {
  for (const fo of loadedLand ? [...loadedLand.objects.values()] : [])
    if (fo.param.building?.alliance?._id === _id) destroyBuilding(loadedLand, fo);
}

on({
  placeVillage: placeBuildingsAndCastles,
  landBoosts: territoryBonuses,
  allianceDissolved: destroyBuildingsOfAlliance,
});

// For tests: makes the main building burn and restarts the construction of the tower, without a field
// building.
function resetToBurningAndUnfinishedBuilding(land, alliance) {
  const [home, tower, field] = kinds.map(({ code }) =>
    [...land.objects.values()].find(
      ({ code: other, param }) => other === code && param.building.alliance._id === alliance._id,
    ),
  );
  const createBuildingNearFirstMember = ({ code }) => {
    const site = land.createWithoutPush(code, ...alliance.members[0].loc.slice(1), {
      occupied: land.allianceOwnerRecord(alliance),
    });
    site.param = createBuildingRecord(land.world, alliance, site);
    return site;
  };
  if (field) land.remove(field._id);
  setOnFire(land, home || createBuildingNearFirstMember(kinds[0]), 18000);
  startConstruction(land, tower || createBuildingNearFirstMember(kinds[1]), 0.4);
}

module.exports = {
  createBuildingRecord,
  buildingsOf,
  startConstruction,
  setOnFire,
  destroyBuilding,
  damageAndBurnOrDestroy,
  currentDurability,
  resetToBurningAndUnfinishedBuilding,
  pushToOwnersAndRefreshStats,
};
