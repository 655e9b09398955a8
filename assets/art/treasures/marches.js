// Targets of marches: monsters on a round badge, and the drawn map of the world.
const { C, T, fillEllipse, sphereGradient, define, stops, place, clip, random } = require('./draw');
const D = require('./draw');
const nature = require('../world/nature');
const { monsters } = require('./troops');

// --- Badges: the face reaches over the upper edge
const rim = define(
  'march-rim',
  id =>
    `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops([
      [0, '#ffe08a'],
      [0.35, '#d9a43a'],
      [0.7, '#a86f1f'],
      [1, '#8a5a14'],
    ])}</linearGradient>`,
);
const ground = {
  1: ['#5b2636', '#8a3c48', '#c47a6c'],
  2: ['#3a2a5c', '#6a4a9c', '#a98ad6'],
  0: ['#2a2536', '#4a4158', '#84789a'],
};
const disc = 'M-33 2A33 33 0 0 0 33 2V-60H-33Z';

function monsterBadge(draw, tones) {
  const round = (r, fill, y = 0) => fillEllipse(0, y, r, r, fill);
  return (
    round(40, '#0b0710', 2.5) +
    round(41, C.ink) +
    round(39, rim) +
    round(34.4, '#2a170c') +
    round(33, sphereGradient(tones)) +
    clip(disc, place(0, 1, draw(), 0.8))
  );
}

// Event monsters look like those of the ordinary world.
const monsterByCode = {
  ...Object.fromEntries(
    [20200100, 20200101, 20200102, 20200103, 20200104, 20200105].map(code => [code, code]),
  ),
  ...Object.fromEntries([1, 2, 3, 4, 5, 6, 7].map(i => [20200200 + i, 20200200 + i])),
  ...Object.fromEntries(
    [0, 1, 2].flatMap(i => [
      [20700405 + i, 20200101 + i],
      [20800401 + i, 20200101 + i],
    ]),
  ),
  ...Object.fromEntries(
    [1, 2, 3, 4, 5].flatMap(i => [
      [20700500 + i, 20200200 + i],
      [20800500 + i, 20200200 + i],
    ]),
  ),
  20700506: 20700506,
};

// --- Old map of the world, with 4 units for each cell
// It consists of three layers that repeat without a seam. They have different sizes, so the repetition doesn't
// show.
const SHEETS = { ground: 1024, hills: 860, woods: 1180 };
const repeatAtEdges = (side, x, y, reach, s) =>
  [-1, 0, 1]
    .flatMap(i => [-1, 0, 1].map(j => [x + i * side, y + j * side]))
    .filter(([a, b]) => a > -reach && a < side + reach && b > -reach && b < side + reach)
    .map(([a, b]) => place(a, b, s))
    .join('');

function groundSheet() {
  const side = SHEETS.ground;
  const r = random(7);
  const sheet = ['#e6d3a2', '#efdfb4'];
  const brown = '#a5804a';
  let s = `<path class="s" d="M0 0H${side}V${side}H0Z" fill="${sheet[1]}"/>`;
  for (let i = 0; i < 46; i++)
    s += repeatAtEdges(
      side,
      r() * side,
      r() * side,
      200,
      fillEllipse(0, 0, 60 + r() * 110, 40 + r() * 70, D.glowGradient(i % 3 ? '#b9cf7c' : sheet[0], 0.55)),
    );
  let grid = '';
  for (let i = 0; i <= side; i += 128) grid += `M${i} 0V${side}M0 ${i}H${side}`;
  s += `<path class="s" d="${grid}" fill="none" stroke="${
    brown
  }" stroke-width="1.6" stroke-opacity=".45" stroke-dasharray="8 8"/>`;
  const wave = x => (2 * Math.PI * x) / side;
  const point = x =>
    560 + 74 * Math.sin(wave(x) + 0.6) + 34 * Math.sin(2 * wave(x) + 2) + 16 * Math.sin(5 * wave(x));
  const line = [...Array(133)].map((_, i) => `${(i - 2) * 8} ${D.num(point((i - 2) * 8))}`).join('L');
  return (
    s +
    D.strokePath(`M${line}`, brown, 17, 0.75) +
    D.strokePath(`M${line}`, '#7fc0d4', 12) +
    D.strokePath(`M${line}`, '#b4e0e6', 4, 0.8)
  );
}

// Places drawings in groups: [x, y, count, width of the group, function that draws one].
function scatter(side, seed, groups) {
  const r = random(seed);
  const all = [];
  for (const [x, y, k, wide, make] of groups)
    for (let i = 0; i < k; i++)
      all.push([x * side + (r() - 0.5) * wide * 1.5, y * side + (r() - 0.5) * wide * 0.7, make(i)]);
  return all
    .sort((a, b) => a[1] - b[1])
    .map(([x, y, t]) => repeatAtEdges(side, x, y, 60, t))
    .join('');
}
const lake = (x, y, a) =>
  repeatAtEdges(
    SHEETS.hills,
    x,
    y,
    90,
    D.fillPath(D.blobPath(0, 0, a + 4, a * 0.6 + 4, random(a), 0.2), '#a5804a', 0.8) +
      D.fillPath(D.blobPath(0, 0, a, a * 0.6, random(a), 0.2), '#7fc0d4') +
      D.fillPath(D.blobPath(-4, -4, a * 0.6, a * 0.32, random(a), 0.2), '#b4e0e6', 0.8),
  );
const hill = i => place(0, 0, nature.hill(60, 56, C.grass, i + 2), 0.62);
const rock = () => place(0, 0, nature.rock(0.6));
const wood = i => place(0, 0, i % 4 ? nature.pine(60) : nature.tree(56, C.leaf, i), 0.56);
const hillSheet = () =>
  lake(600, 640, 52) +
  scatter(SHEETS.hills, 11, [
    [0.2, 0.24, 7, 170, hill],
    [0.64, 0.42, 4, 110, hill],
    [0.9, 0.9, 5, 130, hill],
    [0.42, 0.7, 3, 60, rock],
  ]);
const woodSheet = () =>
  scatter(SHEETS.woods, 5, [
    [0.12, 0.16, 20, 150, wood],
    [0.47, 0.3, 13, 110, wood],
    [0.84, 0.12, 16, 140, wood],
    [0.26, 0.58, 15, 130, wood],
    [0.7, 0.62, 22, 170, wood],
    [0.05, 0.86, 11, 100, wood],
    [0.48, 0.9, 14, 120, wood],
    [0.93, 0.42, 3, 70, rock],
  ]);

const rows = [
  ...Object.entries(monsterByCode).map(([code, look]) => [
    `Icon/icon100_march_${code}`,
    () => monsterBadge(monsters[look], ground[look === 20700506 ? 0 : Math.floor(look / 100) % 1000]),
    { size: 100 },
  ]),
  ...[
    ['', groundSheet, SHEETS.ground],
    ['_hills', hillSheet, SHEETS.hills],
    ['_woods', woodSheet, SHEETS.woods],
  ].map(([name, draw, side]) => [
    'img/worldmap/bg_world' + name,
    draw,
    { box: [0, 0, side, side], size: side },
  ]),
];
module.exports = { rows };
