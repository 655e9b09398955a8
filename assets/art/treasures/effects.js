// Effects of the puzzle, such as bursting pieces. Nearly all are white, since the game tints them with the
// colour of the piece.
const D = require('./draw');
const {
  C,
  T,
  path,
  fillPath,
  strokePath,
  sphereGradient,
  verticalGradient,
  circlePoints,
  polygonPath,
  fillEllipse,
  place,
  spark,
  outlineOnce,
  cutGem,
} = D;
const { strokes, layeredStroke, tools } = require('./signs');

const grey = ['#9a9aa6', '#e4e4ee', '#ffffff'];
const whiteGlow = a => D.glowGradient('#ffffff', a);

const shockwaveGradient = D.define(
  'shock',
  id =>
    `<radialGradient id="${id}">${D.stops([
      [0.5, '#fff', 0],
      [0.74, '#fff', 0.25],
      [0.87, '#fff', 0.95],
      [0.93, '#fff', 0.9],
      [1, '#fff', 0],
    ])}</radialGradient>`,
);

const beam = () =>
  fillEllipse(0, 0, 40, 10, whiteGlow(0.9)) +
  fillEllipse(0, 0, 39, 3.4, whiteGlow(1)) +
  fillEllipse(0, 0, 34, 1.6, '#fff', 0.9);
const shard = () =>
  outlineOnce(
    cutGem(
      [
        [-20, 14],
        [-6, -24],
        [18, -8],
        [12, 20],
      ],
      grey,
      { table: 0.4, lift: 3 },
    ),
    { rim: 1.6 },
  );
const drop = () =>
  outlineOnce(D.ellipse(0, 0, 22, 22, sphereGradient(grey)), { rim: 1.6 }) +
  fillEllipse(-7, -8, 6, 4.4, '#fff', 0.95);

// Splashing juice, without the middle of the splash.
function splash() {
  const reach = [34, 17, 28, 15, 36, 18, 29, 16, 33, 15, 27, 17, 35, 16, 30, 18];
  const splat = D.smoothPath(circlePoints(16, 1).map(([x, y], i) => [x * reach[i], y * reach[i]]));
  const inner = D.smoothPath(
    circlePoints(16, 1).map(([x, y], i) => [x * reach[i] * 0.62, y * reach[i] * 0.62]),
  );
  return outlineOnce(path(splat, '#d4d4e0', 1.2), { rim: 1 }) + fillPath(inner, '#ffffff');
}

function puff() {
  const heaps = [
    [-16, 6, 17],
    [16, 7, 16],
    [0, -11, 19],
    [-3, 14, 16],
    [13, -9, 13],
    [-15, -9, 13],
  ];
  const puffLayer = (dx, dy, less, colour, a) =>
    heaps.map(([x, y, r]) => fillEllipse(x + dx, y + dy, r - less, r - less, colour, a)).join('');
  return (
    puffLayer(0, 0, -2.6, C.ink, 0.75) +
    puffLayer(0, 0, 0, '#cfc6dc') +
    puffLayer(-2, -4, 3.4, '#f4f0fa') +
    puffLayer(-4, -7, 8, '#ffffff')
  );
}

// An explosion.
function blast() {
  const star = (r, start) => polygonPath(circlePoints(22, [r, r * 0.66, r * 0.86, r * 0.6], start));
  return (
    fillEllipse(0, 0, 40, 40, D.glowGradient('#ffb52e', 0.7)) +
    path(star(37, 0), '#f0651f', 2) +
    fillPath(star(31, 3), '#ffb52e') +
    fillPath(star(24, 0), '#ffe97a') +
    fillEllipse(0, 0, 13, 13, '#fffbe6')
  );
}

const coin = () =>
  outlineOnce(
    D.ellipse(0, 0, 22, 22, verticalGradient(...[...T.gold].reverse())) +
      D.ellipse(0, 0, 16, 16, sphereGradient(T.topaz), 1.2),
    { rim: 1.6 },
  ) +
  fillPath(polygonPath(circlePoints(10, [10, 5])), '#fff6c8') +
  fillEllipse(-9, -13, 6, 3, '#fff', 0.8);

const dart = () =>
  outlineOnce(path('M24 0L-12 -24Q-2 0 -12 24Z', verticalGradient('#fffbe0', '#ffd34a'), 2), { rim: 1.6 });

// One wing with its joint at the centre of the picture.
const wing = () =>
  outlineOnce(
    path(
      'M0 10C6 -10 16 -30 34 -32C37 -24 34 -18 31 -14C37 -13 35 -5 30 -3C33 1 30 7 24 8C23 14 10 18 0 14Z',
      D.diagonalGradient('#ffffff', '#fff0c0', '#e2ad4c'),
    ) + strokePath('M7 7Q16 -12 30 -19M9 10Q19 1 27 -3', '#b57f2a', 1.5, 0.7),
    { rim: 1.6 },
  );

const comboDigit = d => layeredStroke(d, [C.ink, 25, 3], [C.ink, 25], ['#ffffff', 12.5]);
const smallSize = { size: 64 };
const digitSize = { box: [-30, -39, 60, 78], size: 60 };

const rows = [
  ['mote_glow', () => fillEllipse(0, 0, 40, 40, whiteGlow(1)), { size: 96, box: [-40, -40, 80, 80] }],
  ['mote_spark', () => fillEllipse(0, 0, 30, 30, whiteGlow(0.5)) + spark(0, 0, 40), smallSize],
  ['mote_ring', () => fillEllipse(0, 0, 40, 40, shockwaveGradient), { box: [-41, -41, 82, 82] }],
  ['mote_beam', beam, { size: 240, box: [-40, -10, 80, 20] }],
  ['mote_splash', splash, { size: 150 }],
  ['mote_shard', shard, { size: 56, box: [-28, -28, 56, 56] }],
  ['mote_drop', drop, { size: 56, box: [-28, -28, 56, 56] }],
  ['mote_coin', coin, { size: 64, box: [-28, -28, 56, 56] }],
  ['mote_puff', puff, { size: 112, box: [-40, -40, 80, 80] }],
  ['mote_blast', blast, { size: 280, box: [-41, -41, 82, 82] }],
  ['mote_dart', dart, { size: 72, box: [-32, -32, 64, 64] }],
  ['mote_hammer', tools.hammer, { size: 200 }],
  ['mote_bomb', tools.bomb, { size: 150 }],
  ['mote_wing', wing, { size: 150, box: [-42, -42, 84, 84] }],
  ...Object.keys(strokes).map(k => [`score_${k}`, () => comboDigit(strokes[k]), digitSize]),
  ['score_comma', () => comboDigit('M2 15L-3 25'), digitSize],
  ['score_point', () => comboDigit('M0 17V18'), digitSize],
].map(([name, draw, how]) => [`Puzzle/Effects/${name}`, draw, how]);

module.exports = { rows };
