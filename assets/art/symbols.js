'use strict';
// One-colour symbols of the icon package, as SVG for a square of 512.
const { icons, aliases } = require('@iconify-json/game-icons/icons.json');

module.exports = name => {
  const icon = icons[name] || icons[aliases[name]?.parent];
  if (!icon) throw new Error(`no symbol ${name}`);
  return colour => icon.body.replace(/currentColor/g, colour);
};
