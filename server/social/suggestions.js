'use strict';
// What players wish for. Whoever runs the server reads it.

module.exports = {
  '/kingdom/suggest'({ kingdom, ask, game }) {
    game.log(`${kingdom.name} suggests: ${ask.content}`);
    return {};
  },
  '/kingdom/review': () => ({}),
};
