'use strict';
// Names and sizes of all still pictures of the map, and portraits. Map objects have two pixels for each unit.
const D = require('./draw');
const terrain = require('./terrain');
const { objects, iconScaffold } = require('./objects');
const { portraits } = require('./portraits');
const { scene, W, H } = require('./scene');

const PIXELS_PER_UNIT = 2;
const sprite = (name, w, h, x, y, draw) => ({
  name,
  size: [w, h],
  pivot: [x, y],
  svg: () => D.picture(w * PIXELS_PER_UNIT, h * PIXELS_PER_UNIT, D.place(x, y, draw()), `0 0 ${w} ${h}`),
});

// The game stretches areas, while their borders keep their width.
const AREA_RIM = 66;
const area = ({ name, w, h, ax, ay, make }) => ({
  name: `Tiles/${name}`,
  size: [w, h],
  slice: [AREA_RIM, AREA_RIM, AREA_RIM, AREA_RIM],
  svg: () => D.picture(w, h, D.place(ax, ay, make()), `0 0 ${w} ${h}`),
});
const isArea = ({ name }) => /^img_/.test(name);

// The ground is split, row by row, since some phones can't hold a texture of its full size.
const GROUND_PARTS = 4;
const ground = land => {
  const side = terrain.SIZE / GROUND_PARTS;
  const all = terrain.ground(land);
  return Array.from({ length: GROUND_PARTS * GROUND_PARTS }, (_, i) => ({
    name: `Tiles/ground/${land}_${i}`,
    lean: true,
    alone: true,
    svg: () =>
      D.picture(
        side,
        side,
        all,
        `${(i % GROUND_PARTS) * side} ${Math.floor(i / GROUND_PARTS) * side} ${side} ${side}`,
      ),
  }));
};

const drawn = new Map(objects.map(o => [o.name, o]));
const copyAs = (name, other) => ({ ...drawn.get(other), name });

// [codes, name of the drawing that they share]
const range = (from, to) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const lookalikes = [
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

// Alliance buildings without an owner, of the player's alliance, and of an enemy.
const looksByOwner = {
  20600101: ['fo_20800301_empty', 'fo_20600101_1', 'fo_20600101_2'],
  20600102: ['fo_20800302_empty', 'fo_20600102_1', 'fo_20600102_2'],
  20600103: ['fo_20600103_1', 'fo_20600103_1', 'fo_20600103_2'],
  20800301: ['fo_20800301_empty', 'fo_20800301_center_continent_1', 'fo_20800301_center_continent_2'],
  20800302: ['fo_20800302_empty', 'fo_20800302_building_alliance', 'fo_20800302_building_enemy'],
};

// A square icon of a map object. `more` is drawn in front of it.
function icon(code, look, more = () => '') {
  const { w, h, ax, ay, make } = drawn.get(look);
  const side = Math.max(w, h);
  const svg = () =>
    D.picture(256, 256, make() + more(), `${(w - side) / 2 - ax} ${(h - side) / 2 - ay} ${side} ${side}`);
  return { name: `Icon/icon_build/icon_${code}`, svg };
}
// Icons of alliance buildings under construction.
const iconScaffolds = {
  20600101: iconScaffold(98, 104, 4),
  20600102: iconScaffold(42, 78, 3),
  20600103: iconScaffold(50, 58, 2),
};
const icons = [
  ...[20100105, 20100106].map(code => icon(code, `fo_${code}_1`)),
  ...lookalikes
    .filter(
      ([code]) =>
        (code > 20400000 || code === 20100201) &&
        drawn.has(`fo_${code}_1`) === false &&
        !/^207006/.test(code),
    )
    .map(([code, look]) => icon(code, look)),
  ...Object.entries(looksByOwner).flatMap(([code, all]) => [
    ...all.map((look, i) => icon(`${code}_${i}`, look)),
    ...(code < 20800000
      ? [
          icon(code, all[1]),
          ...[1, 2].map(i => icon(`${code}_${i}_build`, all[i], () => iconScaffolds[code])),
        ]
      : []),
  ]),
];

module.exports = [
  ...[...objects, ...lookalikes.map(([code, look]) => copyAs(`fo_${code}_1`, look))].map(o =>
    isArea(o) ? area(o) : sprite(`Tiles/${o.name}`, o.w, o.h, o.ax, o.ay, o.make),
  ),
  ...Object.entries(terrain.cells).map(([name, draw]) =>
    sprite(`Tiles/Forest/${name}`, 190, 180, 95, 125, draw),
  ),
  // The map enlarges clouds about three times, so they have four pixels for each unit.
  ...[1, 2, 3].map(i => ({
    ...sprite(`Tiles/cloud_${i}`, 220, 110, 110, 60, () => terrain.cloud(i)),
    size: [110, 55],
    pivot: [55, 30],
  })),
  // The game draws the shadow at the position of its cloud. The pivot moves it down to the ground.
  {
    ...sprite('Tiles/cloud_shadow', 200, 90, 0, 0, () =>
      D.fillEllipse(100, 45, 100, 45, D.glowGradient('#1f3a20', 0.5)),
    ),
    pivot: [27, -14],
  },
  {
    name: 'Tiles/cloud_edge',
    size: terrain.CLOUD_EDGE,
    svg: () => D.picture(...terrain.CLOUD_EDGE, terrain.cloudEdge()),
  },
  ...Object.keys(terrain.lands).flatMap(ground),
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
