'use strict';
// Random numbers that follow from a seed: dice(7)(6) returns 0 to 5. With an object `{ seed: 7 }`, the state is stored
// there, so that the sequence can be saved and continued.
module.exports = first => {
  const luck = typeof first === 'number' ? { seed: first >>> 0 } : first;
  return sides => {
    const { seed } = luck;
    luck.seed = (Math.imul(seed ^ (seed >>> 15), 0x2c1b3c6d) + 0x9e3779b9) >>> 0;
    return ((luck.seed ^ (luck.seed >>> 13)) >>> 0) % sides;
  };
};
