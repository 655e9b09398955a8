'use strict';
// Chance that falls the same way for the same seed: dice(7)(6) is 0 to 5. Whoever throws again and again
// remembers his luck: with `{ seed: 7 }` the dice leave there where they are.
module.exports = first => {
  const luck = typeof first === 'number' ? { seed: first >>> 0 } : first;
  return sides => {
    const { seed } = luck;
    luck.seed = (Math.imul(seed ^ (seed >>> 15), 0x2c1b3c6d) + 0x9e3779b9) >>> 0;
    return ((luck.seed ^ (luck.seed >>> 13)) >>> 0) % sides;
  };
};
