'use strict';
// A guest who plays on a server of his own. `ask` gives the reply, or the code of the refusal. With a
// time in `clock` it stands still until the test lets some `pass`, with all that happens in it.
const { Game } = require('../../server/game');

function turn(game, time) {
  const plans = [];
  let now = Date.parse(time);
  game.now = () => now;
  game.at = (when, act) => plans.push({ when, act });
  return seconds => {
    for (const end = now + seconds * 1000; ;) {
      const next = plans.filter(({ when }) => when <= end).sort((a, b) => a.when - b.when)[0];
      if (!next) return void (now = end);
      plans.splice(plans.indexOf(next), 1);
      now = Math.max(now, next.when);
      next.act();
    }
  };
}

module.exports = (t, { clock, fast = 1, taught = true } = {}) => {
  const game = new Game({ quiet: true, fast, taught });
  const pass = clock && turn(game, clock);
  const { kingdom } = game.addUser('guest', 'one');
  const { token } = game.login(kingdom.user);
  t.after(() => game.reset());
  const ask = (path, json = {}) => {
    try {
      return game.answer(path, json, token);
    } catch (refused) {
      if (!refused.reply) throw refused;
      return refused.reply.err.code;
    }
  };
  return { game, kingdom, land: kingdom.world.land, token, ask, pass };
};
