// Banners of regular offers (baskets), and of crystals in six sizes.
const D = require('./draw');
const gear = require('./trinkets');
const pieces = require('./pieces');
const { parcel, banner, chestOf } = require('./emblems');
const {
  T,
  C,
  path,
  fillPath,
  strokePath,
  sphereGradient,
  verticalGradient,
  diagonalGradient,
  cylinderGradient,
  symmetric,
  cutGem,
  ellipse,
  place,
  rotate,
  outlineOnce,
  outlinedStroke,
} = D;

const shard = (x, y, angle, k, c = T.amethyst) =>
  rotate(
    angle,
    cutGem(
      [
        [0, -38],
        [14, -22],
        [12, 22],
        [0, 32],
        [-12, 22],
        [-14, -22],
      ],
      c,
      { table: 0.42 },
    ),
    x,
    y,
    k,
  );
const shards = list => list.map(s => shard(...s)).join('');
const coins = list => list.map(([x, y]) => ellipse(x, y, 8.5, 6, sphereGradient(T.gold), 1.4)).join('');

// `inside` is drawn behind the front of the basket.
function basket(c, inside) {
  const body = 'M-35 2H35L28 32Q0 38 -28 32Z';
  const ribs = [0, 1, 2]
    .map(r => [...Array(9)].map((_, i) => `M${-34 + i * 8 + (r % 2) * 4} ${5 + r * 9}q4 3.4 0 8`).join(''))
    .join('');
  const handle = 'M-29 2C-31 -46 31 -46 29 2';
  return (
    outlinedStroke(handle, T.leather[1], 5.4) +
    strokePath('M-27.6 -4C-26 -40 26 -40 27.6 -4', T.leather[2], 1.6, 0.7) +
    inside +
    path(body, verticalGradient('#d89f58', '#a86a32')) +
    D.clip(
      body,
      strokePath(ribs, '#7a4820', 2, 0.75) + strokePath('M-36 13.5H36M-36 22.5H36', '#f4c98a', 1.4, 0.55),
    ) +
    path('M-37 -3H37L33 7L24 3L15 13L5 5L-5 14L-14 4L-24 12L-33 5Z', diagonalGradient(c[2], c[1], c[0])) +
    path('M-38 -5H38Q41.5 -1 38 3H-38Q-41.5 -1 -38 -5Z', cylinderGradient(['#7a4820', '#c58a4a', '#f4c98a']))
  );
}
const bow = (x, y, c, k) =>
  place(
    x,
    y,
    symmetric(
      path('M0 0C6 -12 20 -14 21 -5C22 4 8 5 0 0Z', diagonalGradient(c[2], c[1], c[0])) +
        path('M1 2L12 15L4 15L0 6Z', c[1]),
    ) + ellipse(0, 0, 4.6, 4.6, sphereGradient(c)),
    k,
  );

const baskets = {
  // Monthly
  80400101: [
    T.topaz,
    () =>
      place(
        0,
        6,
        basket(
          T.ruby,
          shards([
            [-17, -14, -16, 0.62],
            [3, -20, 4, 0.8],
          ]) +
            place(20, -15, gear.hourglass(T.gold, T.topaz, T.ruby), 0.5) +
            coins([
              [-25, -5],
              [-9, -6],
              [8, -6],
              [25, -5],
            ]),
        ) + bow(0, 15, T.ruby, 0.9),
        1.3,
      ) +
      place(-60, 24, pieces.parcel('sapphire'), 0.62) +
      place(60, 24, pieces.parcel('apple'), 0.62),
  ],
  // Weekly
  80400201: [
    T.violet,
    () =>
      place(
        0,
        4,
        basket(
          T.blue,
          shards([[-13, -13, -12, 0.6]]) +
            place(13, -14, gear.hourglass(T.gold, T.topaz, T.blue), 0.5) +
            coins([
              [-27, -5],
              [0, -6],
              [27, -5],
            ]),
        ) + bow(0, 15, T.blue, 0.8),
        1.25,
      ),
  ],
  // Daily and free
  80400301: [
    T.emerald,
    () =>
      place(
        0,
        6,
        basket(
          T.emerald,
          place(-13, -11, pieces.drawings.apple(), 0.52) +
            place(15, -10, pieces.drawings.pear(), 0.5) +
            shards([[1, -12, 4, 0.5]]),
        ),
        1.2,
      ),
  ],
};

const wheel = (x, y, r) =>
  place(
    x,
    y,
    ellipse(0, 0, r, r, T.wood[0]) +
      ellipse(0, 0, r * 0.72, r * 0.72, T.wood[2], 1) +
      strokePath(`M0 ${-r * 0.7}V${r * 0.7}M${-r * 0.7} 0H${r * 0.7}`, T.wood[0], 2.2) +
      ellipse(0, 0, r * 0.26, r * 0.26, sphereGradient(T.gold), 1),
  );
const crystals = [
  () =>
    shards([
      [-18, 12, -22, 0.74],
      [18, 12, 22, 0.74],
      [0, 2, 0, 1],
    ]),
  () =>
    shards([
      [-15, -16, -20, 0.6],
      [15, -16, 20, 0.6],
      [0, -22, 0, 0.78],
    ]) +
    path('M-22 -9C-44 12 -36 38 0 38C36 38 44 12 22 -9Z', sphereGradient(T.leather)) +
    path('M-25 -13Q0 -5 25 -13L21 -3Q0 4 -21 -3Z', diagonalGradient(T.gold[2], T.gold[1], T.gold[0])) +
    bow(0, 2, T.ruby, 0.7),
  () =>
    place(0, 12, chestOf('gold', true), 1.05) +
    shards([
      [-17, -10, -22, 0.56],
      [17, -10, 22, 0.56],
      [0, -15, 0, 0.78],
    ]) +
    place(0, 12, path('M-36 0H36V8H-36Z', cylinderGradient(T.gold)), 1.05),
  () =>
    shards([
      [-36, -12, -24, 0.66],
      [36, -12, 24, 0.66],
      [-19, -18, -10, 0.8],
      [19, -18, 10, 0.8],
      [0, -20, 0, 1],
    ]) +
    path('M-56 -2H56L48 24H-48Z', verticalGradient(T.wood[2], T.wood[0])) +
    strokePath('M-53 9H53', T.wood[0], 2, 0.8) +
    path('M-60 -6H60V2H-60Z', cylinderGradient(T.gold)) +
    wheel(-30, 26, 14) +
    wheel(30, 26, 14),
  () =>
    shards([
      [-58, 14, -26, 0.72],
      [58, 14, 26, 0.72],
    ]) +
    place(0, 8, chestOf('platinum', true), 1.22) +
    shards([
      [-22, -14, -22, 0.64],
      [22, -14, 22, 0.64],
      [-8, -20, -6, 0.78],
      [10, -18, 8, 0.74],
    ]) +
    place(0, 8, path('M-36 0H36V8H-36Z', cylinderGradient(T.platinum)), 1.22) +
    shards([
      [-40, 30, -60, 0.4],
      [44, 30, 62, 0.4],
    ]),
  () =>
    shards([
      [-74, 20, -34, 0.62],
      [74, 20, 34, 0.62],
      [-52, 10, -24, 0.86],
      [52, 10, 24, 0.86],
      [-28, -2, -13, 1.08],
      [28, -2, 13, 1.08],
      [0, -12, 0, 1.36],
      [-38, 30, -20, 0.62],
      [38, 30, 20, 0.62],
      [-13, 26, -8, 0.78],
      [13, 26, 8, 0.78],
    ]),
];

const blueShards = list => shards(list.map(s => [...s, T.sapphire]));
const blues = {
  81300101: () =>
    blueShards([
      [-18, 12, -22, 0.74],
      [18, 12, 22, 0.74],
      [0, 2, 0, 1],
    ]),
  81300102: () =>
    blueShards([
      [-52, 14, -26, 0.72],
      [52, 14, 26, 0.72],
      [-28, 4, -14, 0.96],
      [28, 4, 14, 0.96],
      [0, -4, 0, 1.24],
      [-14, 26, -8, 0.66],
      [14, 26, 8, 0.66],
    ]),
};

const rows = [
  ...Object.entries(baskets),
  ...Object.entries(blues).map(([code, draw]) => [code, [T.night, draw]]),
  ...crystals.map((draw, i) => [80900101 + i, [T.amethyst, draw]]),
].map(([code, picture]) => [
  `packages/banner/img_${code}`,
  () => D.framed(parcel(picture), banner.box),
  banner,
]);
const fullBasket = () =>
  basket(
    T.ruby,
    shards([
      [-16, -13, -14, 0.6],
      [2, -18, 4, 0.76],
    ]) + place(19, -12, pieces.drawings.apple(), 0.5),
  ) + bow(0, 15, T.ruby, 0.9);
rows.push(['packages/ui/img_type_15', () => outlineOnce(place(0, 5, fullBasket(), 0.9)), { size: 120 }]);

module.exports = { rows };
