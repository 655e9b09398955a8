'use strict';
// The first request after login: the player's whole kingdom.
const { emit } = require('../state/events');

module.exports = {
  '/kingdom/enter'({ kingdom, game }) {
    kingdom.user.agree = true;
    emit('gameOpened', kingdom);
    return {
      kingdom: kingdom.kingdomRecord(),
      networks: game.serverAddresses(),
      ct: 'KR',
      blockIds: kingdom.blocked,
      // The client resyncs its red dots with these after a lost reply.
      reddots: kingdom.reddots.map((count, reddotIdx) => ({ reddotIdx, count })),
    };
  },
};
