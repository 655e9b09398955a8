'use strict';
// All pictures of the city: buildings in four stages, their icons, plots, scaffolds, mist over closed land,
// and the background.
const buildings = require('./buildings');
const { places, SAMPLE } = require('./places');
const streets = require('./streets');
const { ground, SIZE, BORDER } = require('./ground');
const { emptyPlot, scaffold, mist, greatCrystal } = require('./sites');
const { dragon } = require('./props');
const { drawParts, svg } = require('./draw');
const { C } = require('./palette');

const PIXELS_PER_UNIT = 2; // pixels for each city unit, since players can zoom in 1.8 times
const STAGES = [1, 2, 3, 4];
const codes = Object.keys(buildings).map(Number);
// The dragon on the nest is a separate figure in the game, since its colour depends on the dragon on guard. It
// is drawn here for icons and the composed view.
const DRAGONS = { red: C.red, blue: C.blue, yellow: '#e0a93c', green: '#6aa84f', purple: C.violet };
const NEST = 40100110;
const PERCH = [
  [0, 0],
  [-2, -80],
  [-2, -86],
  [-2, -91],
];
const guardDragon = (colour, s = 3) => drawParts([dragon(0, 0, 0, [0.9, 1.05, 1.2, 1.35][s - 1], colour)]);
const scene = (code, s, sunny) =>
  buildings[code].draw(s, sunny) +
  (code === NEST && s > 1 ? group(...PERCH[s - 1], guardDragon(DRAGONS.red, s)) : '');
const group = (x, y, body, k = 1) =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) scale(${k})">${body}</g>`;

// The game places scaffolds beside the centre of their place; `nudge` makes up for that.
const SITES = {
  'kingdom/plot_empty': { body: () => emptyPlot(108), side: 116, up: 60, down: 64 },
  'kingdom/build_type01_1': { body: () => scaffold(96, 96, 62), side: 116, up: 90, down: 70 },
  'kingdom/build_type01_2': { body: () => scaffold(96, 96, 62, false), side: 116, up: 130, down: 20 },
  'kingdom/build_type02': { body: () => scaffold(122, 122, 84), side: 142, up: 110, down: 84 },
  'kingdom/build_type03': {
    body: () => scaffold(212, 212, 118),
    side: 232,
    up: 150,
    down: 130,
    nudge: [0, 26],
  },
  'kingdom/build_type04': { body: () => scaffold(196, 40, 66), side: 136, up: 140, down: 80 },
  'kingdom/build_type05': {
    body: () => scaffold(58, 58, 112),
    side: 80,
    up: 146,
    down: 52,
    nudge: [-17.7, -13.5],
  },
  'building/object_crystal': { body: greatCrystal, side: 56, up: 90, down: 34 },
  ...Object.fromEntries(
    Object.entries(DRAGONS).map(([name, colour]) => [
      `building/drago_${name}`,
      { body: () => guardDragon(colour), side: 70, up: 98, down: 14 },
    ]),
  ),
};

// `size` and `pivot` (the point that lies on the place) are in city units. The game shows bubbles `top` above
// the pivot.
function sprite(name, body, { side, up, down, nudge = [0, 0], top }) {
  const [x, y, w, h] = [-side, -up, 2 * side, up + down].map(Math.round);
  return {
    name,
    size: [w, h],
    pivot: [nudge[0] - x, nudge[1] - y],
    ...(top && { top: Math.round(top) }),
    svg: () => svg(x, y, w, h, body(), PIXELS_PER_UNIT),
    alone: true,
  };
}

function building(code) {
  const b = buildings[code];
  const all = STAGES.map(s => b.reach(s));
  const most = k => Math.max(...all.map(r => r[k]));
  const box = { side: most('side'), up: most('up'), down: most('down') };
  const r = b.reach(3, false); // an icon has no shadow, and so fills its frame
  if (code === NEST) r.up += 80; // room for the dragon
  const k = 96 / Math.max(r.side, (r.up + r.down) / 2);
  const icon = () => group(0, 100 - r.down * k - (200 - (r.up + r.down) * k) / 2, scene(code, 3, false), k);
  return [
    ...STAGES.map(s => sprite(`kingdom/${code}_${s}`, () => b.draw(s), { ...box, top: all[s - 1].up })),
    sprite(`kingdom/${code}`, () => b.draw(2), { ...box, top: all[1].up }),
    { name: `Icon/icon_build/icon_${code}`, svg: () => svg(-100, -100, 200, 200, icon(), PIXELS_PER_UNIT) },
  ];
}

const lockMists = [1, 2, 3].map(zone => ({ zone, ...mist(zone) }));

// The background is split into nine pictures, row by row: uploading it to the graphics card at once would stop
// the game for a moment.
function groundPieces() {
  const side = (SIZE + 2 * BORDER) / 3;
  const all = ground();
  return Array.from({ length: 9 }, (_, i) => ({
    name: `kingdom/ground_${i}`,
    lean: true,
    alone: true,
    svg: () => svg((i % 3) * side, Math.floor(i / 3) * side, side, side, all),
  }));
}

const pictures = [
  ...codes.flatMap(building),
  ...Object.entries(SITES).map(([name, s]) => sprite(name, s.body, s)),
  ...lockMists.map(m =>
    sprite(`kingdom/lock_${m.zone}`, () => group(-m.x, -m.y, m.svg), { side: 330, up: 240, down: 240 }),
  ),
  ...groundPieces(),
  { name: 'view/city', svg: () => cityPicture() },
];

// Content of data/city.json, which README.md describes.
const layout = () => ({
  locks: lockMists.map(({ zone, x, y }) => ({ zone, x, y })),
  perch: STAGES.map(s => ({
    stage: s,
    x: PERCH[s - 1][0],
    y: PERCH[s - 1][1],
    scale: [0.9, 1.05, 1.2, 1.35][s - 1],
  })),
  ...streets.layout,
  top: Object.fromEntries(pictures.filter(p => p.top).map(p => [p.name.split('/').pop(), p.top])),
});

// The composed view of a city in a late stage of the game.
function cityPicture(zoom = 0.95, x = 1024, y = 1000) {
  const grown = { 1: 4, 2: 3, 3: 3, 4: 3, 5: 3, 6: 3, 7: 3, 8: 3, 9: 3, 10: 3 };
  const w = 1920 / zoom;
  const h = 1080 / zoom;
  const body =
    ground() +
    places
      .map(p => {
        const code = p.building || 40100000 + SAMPLE[p.code];
        const stage = grown[p.code] || [2, 3, 2, 3, 4, 4][p.code % 6];
        return group(p.at[0] + BORDER, p.at[1] + BORDER, p.code > 1000 ? greatCrystal() : scene(code, stage));
      })
      .join('');
  return svg(x + BORDER - w / 2, y + BORDER - h / 2, w, h, body, zoom);
}

module.exports = pictures;
module.exports.layout = layout;
