'use strict';
// Packs the sprites of an atlas on pages.
const { draw, drawWithPalette, pixels, visibleBounds, png, forEachParallel } = require('./render');
const store = require('./store');
const place = require('./place');
const { addDone } = require('./progress');

const PAGE_WIDTH = 2048;
const PAGE_HEIGHT = 512; // Larger pages would take longer than a frame to upload.
const GAP = 4; // two pixels around each sprite, filled with the colours of its edge
// Sprites with more pixels have a page of their own, which is only in memory while it is visible.
const MAX_SHARED = 100000;

const sizeOf = svg => /width="(\d+)" height="(\d+)"/.exec(svg).slice(1).map(Number);

async function drawPage([width, height], sprites) {
  const data = Buffer.alloc(width * height * 4);
  const edge = GAP / 2;
  await forEachParallel(sprites, async ({ svg, cut: [left, top], at: [x, y, w, h] }) => {
    const from = await pixels(store.read(await draw(svg)));
    const stride = sizeOf(svg)[0];
    for (let row = -edge; row < h + edge; row++) {
      const line = ((top + Math.min(h - 1, Math.max(0, row))) * stride + left) * 4;
      const to = ((y + row) * width + x) * 4;
      from.copy(data, to, line, line + w * 4);
      for (let i = 1; i <= edge; i++) {
        from.copy(data, to - i * 4, line, line + 4);
        from.copy(data, to + (w + i - 1) * 4, line + (w - 1) * 4, line + w * 4);
      }
    }
  });
  return png(data, { raw: { width, height, channels: 4 } });
}

// Cuts the transparent margins of sprites with a pivot. Returns [x, y, w, h] of the remaining part.
async function visiblePart(svg, pivot) {
  const [w, h] = sizeOf(svg);
  if (!pivot) return [0, 0, w, h];
  const find = async () =>
    JSON.stringify(visibleBounds(await pixels(store.read(await draw(svg))), w, 0, 0, w, h));
  const [left, top, right, bottom] = JSON.parse(store.read(await store.ensure(store.hash('cut', svg), find)));
  return [left, top, right - left, bottom - top];
}

function spriteRecord({ svg, size, pivot, slice }, page, at, [left, top, w, h]) {
  if (!pivot) return { page, at, size, ...(slice && { slice }) };
  const units = size[0] / sizeOf(svg)[0];
  return { page, at, size: [w * units, h * units], pivot: [pivot[0] - left * units, pivot[1] - top * units] };
}

// sprites: [{ name, svg, size, pivot, slice, lean, alone }], where `alone` ones get a page of their own and
// `lean` ones 256 colours. Returns [path, key in the store] of the atlas's files.
async function atlas(name, sprites) {
  const all = [...new Map(sprites.map(s => [s.svg, s])).values()];
  const drawings = await forEachParallel(all, async ({ svg, pivot, lean, alone }) => ({
    svg,
    lean,
    alone,
    cut: await visiblePart(svg, pivot),
  }));
  const isLarge = ({ cut, lean }) => lean || Math.max(cut[2], cut[3]) + GAP > PAGE_WIDTH;
  const large = drawings.filter(isLarge);
  const isAlone = ({ alone, cut }) => alone || cut[2] * cut[3] > MAX_SHARED;
  const [alone, shared] = [true, false].map(wanted =>
    drawings.filter(d => !isLarge(d) && !!isAlone(d) === wanted),
  );
  const small = [...shared, ...alone];
  const { places, pages } = place(
    shared.map(d => d.cut.slice(2)),
    PAGE_WIDTH,
    PAGE_HEIGHT,
    GAP,
  );
  alone.forEach(d => places.push([pages.push(d.cut.slice(2).map(side => side + GAP)) - 1, 0, 0]));
  small.forEach((d, i) =>
    Object.assign(d, {
      page: places[i][0],
      at: [places[i][1] + GAP / 2, places[i][2] + GAP / 2, ...d.cut.slice(2)],
    }),
  );
  large.forEach((d, i) => Object.assign(d, { page: pages.length + i, at: d.cut }));

  const drawn = await forEachParallel(pages, async (size, n) => {
    const here = small.filter(d => d.page === n);
    const key = await store.ensure(store.hash('page', JSON.stringify([size, here])), () =>
      drawPage(size, here),
    );
    addDone(here.length);
    return key;
  });
  const whole = await forEachParallel(large, async ({ lean, svg }) => {
    const key = await (lean ? drawWithPalette : draw)(svg);
    addDone();
    return key;
  });
  const files = [...drawn, ...whole];
  const found = new Map(drawings.map(d => [d.svg, d]));
  const rows = sprites.map(s => {
    const { page: on, at, cut } = found.get(s.svg);
    return [s.name.split('/').pop(), spriteRecord(s, on, at, cut)];
  });
  const about = { pages: files.map((_, i) => `${name}_${i}.png`), sprites: Object.fromEntries(rows) };
  return [
    [`atlas/${name}.json`, store.writeContent(JSON.stringify(about))],
    ...files.map((key, i) => [`atlas/${name}_${i}.png`, key]),
  ];
}

module.exports = { atlas };
