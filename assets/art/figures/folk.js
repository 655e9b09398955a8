'use strict';
// Figures in the streets of the city: people, sheep, boats, doves, the fountain, smoke.
const { D, C, darker, FigureBuilder, swingTrack, loopTrack } = require('./kit');
const { puff, addSmoke, loopingFigure } = require('./pieces');
const { drawParts } = require('../city/draw');
const { boat } = require('../city/props');

// --- People
// People are 21 units high and stand on 0, 0. They are drawn from the front ("f") and from behind ("b"),
// facing right; the game mirrors them.

const SKIN = '#f4cba2';
const LINE = 0.9;
const outlined = art => D.outline(art, 0.75);
const tunic = c =>
  outlined(
    D.path(
      'M-4.6 -3.4Q-5 -11 -2.8 -12.6Q0 -13.8 2.8 -12.6Q5 -11 4.6 -3.4Q0 -1.8 -4.6 -3.4Z',
      D.cylinderGradient(c),
      LINE,
    ) + D.strokePath('M-4.6 -6.4Q0 -5 4.6 -6.4', C.wood[0], 1.3),
  );
const dress = c =>
  outlined(
    D.path(
      'M-5.8 -0.8Q-4.6 -10.6 -2.7 -12.6Q0 -13.8 2.7 -12.6Q4.6 -10.6 5.8 -0.8Q0 1.2 -5.8 -0.8Z',
      D.cylinderGradient(c),
      LINE,
    ),
  );
const apron = D.fillPath('M-2 -8.4H3.4L4.2 -1.4Q1 -0.4 -1.6 -1Z', '#fff6e2');
const leg = c =>
  outlined(
    D.path('M-1.5 -0.6V2.6H1.5V-0.6Z', c, 0.6) + D.path('M-1.6 2.2H1.6Q3 2.6 2.8 4H-1.6Z', C.wood[0], 0.6),
  );
const arm = c =>
  outlined(D.path('M-1.4 0Q0 -1.4 1.4 0L1.3 4.6H-1.3Z', c[1], 0.7) + D.ellipse(0, 5.4, 1.4, 1.4, SKIN, 0.6));
const face =
  outlined(D.ellipse(0, -4, 4.5, 4.5, SKIN, LINE)) +
  D.fillEllipse(1, -3.6, 0.62, 0.95, C.ink) +
  D.fillEllipse(3.2, -3.6, 0.56, 0.95, C.ink) +
  D.fillEllipse(0, -2.2, 0.9, 0.5, '#ee8a68', 0.7);
const hair = c =>
  D.path('M-4.7 -3Q-5.2 -9.2 0.4 -9.2Q4.8 -9 4.8 -5.4Q1.4 -6.8 -1.6 -6Q-2 -4 -3 -2.4Z', c, 0.7);
const mane = (c, long) =>
  outlined(
    D.path(
      `M-4.7 ${long ? 0.6 : -2}Q-5.6 -9.2 0 -9.2Q5.6 -9.2 4.7 ${long ? 0.6 : -2}Q0 ${long ? 2.2 : 0.8} -4.7 ${
        long ? 0.6 : -2
      }Z`,
      c,
      LINE,
    ),
  );
const brim = (c, y = -6.6) =>
  outlined(
    D.ellipse(0, y, 7, 2.1, c[1], 0.8) +
      D.path(
        `M-3.9 ${y}Q-3.8 ${y - 4.6} 0 ${y - 4.6}Q3.8 ${y - 4.6} 3.9 ${y}Q0 ${y + 1.4} -3.9 ${y}Z`,
        D.cylinderGradient(c),
        0.8,
      ),
  );
const scarf = c =>
  D.path(
    'M-5 -1.2Q-6 -9.6 0.2 -9.6Q5.4 -9.4 5 -5.6Q1 -7 -1.8 -5.8Q-2 -2.6 -1.6 -0.4Z',
    D.cylinderGradient(c),
    0.8,
  );
const helmet = back =>
  outlined(
    D.path(
      `M-4.9 ${back ? -1.6 : -4.6}Q-5 -10 0 -10Q5 -10 4.9 ${back ? -1.6 : -4.8}Q0 ${back ? 0 : -6.4} -4.9 ${
        back ? -1.6 : -4.6
      }Z`,
      D.cylinderGradient(C.iron),
      LINE,
    ) + D.path('M-1 -9.8L0 -13L1 -9.8Z', C.red[1], 0.7),
  );

const sack = outlined(
  D.path('M-4 1Q-6 -6 -1.4 -8Q3.6 -8 4 -2Q4 3 0 3Q-3 3 -4 1Z', D.sphereGradient(C.straw), LINE) +
    D.strokePath('M-2.6 -7Q0 -5.6 2.4 -7.2', C.wood[0], 1),
);
const basket =
  outlined(D.path('M-3.8 -2H3.8L2.8 2.6H-2.8Z', D.verticalGradient(C.straw[1], C.straw[0]), LINE)) +
  D.fillEllipse(-1.6, -2.6, 1.5, 1.4, C.red[1]) +
  D.fillEllipse(1.4, -2.8, 1.6, 1.5, C.leaf[2]);
const spear = outlined(
  D.strokePath('M0 6V-17', C.wood[2], 1.3) + D.path('M-1.5 -16L0 -21L1.5 -16Z', C.iron[2], 0.6),
);
const staff = outlined(D.strokePath('M0 6V-11', C.wood[1], 1.5));

// [clothes, colour, head from the front, head from behind, object in the hand and its position]
const PEOPLE = {
  smith: [tunic, C.blue, face + hair(C.wood[0]), mane(C.wood[0])],
  maid: [dress, C.red, face + scarf(C.marble), mane(C.marble[2], true), basket, [5, -5]],
  farmer: [tunic, C.leaf, face + brim(C.straw), mane(C.wood[1]) + brim(C.straw), staff, [6, -5]],
  trader: [tunic, C.violet, face + brim(C.red), mane(C.dark[1]) + brim(C.red), sack, [-3.6, -9]],
  lady: [dress, C.teal, face + hair(C.straw[1]), mane(C.straw[1], true)],
  monk: [dress, C.earth, face + scarf(C.earth), mane(C.earth[1], true)],
  guard: [tunic, C.blue, face + helmet(), helmet(true), spear, [5.6, -5]],
  baker: [tunic, C.orange, face + hair(C.orange[0]), mane(C.orange[0]), basket, [5, -6]],
};

const STEP = 0.72;
const REST = 3.2;
function people() {
  const f = new FigureBuilder({ scale: 4, reach: 40 });
  const looks = Object.entries(PEOPLE);
  const [, [body, c, front, back]] = looks[0];
  const long = clothes => clothes === dress;
  const outfit = (clothes, colour) => clothes(colour) + (long(clothes) && colour !== C.earth ? apron : '');
  const nothing = '<path class="s" d="M0 0h.1v.1h-.1Z" fill="none"/>';
  f.parts.push({ name: 'all' });
  f.art.shadow = D.shadow(1, 0, 8, 3.2, 0.34);
  for (const side of ['f', 'b']) {
    const partName = part => `${side}/${part}`;
    const addPart = (name, more) => f.part(partName(name), { in: partName('man'), ...more });
    const head = side === 'f' ? front : back;
    f.part(partName('shadow'), { in: 'all', region: 'shadow' }).part(partName('man'), { in: 'all' });
    if (side === 'f') addPart('load', { art: nothing });
    addPart('legL', { art: leg(C.dark[1]), x: -1.9, y: -4 });
    addPart('legR', { art: leg(C.dark[1]), x: 1.9, y: -4 });
    addPart('armL', { art: arm(c), x: -4.3, y: -11 });
    addPart('body', { art: body(c) });
    if (side === 'f') addPart('head', { art: head, y: -12.4 });
    addPart('armR', { art: arm(c), x: 4.3, y: -11 });
    if (side === 'b')
      addPart('load', { art: nothing }).part(partName('head'), { in: partName('man'), art: head, y: -12.4 });
  }
  for (const [name, [clothes, colour, fore, rear, load = nothing, [x, y] = [0, 0]]] of looks) {
    const limb = long(clothes) ? nothing : leg(name === 'guard' ? C.iron[0] : C.dark[1]);
    f.skin(
      name,
      Object.fromEntries(
        ['f', 'b'].flatMap(side =>
          Object.entries({
            legL: limb,
            legR: limb,
            armL: arm(colour),
            armR: arm(colour),
            body: outfit(clothes, colour),
            head: side === 'f' ? fore : rear,
            load: D.place(side === 'f' || x > 0 ? x : -x, y, load),
          }).map(([part, art]) => [`${side}/${part}`, art]),
        ),
      ),
    );
  }
  for (const side of ['f', 'b']) {
    const partName = part => `${side}/${part}`;
    f.animation(side === 'f' ? 'walk' : 'walk_away', STEP, true).now.only = partName('');
    f.tracks(partName('man'), { y: swingTrack(STEP, 0, -1.5, 0, 2), turn: swingTrack(STEP, -2.4, 2.4) });
    f.tracks(partName('legL'), {
      turn: swingTrack(STEP, -34, 34),
      y: swingTrack(STEP, -0.8, 0.4, 0.25),
    }).tracks(partName('legR'), {
      turn: swingTrack(STEP, 34, -34),
      y: swingTrack(STEP, 0.4, -0.8, 0.25),
    });
    f.tracks(partName('armL'), { turn: swingTrack(STEP, 30, -26) }).tracks(partName('armR'), {
      turn: swingTrack(STEP, -26, 30),
    });
    f.animation(side === 'f' ? 'stand' : 'stand_away', REST, true).now.only = partName('');
    f.tracks(partName('man'), { sy: swingTrack(REST, 1, 1.03, 0, 2) });
    f.tracks(partName('head'), {
      turn: [
        [0, 0],
        [0.8, 0, 'both'],
        [1.1, 7],
        [1.9, 7, 'both'],
        [2.2, -5, 'both'],
        [2.7, 0],
        [REST, 0],
      ],
    });
    f.tracks(partName('armR'), {
      turn: [
        [0, -6],
        [0.9, -6, 'both'],
        [1.2, -70, 'both'],
        [1.5, -48, 'both'],
        [1.8, -72, 'both'],
        [2.2, -6],
        [REST, -6],
      ],
    });
  }
  return f;
}

// Two workers at a building site, one on each side of a beam.
const hammer = outlined(
  D.path('M-0.8 1V-9H0.8V1Z', C.wood[2], 0.5) + D.path('M-3.4 -11.6H3.4V-8.4H-3.4Z', C.iron[1], 0.7),
);
const beam = outlined(
  D.path('M-9 0L7 -5L9 -3.4L9 0L-7 5L-9 3.4Z', D.verticalGradient(C.wood[2], C.wood[1]), 0.8),
);
const builders = f => {
  const L = 1.1;
  [
    [-46, 0, 1, C.orange, face + brim(C.straw)],
    [46, 2, -1, C.teal, face + hair(C.wood[0])],
  ].forEach(([x, y, side, c, head], i) => {
    const partName = part => part + i;
    const late = i * 0.4;
    const blow = (low, high) =>
      loopTrack(L, late, [
        [0, low, 'both'],
        [0.42, high, 'in'],
        [0.6, low, 'out'],
        [0.68, low + (high - low) * 0.14],
        [0.78, low],
        [1, low],
      ]);
    f.part(partName('man'), { x, y, sx: 1.15 * side, sy: 1.15 });
    f.part(partName('shadow'), { in: partName('man'), art: D.shadow(1, 0, 8, 3.2, 0.34) });
    f.part(partName('beam'), { in: partName('man'), art: beam, x: 12, y: 0 });
    f.part(partName('legL'), { in: partName('man'), art: leg(C.dark[1]), x: -2.2, y: -4, turn: 12 }).part(
      partName('legR'),
      {
        in: partName('man'),
        art: leg(C.dark[1]),
        x: 2.2,
        y: -4,
        turn: -10,
      },
    );
    f.part(partName('trunk'), { in: partName('man'), y: -4 }, { turn: blow(12, -4) });
    f.part(partName('body'), { in: partName('trunk'), art: tunic(c), y: 4 });
    f.part(partName('head'), { in: partName('trunk'), art: head, y: -8.4 });
    f.part(partName('arm'), { in: partName('trunk'), x: 4, y: -7 }, { turn: blow(-62, -158) });
    f.part(partName('tool'), { in: partName('arm'), art: hammer, y: 6, turn: 90 });
    f.part(partName('sleeve'), { in: partName('arm'), art: arm(c) });
  });
};

// --- Animals, boats, water, smoke

const fleece =
  outlined(
    [
      [-5, -6, 4.4],
      [0, -8.2, 5],
      [5, -6, 4.4],
      [0, -4.6, 4.8],
    ]
      .map(([x, y, r]) => D.ellipse(x, y, r, r, '#fff7e8', 0))
      .join(''),
  ) + D.fillEllipse(3, -4.4, 4.6, 2.6, '#d9cdbf', 0.5);
const muzzle =
  outlined(D.ellipse(1.4, 0.6, 2.5, 3, '#5a4640', 0.7)) +
  D.fillEllipse(2.3, -0.2, 0.5, 0.6, '#fff') +
  D.fillEllipse(0, -1.8, 2.2, 1.4, '#fff7e8');
const hoof = outlined(D.strokePath('M0 0V4.4', '#4a3830', 1.6));
const sheep = () => {
  const f = new FigureBuilder({ scale: 4, reach: 40 });
  const L = 4.2;
  f.animation('animation', L, true);
  f.part('shadow', { art: D.shadow(0, 0, 11, 3.6, 0.34) });
  [-4, -1.6, 2.6, 5].forEach((x, i) =>
    f.part('leg' + i, { art: hoof, x, y: -4 }, { turn: i % 2 ? swingTrack(L, -4, 4) : swingTrack(L, 4, -4) }),
  );
  f.part('fleece', { art: fleece }, { sy: swingTrack(L, 1, 1.04, 0, 3) });
  f.part(
    'head',
    { art: muzzle, x: 8, y: -9 },
    {
      y: [
        [0, 0],
        [0.6, 0, 'both'],
        [1, 6],
        [1.25, 5],
        [1.5, 6],
        [1.75, 5],
        [2, 6],
        [2.4, 6, 'both'],
        [2.9, 0],
        [L, 0],
      ],
      turn: [
        [0, 0],
        [0.6, 0, 'both'],
        [1, 24],
        [2.4, 24, 'both'],
        [2.9, 0],
        [3.3, 0, 'both'],
        [3.5, -8, 'both'],
        [3.8, 0],
        [L, 0],
      ],
    },
  );
  return f;
};

const wake = D.strokePath('M-26 3Q-14 8 -2 6M-20 8Q-10 11 0 9', '#ffffff', 1.8, 0.75);
const vessel = colour => f => {
  const L = 3;
  f.part('wake', { art: wake }, { alpha: swingTrack(L, 0.4, 1), x: swingTrack(L, 0, -3) });
  f.part(
    'hull',
    { art: drawParts([boat(0, 0, colour)], 3.6) },
    { turn: swingTrack(L, -2.2, 2.2), y: swingTrack(L, 0, 1.2, 0.2) },
  );
};

const drop = D.fillEllipse(0, 0, 1.5, 1.9, '#ffffff', 0.95) + D.fillEllipse(0.3, 0.4, 0.8, 1, '#9fdcf2');
const ring = `<ellipse class="s" cx="0" cy="0" rx="5" ry="2.4" fill="none" stroke="#ffffff" stroke-width="1"/>`;
const fountain = f => {
  const L = 1.2;
  for (let i = 0; i < 10; i++) {
    const a = (i / 10) * 2 * Math.PI;
    const p = (i * 0.37) % 1;
    f.part(
      'drop' + i,
      { art: drop, y: -27 },
      {
        x: loopTrack(L, p, [
          [0, 0],
          [1, Math.cos(a) * 14],
        ]),
        y: loopTrack(L, p, [
          [0, 0, 'out'],
          [0.35, -9, 'in'],
          [1, 20 + Math.sin(a) * 6],
        ]),
        alpha: loopTrack(L, p, [
          [0, 0],
          [0.08, 1],
          [0.9, 1],
          [1, 0],
        ]),
        size: loopTrack(L, p, [
          [0, 0.7],
          [1, 1.1],
        ]),
      },
    );
  }
  for (let i = 0; i < 3; i++)
    f.part(
      'ring' + i,
      { art: ring, x: [-8, 7, 1][i], y: [-6, -5, -2][i] },
      {
        size: loopTrack(L, i / 3, [
          [0, 0.2],
          [1, 1.1],
        ]),
        alpha: loopTrack(L, i / 3, [
          [0, 0.9],
          [1, 0],
        ]),
      },
    );
};

const wing = outlined(D.path('M0 0C2 -6 9 -8 13 -6C10 -4 9 -1 5 1Z', '#ffffff', 0.7));
const bird = outlined(D.path('M-6 1C-3 -3 3 -3 7 -1L10 0L7 1.6C3 4 -3 4 -6 1Z', '#fdfbff', 0.7));
const doves = f => {
  const L = 0.9;
  [
    [0, 0],
    [-20, 9],
    [-17, -12],
    [-40, 15],
    [-38, -3],
  ].forEach(([x, y], i) => {
    f.part('dove' + i, { x, y }, { y: swingTrack(L, -1.6, 1.6, i * 0.3), x: swingTrack(L, -1, 1, i * 0.2) });
    f.part('body' + i, { in: 'dove' + i, art: bird });
    f.part(
      'wing' + i,
      { in: 'dove' + i, art: wing, x: 1 },
      {
        sy: [0, 1, 2, 3]
          .flatMap(() => [1, -0.7])
          .concat(1)
          .map((v, k, all) => all[(k + i) % 8]),
      },
    );
  });
};
const cloud = [
  [0, 0, 380, 150, 0.2],
  [150, 44, 280, 120, 0.16],
  [-180, 34, 260, 110, 0.16],
]
  .map(([x, y, rx, ry, a]) => D.fillEllipse(x, y, rx, ry, D.glowGradient('#0c1c30', a)))
  .join('');

const folk = {
  'city/folk': people,
  'city/builders': loopingFigure(1.1, builders, { scale: 4, reach: 80 }),
  'city/sheep': sheep,
  'city/boat_red': loopingFigure(3, vessel(), { reach: 70 }),
  'city/boat_blue': loopingFigure(3, vessel('#4a78c4'), { reach: 70 }),
  'city/fountain': loopingFigure(1.2, fountain, { scale: 3, reach: 60 }),
  'city/doves': loopingFigure(0.9, doves, { scale: 3, reach: 60 }),
  'city/chimney': loopingFigure(
    3.6,
    f =>
      addSmoke(f, {
        n: 5,
        up: 46,
        drift: 14,
        from: 0.1,
        to: 0.42,
        length: 3.6,
        alpha: 0.8,
        art: puff(['#d9d2cc', '#f1ebe2', '#ffffff']),
      }),
    { reach: 90 },
  ),
  'city/cloud_shade': loopingFigure(1, f => f.part('shade', { art: cloud }), { scale: 0.25, reach: 560 }),
};
module.exports = { folk };
