'use strict';
// Checks what a player can send on a march: troops, a dragon, and the action points that it costs.
const { findRow } = require('../state/tables');
const { AbilityCode, MarchType, MarchState, DragoLairStatus, TaskCode } = require('../content/codes');
const dragons = require('../chain/dragons');
const { removeShield, removeAndBanShield } = require('./peace_shield');
const { refuse } = require('../services/refuse');
const actionPoints = require('../profile/action_points');
const { countTroops, tableRowOf } = require('../state/map_codes');
const { isCastleBelowMaxLevel, maxMarchSize, maxRallySize } = require('../kingdom/troops');

// The maximal number of troops in a person's rally
const rallyLimit = leader => (leader.boosted ? maxRallySize(leader) : 20000);

// The maximal number of troops that may support a person's castle
const supportLimit = host =>
  host.boosted ? Math.floor(host.boosted([AbilityCode.support_troop_amount], 0)) : 2000 * host.level;

// Includes troops that are still on their way.
const countSupportTroops = (host, { marches }) =>
  countTroops(
    [...marches.values()]
      .filter(
        ({ marchType, state, targetKingdomId }) =>
          marchType === MarchType.support && targetKingdomId === host._id && state !== MarchState.returning,
      )
      .flatMap(({ troops }) => troops),
  );

// [maximal number of supporting troops at a place, their present number]; a maximum of 0 means no limit
function supportLimitAndCount({ land }, fo) {
  const host = land.world.findPersonInAnyWorld(fo.occupied?.id);
  if (host) return [supportLimit(host), countSupportTroops(host, land)];
  const siege = land.siegeOf(fo);
  if (siege)
    return [
      siege.rules.room + siege.rules.reserve,
      countTroops(siege.presentAndApproachingGuards().flatMap(({ troops }) => troops)),
    ];
  return fo.param.building
    ? [
        fo.param.info.troops,
        countTroops(land.marchControl.guardsHereAndOnTheWay(fo).flatMap(({ troops }) => troops)),
      ]
    : [0, 0];
}

function requireTroops(kingdom, ask, isHunt) {
  const troops = (ask.marchTroops || []).filter(({ amount }) => amount !== 0);
  if (!troops.length) throw refuse('no_troops');
  if (
    troops.some(({ code, amount }) => !findRow('troop', code) || amount < 0) ||
    new Set(troops.map(({ code }) => code)).size < troops.length
  )
    throw refuse('wrong_amount');
  if (troops.some(({ code, amount }) => kingdom.homeCount(code) < amount)) throw refuse('not_enough_troops');
  if (countTroops(troops) > maxMarchSize(kingdom, isHunt))
    throw refuse(isCastleBelowMaxLevel(kingdom) ? 'exceed_limit_troops' : 'exceed_march_size');
  return troops;
}

// Returns `{ drago }` for the new march if the player sends a dragon along, which must be resting in the nest.
function requireAndGetRestingDragon(kingdom, { dragoId }) {
  if (!dragoId) return {};
  const dragon = dragons.findById(kingdom, dragoId);
  if (!dragon || dragons.statusOf(kingdom, dragon) !== DragoLairStatus.joined)
    throw refuse('invalid_drago_status');
  return { drago: { ...dragons.dragonRecord(kingdom, dragon), lair: { status: DragoLairStatus.march } } };
}

function requireFreeMarch(kingdom) {
  if (kingdom.marches().length >= Math.floor(kingdom.boosted([AbilityCode.march_limit], 0)))
    throw refuse('full_task', { param: { code: TaskCode.march } });
}

// Ends the peace shield for attacks and scouting, and takes action points for hunts. Returns the points.
function dropShieldAndTakePoints(kingdom, fo, marchType) {
  if (marchType === MarchType.spy) removeShield(kingdom);
  if (marchType === MarchType.battle) removeAndBanShield(kingdom);
  if (marchType !== MarchType.attack_monster) return 0;
  const points = actionPoints.huntCost(kingdom, tableRowOf(fo));
  if (actionPoints.currentPoints(kingdom) < points) throw refuse('insufficient_actionpoint');
  actionPoints.changePoints(kingdom, -points);
  return points;
}

module.exports = {
  supportLimitAndCount,
  requireTroops,
  requireAndGetRestingDragon,
  requireFreeMarch,
  dropShieldAndTakePoints,
  rallyLimit,
};
