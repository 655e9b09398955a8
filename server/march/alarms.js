'use strict';
// Alarms about those who march against a player, and marches as all lists of fights show them.
const { countTroops, isMonster, isField } = require('../state/map_codes');
const { MarchType, MarchState, BFStatus, FoCode } = require('../content/codes');
const { shrineOf } = require('../state/land');
const { on } = require('../state/events');
const { localize, languageTowards } = require('../services/texts');

const ALARM = {
  [MarchType.battle]: 'attack',
  [MarchType.monster_invade]: 'attack',
  [MarchType.spy]: 'spy',
  [MarchType.support]: 'support',
};

// The person whom a march visits: in his castle, or at his troops in a field
function victimOf({ marshal }, march) {
  const target = marshal.order(march)?.target;
  return march.targetKingdomId || (target && isField(target) ? target.occupied?.id : undefined);
}
// Those who march on him where his castle stands now
function comers({ _id, loc, land }) {
  const finds = ({ targetKingdomId, toLoc }) => !targetKingdomId || String(toLoc) === String(loc);
  return [...land.marches.values()].filter(
    march =>
      victimOf(land, march) === _id &&
      march.state === MarchState.march &&
      ALARM[march.marchType] &&
      finds(march),
  );
}
function warn(person) {
  if (!person || person.isNeighbour) return;
  const all = comers(person);
  const each = pick =>
    Object.fromEntries(
      Object.values(ALARM).map(kind => [
        kind,
        pick(all.filter(({ marchType }) => ALARM[marchType] === kind)),
      ]),
    );
  person.push('/alarm/update', {
    count: each(list => list.length),
    beep: each(list => list.some(({ _id }) => !person.silenced.has(_id))),
  });
}
const warnOf = (land, march) => warn(land.world.person(victimOf(land, march)));

const memberRecords = (marshal, rally) =>
  (rally.isRally ? marshal.members(rally) : [rally]).map(mo => ({
    kingdomId: mo.kingdomId,
    moId: mo._id,
    rallyMoId: rally._id,
    mo,
    troops: mo.troops,
    status: 0,
  }));

// A rally, an attack or an alarm, as lists show it
function battleOf(kingdom, march) {
  const { land } = kingdom;
  const { marshal, world } = land;
  const { _id, marchType, isRally, param, fromLoc, toLoc, startTime, endTime, state, distance, time } = march;
  const {
    target,
    message = '',
    most = 0,
  } = marshal.order(march) || { target: land.object(`fo-${march.targetKingdomId}`) }; // monsters obey nobody
  const side = person =>
    world.allianceOf(person) ? world.allianceSummary(world.allianceOf(person)) : undefined;
  const members = isRally ? memberRecords(marshal, march) : [];
  const leader = world.person(march.kingdomId); // nobody leads monsters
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
    fromAlliance: side(march),
    leaderKingdom: leader ? world.summary(leader) : march.kingdom,
    leaderFO: land.object(`fo-${march.kingdomId}`),
    ...aimOf(world, target, side),
    numTroops: isRally ? marshal.size(march) : countTroops(march.troops),
    maxTroops: isRally ? most : 0,
    rallyTroops: members,
    isJoined: members.some(({ kingdomId }) => kingdomId === kingdom._id),
    message: localize(languageTowards(kingdom, { _id: march.kingdomId }), message),
    isBF: kingdom.bf.status === BFStatus.online,
    ignore: kingdom.silenced.has(_id),
  };
}

function aimOf(world, fo, side) {
  const person = fo.occupied?.id && world.person(fo.occupied.id);
  if (person) return { toAlliance: side(person), targetKingdom: world.summary(person) };
  const siege = world.land.siege(fo);
  // A site is as mighty as the leader of those who hold it, and a free one as its guardians.
  const power = id => (id ? world.leaderOf(id) : siege)?.power || 0;
  if (fo.param.shrineCode) return { targetShrine: { ...shrineOf(fo), power: power(fo.param.siege?._id) } };
  if (fo.param.building) {
    const { building } = fo.param;
    return {
      targetBuilding: { ...fo.param, building: { ...building, power: power(building.alliance?._id) } },
    };
  }
  if ([FoCode.bf_center, FoCode.bf_tower].includes(fo.code))
    return { targetBuilding: { code: fo.code, building: { siege: fo.param.siege } } };
  if (siege) return { targetShrine: siege.record() }; // all other sites of wars are called and shown as shrines
  return isMonster(fo)
    ? { targetMonster: { _id: fo._id, code: fo.code, level: fo.level, param: fo.param } }
    : {};
}

// Of marches that are over
function forget({ silenced, land }) {
  for (const id of silenced) if (!land.marches.has(id)) silenced.delete(id);
}
function mute(kingdom, ids, silent) {
  for (const id of ids) silent ? kingdom.silenced.add(id) : kingdom.silenced.delete(id);
  warn(kingdom);
}

on({
  kingdomCreated(kingdom) {
    kingdom.silenced = new Set(); // marches whose alarm he has heard
  },
  socketConnected: warn,
});

module.exports = {
  comers,
  warn,
  warnOf,
  battleOf,
  memberRecords,

  '/alarm/list'({ kingdom }) {
    forget(kingdom);
    const soonest = comers(kingdom).sort((a, b) => Date.parse(a.endTime) - Date.parse(b.endTime));
    return { alarms: soonest.map(march => battleOf(kingdom, march)) };
  },
  '/alarm/ignore'({ kingdom, ask }) {
    const { alarmId: id } = ask;
    const ignore = !kingdom.silenced.has(id);
    mute(kingdom, [id], ignore);
    return { ignore };
  },
  '/alarm/ignore/all'({ kingdom }) {
    mute(
      kingdom,
      comers(kingdom).map(({ _id }) => _id),
      true,
    );
    return {};
  },
};
