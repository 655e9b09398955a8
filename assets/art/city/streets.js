'use strict';
// Ways of people in the city, and everything else that moves there. People are drawn over the background and
// only hidden by buildings, so the ways keep clear of walls and trees that are part of the background.
const { TOWN, onPicture } = require('./places');

const insideWalls = (u, v) => onPicture(u, v);
const outsideWalls = (u, v) => onPicture(u, v, TOWN.drop);
const SPOTS = {
  castle: insideWalls(160, 262),
  north: insideWalls(270, 256),
  plaza: insideWalls(334, 260),
  east: insideWalls(342, 296),
  south: insideWalls(296, 340),
  west: insideWalls(250, 294),
  treasury: insideWalls(270, 130),
  wall: insideWalls(270, 40),
  main1: insideWalls(292, 400),
  main2: insideWalls(292, 480),
  main3: insideWalls(292, 560),
  gate: insideWalls(292, 600),
  before: outsideWalls(292, 645),
  corner: insideWalls(405, 308),
  academy: insideWalls(428, 160),
  yard: insideWalls(428, 46),
  school: insideWalls(560, 160),
  market: insideWalls(406, 395),
  stalls: insideWalls(556, 396),
  carts: insideWalls(556, 530),
  field1: outsideWalls(292, 800),
  field2: outsideWalls(292, 930),
  road1: [262, 1356],
  road2: [110, 1400],
  road3: [-120, 1416],
  road4: [-420, 1432],
  ditch1: outsideWalls(420, 645),
  ditch2: outsideWalls(616, 648),
  crystal: outsideWalls(650, 616),
  side1: outsideWalls(654, 420),
  side2: outsideWalls(654, 250),
  side3: outsideWalls(654, 100),
  nest: outsideWalls(668, -40),
  plaza1: [956, 1346],
  plaza2: [1012, 1400],
  south3: [1056, 1470],
  bridge1: [1063, 1530],
  bridge2: [1114, 1664],
  south4: [1180, 1690],
  south5: [1500, 1800],
  meadow1: outsideWalls(140, 645),
  meadow2: outsideWalls(-30, 645),
  hill: onPicture(-120, 600, 20),
  tower: onPicture(-168, 562, 8),
};
const WAYS = [
  'castle north west south east plaza north',
  'north treasury wall',
  'south main1 main2 main3 gate before',
  'east corner academy yard',
  'academy school',
  'corner market stalls carts',
  'before field1 field2 road1 road2 road3 road4',
  'before ditch1 ditch2 crystal side1 side2 side3 nest',
  'ditch2 plaza1 plaza2 south3 bridge1 bridge2 south4 south5',
  'before meadow1 meadow2 hill tower',
];

const names = Object.keys(SPOTS);
const ways = WAYS.flatMap(way =>
  way
    .split(' ')
    .map(n => names.indexOf(n))
    .flatMap((n, i, all) => (i ? [[all[i - 1], n]] : [])),
);

// Animated things that stay in place: [figure, x, y, scale]. A negative scale mirrors them.
const [fx, fy] = insideWalls(292, 292);
const THINGS = [
  ['fountain', fx, fy, 1],
  ...[
    [188, 392, 46],
    [362, 418, 46],
    [236, 466, 46],
    [498, 352, 46],
    [362, 542, 46],
  ]
    .map(([u, v, up]) => [...insideWalls(u, v), up])
    .map(([x, y, up]) => ['chimney', x + 6, y - up, 0.8]),
  ...[
    [1000, 1440],
    [1030, 1462],
    [968, 1462],
    [1004, 1482],
    [1700, 1230],
    [1730, 1246],
    [1672, 1250],
    [250, 1290],
    [222, 1306],
  ].map(([x, y], i) => ['sheep', x, y, i % 2 ? 1.3 : -1.3]),
];
// Things that move along a line and back: [figure, speed, ...points].
const TRAVELLERS = [
  [
    'boat_red',
    17,
    [2260, 740],
    [2120, 850],
    [2090, 980],
    [2100, 1090],
    [2000, 1220],
    [1840, 1350],
    [1650, 1455],
    [1440, 1520],
    [1230, 1572],
  ],
  ['boat_blue', 14, [300, 2070], [620, 1880], [800, 1740], [930, 1664]],
  ['boat_red', 12, [-300, 2120], [100, 2110], [380, 2010]],
  ['doves', 64, [-500, 500], [600, 820], [1300, 520], [2500, 760]],
  ['doves', 52, [2500, 1500], [1500, 1180], [900, 1420], [-500, 1100]],
  ['cloud_shade', 20, [-900, 900], [2900, 1300]],
  ['cloud_shade', 15, [2900, 1900], [-900, 1500]],
  ['cloud_shade', 18, [-900, 500], [2900, 700]],
];

module.exports = {
  SPOTS,
  ways,
  THINGS,
  TRAVELLERS,
  layout: { spots: Object.values(SPOTS), ways, things: THINGS, travellers: TRAVELLERS },
};
