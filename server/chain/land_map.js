'use strict';
// A world's map is divided into plots of 8 by 8 cells, which players can own. Each has an id, a name and a
// quality of soil that follow from its position.
const MAP_SIDE = 256;
const FIRST_ID = 100000;
const PLOT_CELLS = 8;
const NAME_PARTS = [
  [
    'Honey',
    'Amber',
    'Willow',
    'Misty',
    'Copper',
    'Larks',
    'Silver',
    'Thorn',
    'Elder',
    'Swan',
    'Fox',
    'Stone',
  ],
  ['field', 'brook', 'mead', 'hollow', 'ford', 'dale', 'moor', 'wick'],
];

const idOf = (column, row) => FIRST_ID + column + MAP_SIDE * row;
const isPlotId = id => Number.isInteger(id) && id >= FIRST_ID && id < FIRST_ID + MAP_SIDE * MAP_SIDE;
const plotGridPosition = id => [(id - FIRST_ID) % MAP_SIDE, Math.floor((id - FIRST_ID) / MAP_SIDE)];
const plotGridPositionAt = ([, cellX, cellY]) =>
  plotGridPosition(idOf(Math.floor(cellX / PLOT_CELLS), Math.floor(cellY / PLOT_CELLS)));
function hash(id, salt = 0) {
  let mixed = id + salt * 7919;
  for (const factor of [0x2c1b3c6d, 0x297a2d39]) mixed = Math.imul(mixed ^ (mixed >>> 15), factor);
  return (mixed ^ (mixed >>> 15)) >>> 8;
}

// Searches in whole rings around a position in the grid of plots, so it may find more than `minCount`.
function nearestPlotIds([plotColumn, plotRow], minCount) {
  const found = [];
  for (let ring = 0; found.length < minCount && ring < MAP_SIDE; ring++)
    for (let dy = -ring; dy <= ring; dy++)
      for (let dx = -ring; dx <= ring; dx++)
        if (
          Math.max(Math.abs(dx), Math.abs(dy)) === ring &&
          plotColumn + dx >= 0 &&
          plotColumn + dx < MAP_SIDE &&
          plotRow + dy >= 0 &&
          plotRow + dy < MAP_SIDE
        )
          found.push(idOf(plotColumn + dx, plotRow + dy));
  return found;
}

const SOIL_GRID = 12; // plots between two known values
// The quality of the soil changes gradually: it is interpolated between known values at every twelfth plot.
function initialDevPoints(id) {
  const [x, y] = plotGridPosition(id).map(place => place / SOIL_GRID);
  const [left, low] = [Math.floor(x), Math.floor(y)];
  const soilQualityAtCorner = (right, up) => (hash(left + right + 64 * (low + up), 4) % 1000) / 1000;
  const between = (a, b, part) => a + (b - a) * part;
  const soil = between(
    between(soilQualityAtCorner(0, 0), soilQualityAtCorner(1, 0), x - left),
    between(soilQualityAtCorner(0, 1), soilQualityAtCorner(1, 1), x - left),
    y - low,
  );
  return Math.floor(9000 * soil ** 3);
}

const nameOf = id =>
  NAME_PARTS[0][hash(id, 5) % NAME_PARTS[0].length] + NAME_PARTS[1][hash(id, 6) % NAME_PARTS[1].length];

module.exports = {
  FIRST_ID,
  MAP_SIDE,
  isPlotId,
  plotGridPosition,
  plotGridPositionAt,
  hash,
  nearestPlotIds,
  initialDevPoints,
  nameOf,
};
