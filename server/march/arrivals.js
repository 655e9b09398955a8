'use strict';
// Troops have come to the end of their way: they gather, fight, scout or stand by a friend there, or find that
// they came for nothing.
const dragons = require('../chain/dragons');
const { registerTimers } = require('../services/timers');
const { isMonster, isCharm } = require('../state/map_codes');
const { MarchType } = require('../content/codes');
const { attack } = require('./attacks');
const { gather, takeCharm } = require('./gathering');
const { consoleAll } = require('./in_vain');
const { deeds } = require('./marshal');
const { join } = require('./rallies');
const { scout } = require('./scouting');

const FIGHT = 6; // seconds
const PRACTICE = 60; // what a dragon learns on a march, and for each level of a monster

// Dragons learn wherever they arrive, and most from monsters. In a rally all of them do.
function practise(marshal, march) {
  const { target, members = [] } = marshal.order(march);
  const lesson = PRACTICE * (isMonster(target) ? 1 + target.level : 1);
  for (const one of [march, ...members]) {
    const order = marshal.order(one);
    if (one.drago?._id && !order.person.isNeighbour)
      order.flight = dragons.addXp(order.person, one.drago, lesson);
  }
}

// Neighbours turn round when the player has left his game.
function comesInVain({ game, orders }, march) {
  const victim = game.kingdoms.get(march.targetKingdomId);
  return orders.get(march).person.isNeighbour && victim && !game.isConnected(victim);
}

deeds.arrive = (marshal, march) => {
  const { land, game } = marshal;
  const order = marshal.order(march);
  const { person, target, work } = order;
  const { marchType } = march;
  const stands = marshal.stands(march);
  const siege = stands && land.siege(target);
  const free = stands && !target.occupied?.id;
  if (marchType === MarchType.rally_join) return join(marshal, march);
  practise(marshal, march);
  if (marchType === MarchType.gather && free)
    return isCharm(target) ? takeCharm(marshal, march) : gather(marshal, march);
  if (siege && marchType === MarchType.battle) return siege.receiveMarch(march);
  if (marchType === MarchType.support && stands && (!siege || siege.isHeldBy(person)))
    return marshal.standBy(march, work);
  const scouts = marchType === MarchType.spy && stands && (!free || siege || target.param.building);
  const fights =
    stands && [MarchType.attack_monster, MarchType.battle].includes(marchType) && !target.occupied?.shield; // which may be new
  if (scouts) scout(marshal, person, target);
  else if (!fights) consoleAll(marshal, march);
  if (!fights || comesInVain(marshal, march)) return marshal.goHome(march);
  game.schedule(game.now() + (FIGHT * 1000) / game.fast, 'marchFights', marshal, march);
  return marshal.goHome(march, FIGHT);
};

registerTimers({
  marchFights(marshal, march) {
    if (marshal.find(march._id)) attack(marshal, march);
  },
});

module.exports = { FIGHT };
