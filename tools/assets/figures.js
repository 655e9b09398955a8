'use strict';
// Packs the drawings of each animated figure on pictures, and writes where each one is.
const path = require('path');
const D = require('../../assets/art/world/draw');
const { defsFor } = require('../../assets/art/city/palette');
const { normalize, draw, pixels, visibleBounds, forEachParallel } = require('./render');
const store = require('./store');
const place = require('./place');
const progress = require('./progress');

const GAP = 2; // pixels between two drawings, so that filtering doesn't mix them

// Adds the gradients of both sets of shapes that a figure may use.
const svg = (w, h, body) => normalize(D.picture(w, h, defsFor(body) + body));
const viewport = (x, y, w, h, box, drawing) =>
  `<svg x="${x}" y="${y}" width="${w}" height="${h}" viewBox="${box.join(' ')}">${drawing}</svg>`;

// Measures the extent of each drawing around its joint: [left, top, right, bottom].
async function measure(drawings, reach) {
  const k = Math.min(0.5, 360 / reach);
  const cell = Math.ceil(reach * 2 * k);
  const columns = Math.ceil(Math.sqrt(drawings.length));
  const width = columns * cell;
  const corner = i => [(i % columns) * cell, Math.floor(i / columns) * cell];
  const body = drawings
    .map((d, i) => viewport(...corner(i), cell, cell, [-reach, -reach, cell / k, cell / k], d))
    .join('');
  const sheet = svg(width, Math.ceil(drawings.length / columns) * cell, body);
  const find = async () => {
    const data = await pixels(Buffer.from(sheet));
    return JSON.stringify(drawings.map((_, i) => visibleBounds(data, width, ...corner(i), cell, cell)));
  };
  const boxes = JSON.parse(store.read(await store.ensure(store.hash('extent', sheet), find)));
  return boxes.map(box => (box[2] ? box.map((v, j) => v / k - reach + (j < 2 ? -1 : 1)) : [0, 0, 1, 1]));
}

// Packs the drawings on one page, whose width wastes the least space.
function packOnePage(sizes) {
  const widest = Math.max(...sizes.map(s => s[0])) + GAP;
  const area = sizes.reduce((sum, [w, h]) => sum + (w + GAP) * (h + GAP), 0);
  const tries = [1, 1.15, 1.3, 1.5, 1.75, 2].map(f =>
    place(sizes, Math.max(widest, Math.ceil(Math.sqrt(area) * f)), Infinity, GAP),
  );
  return tries.sort((a, b) => a.pages[0][0] * a.pages[0][1] - b.pages[0][0] * b.pages[0][1])[0];
}

// Splits a picture that would take longer than a frame to upload: each large drawing gets its own.
const MAX_PIXELS = 1.5e6; // pixels
const MIN_SEPARATE = 3e5;
const isLarge = ({ pages: [[w, h]] }) => w * h > MAX_PIXELS;
function packPages(sizes) {
  const whole = packOnePage(sizes);
  if (!isLarge(whole)) return whole;
  const alone = sizes.map(([w, h]) => w * h > MIN_SEPARATE);
  const small = sizes.filter((_, i) => !alone[i]);
  const together = small.length ? packOnePage(small) : { places: [], pages: [[0, 0]] };
  const { places, pages } = isLarge(together) ? place(small, 2048, 512, GAP) : together;
  if (!small.length) pages.pop();
  return {
    places: sizes.map((size, i) => (alone[i] ? [pages.push(size) - 1, 0, 0] : places.shift())),
    pages,
  };
}

// Draws a figure's pictures. `art` has an SVG around its joint for each name. Returns the files and the
// figure's description of them.
async function drawFigure(name, art, { scale = 2, reach = 200 } = {}) {
  const drawings = [...new Set(Object.values(art))];
  const boxes = await measure(drawings, reach);
  const sizes = boxes.map(b => [Math.ceil((b[2] - b[0]) * scale), Math.ceil((b[3] - b[1]) * scale)]);
  const { places, pages } = packPages(sizes);
  const part = (d, i) => {
    const [w, h] = sizes[i];
    return viewport(places[i][1], places[i][2], w, h, [boxes[i][0], boxes[i][1], w / scale, h / scale], d);
  };
  const keys = [];
  for (const [page, size] of pages.entries())
    keys.push(
      await draw(svg(...size, drawings.map((d, i) => (places[i][0] === page ? part(d, i) : '')).join(''))),
    );
  const region = d => {
    const i = drawings.indexOf(d);
    return [
      places[i][1],
      places[i][2],
      ...sizes[i],
      D.num(-boxes[i][0] * scale),
      D.num(-boxes[i][1] * scale),
      ...(places[i][0] ? [places[i][0]] : []),
    ];
  };
  const regions = Object.fromEntries(Object.entries(art).map(([part, d]) => [part, region(d)]));
  const images = keys.map((_, i) => `${name}${i ? '_' + i : ''}.png`);
  const only = list => (list.length > 1 ? list : list[0]);
  return {
    files: images.map((image, i) => [image, keys[i]]),
    about: { image: only(images), size: only(pages), scale, regions },
  };
}

// list: [{ name: 'folder/name', make }]. Returns [path, key in the store] of all files.
async function figures(list) {
  // names of figures by their animation: later ones with the same animation refer to the first
  const known = new Map();
  const same = new Map(); // figures that are only another name for one
  const all = list.flatMap(({ name, make }) => {
    const folder = path.dirname(name);
    const figure = make();
    if (figure.like) {
      same.set(name, `${folder}/${figure.like}`);
      return [];
    }
    const { prefix, ...rest } = figure.data();
    const key = folder + JSON.stringify(rest);
    const twin = known.get(key);
    if (!twin) known.set(key, path.basename(name));
    return {
      name,
      art: figure.art,
      options: figure.options,
      about: { ...(prefix && { prefix }), ...(twin ? { like: twin } : rest) },
    };
  });
  progress.addExpected(all.length);
  const drawn = await forEachParallel(all, async ({ name, art, options, about }) => {
    const { files, about: where } = await drawFigure(path.basename(name), art, options);
    progress.addDone();
    return [name, store.writeContent(JSON.stringify({ ...where, ...about })), files];
  });
  const descriptions = new Map(drawn);
  return [
    ...drawn.flatMap(([name, json, files]) => [
      [`figures/${name}.json`, json],
      ...files.map(([image, key]) => [`figures/${path.dirname(name)}/${image}`, key]),
    ]),
    ...[...same].map(([name, other]) => [`figures/${name}.json`, descriptions.get(other)]),
  ];
}

module.exports = { figures };
