'use strict';
// The squares of 8 by 8 cells into which a world's map is divided: each is a land, with a number, a name and
// its soil, whoever owns it.
const SIDE = 256;
const FIRST = 100000;
const CELLS = 8;
const NAMES = [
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

const idOf = (x, y) => FIRST + x + SIDE * y;
const isLand = id => Number.isInteger(id) && id >= FIRST && id < FIRST + SIDE * SIDE;
const placeOf = id => [(id - FIRST) % SIDE, Math.floor((id - FIRST) / SIDE)];
const landAt = ([, x, y]) => placeOf(idOf(Math.floor(x / CELLS), Math.floor(y / CELLS)));
function dice(id, salt = 0) {
  let mixed = id + salt * 7919;
  for (const factor of [0x2c1b3c6d, 0x297a2d39]) mixed = Math.imul(mixed ^ (mixed >>> 15), factor);
  return (mixed ^ (mixed >>> 15)) >>> 8;
}

// Nearest first, in rings around a place
function around([x, y], count) {
  const found = [];
  for (let ring = 0; found.length < count && ring < SIDE; ring++)
    for (let dy = -ring; dy <= ring; dy++)
      for (let dx = -ring; dx <= ring; dx++)
        if (
          Math.max(Math.abs(dx), Math.abs(dy)) === ring &&
          x + dx >= 0 &&
          x + dx < SIDE &&
          y + dy >= 0 &&
          y + dy < SIDE
        )
          found.push(idOf(x + dx, y + dy));
  return found;
}

// Good and poor soil change gently from land to land.
const SOIL = 12; // lands from one known place to the next
function pointsOf(id) {
  const [x, y] = placeOf(id).map(place => place / SOIL);
  const [left, low] = [Math.floor(x), Math.floor(y)];
  const at = (dx, dy) => (dice(left + dx + 64 * (low + dy), 4) % 1000) / 1000;
  const between = (a, b, part) => a + (b - a) * part;
  const soil = between(between(at(0, 0), at(1, 0), x - left), between(at(0, 1), at(1, 1), x - left), y - low);
  return Math.floor(9000 * soil ** 3);
}

const nameOf = id => NAMES[0][dice(id, 5) % NAMES[0].length] + NAMES[1][dice(id, 6) % NAMES[1].length];

module.exports = { FIRST, SIDE, isLand, placeOf, landAt, dice, around, pointsOf, nameOf };
