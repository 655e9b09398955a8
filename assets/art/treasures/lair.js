// The cave behind the dragon windows, the treasure that dragons sit on, the fusion circle, and dragons on
// cards.
const D = require('./draw');
const {
  T,
  C,
  path,
  fillPath,
  strokePath,
  ellipse,
  fillEllipse,
  place,
  rotate,
  flip,
  symmetric,
  circlePoints,
  polygonPath,
  cutGem,
  spark,
  outlineOnce,
  glowGradient,
  verticalGradient,
  diagonalGradient,
  sphereGradient,
  random,
  mix,
  darker,
  lighter,
} = D;
const { COLOURS, SLOTS, PARTS, LEGEND, designOf, drawSlot } = require('../figures/dragon');
const dragons = require('../../../server/data/first_dragons.json');

// --- Dragons on cards

const sittingDragon = (lookOf, colour) =>
  SLOTS.map(([name, on, x, y, kind, , side]) =>
    place(
      x,
      name === 'eye' ? -255 : on === 'neck' ? y - 198 : y,
      drawSlot(kind, lookOf(kind), COLOURS[colour]),
      side || 1,
      1,
    ),
  ).join('');
// Pictures for the server's web pages: each of the first dragons with its own parts.
const cards = dragons.map(({ design, legends }, i) => [
  `view/drago_${i}`,
  () =>
    sittingDragon(
      part => designOf(legends.includes(PARTS.indexOf(part)) ? LEGEND : design),
      Object.keys(COLOURS)[i % 5],
    ),
  { size: 226, box: [-214, -394, 428, 444] },
]);
// The silhouette is shown until the card has been loaded.
const dragonSilhouette = colour => () =>
  sittingDragon(() => 1, 'purple')
    .replace(/<(path|g)[^>]*class="s"[^>]*\/>/g, '')
    .replace(/fill="(?!none)[^"]*"/g, `fill="${colour}"`)
    .replace(/stroke="[^"]*"/g, `stroke="${colour}"`);

const scaleRow = (y, half, c) =>
  [...Array(Math.max(1, Math.round(half / 7)))]
    .map((_, i, all) => {
      const w = (half * 2) / all.length;
      const x = -half + w * (i + 0.5);
      return path(
        `M${D.num(x - w * 0.56)} ${y - 5}Q${D.num(x - w * 0.5)} ${y + 10} ${D.num(x)} ${
          y + 13
        }Q${D.num(x + w * 0.5)} ${y + 10} ${D.num(x + w * 0.56)} ${y - 5}Z`,
        diagonalGradient(c[2], c[1], c[0]),
        1.4,
      );
    })
    .join('');
function egg(c) {
  const shell = 'M0 -62C34 -62 52 -14 52 14C52 46 28 62 0 62S-52 46 -52 14C-52 -14 -34 -62 0 -62Z';
  const rows = [...Array(10)].map((_, i) => -56 + i * 12).reverse();
  const straw = [...Array(22)]
    .map((_, i) => {
      const x = -60 + i * 5;
      return D.outlinedStroke(
        `M${D.num(x)} ${62 + (i % 3) * 5}Q${D.num(x + 8)} ${44 + (i % 4) * 4} ${D.num(x + 14 - (i % 5) * 6)} ${
          36 + (i % 5) * 5
        }`,
        [T.straw[1], T.straw[2], T.straw[0]][i % 3],
        3,
      );
    })
    .join('');
  return (
    outlineOnce(
      path(shell, sphereGradient(c), 2.6) +
        D.clip(shell, rows.map((y, i) => place(i % 2 ? 5 : 0, 0, scaleRow(y, 58, c))).join('')) +
        fillPath(
          shell,
          D.define(
            'eggshade',
            id =>
              `<radialGradient id="${id}" cx=".36" cy=".28" r=".8">${D.stops([
                [0, '#ffffff', 0.5],
                [0.35, '#ffffff', 0.05],
                [0.6, '#1a1030', 0],
                [1, '#1a1030', 0.6],
              ])}</radialGradient>`,
          ),
        ) +
        fillPath('M-26 -34C-20 -46 -10 -52 -2 -54C-14 -44 -20 -32 -24 -20Z', '#ffffff', 0.7),
    ) + outlineOnce(straw)
  );
}

// --- Treasure

const coin = (x, y, r, tilt, c = T.gold) =>
  rotate(
    tilt,
    path(
      `M${-r} 0a${r} ${r * 0.5} 0 0 0 ${2 * r} 0v${r * 0.26}a${r} ${r * 0.5} 0 0 1 ${-2 * r} 0Z`,
      darker(c[1], 0.25),
      2,
    ) +
      ellipse(0, 0, r, r * 0.5, diagonalGradient(c[2], c[1]), 2) +
      `<path class="s" d="${D.ellipsePath(0, 0, r * 0.66, r * 0.31)}" fill="none" stroke="${
        c[0]
      }" stroke-opacity=".7" stroke-width="2"/>` +
      fillEllipse(-r * 0.3, -r * 0.16, r * 0.3, r * 0.1, '#ffffff', 0.7),
    x,
    y,
  );
function hoard() {
  const rnd = random(7);
  const gold = ['#9a5f14', '#dc9f2e', '#ffe58c'];
  const mound =
    'M-440 92C-380 66 -320 36 -256 6C-200 -22 -120 -34 0 -34S200 -22 256 6C320 36 380 66 440 92C300 112 -300 112 -440 92Z';
  let coins = '';
  for (let row = 0; row < 9; row++) {
    const y = -14 + row * 12.5;
    const half = 190 + row * 29;
    const count = Math.round(half / 15);
    for (let i = 0; i < count; i++) {
      const x = -half + ((i + 0.5 + (row % 2) * 0.5) * 2 * half) / count + (rnd() - 0.5) * 14;
      const sag = (Math.abs(x) / half) ** 2 * [40, 38, 34, 30, 24, 18, 12, 6, 2][row];
      coins += coin(
        x,
        y + sag + (rnd() - 0.5) * 6,
        15 + rnd() * 6,
        (rnd() - 0.5) * 50,
        rnd() < 0.1 ? T.silver : gold,
      );
    }
  }
  const gem = (x, y, c, r, a) =>
    rotate(a, outlineOnce(cutGem(circlePoints(8, [r, r * 0.86]), c, { width: 2 }), { rim: 1 }), x, y);
  const goblet = outlineOnce(
    path(
      'M-20 -44H20C20 -18 12 -8 5 -4V14L16 22H-16L-5 14V-4C-12 -8 -20 -18 -20 -44Z',
      diagonalGradient('#fff3b0', gold[2], gold[1], gold[0]),
      2.4,
    ) +
      ellipse(0, -44, 20, 6, '#8a5a14', 2.2) +
      D.roundGem(0, -26, 5),
  );
  const crown = outlineOnce(
    path(
      'M-34 14L-40 -22L-20 -4L0 -34L20 -4L40 -22L34 14Q0 24 -34 14Z',
      diagonalGradient('#fff3b0', gold[2], gold[1]),
      2.4,
    ) +
      D.roundGem(0, 4, 6, T.ruby) +
      D.roundGem(-20, 4, 4, T.sapphire) +
      D.roundGem(20, 4, 4, T.sapphire) +
      D.roundGem(0, -34, 5, T.emerald),
  );
  return (
    fillEllipse(0, 92, 470, 46, glowGradient('#0c0714', 1)) +
    path(mound, verticalGradient(gold[1], gold[0]), 5) +
    coins +
    fillEllipse(0, -14, 240, 40, glowGradient('#fff3b0', 0.55)) +
    gem(-236, 44, T.ruby, 20, 14) +
    gem(-148, 84, T.sapphire, 15, -20) +
    gem(214, 72, T.emerald, 18, 30) +
    gem(318, 70, T.amethyst, 16, 8) +
    gem(96, 92, T.ruby, 13, -12) +
    rotate(-24, goblet, -322, 44, 1.1) +
    rotate(16, crown, 296, 22, 1.05) +
    [
      [-190, 10, 20],
      [120, 46, 18],
      [340, 40, 14],
      [-60, 80, 16],
      [-380, 70, 12],
      [236, 4, 14],
    ]
      .map(([x, y, r]) => spark(x, y, r, '#fffdf0'))
      .join('')
  );
}

// --- Cave

// Points of an uneven arch around the mouth of the cave. `size` is 1 for the farthest one.
function archPoints(size, seed, rough) {
  const rnd = random(seed);
  const points = [];
  for (let a = -196; a <= 16; a += 7.6) {
    const t = (a * Math.PI) / 180;
    const r = 1 + (rnd() - 0.5) * rough;
    points.push([Math.cos(t) * 620 * size * r, 150 + Math.sin(t) * 560 * (0.55 + 0.45 * size) * r]);
  }
  return points;
}
const wallAroundArch = (points, foot = 420) =>
  `M-1300 -800H1300V${foot}L${points
    .slice()
    .reverse()
    .map(p => D.num(p[0]) + ' ' + D.num(p[1]))
    .join('L')}L-1300 ${foot}Z`;
function rockLayer(size, seed, rough, [light, body, dark], rim) {
  const points = archPoints(size, seed, rough);
  const rnd = random(seed + 5);
  const wall = wallAroundArch(points);
  const facets = points
    .slice(0, -1)
    .map((p, i) => {
      const q = points[i + 1];
      const far = 1.16 + rnd() * 0.22;
      const outwards = ([x, y]) => [x * far, 150 + (y - 150) * far];
      return fillPath(
        polygonPath([p, q, outwards([(p[0] + q[0]) / 2, (p[1] + q[1]) / 2])]),
        i % 2 ? light : dark,
        i % 2 ? 0.5 : 0.35,
      );
    })
    .join('');
  return (
    fillPath(
      wall,
      D.define(
        'lairrock' + size,
        id =>
          `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="0" cy="60" r="${
            1150 * Math.sqrt(size)
          }">${D.stops([
            [0.35, light],
            [0.7, body],
            [1, dark],
          ])}</radialGradient>`,
      ),
    ) +
    facets +
    strokePath('M' + points.map(p => D.num(p[0]) + ' ' + D.num(p[1])).join('L'), C.ink, 8, 0.8) +
    strokePath(
      'M' + points.map(p => D.num(p[0] * 1.012) + ' ' + D.num(150 + (p[1] - 150) * 1.014)).join('L'),
      rim,
      4,
      0.7,
    )
  );
}
const crystal = (c, k = 1) => {
  const shaft = (x, h, w, a) =>
    rotate(
      a,
      path(
        `M${-w} 0L${-w} ${-h * 0.72}L0 ${-h}L${w} ${-h * 0.72}L${w} 0Z`,
        diagonalGradient(c[2], c[1], c[0]),
        3.4,
      ) +
        fillPath(`M${-w} 0L${-w} ${-h * 0.72}L${-w * 0.2} ${-h * 0.62}V0Z`, '#ffffff', 0.4) +
        fillPath(`M${-w} ${-h * 0.72}L0 ${-h}L${-w * 0.2} ${-h * 0.62}Z`, '#ffffff', 0.7),
      x,
      0,
    );
  return (
    fillEllipse(0, -60 * k, 190 * k, 170 * k, glowGradient(c[1], 0.75)) +
    place(
      0,
      0,
      outlineOnce(
        shaft(-44, 92, 17, -24) + shaft(46, 110, 18, 20) + shaft(-14, 168, 24, -6) + shaft(22, 74, 14, 10),
      ),
      k,
    )
  );
};
function cave() {
  const rnd = random(21);
  const jaggedRidge = (seed, y, high, c) => {
    const r = random(seed);
    return fillPath(
      polygonPath([
        [-1300, 400],
        ...[...Array(27)].map((_, i) => [-1300 + i * 100, y - (i % 2 ? high : high * 0.25) * (0.5 + r())]),
        [1300, 400],
      ]),
      c,
    );
  };
  const sky = fillPath(
    'M-1300 -800H1300V500H-1300Z',
    D.define(
      'lairdawn',
      id =>
        `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="0" y1="-460" x2="0" y2="210">${D.stops(
          [
            [0, '#3b4a98'],
            [0.34, '#8a6db4'],
            [0.6, '#f08f84'],
            [0.82, '#ffc983'],
            [1, '#fff0b8'],
          ],
        )}</linearGradient>`,
    ),
  );
  const cloud = (x, y, k, a) =>
    place(
      x,
      y,
      fillPath(
        'M-150 20C-170 -4 -130 -22 -104 -12C-96 -44 -40 -52 -18 -26C6 -56 64 -44 66 -14C100 -28 150 -8 132 20Z',
        '#fff0dc',
        a,
      ),
      k,
    );
  const beams = [-62, -38, -16, 12, 34, 58]
    .map((a, i) =>
      rotate(
        a,
        fillPath(
          'M-26 0L-150 -1100H150L26 0Z',
          D.define(
            'lairbeam',
            id =>
              `<linearGradient id="${id}" x1="0" y1="1" x2="0" y2="0">${D.stops([
                [0, '#fff3c4', 0.34],
                [0.45, '#fff0c0', 0.12],
                [1, '#fff0c0', 0],
              ])}</linearGradient>`,
          ),
          i % 2 ? 0.7 : 1,
        ),
        0,
        40,
      ),
    )
    .join('');
  const floor = polygonPath([
    [-1300, 240],
    [-820, 196],
    [-540, 214],
    [-300, 186],
    [0, 178],
    [320, 188],
    [560, 216],
    [840, 198],
    [1300, 244],
    [1300, 800],
    [-1300, 800],
  ]);
  const cracks = [...Array(16)]
    .map((_, i) => {
      const x = -1100 + i * 146 + rnd() * 60;
      const y = 270 + rnd() * 300;
      return strokePath(
        `M${D.num(x)} ${D.num(y)}l${D.num(30 + rnd() * 40)} ${D.num(10 + rnd() * 10)}l${D.num(
          20 + rnd() * 30,
        )} ${D.num(-8 - rnd() * 10)}l${D.num(30 + rnd() * 30)} 14`,
        '#1c1228',
        5,
        0.5,
      );
    })
    .join('');
  const loose = [...Array(70)]
    .map(() => {
      const x = (rnd() - 0.5) * 2300;
      const y = 250 + rnd() * 420;
      return coin(x, y, 12 + rnd() * 7, (rnd() - 0.5) * 30);
    })
    .join('');
  const teeth = [
    [-820, 250, 70],
    [-640, 170, 48],
    [-470, 120, 40],
    [470, 130, 42],
    [650, 190, 52],
    [840, 260, 72],
    [1050, 200, 60],
    [-1040, 210, 64],
  ]
    .map(([x, h, w]) =>
      path(
        `M${x - w} -760L${x - w * 0.4} ${-760 + h * 0.9}L${x} ${-560 + h}L${x + w * 0.5} ${-760 + h * 0.8}L${
          x + w
        } -760Z`,
        diagonalGradient('#5d4a7c', '#3a2d54', '#221a34'),
        6,
      ),
    )
    .join('');
  return (
    sky +
    fillEllipse(0, -70, 520, 430, glowGradient('#fff3c0', 1)) +
    cloud(-330, -210, 1.1, 0.55) +
    cloud(360, -260, 0.9, 0.5) +
    cloud(210, -90, 0.7, 0.6) +
    cloud(-250, -60, 0.8, 0.6) +
    jaggedRidge(3, 150, 190, '#b983a6') +
    jaggedRidge(8, 190, 120, '#8d679c') +
    jaggedRidge(14, 214, 70, '#6b5288') +
    rockLayer(1, 4, 0.07, ['#8f6f96', '#6a5282', '#4a3a66'], '#ffd9a0') +
    rockLayer(1.3, 9, 0.06, ['#664f80', '#4a3a66', '#32274a'], '#d9a890') +
    fillPath(
      floor,
      D.define(
        'lairfloor',
        id =>
          `<radialGradient id="${
            id
          }" gradientUnits="userSpaceOnUse" cx="0" cy="230" r="1000" gradientTransform="translate(0 140) scale(1 .45)">${D.stops(
            [
              [0, '#e0a888'],
              [0.3, '#9a7190'],
              [0.65, '#54406c'],
              [1, '#2e2344'],
            ],
          )}</radialGradient>`,
      ),
    ) +
    strokePath('M-820 196L-540 214L-300 186L0 178L320 188L560 216L840 198', '#ffe0b0', 5, 0.6) +
    cracks +
    loose +
    place(-560, 236, crystal(T.crystal, 1.05)) +
    place(590, 240, crystal(T.amethyst, 1.15)) +
    place(-980, 300, crystal(T.amethyst, 1.3)) +
    place(1010, 310, crystal(T.crystal, 1.3)) +
    place(-820, 330, hoard(), 0.62) +
    place(840, 340, hoard(), 0.66) +
    rockLayer(1.86, 31, 0.05, ['#3f3158', '#2c2242', '#1b1529'], '#8a6a90') +
    teeth +
    beams +
    [...Array(60)]
      .map(() =>
        fillEllipse(
          (rnd() - 0.5) * 1500,
          -420 + rnd() * 800,
          2 + rnd() * 4,
          2 + rnd() * 4,
          '#ffe9a0',
          0.35 + rnd() * 0.5,
        ),
      )
      .join('')
  );
}

// --- Fusion circle. It is white, since the game tints it

function fusionCircle() {
  const rim = (r, w, a, dash = '') =>
    `<path class="s" d="${D.ellipsePath(0, 0, r, r)}" fill="none" stroke="#fff" stroke-width="${w}" stroke-opacity="${a}" ${
      dash && `stroke-dasharray="${dash}"`
    }/>`;
  // A dragon has seven parts, so the star has seven points.
  const points = circlePoints(7, 252);
  const star = polygonPath([0, 3, 6, 2, 5, 1, 4].map(i => points[i]));
  const marks = [
    'M0 -15C12 -2 10 12 0 14C-10 12 -12 -2 0 -15Z',
    'M9 -13A15 15 0 1 0 9 13A11 11 0 1 1 9 -13Z',
    'M0 -15L4 -4L15 0L4 4L0 15L-4 4L-15 0L-4 -4Z',
    'M-13 -8Q0 4 13 -8Q10 10 0 14Q-10 10 -13 -8Z',
  ];
  return (
    fillEllipse(0, 0, 390, 390, glowGradient('#ffffff', 0.75)) +
    rim(352, 9, 0.95) +
    rim(334, 3, 0.7) +
    rim(270, 3, 0.7) +
    rim(256, 7, 0.9) +
    rim(112, 4, 0.6, '3 14') +
    `<path class="s" d="${star}" fill="none" stroke="#fff" stroke-width="5" stroke-opacity=".6"/>` +
    circlePoints(28, 302)
      .map(([x, y], i) => rotate((i * 360) / 28, fillPath(marks[i % 4], '#ffffff', 0.95), x, y))
      .join('') +
    points
      .map(
        ([x, y]) =>
          fillEllipse(x, y, 34, 34, glowGradient('#ffffff', 1)) +
          fillEllipse(x, y, 13, 13, '#ffffff') +
          `<path class="s" d="${D.ellipsePath(x, y, 22, 22)}" fill="none" stroke="#fff" stroke-width="4"/>`,
      )
      .join('')
  );
}

const CARD = 'M-68 -98H68Q76 -98 76 -90V85Q76 92 69 94L0 101L-69 94Q-76 92 -76 85V-90Q-76 -98 -68 -98Z';
const selectionRing = () =>
  [
    [24, '#ffe9a0', 0.2],
    [19, '#ffe9a0', 0.35],
    [12, C.ink, 1],
    [8.6, '#ffc83c', 1],
    [4, '#fffbe0', 1],
  ]
    .map(
      ([w, c, a]) =>
        `<path class="s" d="${CARD}" fill="none" stroke="${c}" stroke-opacity="${a}" stroke-width="${w}"/>`,
    )
    .join('');

const eggs = [T.ruby, T.sapphire, T.topaz, T.emerald, T.amethyst].map((tone, i) => [
  `view/drago_egg_${i}`,
  () => egg(tone),
  { size: 226, box: [-75.3, -92, 150.6, 200] },
]);

const rows = [
  ...cards,
  ...eggs,
  ['img/img_drago_shade', dragonSilhouette('#2b2140'), { size: 226, box: [-214, -394, 428, 444] }],
  ['img/img_drago_pale', dragonSilhouette('#ffffff'), { size: 226, box: [-214, -394, 428, 444] }],
  [
    'img/img_drago_egg',
    () => egg(['#1c6a70', '#3fb3a8', '#b4f2e0']),
    { size: 226, box: [-75.3, -92, 150.6, 200] },
  ],
  ['img/img_select_drago', selectionRing, { size: 376, box: [-94, -120, 188, 240] }],
  ['img/img_drago_hoard', hoard, { size: 960, box: [-480, -70, 960, 210] }],
  ['img/img_drago_cave', cave, { size: 1600, box: [-1200, -720, 2400, 1440] }],
  ['img/img_drago_circle', fusionCircle, { size: 760, box: [-380, -380, 760, 760] }],
];
module.exports = { rows };
