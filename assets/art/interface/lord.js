'use strict';
// Pictures of the profile and mastery windows: banner, wreath and confetti for a new level, star chart and
// lines of the mastery tree, cushion below a treasure, and the stripe behind a skill.

const { palette, lighter, darker } = require('./palette');
const { inkStroke, goldGradient } = require('./canvas');

const { gold, blue, red, violet, teal, green } = palette;

// Random numbers that are the same in each build.
function random(seed) {
  let state = seed;
  return (from, to) => {
    state = (state * 16807) % 2147483647;
    return from + ((state - 1) / 2147483646) * (to - from);
  };
}

const lily =
  'M0 -44C14 -28 14 -10 6 4C18 -12 38 -10 36 8C34 20 20 20 18 10C16 18 10 22 8 22H14V30H7L10 44L0 52L-10 44L-7 30H-14V22H-8C-10 22 -16 18 -18 10C-20 20 -34 20 -36 8C-38 -10 -18 -12 -6 4C-14 -10 -14 -28 0 -44Z';

// The banner behind the lord's portrait and name.
const banner = tone => c => {
  const cloth = 'M34 30H426V636L230 716L34 636Z';
  c.path(cloth, { transform: 'translate(0 12)', fill: '#0b0710', fillOpacity: 0.45 });
  c.path(cloth, {
    fill: c.linearGradient([lighter(tone.mid, 0.08), [0.45, tone.mid], darker(tone.dark, 0.12)]),
    stroke: '#1c1210',
    strokeWidth: 7,
    strokeLinejoin: 'round',
  });
  c.clip(cloth, () => {
    for (let row = 0; row < 6; row++)
      for (let i = 0; i < 4; i++) {
        c.path(lily, {
          transform: `translate(${62 + i * 112 + (row % 2) * 56} ${118 + row * 108}) scale(.62)`,
          fill: tone.high,
          fillOpacity: 0.13,
        });
      }
    for (const [x, w, strength] of [
      [52, 34, 0.16],
      [196, 26, 0.08],
      [330, 40, 0.12],
    ])
      c.rect(x, 20, w, 700, 0, {
        fill: c.linearGradient(
          [
            [0, '#fff', 0],
            [0.5, '#fff', strength],
            [1, '#fff', 0],
          ],
          [0, 0, 1, 0],
        ),
      });
    c.rect(30, 20, 400, 70, 0, {
      fill: c.linearGradient([
        [0, '#120c18', 0.5],
        [1, '#120c18', 0],
      ]),
    });
  });
  c.path('M50 30V625L230 698L410 625V30', {
    fill: 'none',
    stroke: '#6b4512',
    strokeWidth: 9,
    strokeLinejoin: 'round',
  });
  c.path('M50 30V625L230 698L410 625V30', {
    fill: 'none',
    stroke: c.linearGradient([gold.high, gold.mid, '#a86f1f']),
    strokeWidth: 5,
    strokeLinejoin: 'round',
  });
  c.rect(10, 14, 440, 24, 12, { fill: c.linearGradient([gold.high, gold.mid, gold.dark]), ...inkStroke(6) });
  for (const x of [18, 442]) {
    c.circle(x, 26, 17, {
      fill: c.radialGradient([gold.high, gold.mid, gold.dark], 0.35, 0.3, 0.8),
      ...inkStroke(6),
    });
    c.circle(x - 5, 20, 4, { fill: '#fff', fillOpacity: 0.8 });
  }
  for (const x of [70, 390])
    c.rect(x - 9, 8, 18, 38, 5, {
      fill: c.linearGradient([tone.high, tone.mid, tone.dark]),
      ...inkStroke(5),
    });
};

// The wreath around a portrait.
function wreath(c) {
  const leaf = 'M0 0C10 -22 34 -30 58 -24C50 -4 26 10 0 0Z';
  const drawBranch = () => {
    const leafPosition = t => {
      const a = ((100 + t * 146) * Math.PI) / 180;
      return [300 + Math.cos(a) * 232, 262 + Math.sin(a) * 232, 100 + t * 146];
    };
    const spots = Array.from({ length: 13 }, (_, i) => leafPosition(i / 12));
    c.path('M' + spots.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L'), {
      fill: 'none',
      stroke: '#1c1210',
      strokeWidth: 15,
      strokeLinecap: 'round',
      strokeLinejoin: 'round',
    });
    c.path('M' + spots.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L'), {
      fill: 'none',
      stroke: gold.mid,
      strokeWidth: 7,
      strokeLinecap: 'round',
      strokeLinejoin: 'round',
    });
    spots.forEach(([x, y, a], i) => {
      const size = 1.28 - i * 0.035;
      for (const [turn, tones] of [
        [a + 62, ['#fff0b0', gold.mid, '#a8661a']],
        [a + 122, ['#ffe08a', '#d9952c', '#8a5a14']],
      ]) {
        c.group(
          {
            transform: `translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${turn.toFixed(1)}) scale(${size.toFixed(2)})`,
          },
          () => {
            c.path(leaf, { fill: c.linearGradient(tones), ...inkStroke(5.5) });
            c.path('M8 -3C22 -12 36 -18 48 -20', {
              fill: 'none',
              stroke: '#fff6d0',
              strokeOpacity: 0.7,
              strokeWidth: 2.6,
              strokeLinecap: 'round',
            });
          },
        );
      }
    });
  };
  drawBranch();
  c.group({ transform: 'translate(600 0) scale(-1 1)' }, drawBranch);
  c.path('M230 478L206 546L246 532L268 566L300 504L332 566L354 532L394 546L370 478Z', {
    fill: c.linearGradient([red.mid, red.dark]),
    ...inkStroke(6),
  });
  c.circle(300, 492, 34, { fill: goldGradient(c), ...inkStroke(6) });
  c.circle(300, 492, 21, {
    fill: c.radialGradient([lighter(red.mid, 0.4), red.mid, red.dark], 0.4, 0.35, 0.7),
    stroke: '#6b2c10',
    strokeWidth: 3,
  });
  c.circle(293, 484, 5, { fill: '#fff', fillOpacity: 0.85 });
}

function confetti(c) {
  const rnd = random(77);
  const tones = [gold.high, '#f07058', '#7cb4f6', '#a9dc66', '#c9a0ff', '#fff4dc'];
  for (let i = 0; i < 130; i++) {
    const y = rnd(0, 1) ** 1.5 * 860;
    const fill = tones[i % tones.length];
    const x = rnd(10, 1590);
    const turn = rnd(0, 180).toFixed(0);
    const size = rnd(1.1, 2.4).toFixed(2);
    const opacity = (1 - y / 1100).toFixed(2);
    const shape = [
      'M-9 -5H9V5H-9Z',
      'M-5 -9L9 -4L5 9L-9 4Z',
      'M-16 0C-10 -10 -4 -10 0 0C4 10 10 10 16 0L16 6C10 16 3 16 -1 6C-5 -4 -10 -4 -16 6Z',
      'M0 -9L3 -3L9 0L3 3L0 9L-3 3L-9 0L-3 -3Z',
    ][i % 4];
    c.path(shape, {
      transform: `translate(${x.toFixed(0)} ${(y + 12).toFixed(0)}) rotate(${turn}) scale(${size})`,
      fill,
      fillOpacity: opacity,
      stroke: '#1c1210',
      strokeOpacity: 0.55 * opacity,
      strokeWidth: 2,
    });
  }
}

// The background of the mastery tree. It is pale and transparent, so that it takes the colour of what is
// behind it.
function starChart(c) {
  const rnd = random(31);
  const pale = '#ffe9c0';
  for (const [r, w, o, dash] of [
    [90, 3, 0.16],
    [190, 2, 0.12, '4 12'],
    [300, 4, 0.13],
    [314, 1.5, 0.13],
    [430, 2, 0.1, '2 16'],
    [560, 4, 0.09],
    [576, 1.5, 0.09],
  ]) {
    c.circle(700, 400, r, {
      fill: 'none',
      stroke: pale,
      strokeOpacity: o,
      strokeWidth: w,
      strokeDasharray: dash,
    });
  }
  for (let i = 0; i < 24; i++)
    c.path(`M0 -300V${i % 2 ? -286 : -272}`, {
      transform: `translate(700 400) rotate(${i * 15})`,
      stroke: pale,
      strokeOpacity: 0.2,
      strokeWidth: 3,
      strokeLinecap: 'round',
    });
  for (let i = 0; i < 8; i++)
    c.path('M0 -90L7 -190L0 -296L-7 -190Z', {
      transform: `translate(700 400) rotate(${i * 45})`,
      fill: pale,
      fillOpacity: i % 2 ? 0.035 : 0.07,
    });
  for (let i = 0; i < 110; i++) {
    const x = rnd(10, 1390);
    const y = rnd(10, 790);
    const s = rnd(0.3, 1) ** 2;
    c.path('M0 -12L2 -2L12 0L2 2L0 12L-2 2L-12 0L-2 -2Z', {
      transform: `translate(${x.toFixed(0)} ${y.toFixed(0)}) scale(${(s + 0.15).toFixed(2)})`,
      fill: '#fff6d8',
      fillOpacity: rnd(0.15, 0.6).toFixed(2),
    });
  }
}

// The line between two learned masteries.
function beam(c) {
  c.rect(0, 0, 64, 36, 18, {
    fill: c.linearGradient([
      [0, '#ffb13d', 0],
      [0.32, '#ffb13d', 0.5],
      [0.68, '#ffb13d', 0.5],
      [1, '#ffb13d', 0],
    ]),
  });
  c.rect(2, 12, 60, 12, 6, { fill: '#5a3510' });
  c.rect(3, 13.5, 58, 9, 4.5, { fill: c.linearGradient(['#fffbe0', '#ffd75e', '#f0a02c']) });
}
function groove(c) {
  c.rect(0, 0, 64, 16, 8, { fill: '#0d0912', fillOpacity: 0.75 });
  c.rect(3, 4, 58, 8, 4, { fill: c.linearGradient(['#5d5270', '#75678a']) });
}

const cushion = tone => c => {
  c.ellipse(240, 176, 226, 30, { fill: '#0b0710', fillOpacity: 0.5 });
  c.path('M70 118H410L392 168Q240 196 88 168Z', {
    fill: c.linearGradient([gold.high, gold.mid, gold.dark]),
    ...inkStroke(6),
  });
  c.path('M92 140Q240 164 388 140', {
    fill: 'none',
    stroke: '#fff0b0',
    strokeOpacity: 0.8,
    strokeWidth: 5,
    strokeLinecap: 'round',
  });
  c.path(
    'M30 84C22 60 42 44 66 48C170 26 310 26 414 48C438 44 458 60 450 84C458 112 438 128 414 122C310 146 170 146 66 122C42 128 22 112 30 84Z',
    {
      fill: c.linearGradient([lighter(tone.mid, 0.25), [0.45, tone.mid], darker(tone.dark, 0.2)]),
      ...inkStroke(6),
    },
  );
  c.ellipse(240, 72, 132, 24, { fill: darker(tone.dark, 0.25), fillOpacity: 0.55 });
  c.path('M70 62C170 40 240 40 300 44', {
    fill: 'none',
    stroke: '#fff',
    strokeOpacity: 0.35,
    strokeWidth: 6,
    strokeLinecap: 'round',
  });
  for (const x of [34, 446]) {
    c.circle(x, 84, 12, {
      fill: c.radialGradient([gold.high, gold.mid, gold.dark], 0.4, 0.3, 0.8),
      ...inkStroke(5),
    });
    c.path(`M${x - 9} 96L${x - 13} 132Q${x} 140 ${x + 13} 132L${x + 9} 96Z`, {
      fill: c.linearGradient([gold.high, gold.dark]),
      ...inkStroke(4.5),
    });
  }
};

// The stripe across the screen while a skill is used. Streaks on top of it suggest speed.
const skillStroke =
  ([high, mid, dark]) =>
  c => {
    c.rect(0, 6, 64, 348, 0, { fill: '#0b0710', fillOpacity: 0.55 });
    c.rect(0, 18, 64, 324, 0, { fill: '#1c1210' });
    c.rect(0, 26, 64, 308, 0, {
      fill: c.linearGradient([gold.high, [0.05, gold.mid], [0.95, gold.mid], gold.dark]),
    });
    c.rect(0, 40, 64, 280, 0, { fill: '#1c1210' });
    c.rect(0, 46, 64, 268, 0, {
      fill: c.linearGradient([dark, [0.22, mid], [0.5, high], [0.78, mid], dark]),
    });
  };
function skillStreaks(c) {
  const rnd = random(12);
  for (let i = 0; i < 46; i++) {
    const x = rnd(-200, 1300);
    const y = rnd(6, 254);
    const long = rnd(160, 640);
    const thick = rnd(2, 11);
    c.path(
      `M${x.toFixed(0)} ${y.toFixed(0)}L${(x + long).toFixed(0)} ${(y - thick / 2).toFixed(1)}V${(
        y +
        thick / 2
      ).toFixed(1)}Z`,
      { fill: '#fff6d8', fillOpacity: rnd(0.1, 0.42).toFixed(2) },
    );
  }
}

const sprites = [
  ['img/img_lord_banner', [460, 730], null, banner(blue)],
  ['img/img_lord_banner_other', [460, 730], null, banner(red)],
  ['img/img_wreath', [600, 580], null, wreath],
  ['img/img_confetti', [1600, 900], null, confetti],
  ['img/img_star_chart', [1400, 800], null, starChart],
  ['img/img_beam', [64, 36], [0, 24, 0, 24], beam],
  ['img/img_groove', [64, 16], [0, 10, 0, 10], groove],
  ['img/img_cushion', [480, 210], null, cushion(violet)],
  ['img/img_skill_stroke', [64, 360], [0, 8, 0, 8], skillStroke(['#8a5ae0', '#56309c', '#2c1658'])],
  ['img/img_skill_streaks', [1200, 260], null, skillStreaks],
];

module.exports = { sprites };
