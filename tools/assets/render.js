'use strict';
// Renders SVG, on all cores.
const os = require('os');
process.env.UV_THREADPOOL_SIZE = String(os.cpus().length); // read when the first picture is rendered
const sharp = require('sharp');
const store = require('./store');

sharp.concurrency(1);
sharp.cache(false);

// Renumbers the gradients of a picture. Their ids count up over all pictures, so that they would change with
// the order of drawing, and the cache would miss.
function normalize(svg) {
  const ids = new Map();
  return simplifyOpacity(svg).replace(/(?<=id="|url\(#)d\d+(?=["()])/g, id => {
    if (!ids.has(id)) ids.set(id, 'd' + ids.size);
    return ids.get(id);
  });
}

// Rendering a shape with "opacity" needs a layer as large as the picture. Replaces it by fill-opacity or
// stroke-opacity where the shape has only one of both, which looks the same.
function simplifyOpacity(svg) {
  return svg.replace(/<(?:path|rect|ellipse|circle)\b[^>]* opacity="[^>]*>/g, shape => {
    const line = / stroke="(?!none)/.test(shape);
    const filled = !/ fill="none"/.test(shape);
    if (line === filled || /(fill|stroke)-opacity/.test(shape)) return shape;
    return shape.replace(' opacity="', filled ? ' fill-opacity="' : ' stroke-opacity="');
  });
}

const options = { unlimited: true, limitInputPixels: false };
const png = (data, more) =>
  sharp(data, { ...options, ...more })
    .ensureAlpha()
    .png({ compressionLevel: 7, adaptiveFiltering: true })
    .toBuffer();
// Decodes the SVG first, since choosing the palette takes several passes.
async function paletteImage(svg) {
  const { data, info } = await sharp(Buffer.from(svg), options).raw().toBuffer({ resolveWithObject: true });
  return sharp(data, { ...options, raw: info })
    .png({ compressionLevel: 9, palette: true })
    .toBuffer();
}

// Renders an SVG as a PNG. Returns its key in the store.
const draw = svg =>
  store.ensure(store.hash('picture', sharp.versions.rsvg, svg), () => png(Buffer.from(svg)));
// Renders an SVG with 256 colours, which takes half the space and time to load.
const drawWithPalette = svg =>
  store.ensure(store.hash('lean', sharp.versions.rsvg, svg), () => paletteImage(svg));

// Pixels of a PNG or SVG
const pixels = data => sharp(data, options).ensureAlpha().raw().toBuffer();

// Bounds of the visible pixels within a part of a picture: [left, top, right, bottom] relative to it, with
// right 0 when there are none
function visibleBounds(data, width, x0, y0, w, h) {
  const box = [w, h, 0, 0];
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x++) {
      if (data[((y0 + y) * width + x0 + x) * 4 + 3] < 2) continue;
      if (x < box[0]) box[0] = x;
      if (y < box[1]) box[1] = y;
      if (x >= box[2]) box[2] = x + 1;
      if (y >= box[3]) box[3] = y + 1;
    }
  return box;
}

// Runs `work` for each element, with slightly more in parallel than there are cores.
async function forEachParallel(list, work) {
  const results = [];
  let next = 0;
  const lane = async () => {
    while (next < list.length) {
      const i = next++;
      results[i] = await work(list[i], i);
    }
  };
  await Promise.all(Array.from({ length: os.cpus().length + 2 }, lane));
  return results;
}

module.exports = {
  normalize,
  draw,
  drawWithPalette,
  pixels,
  visibleBounds,
  png,
  forEachParallel,
  version: sharp.versions.vips,
};
