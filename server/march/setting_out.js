'use strict';
// What a lord can send out: so many troops that he has at home, a dragon, and the points that an attack costs.
const { findRow } = require('../state/tables');
const { AbilityCode, MarchType, MarchState, DragoLairStatus, TaskCode } = require('../content/codes');
const dragons = require('../chain/dragons');
const { endPeace, makeEnemies } = require('./peace_shield');
const { refuse } = require('../services/refuse');
const actionPoints = require('../profile/action_points');
const { countTroops, tableRowOf } = require('../state/map_codes');
const { canEnlarge, marchSize, rallyRoom } = require('../kingdom/troops');
const { checkTarget } = require('./targets');

// How many may take part in somebody's rally. Neighbours have no hall to look at.
const rallySize = leader => (leader.boosted ? rallyRoom(leader) : 20000);

// Likewise, how many may stand behind somebody's wall
const supportSize = host =>
  host.boosted ? Math.floor(host.boosted([AbilityCode.support_troop_amount], 0)) : 2000 * host.level;

// Troops that friends have sent to help, also those still on their way
const helpers = (host, { marches }) =>
  countTroops(
    [...marches.values()]
      .filter(
        ({ marchType, state, targetKingdomId }) =>
          marchType === MarchType.support && targetKingdomId === host._id && state !== MarchState.returning,
      )
      .flatMap(({ troops }) => troops),
  );

// How many soldiers may help at a place, and how many do; 0: no limit
function roomAt({ land }, fo) {
  const host = land.world.person(fo.occupied?.id);
  if (host) return [supportSize(host), helpers(host, land)];
  const siege = land.siege(fo);
  if (siege)
    return [siege.rules.room + siege.rules.reserve, countTroops(siege.guards().flatMap(({ troops }) => troops))];
  return fo.param.building
    ? [fo.param.info.troops, countTroops(land.marshal.guards(fo).flatMap(({ troops }) => troops))]
    : [0, 0];
}

function troopsOf(kingdom, ask, hunts) {
  const troops = (ask.marchTroops || []).filter(({ amount }) => amount !== 0);
  if (!troops.length) throw refuse('no_troops');
  if (
    troops.some(({ code, amount }) => !findRow('troop', code) || amount < 0) ||
    new Set(troops.map(({ code }) => code)).size < troops.length
  )
    throw refuse('wrong_amount');
  if (troops.some(({ code, amount }) => kingdom.homeCount(code) < amount)) throw refuse('not_enough_troops');
  if (countTroops(troops) > marchSize(kingdom, hunts))
    throw refuse(canEnlarge(kingdom) ? 'exceed_limit_troops' : 'exceed_march_size');
  return troops;
}

// The dragon that he sends along, if any: it must rest in the nest.
function dragonOf(kingdom, { dragoId }) {
  if (!dragoId) return {};
  const dragon = dragons.findById(kingdom, dragoId);
  if (!dragon || dragons.statusOf(kingdom, dragon) !== DragoLairStatus.joined)
    throw refuse('invalid_drago_status');
  return { drago: { ...dragons.record(kingdom, dragon), lair: { status: DragoLairStatus.march } } };
}

function checkLimit(kingdom) {
  if (kingdom.marches().length >= Math.floor(kingdom.boosted([AbilityCode.march_limit], 0)))
    throw refuse('full_task', { param: { code: TaskCode.march } });
}

// An attack needs a target that can be attacked, and action points for monsters. Whoever attacks or scouts
// has no peace any more. Returns the action points that were paid.
function prepareAttack(kingdom, fo, marchType, waits) {
  if (marchType === MarchType.battle) checkTarget(kingdom, fo, waits);
  if (marchType === MarchType.spy) endPeace(kingdom);
  if (marchType === MarchType.battle) makeEnemies(kingdom);
  if (marchType !== MarchType.attack_monster) return 0;
  const points = actionPoints.huntCost(kingdom, tableRowOf(fo));
  if (actionPoints.currentPoints(kingdom) < points) throw refuse('insufficient_actionpoint');
  actionPoints.changePoints(kingdom, -points);
  return points;
}

module.exports = {
  roomAt,
  troopsOf,
  dragonOf,
  checkLimit,
  prepareAttack,
  rallySize,
};
