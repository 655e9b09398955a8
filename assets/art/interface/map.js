'use strict';
// Controls and marks over the world map: buttons around an object, compass, pins, and frames of the small map.

const { palette, lighter, darker } = require('./palette');
const { inkStroke, goldGradient } = require('./canvas');
const { symbol, symbolOnPlate, onPlate, bareSymbol, plate, sizeFromName } = require('./icons');

const { gold } = palette;
const grounds = { ...plate, red: '#a8342c', orange: '#a85c1e', leaf: '#4f7f2f', sky: '#2f6fa8' };

// [name, symbol, colour, plate]. Red is for attacks, green for help and gathering, orange for speed-ups.
const plateIcons = `
btn/btn_menu/btn120_accel wingfoot ffe9a8 orange
btn/btn_menu/btn120_attack crossed-swords f3f6fa red
btn/btn_menu/btn120_hunt crossed-axes ffe2b8 red
btn/btn_menu/btn120_gather basket ffd98a leaf
btn/btn_menu/btn120_support checked-shield a9d0ff leaf
btn/btn_menu/btn120_spy spyglass 9fe8ff night
btn/btn_menu/btn120_rally rally-the-troops ffd08a orange
btn/btn_menu/btn120_skin large-paint-brush ffb3c8 violet
btn/btn_menu/btn120_skininfo elven-castle 9fe8ff teal
btn/btn_menu/btn120_title jewel-crown ffd34d wine
btn/btn_menu/btn120_ruler throne-king ffe08a violet
btn/btn_menu/btn120_bounty present ffe08a wine
btn/btn_menu/btn120_medalshop ribbon-medal ffd34d teal
btn/btn_menu/btn120_invasion dragon-head ff8a6c night
btn/btn_menu/btn120_kick exit-door f0c080 wine
btn/btn_menu/btn120_teleport magic-portal c9a8f6 violet
btn/btn_menu/btn120_land hills b9e07a brown
btn/btn_menu/btn120_migration caravel f5e2b0 sky
btn/btn_menu/btn120_worlds world 9fdcf6 sky`;

// [name, symbol, colour], without a plate. The game tints white ones.
const bareIcons = `
Icon/icon40_distance position-marker ffffff
Icon/icon40_load knapsack e5b070
Icon/icon40_share share f0dcb0
Icon/icon40_remove trash-can f0c8b0
Icon/icon40_land hills b9e07a
Icon/icon40_development hammer-nails f0c080
Icon/icon40_sale two-coins ffd34d
Icon/icon40_bell_on ringing-bell ffd34d
Icon/icon40_bell_off ringing-bell a59cb0
Icon/icon60_enemy skull-crossed-bones f6e6d8`;

function heart(c) {
  c.path(
    'M50 88C18 64 8 48 8 33C8 18 20 9 32 10C41 11 47 17 50 24C53 17 59 11 68 10C80 9 92 18 92 33C92 48 82 64 50 88Z',
    { fill: c.linearGradient(['#ff9a8a', '#e2463f', '#9c2a2a']), ...inkStroke(8) },
  );
  c.path('M20 34C20 26 26 21 33 21', {
    fill: 'none',
    stroke: '#fff',
    strokeOpacity: 0.75,
    strokeWidth: 7,
    strokeLinecap: 'round',
  });
}

const ribbon = tones => c => {
  c.path('M24 8H76V92L50 70L24 92Z', { fill: c.linearGradient(tones), ...inkStroke(11) });
  c.path('M34 17H66', {
    fill: 'none',
    stroke: '#fff',
    strokeOpacity: 0.65,
    strokeWidth: 6,
    strokeLinecap: 'round',
  });
};

// The emoji button.
function smile(c) {
  c.circle(50, 49, 25, {
    fill: c.radialGradient(['#fff3a8', '#ffcf3f', '#e8961f'], 0.4, 0.32, 0.75),
    ...inkStroke(5),
  });
  for (const x of [41, 59])
    c.path(`M${x - 5} 45Q${x} 37 ${x + 5} 45`, {
      fill: 'none',
      stroke: '#5a2c10',
      strokeWidth: 4,
      strokeLinecap: 'round',
    });
  c.path('M36 53Q50 57 64 53Q62 68 50 68Q38 68 36 53Z', {
    fill: '#8f2020',
    stroke: '#5a2c10',
    strokeWidth: 3,
    strokeLinejoin: 'round',
  });
  c.path('M42 63Q50 57 58 63Q55 67 50 67Q45 67 42 63Z', { fill: '#ff8a7a' });
}

// The arc behind the buttons of a map object. It fades at both ends.
function cradle(c) {
  const [x, y, r] = [250, 24, 176];
  const pointAt = (angle, q) =>
    `${(x + Math.cos((angle * Math.PI) / 180) * q).toFixed(1)} ${(y + Math.sin((angle * Math.PI) / 180) * q).toFixed(1)}`;
  const arc = (q, from = 2, to = 178) => `M${pointAt(from, q)}A${q} ${q} 0 0 1 ${pointAt(to, q)}`;
  const fade = (colour, all) =>
    c.gradient('linearGradient', { x1: 0, y1: y + 10, x2: 0, y2: y + r, gradientUnits: 'userSpaceOnUse' }, [
      [0, colour, 0],
      [0.3, colour, all * 0.25],
      [0.85, colour, all],
    ]);
  c.path(arc(r), { fill: 'none', stroke: fade('#120c18', 0.5), strokeWidth: 66 });
  for (const [q, width] of [
    [r + 33, 2.5],
    [r - 33, 2.5],
  ])
    c.path(arc(q), { fill: 'none', stroke: fade(gold.high, 0.75), strokeWidth: width });
}

// The needle that points to the player's castle. The game rotates it around its centre.
function needle(c) {
  c.path('M40 4L63 66L40 54L17 66Z', {
    fill: c.linearGradient([gold.high, gold.mid, gold.dark]),
    ...inkStroke(5),
  });
  c.path('M40 10L40 53L21 62Z', { fill: '#fff', fillOpacity: 0.4 });
}

// The tip of the pin is on the place.
const pin = (tone, inside) => c => {
  c.ellipse(40, 91, 15, 5, { fill: '#120c18', fillOpacity: 0.4 });
  c.path('M40 92C22 66 8 54 8 36A32 32 0 0 1 72 36C72 54 58 66 40 92Z', {
    fill: c.linearGradient([lighter(tone, 0.45), tone, darker(tone, 0.35)]),
    ...inkStroke(5),
  });
  c.circle(40, 36, 22, { fill: c.linearGradient(['#fffaf0', '#ecd6a4']), ...inkStroke(3.5) });
  inside(c);
};
const pinSymbol = (name, colour) => c => symbol(c, name, colour, 24, 19, 32, { outline: 26, drop: 8 });

// A small mark for places of which there are many.
const smallPin = tone => c => {
  c.circle(16, 17, 14, { fill: '#120c18', fillOpacity: 0.4 });
  c.circle(16, 15, 13, { fill: '#1c1210' });
  c.circle(16, 15, 10, { fill: c.linearGradient([lighter(tone, 0.45), tone, darker(tone, 0.2)]) });
  c.ellipse(13, 11, 4, 3, { fill: '#fff', fillOpacity: 0.6 });
};

// Shows on the small map which part is on the screen.
function viewFrame(c) {
  c.rect(3, 3, 42, 42, 5, { fill: '#ffffff', fillOpacity: 0.14, stroke: '#1c1210', strokeWidth: 6 });
  c.rect(3, 3, 42, 42, 5, { fill: 'none', stroke: gold.high, strokeWidth: 3 });
}

function mapFrame(c) {
  c.rect(5, 5, 86, 86, 10, { fill: 'none', stroke: '#1c1210', strokeWidth: 10 });
  c.rect(5, 5, 86, 86, 10, { fill: 'none', stroke: goldGradient(c), strokeWidth: 5 });
  for (const [x, y] of [
    [8, 8],
    [88, 8],
    [8, 88],
    [88, 88],
  ]) {
    c.path(`M${x} ${y - 8}L${x + 8} ${y}L${x} ${y + 8}L${x - 8} ${y}Z`, {
      fill: c.linearGradient([gold.high, gold.mid]),
      ...inkStroke(3),
    });
  }
}

// The red glow at the edges of the screen while an attack is on its way.
function attackWarning(c) {
  const edge = axis =>
    c.linearGradient(
      [
        [0, '#ff3b24', 0.62],
        [0.45, '#ff3b24', 0.2],
        [1, '#ff3b24', 0],
      ],
      axis,
    );
  c.path('M0 0H200L140 60H60Z', { fill: edge([0, 0, 0, 1]) });
  c.path('M0 200H200L140 140H60Z', { fill: edge([0, 1, 0, 0]) });
  c.path('M0 0V200L60 140V60Z', { fill: edge([0, 0, 1, 0]) });
  c.path('M200 0V200L140 140V60Z', { fill: edge([1, 0, 0, 0]) });
}

// A cell of the map. It is white, since the game tints it green or red.
function cellTint(c) {
  c.rect(3, 3, 134, 134, 14, { fill: '#ffffff', fillOpacity: 0.75 });
  c.rect(6, 6, 128, 128, 12, { fill: 'none', stroke: '#ffffff', strokeWidth: 7 });
}

const parseRows = text =>
  text
    .trim()
    .split('\n')
    .map(line => line.split(' '));
const pins = [
  ['home', '#e0a337', pinSymbol('castle', '#b9791c')],
  ['here', '#c9523f', c => c.circle(40, 36, 9, { fill: '#c9523f', ...inkStroke(3) })],
  ['alliance', '#4a78c4', pinSymbol('knight-banner', '#4a78c4')],
  ['shrine', '#46a79d', pinSymbol('greek-temple', '#2f8880')],
  ['council', '#8460bd', pinSymbol('crown', '#8460bd')],
  ['invasion', '#b8403a', pinSymbol('dragon-head', '#b8403a')],
];

const sprites = [
  ...parseRows(plateIcons).map(([name, what, colour, ground]) => [
    name,
    [120, 120],
    null,
    symbolOnPlate(what, `#${colour}`, grounds[ground], 120),
  ]),
  ...parseRows(bareIcons).map(([name, what, colour]) => [
    name,
    [sizeFromName(name), sizeFromName(name)],
    null,
    bareSymbol(what, `#${colour}`, sizeFromName(name), { outline: sizeFromName(name) < 60 ? 44 : 30 }),
  ]),
  [
    'btn/btn_menu/btn120_emoji',
    [120, 120],
    null,
    onPlate(grounds.sky, 120, c => c.group({ transform: 'translate(-7 -7) scale(1.14)' }, () => smile(c))),
  ],
  ['Icon/icon60_like', [60, 60], null, c => c.group({ transform: 'scale(.6)' }, () => heart(c))],
  ...[
    ['', ['#ffe9a0', '#f0b23c', '#c07a1c']],
    ['_off', ['#8a7f99', '#5d5370', '#453c55']],
  ].map(([name, tones]) => [
    `Icon/icon40_bookmark${name}`,
    [40, 40],
    null,
    c => c.group({ transform: 'scale(.4)' }, () => ribbon(tones)(c)),
  ]),
  ['img/img_field_menu', [500, 260], null, cradle],
  ['img/img_home_needle', [80, 80], null, needle],
  ...pins.map(([name, tone, inside]) => [`img/img_map_${name}`, [80, 96], null, pin(tone, inside)]),
  ...[
    ['ally', '#4a90e8'],
    ['king', '#eab23e'],
  ].map(([name, tone]) => [`img/img_map_${name}`, [32, 32], null, smallPin(tone)]),
  ['bg/bg_warning_frame', [200, 200], [80, 80, 80, 80], attackWarning],
  ['img/img_map_cell', [140, 140], null, cellTint],
  ['bg/bg_map_view', [48, 48], [14, 14, 14, 14], viewFrame],
  ['bg/bg_map_frame', [96, 96], [24, 24, 24, 24], mapFrame],
];

module.exports = { sprites };
