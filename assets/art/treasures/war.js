// Pictures of the war of continents: the battlefield at dusk, the map of its world, the throne.
const D = require('./draw');
const mapFigures = require('../world/figures');
const nature = require('../world/nature');
const { objects } = require('../world/objects');
const { symbol } = require('./icons');
const places = require('../../../server/data/war_places.json');
const {
  T,
  C,
  num,
  path,
  fillPath,
  strokePath,
  outlinedStroke,
  diagonalGradient,
  sphereGradient,
  glowGradient,
  place,
  fillEllipse,
  ellipse,
  define,
  stops,
  outline,
  random,
  mix,
} = D;

const mapObjects = Object.fromEntries(objects.map(o => [o.name, o.make]));
const verticalStops = (...list) =>
  define(
    'fall' + list.join(),
    id => `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops(list)}</linearGradient>`,
  );
const rect = (x, y, w, h, fill, a = 1) => fillPath(`M${x} ${y}h${w}v${h}h${-w}Z`, fill, a);

// Continents by their number: [symbol, colour of the banner]
const continents = [
  ['eagle-emblem', T.sapphire],
  ['lion', T.ruby],
  ['stag-head', T.emerald],
  ['sea-dragon', T.teal],
  ['griffin-symbol', T.amethyst],
  ['bull-horns', T.amber],
  ['wolf-head', T.night],
  ['horse-head', T.rose],
];

// A banner on its pole, which stands on 0, 0.
function standard(i, height = 330) {
  const [sign, c] = continents[i];
  const y = 16 - height;
  const cloth = `M-50 ${y}H50V${y + 190}L25 ${y + 176}L0 ${y + 216}L-25 ${y + 176}L-50 ${y + 190}Z`;
  return (
    fillEllipse(0, 0, 46, 10, '#0b0612', 0.45) +
    outline(
      outlinedStroke(`M0 0V${y - 22}`, C.wood[1], 7) +
        path(`M0 ${y - 52}L13 ${y - 28}L0 ${y - 14}L-13 ${y - 28}Z`, sphereGradient(T.gold)) +
        outlinedStroke(`M-60 ${y}H60`, C.wood[2], 7) +
        ellipse(-62, y, 8, 8, sphereGradient(T.gold)) +
        ellipse(62, y, 8, 8, sphereGradient(T.gold)) +
        path(cloth, diagonalGradient(mix(c[1], c[2], 0.35), c[1], c[0])),
      2.4,
    ) +
    strokePath(
      `M-41 ${y + 10}V${y + 176}L-25 ${y + 163}L0 ${y + 200}L25 ${y + 163}L41 ${y + 176}V${y + 10}Z`,
      T.gold[2],
      3.4,
      0.9,
    ) +
    fillPath(`M-46 ${y + 5}H46V${y + 22}Q0 ${y + 40} -46 ${y + 22}Z`, '#ffffff', 0.16) +
    fillPath(
      `M14 ${y + 5}Q30 ${y + 90} 12 ${y + 190}L25 ${y + 176}L47 ${y + 186}V${y + 5}Z`,
      '#120818',
      0.2,
    ) +
    symbol(sign, '#ffe7a6', 78, 0, y + 88, 34)
  );
}

// The sun has set, so clouds are lit from below.
const puff = (x, y, k, seed) => {
  const r = random(seed);
  const all = [...Array(9)].map((_, i) => [
    (i - 4) * 58 + r() * 22,
    -Math.sin(((i + 0.5) / 9) * Math.PI) * 36 - r() * 14,
    30 + Math.sin(((i + 0.5) / 9) * Math.PI) * 34 + r() * 8,
  ]);
  const cloudLayer = (dx, dy, s, c, a) =>
    fillPath(all.map(([a, b, w]) => D.ellipsePath(a + dx, b + dy, w * s, w * s * 0.55)).join(''), c, a);
  return place(
    x,
    y,
    cloudLayer(0, 8, 1, '#ffb48a', 0.5) +
      cloudLayer(0, 0, 0.98, '#b06a9c', 0.85) +
      cloudLayer(-4, -7, 0.86, '#8a5596', 0.8),
    k,
  );
};
const ridge = (y, heights, fill, a = 1) => {
  const step = 2400 / (heights.length - 1);
  return fillPath(
    `M0 1080V${y - heights[0]}` +
      heights
        .slice(1)
        .map(
          (h, i) =>
            `L${num((i + 0.5) * step)} ${num(y - (heights[i] + h) / 2 + (i % 2 ? 16 : -14))}L${num((i + 1) * step)} ${y - h}`,
        )
        .join('') +
      'V1080Z',
    fill,
    a,
  );
};

// Rows of soldiers that face right, at most 300 wide.
function soldiers(kinds, seed) {
  const r = random(seed);
  const list = [];
  kinds.forEach((kind, j) =>
    [0, 1, 2].forEach(k => list.push([k * 22 - j * 92 + r() * 10, k * 36 + r() * 8, kind, r()])),
  );
  return list
    .sort((a, b) => a[1] - b[1])
    .map(([x, y, kind, t]) =>
      place(
        x,
        y,
        fillEllipse(0, 2, 24, 8, '#0b0612', 0.35) +
          mapFigures.figureAt(mapFigures.figure(kind), 'walk', t, 90),
        1.18,
      ),
    )
    .join('');
}

function battlefield() {
  const r = random(12);
  const sun = [1200, 470];
  let s = rect(
    0,
    0,
    2400,
    1080,
    verticalStops(
      [0, '#1a1238'],
      [0.16, '#3a2362'],
      [0.32, '#7c3d80'],
      [0.44, '#d8676c'],
      [0.52, '#ffb066'],
      [0.6, '#ffe2a0'],
    ),
  );
  for (let i = 0; i < 90; i++)
    s += fillEllipse(r() * 2400, r() * r() * 330, 1 + r() * 2.4, 1 + r() * 2.4, '#fff3d8', 0.35 + r() * 0.6);
  s +=
    fillEllipse(...sun, 900, 620, glowGradient('#ffcf7a', 0.9)) +
    fillEllipse(...sun, 420, 330, glowGradient('#fff4c8', 1));
  for (let i = 0; i < 17; i++) {
    const a = ((i - 8) * 11.5 * Math.PI) / 180;
    const w = 0.05;
    s += fillPath(
      `M${sun[0]} ${sun[1]}L${num(sun[0] + Math.sin(a - w) * 1500)} ${num(sun[1] - Math.cos(a - w) * 1500)}L${num(
        sun[0] + Math.sin(a + w) * 1500,
      )} ${num(sun[1] - Math.cos(a + w) * 1500)}Z`,
      define(
        'warray',
        id =>
          `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="${sun[0]}" cy="${sun[1]}" r="1200">${stops(
            [
              [0, '#fff0b0', 0.5],
              [0.4, '#ffc58a', 0.22],
              [1, '#d080b0', 0],
            ],
          )}</radialGradient>`,
      ),
    );
  }
  for (const [x, y, k, seed] of [
    [380, 330, 1.05, 1],
    [700, 236, 0.6, 2],
    [2030, 320, 1.1, 3],
    [1690, 226, 0.62, 4],
    [60, 420, 1, 5],
    [2350, 400, 1, 6],
  ])
    s += puff(x, y, k, seed);
  s +=
    ridge(640, [150, 260, 180, 300, 130, 70, 60, 70, 120, 290, 190, 280, 160], '#8a4f86', 0.8) +
    ridge(660, [90, 150, 110, 190, 90, 40, 30, 40, 90, 170, 120, 160, 90], '#5f3d76', 0.95);
  // The land gets darker towards the viewer.
  s += fillPath(
    'M0 640Q500 560 900 620Q1200 650 1500 620Q1900 560 2400 640V1080H0Z',
    verticalStops([0, '#c8a05c'], [0.16, '#8b8a4c'], [0.5, '#4e6140'], [1, '#2a3a34']),
  );
  s += fillPath(
    'M860 770Q940 640 1200 634Q1460 640 1540 770Q1700 830 1200 850Q700 830 860 770Z',
    verticalStops([0, '#e2c27a'], [1, '#8f8450']),
    0.9,
  );
  s += fillPath(
    'M1130 770Q1120 900 900 1080H1500Q1280 900 1270 770Z',
    verticalStops([0, '#f0d9a0'], [0.5, '#b99463'], [1, '#5c4a44']),
  );
  for (let i = 0; i < 26; i++) {
    const left = i % 2;
    const x = left ? r() * 700 : 1700 + r() * 700;
    s += place(x, 640 + r() * 30, nature.pine(60), 0.6 + r() * 0.4);
  }
  s += place(800, 668, mapObjects.fo_20700201(), 0.5) + place(1600, 668, mapObjects.fo_20700202(), 0.5);
  s +=
    fillEllipse(1200, 420, 560, 380, glowGradient('#ffe9a8', 0.55)) +
    place(1200, 660, mapObjects.fo_20700301(), 1.0);
  const drawSide = (flip, signs, kinds) => {
    const one =
      signs.map((i, k) => place(372 + k * 118, 806 + (k % 2) * 28, standard(i, 330), 0.88)).join('') +
      place(950, 800, soldiers(kinds[0], 5), 1) +
      place(740, 842, soldiers(kinds[1], 6), 1.1) +
      place(460, 850, soldiers(kinds[2], 7), 1.1);
    return flip ? `<g transform="translate(2400 0) scale(-1 1)">${one}</g>` : one;
  };
  s += drawSide(
    0,
    [3, 2, 1, 0],
    [
      ['cavalry_t5', 'cavalry_t5'],
      ['Infantry_t5', 'Infantry_t5', 'archer_t5'],
      ['cavalry_t4', 'archer_t4', 'Infantry_t4'],
    ],
  );
  s += drawSide(
    1,
    [7, 6, 5, 4],
    [
      ['cavalry_t5', 'cavalry_t5'],
      ['Infantry_t6_1', 'Infantry_t6_1', 'archer_t6_1'],
      ['cavalry_t5', 'archer_t5', 'Infantry_t5'],
    ],
  );
  for (let i = 0; i < 70; i++)
    s += fillEllipse(r() * 2400, 420 + r() * 560, 1.6 + r() * 3, 1.6 + r() * 3, '#ffd27a', 0.35 + r() * 0.55);
  return (
    s +
    rect(0, 720, 2400, 360, verticalStops([0, '#150c22', 0], [0.5, '#150c22', 0.5], [1, '#150c22', 0.88])) +
    rect(0, 0, 2400, 260, verticalStops([0, '#120a22', 0.75], [1, '#120a22', 0]))
  );
}

// The map of the war's world: 5 x 5 lands of 400 x 400 cells. Continents are at the corners and sides, the
// land that they fight for is between them, and the Ancient Temple in the centre. Rivers separate all lands,
// with bridges at the gates.
const HALF = 768;
const pointText = point => point.map(num).join(' ');
const polar = (degrees, r) => [
  Math.cos((degrees * Math.PI) / 180) * r,
  Math.sin((degrees * Math.PI) / 180) * r,
];
const [CELL, LAND] = [(2 * HALF) / 2000, (2 * HALF) / 5];
const HOMES = [0, 2, 4, 14, 24, 22, 20, 10]; // lands of the continents, clockwise from the upper left
// Border i is a river between two rows of lands or, if `upright`, between two columns.
const border = (i, from, till, upright) => {
  const all = [];
  for (let t = from; t <= till + 1; t += LAND / 24) {
    const sway = i % 5 ? Math.sin(t * 0.021 + i * 2.1) * 10 + Math.sin(t * 0.057 + i) * 4 : 0;
    const across = (i - 2.5) * LAND + sway;
    all.push(upright ? [across, t] : [t, across]);
  }
  return all;
};
// Continents at the sides have a gate in front of them. Their symbol leaves room for its arrow.
const signPosition = home => {
  const [x, y] = landShape(HOMES[home]).middle;
  const [dx, dy] = { 1: [-70, -76], 3: [84, -46], 5: [-70, 86], 7: [-84, -46] }[home] || [0, -22];
  return [x + dx, y + dy];
};
function landShape(land) {
  const [column, row] = [land % 5, Math.floor(land / 5)];
  const [left, top] = [(column - 2.5) * LAND, (row - 2.5) * LAND];
  const sides = [
    border(row, left, left + LAND, false),
    border(column + 1, top, top + LAND, true),
    border(row + 1, left, left + LAND, false).reverse(),
    border(column, top, top + LAND, true).reverse(),
  ];
  return { middle: [left + LAND / 2, top + LAND / 2], path: `M${sides.flat().map(pointText).join('L')}Z` };
}
function lands() {
  const r = random(31);
  const gates = places
    .filter(([code]) => code < 20700200)
    .map(([, x, y]) => [(x - 1000) * CELL, (1000 - y) * CELL]);
  let s = rect(-HALF, -HALF, 2 * HALF, 2 * HALF, '#efdfb4');
  for (let i = 0; i < 40; i++)
    s += fillEllipse(
      (r() - 0.5) * 1500,
      (r() - 0.5) * 1500,
      80 + r() * 130,
      50 + r() * 90,
      glowGradient(i % 3 ? '#fff4cf' : '#cfae72', 0.5),
    );
  const isInner = land => [6, 7, 8, 11, 12, 13, 16, 17, 18].includes(land);
  for (let land = 0; land < 25; land++) {
    const { middle, path: shape } = landShape(land);
    const home = HOMES.indexOf(land);
    s += fillPath(
      shape,
      home < 0 ? (isInner(land) ? '#e6bd62' : '#b5a878') : mix(continents[home][1][1], '#f3e4b8', 0.12),
      home < 0 ? 0.5 : 0.48,
    );
    s += fillEllipse(...middle, 130, 120, glowGradient('#fff4cf', home < 0 ? 0.4 : 0.75));
  }
  for (const [colour, width, a] of [
    ['#a5804a', 20, 0.8],
    ['#7fc0d4', 14, 1],
    ['#bfe6ea', 5, 0.8],
  ])
    for (const i of [1, 2, 3, 4])
      for (const upright of [true, false])
        s += strokePath(`M${border(i, -HALF, HALF, upright).map(pointText).join('L')}`, colour, width, a);
  s += fillEllipse(
    0,
    0,
    126,
    126,
    define(
      'warfield',
      id =>
        `<radialGradient id="${id}">${stops([
          [0, '#fff6cc'],
          [0.55, '#f4d486'],
          [1, '#d9aa52'],
        ])}</radialGradient>`,
    ),
  );
  for (let i = 0; i < 16; i++) {
    const [a, b, c] = [polar(i * 22.5 - 5, 62), polar(i * 22.5, i % 2 ? 98 : 116), polar(i * 22.5 + 5, 62)];
    s += fillPath(`M${pointText(a)}L${pointText(b)}L${pointText(c)}Z`, '#b97f24', 0.35);
  }
  s +=
    strokePath(D.ellipsePath(0, 0, 62, 62), '#b97f24', 4, 0.5) +
    strokePath(D.ellipsePath(0, 0, 122, 122), '#b97f24', 4, 0.6);
  for (const [x, y] of gates) {
    const along = Math.abs(Math.abs(x) - 1.5 * LAND) < 9 ? 0 : 90; // rotated by 90 degrees between two rows
    s += `<g transform="translate(${num(x)} ${num(y)}) rotate(${along})">${path('M-26 -15h52v30h-52Z', '#d9b680', 3)}${strokePath(
      'M-14 -14v28M0 -14v28M14 -14v28',
      '#8a5a33',
      2.4,
      0.7,
    )}</g>`;
  }
  // Groups of trees and hills, with a distance to rivers, gates and symbols.
  const things = [];
  for (let i = 0; i < 900; i++) {
    const [x, y] = [(r() * 2 - 1) * (HALF - 26), (r() * 2 - 1) * (HALF - 26)];
    // distance from the centre of a land
    const off = value => Math.abs(((((value + HALF) % LAND) + LAND) % LAND) - LAND / 2);
    const land = Math.floor((x + HALF) / LAND) + 5 * Math.floor((y + HALF) / LAND);
    const heart = Math.hypot(off(x), off(y));
    const home = HOMES.indexOf(land);
    const [signX, signY] = home < 0 ? [] : signPosition(home);
    if (
      off(x) > 124 ||
      off(y) > 118 ||
      heart < (home % 2 === 0 ? 112 : isInner(land) ? 70 : 20) ||
      land === 12
    )
      continue;
    if (home >= 0 && Math.hypot(signX - x, signY - y) < 90) continue;
    if (gates.some(([a, b]) => Math.hypot(a - x, b - y) < 66)) continue;
    const kind = (land + Math.floor(heart / 50)) % 4;
    things.push([
      y,
      place(
        x,
        y,
        kind === 0
          ? nature.hill(60, 52, C.grass, i)
          : kind === 1
            ? nature.tree(56, C.leaf, i)
            : i % 9
              ? nature.pine(60)
              : nature.rock(0.7),
        0.5,
      ),
    ]);
  }
  s += things
    .sort((a, b) => a[0] - b[0])
    .map(t => t[1])
    .join('');
  continents.forEach(([sign, c], i) => {
    const [x, y] = signPosition(i);
    s += `<g opacity=".9">${symbol(sign, mix(c[1], '#ffffff', 0.1), 130, x, y, 20)}</g>`;
  });
  return s;
}

// The throne between red curtains. The game shows the ruler's portrait on its back, 240 wide around 0, -64.
function throne() {
  const [w, h] = [230, 380];
  const cloth = ['#5c1020', '#b02a3a', '#e8695c'];
  let s = rect(-w, -h, 2 * w, 2 * h, verticalStops([0, '#2a1838'], [0.6, '#5a2f5e'], [1, '#33203f']));
  for (let i = 0; i < 20; i++) {
    const [a, b] = [polar(i * 18 - 4, 620), polar(i * 18 + 4, 620)];
    s += fillPath(`M0 -64L${num(a[0])} ${num(a[1] - 64)}L${num(b[0])} ${num(b[1] - 64)}Z`, '#ffdc8a', 0.13);
  }
  s += fillEllipse(0, -64, 300, 330, glowGradient('#ffdf94', 0.75));
  for (const i of [0, 1, 2])
    s += path(
      `M${-150 - i * 36} ${210 + i * 36}H${150 + i * 36}V${246 + i * 36}H${-150 - i * 36}Z`,
      verticalStops([0, '#efe4ee'], [0.3, '#c8b9cc'], [1, '#8d7c98']),
      3.4,
    );
  s += rect(-w, 318, 2 * w, 70, verticalStops([0, '#8d7c98'], [1, '#4c3c5c']));
  s +=
    path('M-70 196H70L104 318V380H-104V318Z', verticalStops([0, cloth[1]], [1, cloth[0]]), 3.4) +
    strokePath('M-58 200L-90 320V380M58 200L90 320V380', T.gold[2], 5, 0.9);
  const seat =
    path(
      'M-146 -196C-150 -262 -60 -262 0 -322C60 -262 150 -262 146 -196L136 130H-136Z',
      diagonalGradient(T.gold[2], T.gold[1], T.gold[0]),
      4,
    ) +
    path(
      'M-122 -188C-122 -234 -52 -240 0 -284C52 -240 122 -234 122 -188L114 116H-114Z',
      verticalStops([0, cloth[1]], [1, cloth[0]]),
      3,
    ) +
    path(
      'M-170 60H-112V196H-170ZM112 60H170V196H112Z',
      diagonalGradient(T.gold[2], T.gold[1], T.gold[0]),
      4,
    ) +
    ellipse(-141, 52, 33, 26, sphereGradient(T.gold), 4) +
    ellipse(141, 52, 33, 26, sphereGradient(T.gold), 4) +
    path(
      'M-114 96Q0 70 114 96V166H-114Z',
      verticalStops([0, cloth[2]], [0.4, cloth[1]], [1, cloth[0]]),
      3.4,
    ) +
    path('M-120 162H120V200H-120Z', diagonalGradient(T.gold[2], T.gold[1], T.gold[0]), 4);
  s +=
    fillEllipse(0, 206, 200, 22, '#150b22', 0.5) +
    outline(seat, 3) +
    [-88, -44, 0, 44, 88].map(x => D.roundGem(x, 181, 9, T.sapphire)).join('') +
    D.roundGem(0, -292, 15, T.ruby) +
    D.roundGem(-128, -206, 9, T.sapphire) +
    D.roundGem(128, -206, 9, T.sapphire);
  const curtain =
    path(
      'M-236 -386H-96C-104 -250 -150 -110 -196 -20C-176 120 -184 260 -172 386H-236Z',
      define(
        'drape',
        id =>
          `<linearGradient id="${id}">${stops([
            [0, cloth[0]],
            [0.25, cloth[1]],
            [0.42, cloth[0]],
            [0.62, cloth[2]],
            [0.8, cloth[1]],
            [1, cloth[0]],
          ])}</linearGradient>`,
      ),
      4,
    ) +
    path(
      'M-236 -36Q-206 -18 -186 -36L-180 -10Q-206 12 -236 -6Z',
      diagonalGradient(T.gold[2], T.gold[1], T.gold[0]),
      3,
    ) +
    path('M-196 -8L-184 52H-210Z', diagonalGradient(T.gold[2], T.gold[1]), 3);
  s += curtain + D.flip(curtain);
  const swag = x =>
    path(
      `M${x - 80} -386H${x + 80}Q${x + 66} -300 ${x} -296Q${x - 66} -300 ${x - 80} -386Z`,
      verticalStops([0, cloth[0]], [0.5, cloth[1]], [1, cloth[2]]),
      4,
    ) + strokePath(`M${x - 68} -350Q${x} -262 ${x + 68} -350`, T.gold[2], 5);
  return s + swag(-156) + swag(156) + swag(0);
}

const rows = [
  ['img/img_cvc', battlefield, { box: [0, 0, 2400, 1080], size: 2000 }],
  ['img/img_cvc_map', lands, { box: [-HALF, -HALF, 2 * HALF, 2 * HALF], size: 2 * HALF }],
  ['img/img_throne', throne, { box: [-230, -380, 460, 760], size: 460 }],
];
module.exports = { rows };
