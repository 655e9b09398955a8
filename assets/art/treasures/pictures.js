'use strict';
// The puzzle, and everything that a player owns, wins, wears, leads or sends.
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
  // The map shows a few alliances' marks, not all that can be chosen.
  ...sprites.map(([name, draw, { size = 160, box = BOX } = {}]) => ({
    name,
    alone: name.includes('/alliance_mark_'),
    svg: () => sprite(draw(), size, box),
  })),
  { name: 'view/board', svg: () => picture(1920, 1080, require('./board').scene()) },
];
