// Pictures of events with a window of their own: the fair with the wheel of fortune, the caves of the treasure
// hunt, the road of gifts.
const D = require('./draw');
const emblems = require('./emblems');
const {
  T,
  C,
  path,
  fillPath,
  strokePath,
  sphereGradient,
  verticalGradient,
  glowGradient,
  circlePoints,
  polygonPath,
  cutGem,
  fillEllipse,
  ellipse,
  place,
  rotate,
  symmetric,
  outlineOnce,
  outlinedStroke,
  mix,
  num,
} = D;

const polar = (degrees, r) => [
  Math.sin((degrees * Math.PI) / 180) * r,
  -Math.cos((degrees * Math.PI) / 180) * r,
];
const repeat = (count, draw) => [...Array(count)].map((_, i) => draw(i)).join('');

// --- Wheel of fortune
// Sector i reaches from i to i + 1 tenths of the circle, clockwise from the top.
const sectors = [T.topaz, T.cream, T.blue, T.cream, T.amethyst, T.cream, T.ruby, T.cream, T.emerald, T.cream];
const radialShade = (name, r, list) =>
  D.define(
    'fair' + name,
    id =>
      `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="${r}">${D.stops(
        list,
      )}</radialGradient>`,
  );
function wheel() {
  const wedge = (c, i) => {
    const [a, b] = [polar(i * 36, 92), polar(i * 36 + 36, 92)];
    return fillPath(
      `M0 0L${num(a[0])} ${num(a[1])}A92 92 0 0 1 ${num(b[0])} ${num(b[1])}Z`,
      radialShade(c, 92, [
        [0.15, c[2]],
        [0.62, mix(c[1], c[2], c === T.cream ? 0.4 : 0.12)],
        [0.9, c[1]],
        [1, mix(c[1], c[0], 0.6)],
      ]),
    );
  };
  const beams = repeat(4, i =>
    fillPath(polygonPath([[0, 0], polar(4 + i * 8, 92), polar(8 + i * 8, 92)]), '#ffffff', 0.22),
  ); // the main prize
  return (
    sectors.map(wedge).join('') +
    beams +
    repeat(10, i => {
      const [x, y] = polar(i * 36, 91);
      return (
        strokePath(`M0 0L${num(x)} ${num(y)}`, C.ink, 3.6) +
        strokePath(`M0 0L${num(x)} ${num(y)}`, '#f0b23c', 1.7)
      );
    }) +
    `<circle class="s" r="91" fill="none" stroke="${C.ink}" stroke-width="2"/>`
  );
}
// The ring with lamps around the wheel doesn't turn.
function rim(lit) {
  const band = (r, w, fill) =>
    `<circle class="s" r="${r}" fill="none" stroke="${fill}" stroke-width="${w}"/>`;
  return (
    band(100, 21, C.ink) +
    band(100, 17.4, D.diagonalGradient('#ffe9a0', '#e9a93a', '#9a5a14')) +
    band(93.6, 2, '#7a4310') +
    band(106.4, 1.6, '#fff0b8') +
    repeat(20, i => {
      const [x, y] = polar(i * 18 + 9, 100);
      const on = i % 2 === lit;
      return (
        (on ? fillEllipse(x, y, 11, 11, glowGradient('#fff3b0', 0.95)) : '') +
        ellipse(
          x,
          y,
          4.3,
          4.3,
          sphereGradient(on ? ['#ffc23a', '#fff3b0', '#ffffff'] : ['#8c1420', '#d8433a', '#ffb09a']),
          1.5,
        )
      );
    })
  );
}
const hub = () =>
  outlineOnce(
    ellipse(0, 0, 33, 33, D.diagonalGradient('#fff0b0', '#e9a93a', '#8f5212'), 2) +
      ellipse(0, 0, 25, 25, D.diagonalGradient('#a8281f', '#e0503c'), 2) +
      cutGem(circlePoints(10, [19, 9]), T.topaz, { width: 1.8 }),
    { rim: 2.4 },
  );
const pointer = () =>
  fillEllipse(0, 4, 40, 40, glowGradient('#fff3b0', 0.5)) +
  outlineOnce(
    path('M0 36L-20 -9Q-24 -34 0 -35Q24 -34 20 -9Z', D.diagonalGradient('#fff0b0', '#e9a93a', '#8f5212')) +
      place(0, -13, cutGem(circlePoints(8, 12, 22.5), T.ruby, { width: 1.5 })),
    { rim: 2.4 },
  );

// --- Backgrounds
// They are 1600 x 960 around 0, 0. Wide screens show only the middle 720 of their height.
const wholePicture = 'M-800 -480H800V480H-800Z';
const beamsFrom = (x, y, colour, a, count = 18) =>
  repeat(count, i =>
    fillPath(
      polygonPath([
        [x, y],
        ...[i, i + 0.45].map(k => polar((k * 360) / count, 1500)).map(p => [p[0] + x, p[1] + y]),
      ]),
      colour,
      a,
    ),
  );
const lampString = (x0, y0, x1, y1, sag, count, colours) => {
  const point = t => [x0 + (x1 - x0) * t, y0 + (y1 - y0) * t + 4 * sag * t * (1 - t)];
  return (
    strokePath(
      'M' +
        repeat(
          25,
          i =>
            point(i / 24)
              .map(num)
              .join(' ') + (i < 24 ? 'L' : ''),
        ),
      '#1a1026',
      4,
    ) +
    repeat(count, i => {
      const [x, y] = point((i + 0.5) / count);
      const c = colours[i % colours.length];
      return (
        fillEllipse(x, y + 15, 46, 46, glowGradient(c[2], 0.55)) +
        place(
          x,
          y + 14,
          outlineOnce(
            ellipse(0, 0, 11, 13, sphereGradient(c), 1.6) + path('M-5 -14H5V-9H-5Z', T.gold[1], 1.4),
            { rim: 1 },
          ),
        )
      );
    })
  );
};
const tent = (x, y, k, c) =>
  place(
    x,
    y,
    outlineOnce(
      path('M-74 0L-66 84H66L74 0Z', verticalGradient('#f6e4bd', '#b98d62')) +
        repeat(4, i =>
          fillPath(`M${-58 + i * 33} 0H${-42 + i * 33}L${-38 + i * 29} 84H${-52 + i * 29}Z`, c[1], 0.9),
        ) +
        path('M-14 84V44Q0 26 14 44V84Z', '#2a1626') +
        path('M0 -74Q-26 -22 -86 0H86Q26 -22 0 -74Z', verticalGradient(mix(c[1], c[2], 0.3), c[1])) +
        symmetric(fillPath('M0 -72Q12 -22 30 0H52Q20 -26 0 -72Z', '#fff0cf', 0.92)) +
        repeat(8, i =>
          path(`M${-86 + i * 21.5} 0h21.5v6a10.7 10 0 0 1 -21.5 0Z`, i % 2 ? '#fff0cf' : c[1], 1.5),
        ) +
        outlinedStroke('M0 -74V-92', T.gold[1], 2) +
        path('M1 -92L24 -85L1 -78Z', c[2], 1.5),
      { rim: 2 },
    ),
    k,
  );
const firework = (x, y, r, c) =>
  fillEllipse(x, y, r * 1.7, r * 1.7, glowGradient(c, 0.3)) +
  repeat(30, i => {
    const far = r * [1, 0.72, 0.88, 0.5, 0.8][i % 5];
    const [a, b] = [polar(i * 12, far * 0.45), polar(i * 12, far)];
    return (
      strokePath(`M${num(x + a[0])} ${num(y + a[1])}L${num(x + b[0])} ${num(y + b[1])}`, c, 2.2, 0.75) +
      fillEllipse(x + b[0], y + b[1], 2.8, 2.8, i % 2 ? '#ffffff' : c)
    );
  });
const stars = repeat(90, i =>
  fillEllipse(
    ((i * 397) % 1600) - 800,
    ((i * 173) % 420) - 360,
    1 + (i % 3) * 0.7,
    1 + (i % 3) * 0.7,
    '#fff',
    0.35 + (i % 4) * 0.15,
  ),
);
function fair() {
  return (
    fillPath(wholePicture, verticalGradient('#1b1140', '#47246e', '#a4447c', '#f0905c')) +
    stars +
    beamsFrom(-240, 20, '#ffd9a0', 0.07) +
    firework(470, -210, 92, '#ffb3d0') +
    firework(690, -100, 60, '#a8e4ff') +
    firework(-690, -180, 78, '#ffe08a') +
    firework(250, -120, 44, '#c6f07c') +
    fillPath('M-800 120Q-560 40 -330 110T120 90T520 100T800 60V480H-800Z', '#5a2a62', 0.85) +
    fillPath('M-800 190Q-420 120 0 176T800 150V480H-800Z', verticalGradient('#4a2a58', '#241434')) +
    tent(-690, 130, 1.5, T.ruby) +
    tent(-470, 170, 1.1, T.sapphire) +
    tent(705, 120, 1.6, T.emerald) +
    tent(470, 168, 1.15, T.amethyst) +
    tent(180, 176, 0.95, T.amber) +
    fillPath('M-800 268Q-300 226 140 262T800 246V480H-800Z', verticalGradient('#5b3550', '#1d1028')) +
    lampString(-820, -330, -250, -350, 60, 7, [T.topaz, T.ruby, T.sapphire]) +
    lampString(-250, -350, 330, -350, 54, 7, [T.emerald, T.topaz, T.ruby]) +
    lampString(330, -350, 830, -320, 60, 6, [T.sapphire, T.topaz, T.amethyst]) +
    fillPath(
      wholePicture,
      D.define(
        'fairdark',
        id =>
          `<radialGradient id="${id}" cx=".42" cy=".48" r=".75">${D.stops([
            [0, '#120a1c', 0],
            [0.6, '#120a1c', 0.1],
            [1, '#120a1c', 0.62],
          ])}</radialGradient>`,
      ),
    )
  );
}

const stalactites = (seed, y, long, wide) => {
  const q = D.random(seed);
  let d = `M-800 -480V${y}`;
  for (let x = -800; x < 800;) {
    const w = wide * (0.6 + q() * 0.8);
    const tip = [x + w * (0.4 + q() * 0.2), y + long * (0.3 + q() * 0.7)];
    d += `Q${num(tip[0] - w * 0.1)} ${num(y + 10)} ${num(tip[0])} ${num(tip[1])}Q${num(tip[0] + w * 0.12)} ${num(y + 10)} ${num(
      x + w,
    )} ${y}`;
    x += w;
  }
  return d + 'V-480Z';
};
const treasurePile = (x, y, k, more = '') => {
  const q = D.random(11);
  return place(
    x,
    y,
    outlineOnce(
      path(
        'M-190 60Q-150 -10 -80 -26Q-20 -66 50 -40Q120 -30 190 60Z',
        verticalGradient('#ffe08a', '#e9a93a', '#8f5212'),
      ) +
        repeat(64, () => {
          const u = (q() - 0.5) * 2;
          const h = q() * (1 - Math.abs(u)) * 84;
          return ellipse(u * 168, 50 - h, 13, 8, q() < 0.6 ? sphereGradient(T.gold) : '#ffe9a0', 1.3);
        }),
      { rim: 2 },
    ) + more,
    k,
  );
};
const crystal = (x, y, k, c, lean = 0) =>
  rotate(
    lean,
    outlineOnce(
      path('M-16 0L-22 -70L0 -108L20 -64L16 0Z', verticalGradient(c[2], c[1], c[0])) +
        fillPath('M-22 -70L0 -108L-2 0H-16Z', '#ffffff', 0.35) +
        strokePath('M0 -108L4 0', c[2], 2, 0.6),
      { rim: 2 },
    ),
    x,
    y,
    k,
  );
function cave([far, mid, near, light], inside) {
  return (
    fillPath(wholePicture, verticalGradient(...far)) +
    fillEllipse(0, -260, 760, 520, glowGradient(light, 0.75)) +
    repeat(5, i =>
      fillPath(
        polygonPath([
          [-60 + i * 30, -360],
          [-30 + i * 30, -360],
          [-380 + i * 210, 360],
          [-520 + i * 210, 360],
        ]),
        light,
        0.1,
      ),
    ) +
    fillPath(
      'M-800 -480H-430V-360Q-520 -200 -470 -40T-560 480H-800ZM800 -480H430V-360Q540 -190 480 -30T560 480H800Z',
      verticalGradient(...mid),
    ) +
    fillPath(stalactites(3, -326, 170, 130), verticalGradient(...mid)) +
    fillPath(
      'M-800 -480H-600V-360Q-690 -140 -640 20T-700 480H-800ZM800 -480H610V-360Q700 -150 650 10T700 480H800Z',
      verticalGradient(...near),
    ) +
    fillPath(stalactites(8, -348, 110, 170), verticalGradient(...near)) +
    fillPath('M-800 236Q-420 190 0 214T800 226V480H-800Z', verticalGradient(mid[1], near[1])) +
    inside +
    fillPath(
      wholePicture,
      D.define(
        'cavedark' + light,
        id =>
          `<radialGradient id="${id}" cx=".5" cy=".42" r=".72">${D.stops([
            [0, '#120a1c', 0],
            [0.55, '#120a1c', 0.12],
            [1, '#120a1c', 0.6],
          ])}</radialGradient>`,
      ),
    )
  );
}
const gold = () =>
  cave(
    [['#7a4a2c', '#b0703a', '#5a3324'], ['#5c3628', '#3a2120'], ['#3c2324', '#1f1218'], '#ffe0a0'],
    fillEllipse(-600, 150, 330, 200, glowGradient('#ffd070', 0.5)) +
      fillEllipse(600, 150, 330, 200, glowGradient('#ffd070', 0.5)) +
      treasurePile(-650, 250, 1.25, place(-40, -78, emblems.chestOf('gold', true), 1.9)) +
      treasurePile(660, 256, 1.25, place(30, -80, emblems.chestOf('silver', true), 1.8)),
  );
const ice = () =>
  cave(
    [['#254a8c', '#5a8fd0', '#27407c'], ['#27407c', '#1a2552'], ['#1f2a5c', '#10132e'], '#c8ecff'],
    fillEllipse(-600, 120, 360, 260, glowGradient('#8fd0ff', 0.5)) +
      fillEllipse(600, 120, 360, 260, glowGradient('#c9a0ff', 0.5)) +
      [
        [-700, 250, 2.3, T.sapphire, -12],
        [-600, 270, 1.7, T.platinum, 8],
        [-520, 290, 1.1, T.amethyst, 18],
        [-770, 290, 1.5, T.amethyst, -20],
        [690, 250, 2.4, T.amethyst, 12],
        [590, 276, 1.6, T.sapphire, -10],
        [520, 296, 1, T.platinum, -18],
        [770, 290, 1.6, T.platinum, 18],
      ]
        .map(c => crystal(...c))
        .join('') +
      treasurePile(-650, 330, 1, place(0, -70, emblems.chestOf('platinum', true), 1.7)) +
      treasurePile(650, 336, 1),
  );

// --- Repeatable pieces of shelves and roads
const shelf = () =>
  fillPath('M0 30H200V44H0Z', verticalGradient('#120a1c', '#3a2418'), 0.4) +
  path('M-4 2H204V16H-4Z', verticalGradient('#d8a266', '#b07840'), 2.4) +
  path('M-4 15H204V32H-4Z', verticalGradient('#96602f', '#6a4023'), 2.4) +
  strokePath('M12 8H70M96 10H170M30 24H96M130 22H186', '#5d3c22', 1.8, 0.5) +
  strokePath('M0 4.6H200', '#ffe0b0', 1.6, 0.6);
// The wall behind the shelves.
const cupboard = ([dark, board, other, lamp]) =>
  fillPath('M0 0H1000V640H0Z', dark) +
  repeat(
    10,
    i =>
      fillPath(
        `M${i * 100 + 2} 0h96v640h-96Z`,
        verticalGradient(i % 2 ? board : other, mix(dark, board, 0.25)),
      ) +
      strokePath(
        `M${i * 100 + 24} 0Q${i * 100 + 34} 320 ${i * 100 + 22} 640M${i * 100 + 66} 0Q${i * 100 + 54} 260 ${
          i * 100 + 70
        } 640`,
        dark,
        2,
        0.45,
      ),
  ) +
  fillEllipse(500, 140, 620, 420, glowGradient(lamp, 0.55)) +
  fillEllipse(500, 470, 560, 300, glowGradient(lamp, 0.3));
const key = () =>
  outlineOnce(
    rotate(
      -35,
      path('M-5 -4H5V34H-5Z', D.diagonalGradient('#fff0b0', '#e9a93a', '#8f5212')) +
        path('M5 16H16V23H5ZM5 27H13V34H5Z', D.diagonalGradient('#ffe08a', '#c98a24')) +
        `<circle cy="-18" r="14" fill="none" stroke="${
          C.ink
        }" stroke-width="11.4"/><circle class="s" cy="-18" r="14" fill="none" stroke="#f0b23c" stroke-width="8"/>` +
        strokePath('M-11 -26Q-6 -33 4 -32', '#fff6d0', 3) +
        path('M-8 -7H8V0H-8Z', T.gold[1]),
    ),
    { rim: 2.6 },
  );
// A piece of the road. The next one continues it above and below.
const road = () => {
  const q = D.random(5);
  return (
    fillPath('M0 0H84V140H0Z', '#8a683c') +
    fillPath('M5 0H79V140H5Z', verticalGradient('#dcc79d', '#cbb27f', '#dcc79d')) +
    [
      [24, 12, 17, 11],
      [60, 16, 15, 13],
      [42, 42, 20, 12],
      [16, 62, 10, 14],
      [66, 64, 12, 15],
      [40, 80, 15, 12],
      [20, 106, 14, 12],
      [56, 112, 19, 13],
    ]
      .map(
        ([x, y, rx, ry]) =>
          fillPath(D.blobPath(x, y + 2, rx, ry, q, 0.1, 9), '#9b7a4c', 0.55) +
          fillPath(D.blobPath(x, y, rx, ry, q, 0.1, 9), mix('#fff6df', '#e0cb9b', q())),
      )
      .join('')
  );
};

const table = {
  scene: { box: [-800, -480, 1600, 960], size: 1600 },
  wheel: { box: [-112, -112, 224, 224], size: 900 },
  boards: { box: [0, 0, 1000, 640], size: 800 },
};
const rows = [
  ['img/roulette/wheel', wheel, { box: [-92, -92, 184, 184], size: 740 }],
  ['img/roulette/wheel_rim', () => rim(0), table.wheel],
  ['img/roulette/wheel_hub', hub, { size: 200 }],
  ['img/roulette/pointer', pointer, { size: 180 }],
  ['img/img_shelf', shelf, { box: [0, 0, 200, 44], size: 200 }],
  ['img/img_cupboard_gold', () => cupboard(['#4a2d20', '#7a4d31', '#70452c', '#ffcf80']), table.boards],
  ['img/img_cupboard_crystal', () => cupboard(['#1d2856', '#3a559c', '#344c8e', '#a8d8ff']), table.boards],
  ['img/img_key', key, { size: 120 }],
  ['img/img_road', road, { box: [0, 0, 84, 140], size: 84 }],
  ['img/img_fair', fair, table.scene],
  ['img/img_cave_gold', gold, table.scene],
  ['img/img_cave_crystal', ice, table.scene],
];
module.exports = { rows };
