'use strict';
// Timers are saved with the game, so their code is registered under a name:
//
//   registerTimers({ neighbourFireDies(world, victim) { ... } })
//   game.schedule(time, 'neighbourFireDies', world, victim)
const handlers = new Map();

function registerTimers(named) {
  for (const [name, handler] of Object.entries(named)) {
    if (handlers.has(name)) throw new Error(`two timers are called ${name}`);
    handlers.set(name, handler);
  }
}

module.exports = { handlers, registerTimers };
