'use strict';
// What the player is told on entering the kingdom.
const { emit } = require('../state/events');

module.exports = {
  '/kingdom/enter'({ kingdom, game }) {
    kingdom.user.agree = true;
    emit('gameOpened', kingdom);
    return {
      kingdom: kingdom.record(),
      networks: game.serverAddresses(),
      ct: 'KR',
      blockIds: kingdom.blocked,
      // After a lost answer the game asks here, too, whether friends still wait for help.
      reddots: kingdom.reddots.map((count, reddotIdx) => ({ reddotIdx, count })),
    };
  },
};
