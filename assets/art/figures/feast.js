'use strict';
// Animations at the end of a puzzle stage: stars and confetti after a victory, the beaten knight after a
// defeat.
const treasureDraw = require('../treasures/draw');
const { bigStar } = require('../treasures/signs');
const { drawings } = require('../treasures/pieces');
const { D, C, loopTrack, swingTrack, spark, halo, rays } = require('./kit');
const { loopingFigure, oneShotFigure, addFlyingBits } = require('./pieces');
const {
  T,
  path,
  fillPath,
  strokePath,
  sphereGradient,
  verticalGradient,
  diagonalGradient,
  cylinderGradient,
  symmetric,
  fillEllipse,
  ellipse,
  place,
  rotate,
  outlineOnce,
} = treasureDraw;

// --- Victory

const big = place(0, 0, outlineOnce(bigStar(true), { rim: 0.6 }), 2.6);
const stars = oneShotFigure(
  1.5,
  f => {
    [
      [-196, 10, -14, 0.9, 0.15],
      [196, 10, 14, 0.9, 0.4],
      [0, -30, 0, 1.24, 0.7],
    ].forEach(([x, y, lean, k, t], i) => {
      f.part(
        'glow' + i,
        { art: halo(150, '#ffe27a', 0.9), x, y, sx: k, sy: k },
        {
          alpha: [
            [0, 0, 'hold'],
            [t + 0.16, 1],
            [t + 0.7, 0.55],
          ],
          size: [
            [t + 0.16, 0.4, 'out'],
            [t + 0.4, 1.15],
            [t + 0.7, 1],
          ],
        },
      );
      f.part(
        'star' + i,
        { art: big, x, y, turn: lean, sx: k, sy: k },
        {
          size: [
            [0, 0],
            [t, 2.6, 'in'],
            [t + 0.18, 0.86, 'both'],
            [t + 0.3, 1.08, 'both'],
            [t + 0.42, 1],
          ],
          alpha: [
            [0, 0, 'hold'],
            [t, 0],
            [t + 0.08, 1],
          ],
          turn: [
            [t, -70],
            [t + 0.18, 0],
          ],
        },
      );
      addFlyingBits(f, 8, {
        art: [spark(16), spark(11)],
        r: 170 * k,
        at: t + 0.18,
        time: 0.55,
        name: `bit${i}_`,
      });
      for (let j = 0; j < 8; j++)
        Object.assign(
          f.parts.find(p => p.name === `bit${i}_${j}`),
          { x, y },
        );
    });
  },
  { scale: 1.3, reach: 260 },
);

const papers = ['ruby', 'topaz', 'emerald', 'amethyst', 'sapphire', 'amber'].flatMap((k, i) => [
  D.fillPath('M-9 -14H9V14H-9Z', T[k][1]) + D.fillPath('M-9 -14H9L-9 8Z', T[k][2], 0.6),
  i % 2
    ? D.strokePath('M-4 -20Q10 -12 0 -4T-4 12T4 24', T[k][1], 7) +
      D.strokePath('M-5 -20Q9 -12 -1 -4T-5 12', T[k][2], 2.4, 0.8)
    : D.fillEllipse(0, 0, 9, 9, T[k][1]) + D.fillEllipse(-2, -3, 4, 4, T[k][2], 0.8),
]);
const confetti = loopingFigure(
  5,
  (f, length) => {
    const q = treasureDraw.random(5);
    for (let i = 0; i < 64; i++) {
      const p = (i * 0.618) % 1;
      const x = -1180 + (i * 2360) / 63 + (q() - 0.5) * 60;
      const far = 60 + q() * 90;
      const k = 1.2 + q() * 1.1;
      const flips = 3 + (i % 3);
      f.part(
        'paper' + i,
        { art: papers[i % papers.length], x, sx: k, sy: k },
        {
          y: loopTrack(length, p, [
            [0, -760],
            [1, 760],
          ]),
          x: loopTrack(length, p, [
            [0, 0],
            [0.25, far, 'both'],
            [0.5, -far * 0.4, 'both'],
            [0.75, far * 0.8, 'both'],
            [1, 0],
          ]),
          turn: loopTrack(length, p, [
            [0, i * 40],
            [1, i * 40 + (i % 2 ? 360 : -360)],
          ]),
          sx: loopTrack(
            length,
            p,
            [...Array(flips * 2 + 1)].map((_, j) => [j / (flips * 2), j % 2 ? 0.15 : 1, 'both']),
          ),
        },
      );
    }
  },
  { scale: 1.5 },
);

// --- Defeat

const W = 2.6;
const outlinedPath = (d, fill) => path(d, fill, W);
const spiral = (x, y, r, way = 1) =>
  ellipse(x, y, r, r, '#fffaea', 2) +
  strokePath(
    'M' +
      [...Array(26)]
        .map((_, i) => {
          const a = i * 0.52 * way;
          const l = (r * 0.82 * i) / 25;
          return `${treasureDraw.num(x + Math.cos(a) * l)} ${treasureDraw.num(y + Math.sin(a) * l)}`;
        })
        .join('L'),
    C.ink,
    2.6,
  );
const sole = (x, hole) =>
  place(
    x,
    78,
    outlineOnce(
      outlinedPath(
        'M-24 -22C-24 -42 24 -42 24 -22C24 -8 19 0 19 10C19 26 -19 26 -19 10C-19 0 -24 -8 -24 -22Z',
        sphereGradient(T.leather),
      ) +
        outlinedPath('M-17 6C-17 22 17 22 17 6Q0 0 -17 6Z', T.leather[0]) +
        (hole
          ? ellipse(3, -22, 13, 11, '#2a1c14', 2) +
            ellipse(4, -20, 9.5, 9, sphereGradient(['#d9936a', '#f6c9a0', '#ffe4c8']), 1.8) +
            strokePath('M-1 -25Q4 -29 9 -25', '#fff', 2, 0.8)
          : [-11, 0, 11].map(v => fillEllipse(v, -22, 2.6, 2.6, T.gold[2])).join('')),
      { rim: 1.4 },
    ),
  );
const plaster = rotate(
  -24,
  path('M-22 -6H22V6H-22Z', verticalGradient('#fbe6c4', '#e9bf88'), 2) +
    [-6, 0, 6].map(x => fillEllipse(x, 0, 1.4, 1.4, '#b9814e')).join(''),
);
const body = outlineOnce(
  outlinedPath('M-50 18Q-60 58 -52 92H52Q60 58 50 18Q0 -8 -50 18Z', cylinderGradient(T.steel)) +
    outlinedPath('M-27 6Q0 -4 27 6L32 92H-32Z', verticalGradient('#5f8fe0', T.blue[1], T.blue[0])) +
    place(
      0,
      38,
      path('M0 15C-26 -2 -17 -18 -7 -16Q-1 -15 0 -9Q1 -15 7 -16C17 -18 26 -2 0 15Z', T.gold[2], 2),
    ) +
    symmetric(outlinedPath('M34 12Q62 4 68 30Q62 44 44 40Z', sphereGradient(T.steel))),
  { rim: 1.8 },
);
const hangingArm = outlineOnce(
  outlinedPath('M50 22Q84 34 84 70L82 84Q66 88 62 78Q64 52 46 44Z', cylinderGradient(T.steel)) +
    ellipse(74, 86, 15, 14, sphereGradient(T.leather), W),
  { rim: 1.8 },
);
const whiteFlagArm =
  outlineOnce(
    treasureDraw.outlinedStroke('M0 34V-92', T.wood[1], 6) +
      path(
        'M-3 -90C-22 -102 -40 -80 -74 -94V-40C-42 -28 -24 -50 -3 -38Z',
        diagonalGradient('#ffffff', '#f4ecdf', '#cfc4c8'),
        W,
      ),
    { rim: 1.8 },
  ) +
  strokePath('M-16 -84Q-20 -66 -16 -52M-54 -80Q-58 -62 -54 -46', '#cfc4c8', 3) +
  place(
    -35,
    -64,
    fillPath('M0 8C-14 -1 -9 -10 -4 -9Q0 -8 0 -5Q0 -8 4 -9C9 -10 14 -1 0 8Z', T.ruby[1], 0.9),
    1.3,
  ) +
  outlineOnce(ellipse(0, 18, 16, 15, sphereGradient(T.leather), W), { rim: 1.8 });
const skin = ['#d9936a', '#f6c9a0', '#ffe4c8'];
const head =
  outlineOnce(
    outlinedPath('M-58 -34C-66 -112 66 -112 58 -34C56 -2 34 8 0 8S-56 -2 -58 -34Z', sphereGradient(T.steel)) +
      outlinedPath('M-44 -36C-46 -66 46 -66 44 -36C44 -8 26 0 0 0S-44 -8 -44 -36Z', sphereGradient(skin)),
    { rim: 2 },
  ) +
  symmetric(fillEllipse(30, -20, 9, 6, treasureDraw.glowGradient('#e8604a', 0.7))) +
  spiral(-17, -36, 13) +
  spiral(18, -36, 13, -1) +
  strokePath('M-30 -56Q-18 -62 -8 -53M30 -58Q20 -64 8 -54', '#7a4426', 4.6) +
  path('M-17 -15Q0 -8 17 -17Q15 0 0 0T-17 -15Z', '#7b2f28', 2.2) +
  fillPath('M-12 -12Q-6 -10 -2 -10V-5H-11ZM4 -10Q9 -11 13 -13L12 -7L5 -5Z', '#fff8ee') +
  path('M2 -6Q10 -8 13 -3Q16 10 9 11Q2 10 2 -6Z', '#ee7f76', 1.8) +
  rotate(
    9,
    outlineOnce(
      outlinedPath(
        'M-60 -60C-60 -100 60 -100 60 -60Q0 -82 -60 -60Z',
        verticalGradient(T.steel[2], T.steel[1], T.steel[0]),
      ) + strokePath('M-36 -78Q0 -92 36 -78M-40 -70Q0 -84 40 -70', C.ink, 3),
      { rim: 1.6 },
    ),
    4,
    -4,
  ) +
  place(-30, -92, outlineOnce(plaster, { rim: 1 }), 0.95);
const plume = outlineOnce(
  path(
    'M0 0C-16 -18 -8 -44 14 -50L26 -46C44 -50 58 -36 60 -18C48 -24 40 -24 34 -20C24 -30 12 -18 10 0Z',
    diagonalGradient(T.ruby[2], T.ruby[1], T.ruby[0]),
    W,
  ),
  { rim: 1.8 },
);
const dizzy = loopingFigure(
  3,
  (f, l) => {
    const circling = (name, art, phase, front) => {
      const turns = [...Array(17)].map((_, i) => i / 16);
      const angleAt = u => 2 * Math.PI * (u + phase);
      f.part(
        name,
        { art, y: -112 },
        {
          x: turns.map(u => Math.cos(angleAt(u)) * 84),
          y: turns.map(u => Math.sin(angleAt(u)) * 20),
          size: turns.map(u => 1 + 0.2 * Math.sin(angleAt(u))),
          alpha: turns.map(u => [u * l, Math.sin(angleAt(u)) > 0 === front ? 1 : 0, 'hold']),
        },
      );
    };
    const things = [
      place(0, 0, outlineOnce(bigStar(true)), 0.5),
      place(0, 0, outlineOnce(drawings.apple()), 0.52),
      place(0, 0, outlineOnce(bigStar(true)), 0.5),
      place(0, 0, outlineOnce(drawings.grapes()), 0.52),
    ];
    const ring = front =>
      things.forEach((art, i) => circling((front ? 'front' : 'back') + i, art, i / 4, front));
    f.part('shadow', { art: fillEllipse(0, 0, 104, 11, '#120a1c', 0.4), y: 97 });
    f.part(
      'flag',
      { art: whiteFlagArm, x: -84, y: 26, turn: -20 },
      {
        turn: [
          [0, -7, 'both'],
          [0.4, 9, 'both'],
          [0.8, -7, 'both'],
          [1.2, 9, 'both'],
          [1.6, -7, 'both'],
          [3, -7],
        ],
      },
    );
    f.part('body', { art: body + hangingArm }, { sy: swingTrack(l, 0.985, 1.015, 0, 2) });
    f.part('sole', { art: sole(-34, true) }).part('sole2', { art: sole(36, false) });
    ring(false);
    f.part('head', { y: 14 }, { turn: swingTrack(l, -7, 7), x: swingTrack(l, -3, 3) });
    f.part('plume', { in: 'head', art: plume, x: 10, y: -88 }, { turn: swingTrack(l, -8, 10, 0.2, 2) });
    f.part('face', { in: 'head', art: head });
    ring(true);
  },
  { scale: 2.2, reach: 200 },
);

// --- Rays behind a victory

const glory = loopingFigure(
  16,
  f => {
    f.part('halo', { art: halo(520, '#ffd766', 0.95) }, { size: swingTrack(16, 0.95, 1.05, 0, 5) });
    f.part(
      'rays',
      { art: rays(18, 1300, '#ffeaa0', 0.5, 0.5) },
      {
        turn: [
          [0, 0],
          [16, 120],
        ],
      },
    );
    f.part(
      'rays2',
      { art: rays(14, 1000, '#ffcf5a', 0.4, 0.4) },
      {
        turn: [
          [0, 0],
          [16, -103],
        ],
      },
    );
  },
  { reach: 1320, scale: 0.4 },
);

module.exports = {
  feast: { 'gui/puzzle_stars': stars, 'fx/confetti': confetti, 'gui/puzzle_lost': dizzy, 'fx/glory': glory },
};
