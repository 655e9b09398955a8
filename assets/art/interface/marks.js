'use strict';
// Small marks with a number, and arrows.

const { palette, darker, lighter } = require('./palette');
const { goldGradient } = require('./canvas');

const outlinedText = (c, x, y, size, text) => {
  const set = `x="${x}" y="${y}" font-family="Lato" font-weight="900" font-size="${size}" text-anchor="middle"`;
  c.add(
    `<text ${set} fill="#1c1210" stroke="#1c1210" stroke-width="${size * 0.2}" stroke-linejoin="round">${
      text
    }</text><text ${set} fill="#fff4dc">${text}</text>`,
  );
};

// The label of a discount.
const saleLabel = percent => c => {
  const points = Array.from({ length: 28 }, (_, i) => {
    const a = (i * Math.PI) / 14;
    const r = i % 2 ? 48 : 56;
    return `${(60 + r * Math.sin(a)).toFixed(1)} ${(60 - r * Math.cos(a)).toFixed(1)}`;
  });
  c.path(`M${points.join('L')}Z`, {
    fill: c.linearGradient(['#ff9a6c', '#dc4a38', '#9c2a24']),
    stroke: '#1c1210',
    strokeWidth: 5,
    strokeLinejoin: 'round',
  });
  c.circle(60, 60, 41, { fill: 'none', stroke: palette.gold.high, strokeWidth: 2.5, strokeOpacity: 0.9 });
  outlinedText(c, 60, 72, 34, `-${percent}%`);
};

// The label of a bonus. The game writes the amount on it.
const bonusLabel = c => {
  const points = Array.from({ length: 32 }, (_, i) => {
    const a = (i * Math.PI) / 16;
    const r = i % 2 ? 62 : 71;
    return `${(75 + r * Math.sin(a)).toFixed(1)} ${(75 - r * Math.cos(a)).toFixed(1)}`;
  });
  c.path(`M${points.join('L')}Z`, {
    fill: c.linearGradient(['#fff0a8', '#f2b63a', '#b56a17']),
    stroke: '#1c1210',
    strokeWidth: 5,
    strokeLinejoin: 'round',
  });
  c.circle(75, 75, 53, { fill: c.linearGradient(['#fffdf0', '#ffe9b0']), stroke: '#a8661a', strokeWidth: 3 });
};

const number = n => c => {
  c.circle(20, 20, 19, { fill: '#1c1210' });
  c.circle(20, 20, 16.5, { fill: goldGradient(c) });
  c.circle(20, 20, 13, { fill: palette.ink.mid });
  outlinedText(c, 20, 27, 20, n);
};

// The medal of the first three places.
const rankMedal =
  (n, [high, mid, dark], cloth) =>
  c => {
    const ink = { stroke: '#1c1210', strokeWidth: 5, strokeLinejoin: 'round' };
    for (const side of [-1, 1])
      c.path(
        `M${48 + side * 4} 50L${48 + side * 14} 90L${48 + side * 24} 80L${48 + side * 37} 83L${48 + side * 24} 44Z`,
        { fill: c.linearGradient([cloth, darker(cloth, 0.35)]), ...ink },
      );
    const points = Array.from({ length: 24 }, (_, i) => {
      const a = (i * Math.PI) / 12;
      const r = i % 2 ? 33 : 37;
      return `${(48 + r * Math.sin(a)).toFixed(1)} ${(41 - r * Math.cos(a)).toFixed(1)}`;
    });
    c.path(`M${points.join('L')}Z`, { fill: c.linearGradient([high, mid, dark], [0, 0, 0.7, 1]), ...ink });
    c.circle(48, 41, 25, { fill: c.linearGradient([dark, mid]), stroke: high, strokeWidth: 2.5 });
    c.path('M26 30Q32 17 46 13', {
      fill: 'none',
      stroke: '#ffffff',
      strokeOpacity: 0.8,
      strokeWidth: 4,
      strokeLinecap: 'round',
    });
    outlinedText(c, 48, 55, 38, n);
  };

// Points to the right, or up when rotated.
const arrow =
  (colour, turn = 0) =>
  c =>
    c.group({ transform: `rotate(${turn} 60 60)` }, () => {
      c.path('M12 44H62V22L108 60L62 98V76H12Z', {
        fill: c.linearGradient([lighter(colour, 0.4), colour, darker(colour, 0.35)]),
        stroke: '#1c1210',
        strokeWidth: 6,
        strokeLinejoin: 'round',
      });
      c.path('M19 51H69V38L88 54', {
        fill: 'none',
        stroke: '#fff',
        strokeOpacity: 0.5,
        strokeWidth: 4,
        strokeLinejoin: 'round',
        strokeLinecap: 'round',
      });
    });

// Colours of the continents, by their number
const continents = ['#4a82d0', '#c9523f', '#5d9a3c', '#46a79d', '#8460bd', '#a5683c', '#565064', '#b8306a'];
const landTint = colour => c => c.rect(0, 0, 16, 16, 0, { fill: colour, fillOpacity: 0.35 });

const sprites = [
  ...Array.from({ length: 19 }, (_, i) => 5 * (i + 1)).map(percent => [
    `img/img_sale-${percent}`,
    [120, 120],
    null,
    saleLabel(percent),
  ]),
  ...[1, 2, 3, 4, 5].map(n => [`img/battlemap/num_${n}`, [40, 40], null, number(n)]),
  ...continents.map((colour, i) => [
    `img/battlemap/bg_c0${i + 1}_arrow`,
    [120, 120],
    null,
    arrow(colour, -90),
  ]),
  ['img/battlemap/img_continent_01', [16, 16], null, landTint(continents[0])],
  ['img/battlemap/img_continent_02', [16, 16], null, landTint(continents[1])],
  ...[
    [['#fff3b0', '#f0b23c', '#a8691a'], '#d0443a'],
    [['#ffffff', '#c3cede', '#76839a'], '#4a82d0'],
    [['#ffd9b0', '#d08a54', '#8a4a22'], '#5d9a3c'],
  ].map(([tones, cloth], i) => [`Icon/icon60_rank${i + 1}`, [96, 96], null, rankMedal(i + 1, tones, cloth)]),
  ['img/img_bonus', [150, 150], null, bonusLabel],
  ['img/img_arrow', [120, 120], null, arrow('#86c44a')],
  ['img/img_arrow_04', [120, 120], null, arrow('#e0a337')],
];

module.exports = { sprites };
