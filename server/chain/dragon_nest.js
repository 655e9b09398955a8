'use strict';
// Requests about the dragons' nest: moving dragons between wallet and nest, and guard duty.
const { DragoLairStatus } = require('../content/codes');
const chain = require('./chain');
const dragons = require('./dragons');
const { refuse } = require('../services/refuse');

const { ROOM } = dragons;

function requireDragon(kingdom, { dragoId }) {
  const dragon = dragons.findById(kingdom, dragoId);
  if (!dragon || dragon.isEgg) throw refuse('cant_find');
  return dragon;
}
// Returns the requested dragon, or refuses when it isn't resting and so can't start a task.
function requireRestingDragon(kingdom, ask) {
  const dragon = requireDragon(kingdom, ask);
  if (dragons.statusOf(kingdom, dragon) !== DragoLairStatus.joined) throw refuse('invalid_drago_status');
  return dragon;
}
const countWithStatus = (kingdom, status) =>
  dragons.dragonsAssignedToNest(kingdom).filter(dragon => dragons.statusOf(kingdom, dragon) === status)
    .length;
const nestDragonsReply = kingdom => ({
  dragos: dragons.dragonRecords(kingdom, dragons.dragonsAssignedToNest(kingdom)),
});
const requireWallet = kingdom => {
  if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
};

module.exports = {
  requireDragon,
  requireRestingDragon,
  countWithStatus,
  nestDragonsReply,

  '/drago/lair/list': ({ kingdom }) => nestDragonsReply(kingdom),
  '/nft/drago/list': ({ kingdom }) => ({
    dragos: chain.isLinked(kingdom) ? dragons.dragonRecords(kingdom, dragons.dragonsOf(kingdom)) : [],
  }),

  // Finds the dragons of all players, since battle reports link to them.
  '/drago/info'({ kingdom, ask: { dragoId }, game }) {
    const owner = [kingdom, ...game.kingdoms.values()].find(one => dragons.findById(one, dragoId));
    if (!owner) throw refuse('cant_find');
    return { drago: dragons.dragonRecord(owner, dragons.findById(owner, dragoId)) };
  },

  '/drago/lair/join'({ kingdom, ask, game }) {
    requireWallet(kingdom);
    const dragon = requireDragon(kingdom, ask);
    if (dragon.place !== DragoLairStatus.none) throw refuse('invalid_drago_status');
    if (dragons.dragonsAssignedToNest(kingdom).length >= dragons.nestCapacityFor(kingdom, ROOM.nest))
      throw refuse('not_enough_drago_slot');
    Object.assign(dragon, { place: DragoLairStatus.joined, since: game.isoNow() });
    return nestDragonsReply(kingdom);
  },
  '/drago/lair/leave'({ kingdom, ask }) {
    requireWallet(kingdom);
    requireRestingDragon(kingdom, ask).place = DragoLairStatus.none;
    return nestDragonsReply(kingdom);
  },

  '/drago/lair/defense/in'({ kingdom, ask }) {
    const dragon = requireRestingDragon(kingdom, ask);
    if (countWithStatus(kingdom, DragoLairStatus.defense) >= dragons.nestCapacityFor(kingdom, ROOM.guard))
      throw refuse('not_enough_drago_slot');
    dragon.place = DragoLairStatus.defense;
    return {};
  },
  '/drago/lair/defense/out'({ kingdom, ask }) {
    const dragon = requireDragon(kingdom, ask);
    if (dragon.place !== DragoLairStatus.defense) throw refuse('invalid_drago_status');
    dragon.place = DragoLairStatus.joined;
    return {};
  },
};
