'use strict';
// Writes players' suggestions to the server's log.

module.exports = {
  '/kingdom/suggest'({ kingdom, ask, game }) {
    game.log(`${kingdom.name} suggests: ${ask.content}`);
    return {};
  },
  '/kingdom/review': () => ({}),
};
