'use strict';
// Pictures at the top of letters, one for each kind of letter. The middle is plain, since the title is written
// there.
const {
  T,
  C,
  path,
  fillPath,
  strokePath,
  verticalGradient,
  clip,
  place,
  outlineOnce,
  fillEllipse,
  ellipse,
  glowGradient,
} = require('./draw');
const symbol = require('../symbols');

const W = 1340;
const H = 164;
const frame = `M22 3H${W - 22}Q${W - 3} 3 ${W - 3} 22V${H - 22}Q${W - 3} ${H - 3} ${W - 22} ${H - 3}H22Q3 ${H - 3} 3 ${
  H - 22
}V22Q3 3 22 3Z`;
// The foot of the symbol is at x, y.
const symbolAt = (name, x, y, size, colour, opacity = 1, turn = 0) =>
  `<g opacity="${opacity}" transform="translate(${x} ${
    y
  }) rotate(${turn}) scale(${size / 512}) translate(-256 -500)">${symbol(name)(colour)}</g>`;
// Hills from the left to the right edge. `heights` are at equal distances.
const hills = (heights, colour, opacity = 1) => {
  const step = W / (heights.length - 1);
  const tops = heights
    .slice(1)
    .map((h, i) => `C${(i + 0.5) * step} ${heights[i]} ${(i + 0.5) * step} ${h} ${(i + 1) * step} ${h}`);
  return fillPath(`M0 ${H}V${heights[0]}${tops.join('')}V${H}Z`, colour, opacity);
};
const symbolRow = (names, from, to, y, size, colour, opacity) =>
  names
    .map((name, i) =>
      symbolAt(
        name,
        from + ((to - from) * i) / Math.max(1, names.length - 1),
        y + (i % 2) * 5,
        size * (i % 2 ? 0.82 : 1),
        colour,
        opacity,
      ),
    )
    .join('');
// Stars or confetti, but not behind the title.
const scatteredDots = (colours, count, low, high, r) =>
  [...Array(count)]
    .map((_, i) => [
      (i * i * 97 + i * 211 + 40) % W,
      low + ((i * 71 + i * i * 13) % (high - low)),
      r * (0.6 + ((i * 37) % 10) / 14),
      colours[i % colours.length],
    ])
    .filter(([x, y]) => x < 180 || x > 900 || y < 24 || y > 132)
    .map(([x, y, size, colour]) => ellipse(x, y, size, size, colour, 0))
    .join('');
const softLight = (x, y, rx, ry, colour, opacity) => fillEllipse(x, y, rx, ry, glowGradient(colour, opacity));
const bunting = (colours, y, sag) =>
  [0, 1, 2, 3]
    .map(i => {
      const x = (i * W) / 4;
      const w = W / 4;
      const flags = [...Array(9)].map((_, k) => {
        const t = (k + 0.5) / 9;
        const px = x + w * t;
        const py = y + 4 * sag * t * (1 - t);
        return fillPath(
          `M${px - 12} ${py}H${px + 12}L${px} ${py + 26}Z`,
          colours[(k + i) % colours.length],
          0.75,
        );
      });
      return (
        strokePath(`M${x} ${y}Q${x + w / 2} ${y + 2 * sag} ${x + w} ${y}`, C.ink, 2.5, 0.55) + flags.join('')
      );
    })
    .join('');

const landscapes = {
  // gathering
  1: () => [
    verticalGradient('#8ecb62', '#4f9a3d'),
    softLight(920, 52, 180, 90, '#fff3a0', 0.77),
    hills([92, 70, 104, 84, 64, 96, 80], '#3f8433', 0.7),
    symbolRow(['windmill', 'barn', 'pine-tree', 'pine-tree'], 650, 860, 104, 62, '#2c6429', 0.65),
    hills([124, 108, 126, 118, 104, 122, 110], '#c99a2e', 0.85),
    symbolRow(Array(26).fill('wheat'), 10, W - 10, 168, 46, '#f5d873', 0.6),
  ],
  // battle
  2: () => [
    verticalGradient('#e2603a', '#8c1a28'),
    softLight(810, 96, 285, 135, '#ffd27a', 0.84),
    hills([88, 104, 78, 96, 110, 74, 92], '#7d1626', 0.65),
    symbolRow(['stone-tower', 'tower-flag'], 860, 960, 108, 74, '#5c0f1e', 0.75),
    hills([126, 114, 130, 120, 128, 112, 122], '#4d0c1a', 0.85),
    symbolRow(
      ['knight-banner', 'spears', 'flying-flag', 'spears', 'knight-banner', 'spears', 'flying-flag'],
      560,
      960,
      150,
      58,
      '#3a0814',
      0.8,
    ),
    scatteredDots(['#ffd27a', '#ff9a5c'], 52, 12, 120, 3),
  ],
  // scouting
  3: () => [
    verticalGradient('#3a2c78', '#7a55b8'),
    scatteredDots(['#fff6d8', '#cfc0ff'], 80, 8, 90, 2.6),
    softLight(840, 46, 105, 90, '#fff6d8', 0.49),
    ellipse(840, 46, 24, 24, '#fff3cf', 0),
    hills([110, 88, 112, 92, 78, 104, 90], '#4b3490', 0.8),
    symbolRow(['watchtower', 'pine-tree', 'pine-tree', 'pine-tree'], 670, 810, 128, 70, '#2b1f5e', 0.85),
    hills([132, 122, 136, 126, 118, 134, 124], '#2b1f5e', 0.95),
    symbolRow(Array(9).fill('pine-tree'), 190, 700, 158, 42, '#221850', 0.7),
  ],
  // alliance
  4: () => [
    verticalGradient('#5c9be6', '#2c5aa8'),
    softLight(300, 40, 225, 33, '#ffffff', 0.42),
    softLight(760, 56, 285, 30, '#ffffff', 0.36),
    hills([108, 90, 114, 96, 84, 106, 94], '#2a5298', 0.7),
    symbolRow(['tower-flag', 'stone-tower', 'tower-flag'], 690, 860, 122, 84, '#1d3d7a', 0.8),
    hills([134, 126, 138, 128, 120, 136, 128], '#1d3d7a', 0.95),
    bunting(['#ffd34d', '#e0483c', '#f4f0e0'], 4, 9),
  ],
  // kingdom
  5: () => [
    verticalGradient('#4fc0ae', '#1f7a74'),
    softLight(670, 20, 690, 105, '#d8fff0', 0.35),
    hills([120, 104, 122, 110, 98, 118, 108], '#176560', 0.7),
    symbolRow(['carousel', 'air-balloon', 'tower-flag'], 650, 860, 128, 82, '#0f4d4a', 0.7),
    hills([138, 130, 142, 134, 126, 140, 132], '#0f4d4a', 0.95),
    bunting(['#ffd34d', '#ff7a5c', '#fff4dc', '#a67ce0'], 4, 10),
    scatteredDots(['#ffd34d', '#ff9a86', '#fff4dc'], 60, 44, 150, 3.4),
  ],
  // players
  6: () => [
    verticalGradient('#d99a5a', '#8a5230'),
    softLight(820, 70, 225, 90, '#ffe6a8', 0.7),
    hills([100, 82, 106, 90, 76, 98, 86], '#7a4526', 0.65),
    symbolRow(['house', 'pine-tree', 'village', 'pine-tree'], 650, 870, 116, 64, '#5c3018', 0.7),
    hills([130, 120, 134, 124, 116, 130, 122], '#5c3018', 0.9),
    fillPath(
      'M560 164Q640 132 820 134Q930 134 960 118L972 120Q950 142 830 146Q700 150 660 164Z',
      '#e8b87a',
      0.5,
    ),
  ],
  // shrines
  7: () => [
    verticalGradient('#2a3360', '#4a5f8c'),
    scatteredDots(['#fff6d8', '#9fe8e0'], 60, 8, 80, 2.4),
    softLight(730, 84, 300, 120, '#8ff0e0', 0.49),
    hills([112, 96, 116, 100, 90, 108, 98], '#263056', 0.8),
    symbolRow(['greek-temple', 'ancient-columns'], 730, 860, 126, 88, '#151c38', 0.85),
    hills([134, 126, 138, 130, 122, 136, 128], '#151c38', 0.95),
  ],
};
const letterHead = n =>
  clip(
    frame,
    landscapes[n]()
      .map((part, i) => (i ? part : fillPath(`M0 0H${W}V${H}H0Z`, part)))
      .join('') + fillPath(`M0 0H${W}V44Q670 66 0 44Z`, '#ffffff', 0.08),
  ) +
  `<path d="${frame}" fill="none" stroke="${C.ink}" stroke-width="9"/><path d="${frame}" fill="none" stroke="${
    T.gold[1]
  }" stroke-width="4.5"/>`;

// The arrow between attacker and defender. It points to the right, and the game turns it for the other
// direction.
const attackArrow = () =>
  outlineOnce(
    path('M-92 -24L14 -24L14 -52L94 0L14 52L14 24L-92 24L-70 0Z', verticalGradient('#f0715a', '#a8262a')) +
      fillPath('M-84 -19L19 -19L19 -42L82 0L-66 0Z', '#ffffff', 0.16),
    { rim: 2.4 },
  );

module.exports = {
  rows: [
    ...Object.keys(landscapes).map(n => [
      `img/message_top/bg_message_top_0${n}`,
      () => letterHead(n),
      { box: [0, 0, W, H], size: W },
    ]),
    ['img/img_war_arrow', attackArrow, { box: [-104, -62, 208, 124], size: 208 }],
  ],
};
