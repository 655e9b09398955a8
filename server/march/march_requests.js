'use strict';
// Marches and rallies that players order, and alarms about other people's marches against them.
const { tables, find, A } = require('../state/tables');
const dragons = require('../chain/dragons');
const { endPeace, makeEnemies } = require('./peace_shield');
const { refuse } = require('../services/refuse');
const vigor = require('../profile/action_points');
const { TYPE, STATE, count, rowOf, isField, isShared, isBeast, isCharm } = require('../state/map_codes');
const { shrineOf } = require('../state/land');

const KINGDOM = 20300101;
const SPRING = 20100106; // of DOV
const MARCH = 2; // as a task
const HURRY = 100; // crystals
const SPEED_UP = 10029; // the skill that does the same
const [LEAST_RALLY, ALLY_SIZE] = [4, 2]; // times a march
const GATHERING = [5, 10, 15, 30]; // minutes

function isAlly(kingdom, fo) {
  const siege = kingdom.land.siege(fo);
  return siege
    ? siege.isHeldBy(kingdom)
    : fo.occupied?.id === kingdom._id ||
        (Boolean(kingdom.allianceId) && fo.occupied?.allianceId === kingdom.allianceId);
}

// At war all of a continent stand together.
const isComrade = ({ bf, worldId }, { occupied }) => Boolean(bf.status) && occupied?.worldId === worldId;

function targetOf(kingdom, ask) {
  const [world, x, y] = ask.toLoc;
  if (world !== kingdom.loc[0]) throw refuse('cant_move');
  const fo = kingdom.land.at(x, y);
  if (!fo) throw refuse('not_exist_fo');
  return fo;
}

// What troops can do at an object of the map
function purpose(kingdom, fo) {
  if (isBeast(fo)) return TYPE.hunt;
  if (isCharm(fo)) return TYPE.gather;
  if (isField(fo)) return fo.occupied?.id && !isAlly(kingdom, fo) ? TYPE.battle : TYPE.gather;
  return isAlly(kingdom, fo) ? TYPE.support : TYPE.battle;
}

// What has changed since the player looked, so that his troops can't do there what he sends them for
function hindrance(kingdom, fo, marchType) {
  const gathers = marchType === TYPE.gather;
  if (marchType === TYPE.hunt || (gathers && !isField(fo))) return 'not_exist_fo';
  if (marchType === TYPE.support) return fo.code === KINGDOM ? 'no_friend' : 'other_hands';
  if (isAlly(kingdom, fo) && !gathers) return 'same_side';
  if (isField(fo)) return gathers ? 'already_occupied' : 'nobody_there';
  return 'cant_attack';
}

const marchSize = (kingdom, hunts) =>
  Math.floor(kingdom.boost(hunts ? [A.march_size, A.monster_size] : [A.march_size], 0));
// How many may take part in somebody's rally, or stand behind somebody's wall
const rallySize = leader =>
  Math.max(
    Math.floor(leader.boost?.([A.rally_size], 0) || 0),
    LEAST_RALLY * (leader.boost ? marchSize(leader) : 5000),
  );
const supportSize = host =>
  Math.max(Math.floor(host.boost?.([A.support_size], 0) || 0), ALLY_SIZE * 1000 * host.level);
// Troops that friends have sent to help, also those still on their way
const helpers = (host, { marches }) =>
  count(
    [...marches.values()]
      .filter(
        ({ marchType, state, targetKingdomId }) =>
          marchType === TYPE.support && targetKingdomId === host._id && state !== STATE.returning,
      )
      .flatMap(({ troops }) => troops),
  );

// How many soldiers may help at a place, and how many do; 0: no limit
function roomAt({ land }, fo) {
  const host = land.world.person(fo.occupied?.id);
  if (host) return [supportSize(host), helpers(host, land)];
  const siege = land.siege(fo);
  if (siege)
    return [siege.rules.room + siege.rules.reserve, count(siege.guards().flatMap(({ troops }) => troops))];
  return fo.param.building
    ? [fo.param.info.troops, count(land.marshal.guards(fo).flatMap(({ troops }) => troops))]
    : [0, 0];
}

function troopsOf(kingdom, ask, hunts) {
  const troops = (ask.marchTroops || []).filter(({ amount }) => amount !== 0);
  if (!troops.length) throw refuse('no_troops');
  if (
    troops.some(({ code, amount }) => !find('troop', code) || amount < 0) ||
    new Set(troops.map(({ code }) => code)).size < troops.length
  )
    throw refuse('wrong_amount');
  if (troops.some(({ code, amount }) => kingdom.homeCount(code) < amount)) throw refuse('not_enough_troops');
  if (count(troops) > marchSize(kingdom, hunts)) throw refuse('exceed_limit_troops');
  return troops;
}

// The dragon that he sends along, if any: it must rest in the nest.
function dragonOf(kingdom, { dragoId }) {
  if (!dragoId) return {};
  const dragon = dragons.byId(kingdom, dragoId);
  if (!dragon || dragons.placeOf(kingdom, dragon) !== dragons.PLACE.nest)
    throw refuse('invalid_drago_status');
  return { drago: { ...dragons.record(kingdom, dragon), lair: { status: dragons.PLACE.march } } };
}

function checkLimit(kingdom) {
  if (kingdom.marches().length >= Math.floor(kingdom.boost([A.march_limit], 0)))
    throw refuse('full_task', { param: { code: MARCH } });
}

function checkTarget(kingdom, fo) {
  const siege = kingdom.land.siege(fo);
  if (siege) {
    if (!siege.isOpen) throw refuse('protected_site');
    if (!siege.sideOf(kingdom)) throw refuse('not_in_alliance');
    return;
  }
  if (
    fo._id === `fo-${kingdom._id}` ||
    isAlly(kingdom, fo) ||
    isComrade(kingdom, fo) ||
    isShared(fo) ||
    !(fo.code === KINGDOM || fo.param.building || (isField(fo) && fo.occupied?.id))
  )
    throw refuse('cant_attack');
  if (fo.occupied?.shield) throw refuse('in_shield'); // gatherers, too
}

// An attack needs a target that can be attacked, and action points for monsters. Whoever attacks or scouts
// has no peace any more. Returns the action points that were paid.
function prepareAttack(kingdom, fo, marchType) {
  if (marchType === TYPE.battle) checkTarget(kingdom, fo);
  if (marchType === TYPE.spy) endPeace(kingdom);
  if (marchType === TYPE.battle) makeEnemies(kingdom);
  if (marchType !== TYPE.hunt) return 0;
  const points = vigor.effort(kingdom, rowOf(fo));
  if (vigor.rested(kingdom) < points) throw refuse('insufficient_actionpoint');
  vigor.change(kingdom, -points);
  return points;
}

const own = (kingdom, ask) => {
  const march = kingdom.land.marshal.find(ask.moId);
  if (march?.kingdomId !== kingdom._id) throw refuse('gone_home');
  return march;
};
const rallyOf = ({ land }, ask) => {
  const rally = land.marshal.find(ask.rallyMoId);
  if (!rally?.isRally) throw refuse('cant_find');
  return rally;
};
const ledBy = (kingdom, ask) => {
  const rally = rallyOf(kingdom, ask);
  if (rally.kingdomId !== kingdom._id || rally.state !== STATE.rally) throw refuse('cant_find');
  return rally;
};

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
  const side = person => (world.allianceOf(person) ? world.banner(world.allianceOf(person)) : undefined);
  const members = isRally ? memberRecords(marshal, march) : [];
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
    leaderKingdom: march.kingdom,
    leaderFO: land.object(`fo-${march.kingdomId}`),
    ...aimOf(world, target, side),
    numTroops: isRally ? marshal.size(march) : count(march.troops),
    maxTroops: isRally ? most : 0,
    rallyTroops: members,
    isJoined: members.some(({ kingdomId }) => kingdomId === kingdom._id),
    message,
    isBF: kingdom.bf.status === 1,
    ignore: kingdom.silenced.has(_id),
  };
}
function aimOf(world, fo, side) {
  const person = fo.occupied?.id && world.person(fo.occupied.id);
  if (person) return { toAlliance: side(person), targetKingdom: world.brief(person) };
  if (fo.param.shrineCode)
    return { targetShrine: { ...shrineOf(fo), power: world.lead(fo.param.siege?._id)?.power || 0 } };
  if (fo.param.building) return { targetBuilding: fo.param };
  if (world.land.siege(fo)) return { targetBuilding: { code: fo.code, building: { siege: fo.param.siege } } };
  return isBeast(fo)
    ? { targetMonster: { _id: fo._id, code: fo.code, level: fo.level, param: fo.param } }
    : {};
}

function mute(kingdom, ids, silent) {
  for (const id of ids) silent ? kingdom.silenced.add(id) : kingdom.silenced.delete(id);
  kingdom.land.marshal.warn(kingdom);
}

module.exports = {
  battleOf,
  memberRecords,
  rallySize,

  '/field/march/info'({ kingdom, ask }) {
    const rally = ask.rallyMoId && rallyOf(kingdom, ask);
    const { marshal } = kingdom.land;
    const fo = targetOf(kingdom, ask);
    const marchType = rally ? TYPE.join : purpose(kingdom, fo);
    // before he chooses troops
    if (marchType === TYPE.battle) checkTarget(kingdom, fo);
    if (marchType === TYPE.gather && fo.occupied?.id) throw refuse('already_occupied');
    const [maxTroops, currentTroops] = rally
      ? [marshal.order(rally).most, marshal.size(rally)]
      : marchType === TYPE.support
        ? roomAt(kingdom, fo)
        : [0, 0];
    return {
      fo,
      marchType,
      saveTroops: kingdom.saved,
      maxTroops,
      currentTroops,
      numMaxTroops: maxTroops ? Math.max(0, maxTroops - currentTroops) : -1,
      numMarch: kingdom.marches().length,
      troops: kingdom.atHome(),
      distance: marshal.distance(kingdom.loc, fo.loc),
    };
  },

  '/field/march/start'({ kingdom, ask }) {
    const target = targetOf(kingdom, ask);
    const { marchType } = ask;
    const spies = marchType === TYPE.spy;
    if (
      spies
        ? !(target.occupied?.id || target.param.building || kingdom.land.siege(target)) ||
          target._id === `fo-${kingdom._id}` ||
          isAlly(kingdom, target)
        : marchType !== purpose(kingdom, target)
    )
      throw refuse(hindrance(kingdom, target, marchType));
    if (isShared(target) && !isAlly(kingdom, target))
      throw refuse(marchType === TYPE.gather ? 'foreign_field' : 'cant_attack');
    if (marchType === TYPE.gather && target.occupied?.id) throw refuse('already_occupied');
    const troops = spies ? [] : troopsOf(kingdom, ask, marchType === TYPE.hunt);
    const [most, there] = marchType === TYPE.support ? roomAt(kingdom, target) : [0, 0];
    if (most && there + count(troops) > most) throw refuse('exceed_room');
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const paid = {
      dragons: target.code === SPRING && marchType === TYPE.gather ? vigor.lead(kingdom) : 0,
      points: prepareAttack(kingdom, target, marchType),
    };
    return { mo: kingdom.land.marshal.send(kingdom, { marchType, target, troops, paid, ...more }) };
  },

  '/field/march/detail'({ kingdom, ask }) {
    const marshal = kingdom.marshalOf(ask.moId);
    if (!marshal) throw refuse('cant_find');
    const march = marshal.find(ask.moId);
    const { world } = marshal.land;
    const alliance = world.allianceOf(march);
    return {
      kingdom: march.kingdom,
      ...(alliance ? { alliance: world.record(alliance) } : {}),
      troops: march.isRally ? memberRecords(marshal, march) : march.troops,
    };
  },

  '/field/march/return'({ kingdom, ask }) {
    const march = own(kingdom, ask);
    if (march.state === STATE.returning) throw refuse('gone_home');
    if (march.isRally) throw refuse('during_rally');
    kingdom.land.marshal.recall(march);
    return {};
  },

  '/field/march/boost'({ kingdom, ask, game }) {
    const march = own(kingdom, ask);
    const skill = kingdom.skills.get(SPEED_UP);
    if (![STATE.march, STATE.returning].includes(march.state)) throw refuse('not_on_way');
    if (skill && skill.next <= game.now())
      Object.assign(skill, {
        end: game.now(),
        next:
          game.now() +
          (tables.askill.find(({ code, level }) => code === SPEED_UP && level === skill.level).cooltime *
            1000) /
            game.fast,
      });
    else kingdom.spend(HURRY);
    kingdom.land.marshal.hurry(march);
    return {};
  },

  '/field/march/save'({ kingdom, ask }) {
    if (!kingdom.saved[ask.page]) throw refuse('wrong_amount');
    kingdom.saved[ask.page] = (ask.marchTroops || [])
      .filter(({ code, amount }) => find('troop', code) && amount > 0)
      .map(({ code, amount }) => ({ code, amount }));
    return { saveTroops: kingdom.saved };
  },

  '/field/rally/start'({ kingdom, ask }) {
    const target = targetOf(kingdom, ask);
    const { marchType } = ask;
    const { marshal } = kingdom.land;
    if (!kingdom.allianceId) throw refuse('not_in_alliance');
    if (![TYPE.hunt, TYPE.battle].includes(marchType) || marchType !== purpose(kingdom, target))
      throw refuse('cant_attack');
    if (!GATHERING.includes(ask.rallyTime)) throw refuse('wrong_amount');
    const troops = troopsOf(kingdom, ask, marchType === TYPE.hunt);
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const rally = marshal.rally(kingdom, {
      marchType,
      target,
      troops,
      paid: { points: prepareAttack(kingdom, target, marchType) },
      ...more,
      minutes: ask.rallyTime,
      message: ask.message || '',
      most: rallySize(kingdom),
    });
    marshal.invite(rally);
    return { mo: rally };
  },

  '/field/rally/join'({ kingdom, ask }) {
    const rally = rallyOf(kingdom, ask);
    const { marshal } = kingdom.land;
    if (rally.state !== STATE.rally || !kingdom.allianceId || rally.allianceId !== kingdom.allianceId)
      throw refuse('cant_find');
    if (marshal.members(rally).some(({ kingdomId }) => kingdomId === kingdom._id)) throw refuse('in_rally');
    const troops = troopsOf(kingdom, ask, rally.marchType === TYPE.hunt);
    if (marshal.size(rally) + count(troops) > marshal.order(rally).most) throw refuse('exceed_room');
    const more = dragonOf(kingdom, ask);
    checkLimit(kingdom);
    const paid = { points: prepareAttack(kingdom, marshal.target(rally), rally.marchType) };
    return { mo: marshal.reinforce(kingdom, rally, { troops, paid, ...more }) };
  },

  '/field/rally/cancel'({ kingdom, ask }) {
    const { marshal } = kingdom.land;
    const rally = ledBy(kingdom, ask);
    marshal.explainCancel(rally);
    marshal.cancel(rally);
    return {};
  },
  '/field/rally/dismiss'({ kingdom, ask }) {
    const rally = ledBy(kingdom, ask);
    const { marshal } = kingdom.land;
    const member = marshal
      .members(rally)
      .slice(1)
      .find(({ _id }) => _id === ask.moId);
    if (!member) throw refuse('cant_find');
    marshal.explain(member, 'march_home_sent', kingdom);
    marshal.recall(member);
    return {};
  },

  '/alarm/list': ({ kingdom }) => ({
    alarms: kingdom.land.marshal.comers(kingdom).map(march => battleOf(kingdom, march)),
  }),
  '/alarm/ignore'({ kingdom, ask }) {
    const { alarmId: id } = ask;
    const ignore = !kingdom.silenced.has(id);
    mute(kingdom, [id], ignore);
    return { ignore };
  },
  '/alarm/ignore/all'({ kingdom }) {
    mute(
      kingdom,
      kingdom.land.marshal.comers(kingdom).map(({ _id }) => _id),
      true,
    );
    return {};
  },
};
