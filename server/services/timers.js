'use strict';
// What happens later, by its name. So it is kept, and happens also when the server has begun anew meanwhile.
//
//   later({ neighbourFireDies(world, victim) { ... } })   says what that is
//   game.at(time, 'neighbourFireDies', world, victim)     and when, and to whom: things of the kept world

const acts = new Map();

function later(named) {
  for (const [name, act] of Object.entries(named)) {
    if (acts.has(name)) throw new Error(`${name} is the name of two things that happen later`);
    acts.set(name, act);
  }
}

module.exports = { acts, later };
