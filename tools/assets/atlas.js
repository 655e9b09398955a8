'use strict';
// Puts the sprites of an atlas on pages.
const { draw, pixels, png, each } = require('./render');
const store = require('./store');
const shelves = require('./shelves');

const SIDE = 2048;
const GAP = 4; // two pixels for each neighbour, filled with the sprite's own edge

async function page([width, height], sprites) {
  const data = Buffer.alloc(width * height * 4),
    edge = GAP / 2;
  await each(sprites, async ({ svg, x, y, w, h }) => {
    const from = await pixels(store.read(await draw(svg)));
    for (let row = -edge; row < h + edge; row++) {
      const line = Math.min(h - 1, Math.max(0, row)) * w * 4,
        to = ((y + row) * width + x) * 4;
      from.copy(data, to, line, line + w * 4);
      for (let i = 1; i <= edge; i++) {
        from.copy(data, to - i * 4, line, line + 4);
        from.copy(data, to + (w + i - 1) * 4, line + (w - 1) * 4, line + w * 4);
      }
    }
  });
  return png(data, { raw: { width, height, channels: 4 } });
}

// sprites: [{ name, svg, size, pivot, slice }]; gives [path, key in the store] of the atlas's files.
async function atlas(name, sprites) {
  const drawings = [...new Set(sprites.map(s => s.svg))],
    sizes = drawings.map(svg => /width="(\d+)" height="(\d+)"/.exec(svg).slice(1).map(Number)),
    isLarge = ([w, h]) => w + GAP > SIDE || h + GAP > SIDE;
  const small = sizes.flatMap((s, i) => (isLarge(s) ? [] : [i])),
    { places, pages } = shelves(small.map(i => sizes[i]), SIDE, SIDE, GAP);
  const at = new Map(small.map((i, k) => [drawings[i], [places[k][0], places[k][1] + GAP / 2, places[k][2] + GAP / 2, ...sizes[i]]]));
  const large = drawings.filter((_, i) => isLarge(sizes[i]));
  large.forEach((svg, i) => at.set(svg, [pages.length + i, 0, 0, ...sizes[drawings.indexOf(svg)]]));

  const files = await each([...pages, ...large], async (space, n) => {
    if (typeof space === 'string') return draw(space);
    const here = [...at].filter(([, [on]]) => on === n).map(([svg, [, x, y, w, h]]) => ({ svg, x, y, w, h }));
    return store.stored(store.hash('page', JSON.stringify([space, here])), () => page(space, here));
  });
  const rows = sprites.map(({ name: sprite, svg, size, slice, pivot }) => {
    const [on, ...place] = at.get(svg);
    return [sprite.split('/').pop(), { page: on, at: place, size, pivot, ...(slice && { slice }) }];
  });
  const about = { pages: files.map((_, i) => `${name}_${i}.png`), sprites: Object.fromEntries(rows) };
  return [[`atlas/${name}.json`, store.keep(JSON.stringify(about))], ...files.map((key, i) => [`atlas/${name}_${i}.png`, key])];
}

module.exports = { atlas };
