'use strict';
// Alarms about marches that are on their way to a player, and the records of battles in all lists.
const { countTroops, isMonster, isField } = require('../state/map_codes');
const { MarchType, MarchState, BFStatus, FoCode } = require('../content/codes');
const { shrineRecord } = require('../state/land');
const { on } = require('../state/events');
const { localize, neighbourLanguageFor } = require('../services/texts');

const ALARM = {
  [MarchType.battle]: 'attack',
  [MarchType.monster_invade]: 'attack',
  [MarchType.spy]: 'spy',
  [MarchType.support]: 'support',
};

// The id of the person at whom a march arrives: the owner of a castle, or of troops that gather in a field
function targetPersonIdOf({ marchControl }, march) {
  const target = marchControl.orderOf(march)?.target;
  return march.targetKingdomId || (target && isField(target) ? target.occupied?.id : undefined);
}
// Leaves out marches that are heading for a former place of the castle.
function incomingMarches({ _id, loc, land }) {
  return [...land.marches.values()].filter(
    march =>
      targetPersonIdOf(land, march) === _id &&
      march.state === MarchState.march &&
      ALARM[march.marchType] &&
      (!march.targetKingdomId || String(march.toLoc) === String(loc)),
  );
}
function pushAlarmCounts(person) {
  if (!person || person.isNeighbour) return;
  const all = incomingMarches(person);
  const byAlarmKind = pick =>
    Object.fromEntries(
      Object.values(ALARM).map(kind => [
        kind,
        pick(all.filter(({ marchType }) => ALARM[marchType] === kind)),
      ]),
    );
  person.push('/alarm/update', {
    count: byAlarmKind(list => list.length),
    beep: byAlarmKind(list => list.some(({ _id }) => !person.mutedAlarms.has(_id))),
  });
}
const pushAlarmCountsToTargetOwner = (land, march) =>
  pushAlarmCounts(land.world.findPersonInAnyWorld(targetPersonIdOf(land, march)));

const rallyTroopRecords = (marchControl, rallyOrMarch) =>
  (rallyOrMarch.isRally ? marchControl.rallyMarches(rallyOrMarch) : [rallyOrMarch]).map(mo => ({
    kingdomId: mo.kingdomId,
    moId: mo._id,
    rallyMoId: rallyOrMarch._id,
    mo,
    troops: mo.troops,
    status: 0,
  }));

// The record of a rally, an attack or an alarm for the client's lists
function battleRecord(viewer, march) {
  const { land } = viewer;
  const { marchControl, world } = land;
  const { _id, marchType, isRally, param, fromLoc, toLoc, startTime, endTime, state, distance, time } = march;
  const {
    target,
    message = '',
    most = 0,
  } = marchControl.orderOf(march) || { target: land.object(`fo-${march.targetKingdomId}`) }; // monsters have no order
  const allianceSummaryOf = person =>
    world.allianceOf(person) ? world.allianceSummary(world.allianceOf(person)) : undefined;
  const members = isRally ? rallyTroopRecords(marchControl, march) : [];
  const leader = world.findPersonInAnyWorld(march.kingdomId); // none for monsters
  return {
    _id,
    marchType,
    isRally,
    param,
    fromLoc,
    toLoc,
    startTime,
    endTime,
    state,
    distance,
    time,
    fromAlliance: allianceSummaryOf(march),
    leaderKingdom: leader ? world.personSummary(leader) : march.kingdom,
    leaderFO: land.object(`fo-${march.kingdomId}`),
    ...targetRecord(world, target, allianceSummaryOf),
    numTroops: isRally ? marchControl.rallyTroopCount(march) : countTroops(march.troops),
    maxTroops: isRally ? most : 0,
    rallyTroops: members,
    isJoined: members.some(({ kingdomId }) => kingdomId === viewer._id),
    message: localize(neighbourLanguageFor(viewer, { _id: march.kingdomId }), message),
    isBF: viewer.bf.status === BFStatus.online,
    ignore: viewer.mutedAlarms.has(_id),
  };
}

function targetRecord(world, fo, allianceSummaryOf) {
  const person = fo.occupied?.id && world.findPersonInAnyWorld(fo.occupied.id);
  if (person) return { toAlliance: allianceSummaryOf(person), targetKingdom: world.personSummary(person) };
  const siege = world.land.siegeOf(fo);
  // The power of a site is that of the leader who holds it, or of its guardians if nobody does.
  const powerOfHolder = holderId => (holderId ? world.leaderOf(holderId) : siege)?.power || 0;
  if (fo.param.shrineCode)
    return { targetShrine: { ...shrineRecord(fo), power: powerOfHolder(fo.param.siege?._id) } };
  if (fo.param.building) {
    const { building } = fo.param;
    return {
      targetBuilding: {
        ...fo.param,
        building: { ...building, power: powerOfHolder(building.alliance?._id) },
      },
    };
  }
  if ([FoCode.bf_center, FoCode.bf_tower].includes(fo.code))
    return { targetBuilding: { code: fo.code, building: { siege: fo.param.siege } } };
  if (siege) return { targetShrine: siege.record() }; // the client shows all other sites of wars as shrines
  return isMonster(fo)
    ? { targetMonster: { _id: fo._id, code: fo.code, level: fo.level, param: fo.param } }
    : {};
}

function forgetEndedAlarms({ mutedAlarms, land }) {
  for (const id of mutedAlarms) if (!land.marches.has(id)) mutedAlarms.delete(id);
}
function setAlarmsMuted(kingdom, ids, isMuted) {
  for (const id of ids) isMuted ? kingdom.mutedAlarms.add(id) : kingdom.mutedAlarms.delete(id);
  pushAlarmCounts(kingdom);
}

on({
  initKingdom(kingdom) {
    kingdom.mutedAlarms = new Set(); // ids of marches
  },
  socketConnected: pushAlarmCounts,
});

module.exports = {
  incomingMarches,
  pushAlarmCounts,
  pushAlarmCountsToTargetOwner,
  battleRecord,
  rallyTroopRecords,

  '/alarm/list'({ kingdom }) {
    forgetEndedAlarms(kingdom);
    const soonest = incomingMarches(kingdom).sort((a, b) => Date.parse(a.endTime) - Date.parse(b.endTime));
    return { alarms: soonest.map(march => battleRecord(kingdom, march)) };
  },
  '/alarm/ignore'({ kingdom, ask }) {
    const { alarmId: id } = ask;
    const ignore = !kingdom.mutedAlarms.has(id);
    setAlarmsMuted(kingdom, [id], ignore);
    return { ignore };
  },
  '/alarm/ignore/all'({ kingdom }) {
    setAlarmsMuted(
      kingdom,
      incomingMarches(kingdom).map(({ _id }) => _id),
      true,
    );
    return {};
  },
};
