'use strict';
// The dragons' nest: who lives there, rests or stands guard, and the way between nest and wallet.
const { DragoLairStatus } = require('../content/codes');
const chain = require('./chain');
const dragons = require('./dragons');
const { refuse } = require('../services/refuse');

const { ROOM } = dragons;

function own(kingdom, { dragoId }) {
  const dragon = dragons.byId(kingdom, dragoId);
  if (!dragon || dragon.isEgg) throw refuse('cant_find');
  return dragon;
}
// The dragon of a request. Only a dragon that rests can begin something new.
function resting(kingdom, ask) {
  const dragon = own(kingdom, ask);
  if (dragons.placeOf(kingdom, dragon) !== DragoLairStatus.joined) throw refuse('invalid_drago_status');
  return dragon;
}
const busy = (kingdom, place) =>
  dragons.inNest(kingdom).filter(dragon => dragons.placeOf(kingdom, dragon) === place).length;
const nest = kingdom => ({ dragos: dragons.records(kingdom, dragons.inNest(kingdom)) });
const needWallet = kingdom => {
  if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
};

module.exports = {
  own,
  resting,
  busy,
  nest,

  '/drago/lair/list': ({ kingdom }) => nest(kingdom),
  '/nft/drago/list': ({ kingdom }) => ({
    dragos: chain.isLinked(kingdom) ? dragons.records(kingdom, dragons.all(kingdom)) : [],
  }),

  // Any player's dragon, by the id that reports name
  '/drago/info'({ kingdom, ask: { dragoId }, game }) {
    const owner = [kingdom, ...game.kingdoms.values()].find(one => dragons.byId(one, dragoId));
    if (!owner) throw refuse('cant_find');
    return { drago: dragons.record(owner, dragons.byId(owner, dragoId)) };
  },

  '/drago/lair/join'({ kingdom, ask, game }) {
    needWallet(kingdom);
    const dragon = own(kingdom, ask);
    if (dragon.place !== DragoLairStatus.none) throw refuse('invalid_drago_status');
    if (dragons.inNest(kingdom).length >= dragons.room(kingdom, ROOM.nest))
      throw refuse('not_enough_drago_slot');
    Object.assign(dragon, { place: DragoLairStatus.joined, since: game.date() });
    return nest(kingdom);
  },
  '/drago/lair/leave'({ kingdom, ask }) {
    needWallet(kingdom);
    resting(kingdom, ask).place = DragoLairStatus.none;
    return nest(kingdom);
  },

  '/drago/lair/defense/in'({ kingdom, ask }) {
    const dragon = resting(kingdom, ask);
    if (busy(kingdom, DragoLairStatus.defense) >= dragons.room(kingdom, ROOM.guard))
      throw refuse('not_enough_drago_slot');
    dragon.place = DragoLairStatus.defense;
    return {};
  },
  '/drago/lair/defense/out'({ kingdom, ask }) {
    const dragon = own(kingdom, ask);
    if (dragon.place !== DragoLairStatus.defense) throw refuse('invalid_drago_status');
    dragon.place = DragoLairStatus.joined;
    return {};
  },
};
