'use strict';
// All figures, with a function that builds each.
const map = require('../world/figures');

const tables = {
  sky: 'sky',
  effects: 'effects',
  lights: 'lights',
  feast: 'feast',
  monsters: 'monsters',
  chests: 'chests',
  folk: 'people',
  dragons: 'dragon',
  buildings: 'buildings',
};

module.exports = [
  ...Object.entries(require('./folk').folk).map(([name, make]) => ({ name, make })),
  ...Object.entries(tables).flatMap(([table, file]) =>
    Object.entries(require('./' + file)[table]).map(([name, make]) => ({ name, make })),
  ),
  ...map.names.map(name => ({
    name: `${map.folder(name)}/${name}`,
    make: () => map.buildFigure(map.figure(name), { prefix: map.prefix(name) }),
  })),
  // The game loads this monster under the names of its animations.
  ...['idle', 'atk'].map(move => ({ name: `monsters/20200207_${move}`, make: () => ({ like: '20200207' }) })),
];
