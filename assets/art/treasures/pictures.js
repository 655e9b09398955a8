'use strict';
// All pictures of this folder: the puzzle, items, treasures, troops, dragons, letters, events.
const { picture, sprite } = require('./draw');

const BOX = [-43, -43, 86, 86];
const tables = [
  'pieces',
  'squares',
  'monsters',
  'signs',
  'effects',
  'treasures',
  'emblems',
  'feasts',
  'fair',
  'emoji',
  'troops',
  'marches',
  'dragons',
  'offers',
  'war',
  'icons',
];
const sprites = tables.flatMap(table => require('./' + table).rows);

module.exports = [
  // The map shows the marks of some alliances only, so it doesn't need all that can be chosen.
  ...sprites.map(([name, draw, { size = 160, box = BOX } = {}]) => ({
    name,
    alone: name.includes('/alliance_mark_'),
    svg: () => sprite(draw(), size, box),
  })),
  { name: 'view/board', svg: () => picture(1920, 1080, require('./board').scene()) },
];
