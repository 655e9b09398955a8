'use strict';
// The world outlives the server as it is: plain values, Maps and Sets, and objects of classes that extend
// Kept. Whatever hangs on the game is kept, with all that hangs on it.
//
//   class Siege extends Kept { ... }
//   known(Siege);
const classes = new Map();
const known = (...all) => {
  for (const one of all) classes.set(one.name, one);
};

// A file knows no classes: each object says which one is its own.
class Kept {
  constructor() {
    const { name } = this.constructor;
    if (classes.get(name) !== this.constructor) throw new Error(`${name} is kept: say known(${name})`);
    this.isA = name;
  }
}

const PLAIN = [Object.prototype, Array.prototype, Map.prototype, Set.prototype, Date.prototype, null];
const isThing = value => typeof value === 'object' && value !== null && !Buffer.isBuffer(value);
const step = key => (typeof key === 'string' && /^\w+$/.test(key) ? `.${key}` : `[${key?._id || key}]`);

// All that hangs on an object, each with the way there
function parts(thing) {
  const own = Object.keys(thing).map(key => [step(key), thing[key]]);
  if (thing instanceof Set) return [...own, ...[...thing].map((value, i) => [`{${i}}`, value])];
  if (thing instanceof Map)
    return [
      ...own,
      ...[...thing].flatMap(([key, value]) => [
        [`.key(${key?._id || key})`, key],
        [step(key), value],
      ]),
    ];
  return own;
}

// What can't be kept, with the way there, for tests and for a save that fails
function strangers(root) {
  const ways = new Map([[root, '']]);
  const found = [];
  for (const [thing, way] of ways) {
    if (thing !== root && !(thing instanceof Kept) && !PLAIN.includes(Object.getPrototypeOf(thing)))
      found.push(`${way} is a ${thing.constructor.name}`);
    if ((thing instanceof Map || thing instanceof Set) && Object.keys(thing).length)
      found.push(`${way} has members of its own: ${Object.keys(thing)}`);
    for (const [key, value] of parts(thing))
      if (['function', 'symbol'].includes(typeof value)) found.push(`${way}${key} is a ${typeof value}`);
      else if (isThing(value) && !ways.has(value)) ways.set(value, way + key);
  }
  return found;
}

// Gives objects that come from a file their classes back. `game` takes the place of the one that was kept.
function wake(kept, game) {
  const seen = new Set([kept]);
  const now = value => {
    if (isThing(value)) seen.add(value);
    return value === kept ? game : value;
  };
  for (const thing of seen) {
    if (thing instanceof Set) thing.forEach(now);
    else if (thing instanceof Map) for (const [key, value] of thing) thing.set(now(key), now(value));
    else
      for (const key of Object.keys(thing)) {
        const value = now(thing[key]);
        if (value !== thing[key]) thing[key] = value;
      }
    if (!thing.isA) continue;
    if (!classes.has(thing.isA)) throw new Error(`nobody knows what a ${thing.isA} is`);
    Object.setPrototypeOf(thing, classes.get(thing.isA).prototype);
  }
  return Object.assign(game, kept);
}

module.exports = { Kept, known, parts, strangers, wake };
