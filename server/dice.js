'use strict';
// Chance that falls the same way for the same seed: dice(7)(6) is 0 to 5.
module.exports = seed => {
  let state = seed >>> 0;
  return sides => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) >>> 0;
    return ((state ^ (state >>> 13)) >>> 0) % sides;
  };
};
