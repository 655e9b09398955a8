'use strict';
// The arrival of troops: they gather, fight, scout or support an ally, or return if nothing is left to do.
const dragons = require('../chain/dragons');
const { registerTimers } = require('../services/timers');
const { isMonster, isCharm } = require('../state/map_codes');
const { MarchType } = require('../content/codes');
const { resolveAttackOrRefund } = require('./attacks');
const { startGathering, takeCharmAndReturnHome } = require('./gathering');
const { refundAndReportFailure } = require('./failed_marches');
const { stageActions } = require('./march_control');
const { addArrivedMarchToRally } = require('./rallies');
const { reportScoutingToBothSides } = require('./scouting');

const FIGHT = 6; // seconds
const DRAGON_XP = 60; // for a march, and for each level of a monster

// Gives experience to the dragons of all marches that take part.
function giveDragonsXp(marchControl, march) {
  const { target, members = [] } = marchControl.orderOf(march);
  const xp = DRAGON_XP * (isMonster(target) ? 1 + target.level : 1);
  for (const one of [march, ...members]) {
    const order = marchControl.orderOf(one);
    if (one.drago?._id && !order.person.isNeighbour)
      order.dragonXpGain = dragons.addXpAndGetChange(order.person, one.drago, xp);
  }
}

// Neighbours don't attack players who are offline.
function isNeighbourAttackingOfflinePlayer({ game, orders }, march) {
  const victim = game.kingdoms.get(march.targetKingdomId);
  return orders.get(march).person.isNeighbour && victim && !game.isConnected(victim);
}

stageActions.arrive = (marchControl, march) => {
  const { land, game } = marchControl;
  const order = marchControl.orderOf(march);
  const { person, target, work } = order;
  const { marchType } = march;
  const stands = marchControl.targetExists(march);
  const siege = stands && land.siegeOf(target);
  const free = stands && !target.occupied?.id;
  if (marchType === MarchType.rally_join) return addArrivedMarchToRally(marchControl, march);
  giveDragonsXp(marchControl, march);
  if (marchType === MarchType.gather && free)
    return isCharm(target)
      ? takeCharmAndReturnHome(marchControl, march)
      : startGathering(marchControl, march);
  if (siege && marchType === MarchType.battle) return siege.receiveMarch(march);
  if (marchType === MarchType.support && stands && (!siege || siege.isHeldBy(person)))
    return marchControl.stationTroops(march, work);
  const scouts = marchType === MarchType.spy && stands && (!free || siege || target.param.building);
  // The shield may have been raised since the march started
  const fights =
    stands && [MarchType.attack_monster, MarchType.battle].includes(marchType) && !target.occupied?.shield;
  if (scouts) reportScoutingToBothSides(marchControl, person, target);
  else if (!fights) refundAndReportFailure(marchControl, march);
  if (!fights || isNeighbourAttackingOfflinePlayer(marchControl, march))
    return marchControl.returnHome(march);
  game.schedule(game.now() + (FIGHT * 1000) / game.fast, 'attackTarget', marchControl, march);
  return marchControl.returnHome(march, FIGHT);
};

registerTimers({
  attackTarget(marchControl, returningMarch) {
    if (marchControl.findMarch(returningMarch._id)) resolveAttackOrRefund(marchControl, returningMarch);
  },
});

module.exports = { FIGHT };
