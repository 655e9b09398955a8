'use strict';
// Turns SVG into pixels, on all cores.
const os = require('os');
process.env.UV_THREADPOOL_SIZE = String(os.cpus().length); // read when the first picture is drawn
const sharp = require('sharp');
const store = require('./store');

sharp.concurrency(1);
sharp.cache(false);

// Gradients are numbered as they are first used anywhere. Counted anew for each picture, the
// numbers don't change with the company that it is drawn in.
function plain(svg) {
  const ids = new Map();
  return quick(svg).replace(/(?<=id="|url\(#)d\d+(?=["()])/g, id => {
    if (!ids.has(id)) ids.set(id, 'd' + ids.size);
    return ids.get(id);
  });
}

// A shape with "opacity" is drawn on a layer of its own, as large as the whole picture. Where it has
// only a filling or only a line, the opacity of that looks the same and takes no time.
function quick(svg) {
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
// In one go, because the palette is found in several passes.
async function lean(svg) {
  const { data, info } = await sharp(Buffer.from(svg), options).raw().toBuffer({ resolveWithObject: true });
  return sharp(data, { ...options, raw: info })
    .png({ compressionLevel: 9, palette: true })
    .toBuffer();
}

// Gives the key of the PNG in the store.
const draw = svg =>
  store.stored(store.hash('picture', sharp.versions.rsvg, svg), () => png(Buffer.from(svg)));
// The same with 256 colours: half the size, and read in half the time.
const drawLean = svg => store.stored(store.hash('lean', sharp.versions.rsvg, svg), () => lean(svg));

// From a PNG, or from SVG.
const pixels = data => sharp(data, options).ensureAlpha().raw().toBuffer();

// What is not transparent within a part of a picture: [left, top, right, bottom] in that part, right 0 for nothing.
function extent(data, width, x0, y0, w, h) {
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

// Runs `work` for each of the list, a few more at a time than there are cores.
async function each(list, work) {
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

module.exports = { plain, draw, drawLean, pixels, extent, png, each, version: sharp.versions.vips };
