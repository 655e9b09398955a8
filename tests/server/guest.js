'use strict';
// A guest who plays on a server of his own. `ask` gives the reply, or the code of the refusal;
// `agreed` is what the player has read that it costs. With a time in `clock` it stands still until the test
// lets some `pass`, with all that happens in it.
const assert = require('node:assert/strict');
const { Game } = require('../../server/game');

module.exports = (t, { clock, fast = 1, taught = true } = {}) => {
  const game = new Game({ quiet: true, fast, taught });
  game.clock = clock && Date.parse(clock);
  const { kingdom } = game.addUser('guest', 'one');
  const { token } = game.login(kingdom.user);
  t.after(() => {
    assert.deepEqual(game.faults, []);
    game.reset();
  });
  const pass = seconds => game.runUntil(game.clock + seconds * 1000);
  const ask = (path, json = {}, agreed) => {
    try {
      return game.handleRequest(path, json, token, agreed);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return refused.reply.err.code;
    }
  };
  return { game, kingdom, land: kingdom.world.land, token, ask, pass };
};
