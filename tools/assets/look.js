'use strict';
// node tools/assets/look.js SHEET.png PATTERN: draws all pictures whose name matches on one sheet. A single
// match is drawn in its own size. Names with "view/" are composed views of the city, the map and the puzzle.
const fs = require('fs');
const path = require('path');
const { normalize, draw, forEachParallel } = require('./render');
const { pictures } = require('./art');
const store = require('./store');

const CELL = 150;

async function main(out, pattern) {
  if (!pattern) throw new Error('usage: node tools/assets/look.js SHEET.png PATTERN');
  const wanted = pictures().filter(p => new RegExp(pattern).test(p.name));
  if (!wanted.length) throw new Error(`no picture is called ${pattern}`);
  const keys = await forEachParallel(wanted, p => draw(normalize(p.svg())));
  if (keys.length === 1) return fs.writeFileSync(out, store.read(keys[0]));
  const columns = Math.ceil(Math.sqrt(keys.length * 1.6));
  const rows = Math.ceil(keys.length / columns);
  const cells = keys.map((key, i) => {
    const [x, y] = [(i % columns) * CELL, Math.floor(i / columns) * (CELL + 20)];
    const data = store.read(key).toString('base64');
    return `<image x="${x + 5}" y="${y + 5}" width="${CELL - 10}" height="${CELL - 10}" href="data:image/png;base64,${
      data
    }"/><text x="${x + CELL / 2}" y="${y + CELL + 8}" font-family="Lato" font-size="11" text-anchor="middle">${path.basename(
      wanted[i].name,
    )}</text>`;
  });
  const size = [columns * CELL, rows * (CELL + 20)];
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" width="${size[0]}" height="${
    size[1]
  }"><rect width="100%" height="100%" fill="#b7c9a0"/>${cells.join('')}</svg>`;
  fs.writeFileSync(out, store.read(await draw(sheet)));
}

main(...process.argv.slice(2)).catch(error => {
  console.error(error.message);
  process.exitCode = 1;
});
