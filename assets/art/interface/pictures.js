'use strict';
// All pictures of the interface.
const { Canvas } = require('./canvas');

const sprites = [
  './frames',
  './buttons',
  './cells',
  './icons',
  './marks',
  './map',
  './lord',
  './scenes',
].flatMap(table => require(table).sprites);

module.exports = sprites.map(([name, [width, height], slice, draw]) => ({
  name,
  slice,
  svg: () => {
    const canvas = new Canvas(width, height);
    draw(canvas);
    return canvas.toString();
  },
}));
