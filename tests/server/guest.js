'use strict';
// A new player in his own game. `ask` returns the reply, or the code of the refusal; `shownPrice` is the price that the
// client has shown. With a time in `clock`, the clock stands still until the test calls `advance(seconds)`, which runs
// the timers.
const assert = require('node:assert/strict');
const { Game } = require('../../server/game');

module.exports = (t, { clock, fast = 1, taught = true } = {}) => {
  const game = new Game({ quiet: true, fast, taught });
  game.clock = clock && Date.parse(clock);
  const { kingdom } = game.addUserWithKingdom('guest', 'one');
  const { token } = game.replaceSession(kingdom.user);
  t.after(() => {
    assert.deepEqual(game.faults, []);
    game.reset();
  });
  const advance = seconds => game.runUntil(game.clock + seconds * 1000);
  const ask = (path, json = {}, shownPrice) => {
    try {
      return game.handleRequest(path, json, token, shownPrice);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return refused.reply.err.code;
    }
  };
  return { game, kingdom, land: kingdom.world.land, token, ask, advance };
};
