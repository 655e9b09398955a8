'use strict';
// The picture behind the alliance window: castles in the morning light, with tents and banners in front. Also
// the golden frame for such pictures.

const { palette, lighter, darker } = require('./palette');
const { inkStroke } = require('./canvas');

const { gold } = palette;
const stoneGradient = c =>
  c.linearGradient(
    [
      [0, '#ffecca'],
      [0.35, '#e2c8ac'],
      [0.7, '#ab97a4'],
      [1, '#77698e'],
    ],
    [0, 0, 1, 0],
  );

function pennant(c, x, y, colour, size = 1) {
  c.path(`M${x} ${y}v${-58 * size}`, { ...inkStroke(6 * size) });
  c.path(
    `M${x + 2} ${y - 57 * size}C${x + 16 * size} ${y - 66 * size} ${x + 28 * size} ${y - 47 * size} ${x + 50 * size} ${
      y - 53 * size
    }L${x + 41 * size} ${y - 42 * size}L${x + 49 * size} ${y - 30 * size}C${x + 28 * size} ${
      y - 25 * size
    } ${x + 16 * size} ${y - 42 * size} ${x + 2} ${y - 32 * size}Z`,
    {
      fill: c.linearGradient([lighter(colour, 0.35), colour, darker(colour, 0.25)], [0, 0, 1, 1]),
      ...inkStroke(4 * size),
    },
  );
}

function litWindow(c, x, y, w) {
  c.ellipse(x, y, w * 2.2, w * 2.4, {
    fill: c.radialGradient([
      [0, '#ffd27a', 0.45],
      [1, '#ffd27a', 0],
    ]),
  });
  c.path(
    `M${x - w / 2} ${y + w}V${y - w * 0.3}A${w / 2} ${w * 0.62} 0 0 1 ${x + w / 2} ${y - w * 0.3}V${y + w}Z`,
    { fill: c.linearGradient(['#fff3b8', '#ffb54a']), ...inkStroke(3.5) },
  );
}

function turret(c, x, y, w, h, top, roof, flag) {
  if (flag) pennant(c, x, y - h - top + 4, flag, 0.9);
  c.path(`M${x - w / 2} ${y - h}H${x + w / 2}L${x + w / 2 + 4} ${y}H${x - w / 2 - 4}Z`, {
    fill: stoneGradient(c),
    ...inkStroke(5),
  });
  for (const [dx, dy] of [
    [-0.3, 0.45],
    [0.08, 0.62],
    [-0.12, 0.8],
  ])
    c.path(`M${x + dx * w} ${y - h + dy * h}h11v6h9`, {
      fill: 'none',
      stroke: '#6a4f6c',
      strokeOpacity: 0.4,
      strokeWidth: 2.4,
    });
  litWindow(c, x, y - h + 40, Math.max(11, w * 0.17));
  const side = w / 2 + w * 0.17;
  c.path(
    `M${x} ${y - h - top}C${x + w * 0.13} ${y - h - top * 0.5} ${x + w * 0.42} ${y - h - top * 0.16} ${x + side} ${
      y - h
    }C${x + w * 0.3} ${y - h + 12} ${x - w * 0.3} ${y - h + 12} ${x - side} ${y - h}C${x - w * 0.42} ${
      y - h - top * 0.16
    } ${x - w * 0.13} ${y - h - top * 0.5} ${x} ${y - h - top}Z`,
    {
      fill: c.linearGradient([lighter(roof, 0.5), [0.4, roof], [1, darker(roof, 0.42)]], [0, 0, 1, 0]),
      ...inkStroke(5),
    },
  );
  c.path(
    `M${x - side * 0.7} ${y - h - 9}C${x - w * 0.3} ${y - h - top * 0.22} ${x - w * 0.12} ${y - h - top * 0.5} ${
      x - 3
    } ${y - h - top * 0.8}`,
    { fill: 'none', stroke: '#fff0cf', strokeOpacity: 0.55, strokeWidth: 4, strokeLinecap: 'round' },
  );
}

function curtain(c, x, y, w, h) {
  const teeth = Math.round(w / 34);
  const step = w / (teeth * 2 - 1);
  let d = `M${x} ${y}V${y - h - 13}`;
  for (let i = 0; i < teeth; i++) d += `h${step}${i < teeth - 1 ? `v13h${step}v-13` : ''}`;
  c.path(`${d}V${y}Z`, {
    fill: c.linearGradient(['#ecd2b4', '#b39ba4', '#7c6d92'], [0, 0, 1, 0.6]),
    ...inkStroke(5),
  });
}

// `grand` adds flags to all towers.
function castle(c, x, y, s, roof, flag, grand) {
  c.group({ transform: `translate(${x} ${y}) scale(${s})` }, () => {
    c.ellipse(0, 8, 220, 34, { fill: '#3c5a3e', fillOpacity: 0.35 });
    turret(c, -70, -30, 62, 170, 108, roof, flag);
    turret(c, 78, -30, 66, 140, 112, roof, grand && flag);
    turret(c, 4, -36, 104, 220, 150, roof, flag);
    curtain(c, -150, 0, 300, 84);
    turret(c, -150, 6, 70, 118, 104, darker(roof, 0.12), grand && flag);
    turret(c, 152, 6, 72, 106, 106, darker(roof, 0.12), flag);
    c.path('M-40 2V-52A40 42 0 0 1 40 -52V2Z', { fill: '#c9ab94', ...inkStroke(5) });
    c.path('M-27 2V-50A27 30 0 0 1 27 -50V2Z', {
      fill: c.linearGradient(['#7a3f22', '#ffb54a']),
      ...inkStroke(4),
    });
    for (const dx of [-13, 0, 13]) c.path(`M${dx} -72V2`, { stroke: '#3a2216', strokeWidth: 4.5 });
  });
}

function tent(c, x, y, s, colour) {
  c.group({ transform: `translate(${x} ${y}) scale(${s})` }, () => {
    pennant(c, 0, -92, colour, 0.72);
    c.path('M0 -96C20 -66 46 -50 66 -44L58 0H-58L-66 -44C-46 -50 -20 -66 0 -96Z', {
      fill: c.linearGradient(['#fff8e6', '#f1dfc0', '#c9b0a4'], [0, 0, 1, 0]),
      ...inkStroke(5),
    });
    for (const [a, b] of [
      [-44, -17],
      [17, 44],
    ])
      c.path(
        `M0 -94C${a * 0.4} -66 ${a * 0.8} -52 ${a} -46L${a * 0.9} 0H${b * 0.9}L${b} -46C${b * 0.8} -52 ${
          b * 0.4
        } -66 0 -94Z`,
        {
          fill: c.linearGradient([lighter(colour, 0.25), colour, darker(colour, 0.2)], [0, 0, 1, 0]),
          fillOpacity: 0.92,
        },
      );
    c.path('M0 -58L17 0H-17Z', { fill: '#4a2f2a', ...inkStroke(4) });
    c.path(
      'M-66 -44L-55 -32L-44 -46L-30 -34L-15 -48L0 -36L15 -48L30 -34L44 -46L55 -32L66 -44C46 -50 20 -66 0 -96C-20 -66 -46 -50 -66 -44Z',
      { fill: 'none', ...inkStroke(3.5) },
    );
  });
}

function mountain(c, x, w, h) {
  const y = 430;
  c.path(
    `M${x - w} ${y}L${x - w * 0.45} ${y - h * 0.55}L${x - w * 0.3} ${y - h * 0.5}L${x} ${y - h}L${x + w * 0.36} ${
      y - h * 0.52
    }L${x + w * 0.55} ${y - h * 0.56}L${x + w} ${y}Z`,
    {
      fill: c.linearGradient([
        [0, '#b3a2d6'],
        [1, '#f7c39c'],
      ]),
    },
  );
  c.path(
    `M${x} ${y - h}L${x + w * 0.36} ${y - h * 0.52}L${x + w * 0.55} ${y - h * 0.56}L${x + w} ${y}H${x + w * 0.1}L${
      x + w * 0.16
    } ${y - h * 0.4}L${x - w * 0.04} ${y - h * 0.62}Z`,
    {
      fill: c.linearGradient([
        [0, '#655fa2', 0.85],
        [1, '#655fa2', 0.05],
      ]),
    },
  );
  c.path(
    `M${x} ${y - h}L${x - w * 0.17} ${y - h * 0.72}L${x - w * 0.08} ${y - h * 0.76}L${x - w * 0.03} ${y - h * 0.66}L${
      x + w * 0.07
    } ${y - h * 0.77}L${x + w * 0.2} ${y - h * 0.73}Z`,
    { fill: '#fff6e4', fillOpacity: 0.85 },
  );
}

const shore = { stroke: '#35573a', strokeWidth: 5, strokeLinejoin: 'round' };

const allianceLand =
  ({ random, cloud, pine }) =>
  c => {
    const rnd = random(2718);
    c.rect(0, -240, 1920, 1080, 0, {
      fill: c.linearGradient([
        [0, '#24356f'],
        [0.2, '#33478c'],
        [0.36, '#5c66ae'],
        [0.47, '#a883bf'],
        [0.55, '#f0a291'],
        [0.61, '#ffd08e'],
        [0.66, '#fff0bf'],
      ]),
    });
    for (let i = 0; i < 80; i++)
      c.circle(rnd(0, 1920), rnd(-236, 170), rnd(1, 2.6), {
        fill: '#fff8e0',
        fillOpacity: rnd(0.3, 0.9),
      });
    c.circle(900, 420, 560, {
      fill: c.radialGradient([
        [0, '#fff6cf', 0.95],
        [0.16, '#ffe59a', 0.7],
        [0.5, '#ffb978', 0.3],
        [1, '#ffb978', 0],
      ]),
    });
    const beam = c.gradient('radialGradient', { cx: 0, cy: 0, r: 900, gradientUnits: 'userSpaceOnUse' }, [
      [0, '#fff0b8', 0.36],
      [0.5, '#ffd7b0', 0.16],
      [1, '#f0a8c8', 0],
    ]);
    for (let i = -5; i <= 5; i++)
      c.path('M0 0L-66 -900L66 -900Z', { transform: `translate(900 420) rotate(${i * 17})`, fill: beam });
    c.circle(900, 420, 66, { fill: '#fffbe4' });
    for (const [x, y, s, light, shade] of [
      [250, 190, 0.9, '#f6d3d4', '#a98ac4'],
      [1500, 130, 1.2, '#f3c9cf', '#9a82c2'],
      [640, 90, 0.7, '#cfb8dc', '#7f78ba'],
      [1180, 250, 0.75, '#ffe6cf', '#eaa9a6'],
      [80, 320, 0.8, '#ffe0cc', '#e3a3aa'],
      [1830, 290, 0.8, '#ffe0cc', '#d89db2'],
    ])
      cloud(c, x, y, s, [light, shade]);
    for (const peak of [
      [120, 280, 230],
      [470, 240, 150],
      [1090, 220, 120],
      [1760, 330, 270],
      [1330, 260, 170],
    ])
      mountain(c, ...peak);
    // Hills with two distant castles
    c.path('M-20 440C200 400 430 424 640 430C900 438 1080 410 1320 426C1560 442 1760 400 1940 420V860H-20Z', {
      fill: c.linearGradient(['#cdd899', '#86b166', '#5f9452']),
      ...shore,
    });
    for (const [x, y, w, lean, tone] of [
      [60, 470, 150, -30, '#e8cf7a'],
      [560, 462, 140, 14, '#e8cf7a'],
      [730, 470, 120, 20, '#b9cf76'],
      [960, 458, 130, 26, '#e3c873'],
      [1730, 462, 150, 34, '#e8cf7a'],
    ])
      c.path(`M${x} ${y}l${w} -6l${lean} 40l${-w} 8Z`, {
        fill: tone,
        fillOpacity: 0.8,
        stroke: '#5a7f48',
        strokeOpacity: 0.6,
        strokeWidth: 4,
        strokeLinejoin: 'round',
      });
    for (let i = 0; i < 26; i++)
      pine(
        c,
        rnd(0, 1) < 0.5 ? rnd(0, 560) : rnd(1060, 1920),
        rnd(484, 506),
        rnd(0.24, 0.38),
        ['#5b8a5a', '#4a7c58', '#6a9660'][i % 3],
      );
    castle(c, 330, 500, 0.46, '#c2573f', '#e0523f');
    castle(c, 1212, 488, 0.34, '#46a79d', '#3fb5a6');
    // The hill with the large castle, and its road
    c.path('M1120 640C1160 530 1300 500 1480 498C1680 496 1840 520 1940 560V860H1080Z', {
      fill: c.linearGradient(['#c4de80', '#79aa4c', '#4c7d43']),
      ...shore,
    });
    castle(c, 1520, 570, 0.76, '#3f6fc0', '#f0a93a', true);
    c.path(
      'M1498 572C1502 612 1330 626 1180 650C980 684 900 740 880 860H1060C1070 770 1180 712 1330 690C1480 668 1556 620 1544 572Z',
      {
        fill: c.linearGradient(['#f9e6bd', '#d3b077']),
        stroke: '#8a7142',
        strokeWidth: 5,
        strokeLinejoin: 'round',
      },
    );
    c.path('M-20 600C200 540 480 560 700 610C840 642 930 720 960 860H-20Z', {
      fill: c.linearGradient(['#b0d56e', '#6ba24b', '#3f6b3c']),
      ...shore,
    });
    // The camp
    for (const [x, y, s, tone] of [
      [150, 652, 0.86, '#8a5fd0'],
      [560, 668, 0.9, '#3f7fd0'],
      [350, 700, 1.14, '#d8483a'],
      [730, 742, 1, '#f0a93a'],
      [1660, 690, 0.9, '#3fa86a'],
      [1800, 738, 1.1, '#d8483a'],
    ])
      tent(c, x, y, s, tone);
    for (const [x, y, s] of [
      [40, 668, 0.9],
      [1230, 770, 0.9],
      [1330, 800, 1.15],
      [1890, 690, 0.9],
      [240, 640, 0.6],
      [1560, 640, 0.5],
    ])
      pine(c, x, y, s, '#3f7a55');
    for (const [x, flip] of [
      [0, 1],
      [1920, -1],
    ])
      c.group({ transform: `translate(${x} 850) scale(${flip} 1)` }, () => {
        for (const [bx, by, s, tone] of [
          [40, 0, 2.6, '#23483f'],
          [190, 12, 2, '#27513f'],
          [320, 20, 1.5, '#2f5d42'],
        ])
          c.path(
            `M${bx - 34 * s} ${by}C${bx - 50 * s} ${by - 22 * s} ${bx - 26 * s} ${by - 34 * s} ${bx - 16 * s} ${
              by - 28 * s
            }C${bx - 8 * s} ${by - 48 * s} ${bx + 20 * s} ${by - 44 * s} ${bx + 20 * s} ${by - 26 * s}C${
              bx + 40 * s
            } ${by - 32 * s} ${bx + 50 * s} ${by - 10 * s} ${bx + 36 * s} ${by}Z`,
            { fill: c.linearGradient([lighter(tone, 0.3), tone, darker(tone, 0.3)]), ...inkStroke(5) },
          );
        for (let i = 0; i < 9; i++)
          c.circle(rnd(10, 320), rnd(-60, -14), rnd(4, 7), {
            fill: i % 2 ? '#ffd95e' : '#f7a58a',
            ...inkStroke(3),
          });
      });
    c.circle(900, 420, 760, {
      fill: c.radialGradient([
        [0, '#ffe3a0', 0.26],
        [1, '#ffe3a0', 0],
      ]),
    });
  };

// The frame covers the square corners of the picture inside it.
function frame(c) {
  c.rect(10, 10, 76, 76, 18, { fill: 'none', stroke: '#1c1210', strokeWidth: 19 });
  c.rect(10, 10, 76, 76, 18, {
    fill: 'none',
    stroke: c.linearGradient([gold.high, [0.4, gold.mid], [0.8, '#a86f1f'], [1, gold.dark]]),
    strokeWidth: 11,
  });
  c.rect(14.5, 14.5, 67, 67, 14, { fill: 'none', stroke: '#fff3c0', strokeOpacity: 0.6, strokeWidth: 1.6 });
}

// These pictures share functions of scenes.js, which passes them on: requiring each other wouldn't work.
module.exports = tools => [
  [
    'img/img_alliance_land',
    [1920, 1080],
    null,
    c => c.group({ transform: 'translate(0 240)' }, () => allianceLand(tools)(c)),
  ],
  ['bg/bg_frame_gold', [96, 96], [30, 30, 30, 30], frame],
];
