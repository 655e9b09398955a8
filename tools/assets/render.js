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
  return svg.replace(/(?<=id="|#)d\d+(?=["()])/g, id => {
    if (!ids.has(id)) ids.set(id, 'd' + ids.size);
    return ids.get(id);
  });
}

const options = { unlimited: true, limitInputPixels: false };
const png = (data, more) => sharp(data, { ...options, ...more }).ensureAlpha().png({ compressionLevel: 9, adaptiveFiltering: true }).toBuffer();

// Gives the key of the PNG in the store.
const draw = svg => store.stored(store.hash('picture', sharp.versions.rsvg, svg), () => png(Buffer.from(svg)));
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

module.exports = { plain, draw, pixels, extent, png, each, version: sharp.versions.vips };
