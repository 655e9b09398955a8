'use strict';
// Saving the game: everything reachable from `game` is serialized, so it must consist of plain values, Maps, Sets
// and instances of registered classes that extend Persistent.
//
//   class Siege extends Persistent { ... }
//   registerClass(Siege);
const classes = new Map();
const registerClass = (...all) => {
  for (const one of all) classes.set(one.name, one);
};

// Serializing drops the prototype, so `isA` stores the class name.
class Persistent {
  constructor() {
    const { name } = this.constructor;
    if (classes.get(name) !== this.constructor)
      throw new Error(`${name} is saved: call registerClass(${name})`);
    this.isA = name;
  }
}

const PLAIN = [Object.prototype, Array.prototype, Map.prototype, Set.prototype, Date.prototype, null];
const isObjectOrArray = value => typeof value === 'object' && value !== null && !Buffer.isBuffer(value);
const pathStep = key => (typeof key === 'string' && /^\w+$/.test(key) ? `.${key}` : `[${key?._id || key}]`);

// All values that an object holds, as [path step, value]
function directValuesWithPathStep(object) {
  const own = Object.keys(object).map(key => [pathStep(key), object[key]]);
  if (object instanceof Set) return [...own, ...[...object].map((value, i) => [`{${i}}`, value])];
  if (object instanceof Map)
    return [
      ...own,
      ...[...object].flatMap(([key, value]) => [
        [`.key(${key?._id || key})`, key],
        [pathStep(key), value],
      ]),
    ];
  return own;
}

// The path to each value that can't be saved, for tests and for the error message of a failed save
function listUnserializable(root) {
  const paths = new Map([[root, '']]);
  const found = [];
  for (const [object, path] of paths) {
    if (object !== root && !(object instanceof Persistent) && !PLAIN.includes(Object.getPrototypeOf(object)))
      found.push(`${path} is a ${object.constructor.name}`);
    if ((object instanceof Map || object instanceof Set) && Object.keys(object).length)
      found.push(`${path} has members of its own: ${Object.keys(object)}`);
    for (const [key, value] of directValuesWithPathStep(object))
      if (['function', 'symbol'].includes(typeof value)) found.push(`${path}${key} is a ${typeof value}`);
      else if (isObjectOrArray(value) && !paths.has(value)) paths.set(value, path + key);
  }
  return found;
}

// Gives loaded objects their classes back, and copies the saved game's members to `game`. References to the saved
// game are replaced by `game`.
function restoreClassesIntoGame(saved, game) {
  const seen = new Set([saved]);
  const queueForRestoring = value => {
    if (isObjectOrArray(value)) seen.add(value);
  };
  const liveGameIfSavedGame = value => (value === saved ? game : value);
  for (const object of seen) {
    if (object instanceof Set) object.forEach(queueForRestoring);
    else if (object instanceof Map)
      for (const [key, value] of object) {
        queueForRestoring(key);
        queueForRestoring(value);
        object.set(liveGameIfSavedGame(key), liveGameIfSavedGame(value));
      }
    else
      for (const key of Object.keys(object)) {
        queueForRestoring(object[key]);
        const value = liveGameIfSavedGame(object[key]);
        if (value !== object[key]) object[key] = value;
      }
    if (!object.isA) continue;
    if (!classes.has(object.isA)) throw new Error(`unknown class ${object.isA}`);
    Object.setPrototypeOf(object, classes.get(object.isA).prototype);
  }
  return Object.assign(game, saved);
}

module.exports = {
  Persistent,
  registerClass,
  directValuesWithPathStep,
  listUnserializable,
  restoreClassesIntoGame,
};
