'use strict';
// What the world map shows, and portraits. Things on the map are drawn at two pixels a unit.
const D = require('./draw');
const T = require('./terrain');
const { objects } = require('./objects');
const { portraits } = require('./portraits');
const { scene, W, H } = require('./scene');

const SHARP = 2;
const thing = (name, w, h, x, y, draw) => ({
  name,
  size: [w, h],
  pivot: [x, y],
  svg: () => D.picture(w * SHARP, h * SHARP, D.at(x, y, draw()), `0 0 ${w} ${h}`),
});

module.exports = [
  ...objects.map(o => thing(`Tiles/${o.name}`, o.w, o.h, o.ax, o.ay, o.make)),
  ...Object.entries(T.cells).map(([name, draw]) => thing(`Tiles/Forest/${name}`, 190, 180, 95, 125, draw)),
  ...[1, 2, 3].map(i => thing(`Tiles/cloud_${i}`, 220, 110, 110, 60, () => T.cloud(i))),
  ...Object.keys(T.lands).map(name => ({ name: `Tiles/ground/${name}`, svg: () => D.picture(T.SIZE, T.SIZE, T.ground(name)) })),
  ...Object.entries(portraits).map(([name, draw]) => ({ name: `img/profile/${name}`, svg: () => D.picture(256, 256, draw()) })),
  { name: 'view/map', svg: () => D.picture(1920, 1080, scene(), `0 0 ${W} ${H}`) },
];
