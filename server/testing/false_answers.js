'use strict';
// Replies with nonsensical values, for tests of the client. The same seed gives the same reply.
const dice = require('../services/dice');

const NONSENSE = [
  null,
  -1,
  1e9,
  1e30,
  0.5,
  '',
  'x'.repeat(300),
  '99999999999999999999',
  true,
  [],
  {},
  [null],
  [[]],
  { a: null },
];

// Replaces up to three random values.
function corruptReply(answer, seed) {
  const chance = dice(seed);
  const told = structuredClone(answer);
  const places = [];
  (function walk(within) {
    for (const name of Object.keys(within)) {
      places.push([within, name]);
      if (within[name] && typeof within[name] === 'object') walk(within[name]);
    }
  })(told);
  for (let n = 1 + chance(3); n > 0 && places.length; n--) {
    const [within, name] = places[chance(places.length)];
    within[name] = NONSENSE[chance(NONSENSE.length)];
  }
  return told;
}

module.exports = { corruptReply };
