'use strict';
// What the world map shows, and portraits. Things on the map are drawn at two pixels a unit.
const D = require('./draw');
const T = require('./terrain');
const { objects, siteOf } = require('./objects');
const { portraits } = require('./portraits');
const { scene, W, H } = require('./scene');

const SHARP = 2;
const thing = (name, w, h, x, y, draw) => ({
  name,
  size: [w, h],
  pivot: [x, y],
  svg: () => D.picture(w * SHARP, h * SHARP, D.place(x, y, draw()), `0 0 ${w} ${h}`),
});

// Areas grow with what they belong to; their rims stay as broad as they are.
const EDGE = 66;
const area = ({ name, w, h, ax, ay, make }) => ({
  name: `Tiles/${name}`,
  size: [w, h],
  slice: [EDGE, EDGE, EDGE, EDGE],
  svg: () => D.picture(w, h, D.place(ax, ay, make()), `0 0 ${w} ${h}`),
});
const isArea = ({ name }) => /^img_/.test(name);

// The ground in pictures that every phone can hold, row by row
const CUT = 4;
const ground = land => {
  const side = T.SIZE / CUT;
  const all = T.ground(land);
  return Array.from({ length: CUT * CUT }, (_, i) => ({
    name: `Tiles/ground/${land}_${i}`,
    lean: true,
    alone: true,
    svg: () =>
      D.picture(side, side, all, `${(i % CUT) * side} ${Math.floor(i / CUT) * side} ${side} ${side}`),
  }));
};

const drawn = new Map(objects.map(o => [o.name, o]));
const also = (name, other) => ({ ...drawn.get(other), name });

// Codes whose places look like others: [codes, what they look like]
const range = (from, to) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const looks = [
  ...range(7, 11).map(n => [[20100100 + n], `fo_${20100100 + n}`]),
  ...range(1, 5).map(n => [[20700600 + n], `fo_${20100100 + n}_1`]),
  [[20100201], 'fo_20100201_on'],
  [[20400101, 20800201], 'fo_204_1'],
  [[20400201, 20800202], 'fo_204_2'],
  [[20400301, 20800203], 'fo_204_3'],
  [[20400401], 'fo_204_4'],
  [[20700301], 'fo_20700301'],
  [[20700201], 'fo_20700201'],
  [[20700202], 'fo_20700202'],
  [range(20700101, 20700105), 'gate_000'],
  [[20800301], 'fo_20800301_empty'],
  [[20800302], 'fo_20800302_empty'],
].flatMap(([codes, look]) => codes.map(code => [code, look]));

// Alliance buildings: nobody's (0), our own (1), the enemy's (2)
const owned = {
  20600101: ['fo_20800301_empty', 'fo_20600101_1', 'fo_20600101_2'],
  20600102: ['fo_20800302_empty', 'fo_20600102_1', 'fo_20600102_2'],
  20600103: ['fo_20600103_1', 'fo_20600103_1', 'fo_20600103_2'],
  20800301: ['fo_20800301_empty', 'fo_20800301_center_continent_1', 'fo_20800301_center_continent_2'],
  20800302: ['fo_20800302_empty', 'fo_20800302_building_alliance', 'fo_20800302_building_enemy'],
};

// A map object as a square icon; more is drawn before it
function icon(code, look, more = () => '') {
  const { w, h, ax, ay, make } = drawn.get(look);
  const side = Math.max(w, h);
  const svg = () =>
    D.picture(256, 256, make() + more(), `${(w - side) / 2 - ax} ${(h - side) / 2 - ay} ${side} ${side}`);
  return { name: `Icon/icon_build/icon_${code}`, svg };
}
// The same while they are being built, behind their scaffolds
const sites = { 20600101: siteOf(98, 104, 4), 20600102: siteOf(42, 78, 3), 20600103: siteOf(50, 58, 2) };
const icons = [
  ...[20100105, 20100106].map(code => icon(code, `fo_${code}_1`)),
  ...looks
    .filter(
      ([code]) =>
        (code > 20400000 || code === 20100201) &&
        drawn.has(`fo_${code}_1`) === false &&
        !/^207006/.test(code),
    )
    .map(([code, look]) => icon(code, look)),
  ...Object.entries(owned).flatMap(([code, all]) => [
    ...all.map((look, i) => icon(`${code}_${i}`, look)),
    ...(code < 20800000
      ? [icon(code, all[1]), ...[1, 2].map(i => icon(`${code}_${i}_build`, all[i], () => sites[code]))]
      : []),
  ]),
];

module.exports = [
  ...[...objects, ...looks.map(([code, look]) => also(`fo_${code}_1`, look))].map(o =>
    isArea(o) ? area(o) : thing(`Tiles/${o.name}`, o.w, o.h, o.ax, o.ay, o.make),
  ),
  ...Object.entries(T.cells).map(([name, draw]) => thing(`Tiles/Forest/${name}`, 190, 180, 95, 125, draw)),
  // The map shows them about three times as large.
  ...[1, 2, 3].map(i => ({
    ...thing(`Tiles/cloud_${i}`, 220, 110, 110, 60, () => T.cloud(i)),
    size: [110, 55],
    pivot: [55, 30],
  })),
  // The map puts it beside its cloud, and it lies farther down.
  {
    ...thing('Tiles/cloud_shadow', 200, 90, 0, 0, () =>
      D.fillEllipse(100, 45, 100, 45, D.glowGradient('#1f3a20', 0.5)),
    ),
    pivot: [27, -14],
  },
  { name: 'Tiles/cloud_edge', size: T.EDGE, svg: () => D.picture(...T.EDGE, T.cloudEdge()) },
  ...Object.keys(T.lands).flatMap(ground),
  ...icons,
  ...Object.entries(portraits).map(([name, draw]) => ({
    name: `img/profile/${name}`,
    alone: true,
    svg: () => D.picture(256, 256, draw()),
  })),
  {
    name: 'img/profile/img_lord_001',
    alone: true,
    svg: () => D.picture(420, 420, portraits.photo_1(), '0 0 256 256'),
  },
  { name: 'view/map', svg: () => D.picture(1920, 1080, scene(), `0 0 ${W} ${H}`) },
];
