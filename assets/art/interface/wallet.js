'use strict';
// Pictures of the wallet windows: the transfer between the kingdom and a wallet, and the invitation of a
// friend.

const { palette, lighter, darker } = require('./palette');
const { inkStroke, goldGradient } = require('./canvas');

const { gold, blue, red, violet, teal, green } = palette;
const klay = { high: '#e4ffd0', mid: '#74c25a', dark: '#2c6b3a' };

// A coin with a star. Its radius is 43, as in icons.js.
const coin = (c, x, y, s, { high, mid, dark }, turn = 0) =>
  c.group({ transform: `translate(${x} ${y}) rotate(${turn}) scale(${s})` }, () => {
    c.circle(0, 4, 43, { fill: dark, ...inkStroke(6) });
    c.circle(0, 0, 43, { fill: c.linearGradient([high, mid, dark], [0, 0, 1, 1]), ...inkStroke(5) });
    c.circle(0, 0, 32, { fill: c.linearGradient([mid, high], [0, 0, 1, 1]), stroke: dark, strokeWidth: 3.5 });
    c.path('M0 -24L7 -8L24 -7L11 4L16 21L0 11L-16 21L-11 4L-24 -7L-7 -8Z', {
      fill: c.linearGradient(['#fffbe8', high]),
      stroke: dark,
      strokeWidth: 4,
      strokeLinejoin: 'round',
    });
    c.path('M-34 -14A37 37 0 0 1 -8 -36', {
      fill: 'none',
      stroke: '#fff',
      strokeOpacity: 0.75,
      strokeWidth: 5,
      strokeLinecap: 'round',
    });
  });

const shine = (c, x, y, s) =>
  c.path('M0 -16L3 -3L16 0L3 3L0 16L-3 3L-16 0L-3 -3Z', {
    transform: `translate(${x} ${y}) scale(${s})`,
    fill: '#fffbe0',
  });

function crystal(c, x, y, s, turn, tone) {
  c.group({ transform: `translate(${x} ${y}) rotate(${turn}) scale(${s})` }, () => {
    c.path('M0 -46L18 -26L14 30L0 42L-14 30L-18 -26Z', { fill: tone.mid, ...inkStroke(6) });
    c.path('M0 -46L-18 -26L-14 30L0 42L-4 -20Z', { fill: tone.high });
    c.path('M8 -24L18 -26L14 30L0 42L5 20Z', { fill: tone.dark });
    c.path('M0 -46L-18 -26L-4 -20Z', { fill: '#fff', fillOpacity: 0.75 });
    c.path('M0 -46L18 -26L14 30L0 42L-14 30L-18 -26Z', { fill: 'none', ...inkStroke(5) });
  });
}

// 0, 0 is the middle of its lower edge.
function castle(c, x, y, s) {
  const stone = () => c.linearGradient(['#f4e2c8', '#cbb4a6', '#9784a0'], [0, 0, 1, 0.4]);
  const tower = (at, w, h, roof, tone) => {
    c.rect(at - w / 2, -h, w, h, 3, { fill: stone(), ...inkStroke(5) });
    c.path(`M${at} ${-h - roof}L${at + w / 2 + 9} ${-h + 4}Q${at} ${-h + 14} ${at - w / 2 - 9} ${-h + 4}Z`, {
      fill: c.linearGradient([lighter(tone, 0.3), tone, darker(tone, 0.4)], [0, 0, 1, 0.3]),
      ...inkStroke(5),
    });
    c.path(`M${at - 6} ${-h + 44}V${-h + 30}A6 6 0 0 1 ${at + 6} ${-h + 30}V${-h + 44}Z`, {
      fill: '#ffd06a',
      ...inkStroke(3.5),
    });
  };
  c.group({ transform: `translate(${x} ${y}) scale(${s})` }, () => {
    c.path('M0 -262V-226', { ...inkStroke(5), fill: 'none' });
    c.path('M2 -262L38 -250L2 -238Z', { fill: red.mid, ...inkStroke(4) });
    tower(0, 70, 160, 74, '#4a78c4');
    tower(-74, 46, 128, 56, '#4a78c4');
    tower(74, 46, 128, 56, '#4a78c4');
    c.path(
      'M-110 0V-76H-96V-64H-82V-76H-66V-64H-50V-76H-34V-64H-18V-76H18V-64H34V-76H50V-64H66V-76H82V-64H96V-76H110V0Z',
      { fill: stone(), ...inkStroke(5) },
    );
    c.path('M-26 0V-28A26 26 0 0 1 26 -28V0Z', {
      fill: c.linearGradient(['#8a4a26', '#ffb54a']),
      ...inkStroke(5),
    });
    c.path('M-12 -48V0M12 -48V0M-25 -24H25', { fill: 'none', stroke: '#3a2216', strokeWidth: 4 });
  });
}

// 0, 0 is its centre.
function wallet(c, x, y, s) {
  const card = (dx, dy, turn, tone) =>
    c.group({ transform: `translate(${dx} ${dy}) rotate(${turn})` }, () => {
      c.rect(-52, -70, 104, 110, 10, {
        fill: c.linearGradient([tone.high, tone.mid, tone.dark]),
        ...inkStroke(5),
      });
      c.rect(-43, -61, 86, 92, 6, { fill: 'none', stroke: '#fff4dc', strokeOpacity: 0.55, strokeWidth: 3 });
      c.path('M0 -50L6 -36L21 -35L9 -26L13 -11L0 -19L-13 -11L-9 -26L-21 -35L-6 -36Z', {
        fill: '#fff4dc',
        ...inkStroke(3),
      });
    });
  c.group({ transform: `translate(${x} ${y}) scale(${s})` }, () => {
    c.path('M-126 -44Q-126 -66 -104 -66H104Q126 -66 126 -44V70H-126Z', { fill: '#5c2f1c', ...inkStroke(7) });
    card(-58, -46, -13, violet);
    card(2, -60, 0, blue);
    card(62, -46, 13, teal);
    c.path('M-130 -24Q0 2 130 -24V66Q130 92 104 92H-104Q-130 92 -130 66Z', {
      fill: c.linearGradient(['#d18a4e', '#a85f32', '#73391f'], [0, 0, 0.5, 1]),
      ...inkStroke(7),
    });
    c.path('M-116 -6Q0 18 116 -6M-116 -4V64Q-116 78 -102 78H102Q116 78 116 64V-4', {
      fill: 'none',
      stroke: '#ffdf9c',
      strokeOpacity: 0.75,
      strokeWidth: 4,
      strokeDasharray: '11 8',
      strokeLinecap: 'round',
    });
    c.path('M-100 16Q-40 26 10 26', {
      fill: 'none',
      stroke: '#fff0d0',
      strokeOpacity: 0.35,
      strokeWidth: 9,
      strokeLinecap: 'round',
    });
    c.path('M142 14H74Q50 14 50 38T74 62H142Z', {
      fill: c.linearGradient(['#b9703c', '#7c4022']),
      ...inkStroke(6),
    });
    c.circle(78, 38, 14, {
      fill: c.radialGradient([gold.high, gold.mid, gold.dark], 0.4, 0.3, 0.8),
      ...inkStroke(5),
    });
    c.circle(74, 33, 4, { fill: '#fff', fillOpacity: 0.85 });
  });
}

function rays(c, x, y, colour, opacity, count = 18) {
  for (let i = 0; i < count; i++) {
    c.path('M0 0L-46 -700H46Z', {
      transform: `translate(${x} ${y}) rotate(${(i * 360) / count})`,
      fill: colour,
      fillOpacity: opacity,
    });
  }
}

// An arch of light leads from the castle to the wallet.
function walletTransfer(c) {
  const W = 980;
  const H = 320;
  const edge = `M24 8H${W - 24}Q${W - 8} 8 ${W - 8} 24V${H - 24}Q${W - 8} ${H - 8} ${W - 24} ${H - 8}H24Q8 ${H - 8} 8 ${
    H - 24
  }V24Q8 8 24 8Z`;
  c.path(edge, { fill: c.linearGradient(['#3b2d6b', '#5a55a8', '#7f8fd6']) });
  c.clip(edge, () => {
    rays(c, W / 2, 190, '#fff3c4', 0.055);
    for (const [x, y, s] of [
      [60, 40, 0.5],
      [330, 46, 0.42],
      [500, 120, 0.5],
      [650, 40, 0.55],
      [930, 60, 0.5],
      [420, 176, 0.36],
      [586, 190, 0.4],
      [884, 28, 0.3],
      [140, 28, 0.34],
    ])
      shine(c, x, y, s);
    c.path(`M0 ${H}V238Q160 196 330 240T660 236T${W} 222V${H}Z`, {
      fill: c.linearGradient(['#6aa457', '#3f7a45']),
      ...inkStroke(5),
    });
    c.path(`M0 ${H}V274Q260 236 520 274T${W} 264V${H}Z`, { fill: c.linearGradient(['#8ec766', '#56963f']) });
    const arch = 'M206 214C300 20 660 10 766 178';
    for (const [w, colour, o] of [
      [78, '#ffe08a', 0.14],
      [52, '#ffe08a', 0.28],
      [30, '#ffd75e', 0.9],
      [16, '#fff6d0', 1],
    ])
      c.path(arch, {
        fill: 'none',
        stroke: colour,
        strokeOpacity: o,
        strokeWidth: w,
        strokeLinecap: 'round',
      });
    castle(c, 168, 282, 0.92);
    wallet(c, 800, 212, 0.84);
    crystal(c, 330, 92, 0.86, -18, { dark: '#7a2fae', mid: '#b257e0', high: '#e7a6ff' });
    coin(c, 434, 58, 0.8, gold, -10);
    crystal(c, 538, 54, 0.82, 12, { dark: '#b9531c', mid: '#f09a35', high: '#ffe08a' });
    coin(c, 640, 82, 0.84, { high: '#d8f6ff', mid: '#69b8e8', dark: '#2a5c96' }, 12);
  });
  c.path(edge, { fill: 'none', stroke: palette.outline, strokeWidth: 15 });
  c.path(edge, { fill: 'none', stroke: goldGradient(c), strokeWidth: 8 });
}

// An invitation in its envelope, with the coins that it earns.
function invitation(c) {
  c.path('M70 190L260 60L450 190V372Q450 392 430 392H90Q70 392 70 372Z', {
    fill: c.linearGradient(['#d9a866', '#a8703c']),
    ...inkStroke(7),
  });
  c.group({ transform: 'rotate(-3 260 180)' }, () => {
    c.rect(112, 36, 296, 270, 14, { fill: c.linearGradient(['#fffaf0', '#f3e6c8']), ...inkStroke(6) });
    c.rect(124, 48, 272, 246, 8, { fill: 'none', stroke: gold.mid, strokeWidth: 4 });
    castle(c, 260, 214, 0.56);
    c.path('M170 232H350', { fill: 'none', stroke: '#b8965c', strokeWidth: 7, strokeLinecap: 'round' });
  });
  c.path('M70 194L222 300L90 392Q70 392 70 372Z', {
    fill: c.linearGradient(['#f3d9a8', '#d8b173']),
    ...inkStroke(6),
  });
  c.path('M450 194L298 300L430 392Q450 392 450 372Z', {
    fill: c.linearGradient(['#f3d9a8', '#d8b173']),
    ...inkStroke(6),
  });
  c.path('M82 390L236 288Q260 272 284 288L438 390Q434 392 430 392H90Q84 392 82 390Z', {
    fill: c.linearGradient(['#fff0cf', '#e6c48a']),
    ...inkStroke(6),
  });
  c.circle(260, 306, 40, {
    fill: c.radialGradient([lighter(red.mid, 0.3), red.mid, red.dark], 0.4, 0.32, 0.75),
    ...inkStroke(6),
  });
  c.path('M260 282L267 298L284 299L271 310L276 327L260 317L244 327L249 310L236 299L253 298Z', {
    fill: '#ffc9b0',
    stroke: red.dark,
    strokeWidth: 4,
    strokeLinejoin: 'round',
  });
  for (const [x, y, s, t] of [
    [462, 318, 0.8, 14],
    [402, 374, 1, -8],
    [62, 352, 0.82, -14],
    [128, 388, 0.7, 8],
  ])
    coin(c, x, y, s, klay, t);
  for (const [x, y, s] of [
    [58, 120, 1.2],
    [470, 130, 1],
    [436, 44, 1.4],
    [84, 40, 0.8],
  ])
    shine(c, x, y, s);
}

const sprites = [
  ['img/img_wallet_way', [980, 320], null, walletTransfer],
  ['img/img_wallet', [320, 260], null, c => wallet(c, 154, 142, 1.08)],
  ['img/img_invitation', [520, 430], null, invitation],
];

module.exports = { sprites };
