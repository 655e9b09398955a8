'use strict';
// Castle skins on the map differ in colours, in the shape of their roofs, and in the objects around them. This
// file has the latter two.
const { D, C, halo, spinTrack, swingTrack } = require('./kit');
const iso = require('../world/iso');
const nature = require('../world/nature');
const { outlineOnce, T } = require('../treasures/draw');
const { props } = require('../treasures/feasts');

const LONG = 3.6; // the same as in buildings.js, so that all animations repeat together

// --- Roofs

let roofShape = 'cone';
// Runs `make` while all roofs have this shape: "cone", "dome", "tiers" or "crown".
function withRoofs(shape = 'cone', make) {
  roofShape = shape;
  const done = make();
  roofShape = 'cone';
  return done;
}

// Flags are drawn at the tip of a cone roof. On lower roofs, this pole leads up to them.
const pole = (x, y, z, top) => {
  const [a, b] = [iso.project(x, y, z), iso.project(x, y, top)];
  return D.outlinedStroke(`M${D.num(a[0])} ${D.num(a[1])}V${D.num(b[1])}`, C.wood[2], 2);
};
const merlons = (x, y, r, z, c) => {
  const [cx, cy] = iso.project(x, y, z);
  return [150, 210, 100, 260, 60, 300, 20, 340]
    .map(a => (a * Math.PI) / 180)
    .map(a => [cx + Math.sin(a) * r * 1.41, cy + Math.cos(a) * r * 0.7])
    .sort((a, b) => a[1] - b[1])
    .map(([u, v]) => D.path(`M${D.num(u - 4)} ${D.num(v)}v-11h8v11q-4 2 -8 0Z`, D.cylinderGradient(c), 1.3))
    .join('');
};
const roundRoofs = {
  cone: iso.cone,
  dome: (x, y, r, z, h, c) => pole(x, y, z, z + h) + iso.dome(x, y, r * 0.94, z, c),
  tiers: (x, y, r, z, h, c, tip) =>
    [0, 1, 2]
      .map(i => iso.cone(x, y, r * (1.08 - i * 0.26), z + h * i * 0.27, h * 0.46, c, i > 1 && tip))
      .join(''),
  crown: (x, y, r, z, h, c) =>
    pole(x, y, z, z + h) +
    iso.cylinder(x, y, r * 0.92, z, 9, c, { plain: 1 }) +
    merlons(x, y, r * 0.92, z + 9, c),
};
const squareRoofs = {
  cone: iso.hip,
  dome: (x, y, w, d, z, h, c) =>
    iso.cylinder(x + w / 2, y + d / 2, w * 0.42, z - 2, 10, c, { plain: 1 }) +
    pole(x + w / 2, y + d / 2, z, z + h) +
    iso.dome(x + w / 2, y + d / 2, w * 0.44, z + 8, c),
  tiers: (x, y, w, d, z, h, c, over, tip) =>
    [0, 1, 2]
      .map(i => {
        const in_ = (w * i) / 7;
        return iso.hip(
          x + in_,
          y + in_,
          w - 2 * in_,
          d - 2 * in_,
          z + h * i * 0.3,
          h * 0.5,
          c,
          over,
          i > 1 && tip,
        );
      })
      .join(''),
  crown: (x, y, w, d, z, h, c) =>
    iso.box(x, y, w, d, z - 2, 18, c, { plain: 1 }) +
    iso.crenels(x, y, w, d, z + 16, c, 7) +
    pole(x + w / 2, y + d / 2, z + 16, z + h),
};
const cone = (...all) => roundRoofs[roofShape](...all);
const hip = (...all) => squareRoofs[roofShape](...all);

// --- Objects around castles

// Adds objects: [drawing, x, y, function that returns tracks for a phase]
const addProps =
  (...list) =>
  f =>
    list.forEach(([art, x, y, moves], i) =>
      f.part('yard' + i, { art, x, y }, moves && moves(i / list.length)),
    );
const scaledProp = (s, k, rim = 2.6 / k) => D.place(0, 0, outlineOnce(s, { rim }), k);
const withShadow = (s, w = 22) => D.shadow(5, 2, w, w * 0.36) + s;
const floatingTracks = phase => ({ y: swingTrack(LONG, -6, 6, phase) });
const beatingTracks = phase => ({ size: swingTrack(LONG, 0.92, 1.08, phase, 2) });

const palm = k => withShadow(scaledProp(props.palm(0, 0), k), 20 * k);
const fir = k => withShadow(scaledProp(props.fir(0, 0), k), 14 * k);
const pumpkin = k => withShadow(scaledProp(props.pumpkin(0, -9), k), 20 * k);
const ghost = k => scaledProp(props.ghost(0, 0), k);
const heart = (k, c) => scaledProp(props.heart(0, 0, 1, c), k);
const sail = D.outline(
  D.path('M0 0Q26 16 27 42Q13 36 0 39Z', D.diagonalGradient('#ffffff', '#d9e2ee'), 1.3),
  1.4,
);
const sails = scaledProp(
  [0, 90, 180, 270]
    .map(a => `<g transform="rotate(${a})">${D.path('M-1.5 0V-22H7V-6Z', '#fffaea', 1)}</g>`)
    .join('') + D.ellipse(0, 0, 3, 3, C.gold[1], 1),
  2,
);
const balloon = c =>
  D.strokePath('M0 18Q-3 32 2 46', C.ink, 1.6) +
  scaledProp(D.ellipse(0, 0, 6, 7, D.sphereGradient(c), 1) + D.path('M-2 7H2L0 5Z', c[0], 0.8), 2.2);
const shield = c =>
  scaledProp(
    D.ellipse(0, 0, 8, 9.5, D.sphereGradient(c), 1.4) + D.ellipse(0, 0, 3, 3.5, C.gold[2], 1.2),
    1,
    1.6,
  );
const candle = c => scaledProp(props.candle(0, 3, c), 2.3);
const cloud = w =>
  D.fillEllipse(0, 0, w, w * 0.3, '#ffffff', 0.92) +
  D.fillEllipse(-w * 0.2, -w * 0.16, w * 0.5, w * 0.26, '#ffffff', 0.96);
const snow = w =>
  D.fillEllipse(0, 0, w, w * 0.34, '#f4fbff', 0.95) +
  D.fillEllipse(w * 0.2, 2, w * 0.6, w * 0.2, '#d6e8f6', 0.8);
const pond =
  D.outline(D.ellipse(0, 0, 36, 14, D.diagonalGradient('#9fe0f4', '#3f94cc'), 1.4), 1.4) +
  D.strokePath('M-16 -3h14M2 5h16', '#e8faff', 2, 0.8);
const moon =
  halo(70, '#fff3b0', 0.75) +
  scaledProp(D.path('M3 -12A12 12 0 1 0 11 7A10 10 0 1 1 3 -12Z', D.sphereGradient(T.topaz), 1.2), 1.9);

const surroundings = {
  10701001: addProps(
    ...[-118, 0, 118].map((x, i) => [
      sail,
      x,
      i === 1 ? -164 : -134,
      p => ({ sx: swingTrack(LONG, 0.8, 1.05, p) }),
    ]),
  ),
  10702001: addProps([sails, 2, -146, () => ({ turn: spinTrack(LONG) })]),
  10703001: addProps(
    [nature.tree(64, C.leaf, 3), -122, 40],
    [nature.tree(54, C.leaf, 5), 120, 46],
    [nature.bush(0.9), -82, 58],
    [nature.bush(0.8), 78, 62],
  ),
  10706001: addProps([snow(40), -92, 52], [snow(44), 88, 54], [fir(1.7), -112, 48], [fir(1.5), 112, 52]),
  10708001: addProps([moon, 52, -196, floatingTracks]),
  10709001: addProps([palm(1.9), -118, 46], [palm(1.6), 114, 52]),
  10711001: addProps(
    [pumpkin(1.1), -108, 54],
    [pumpkin(0.9), 106, 58],
    [ghost(1.6), 104, -150, floatingTracks],
  ),
  10714001: addProps([palm(1.9), -120, 46], [palm(1.7), 116, 50]),
  10719001: addProps(
    ...[
      [-112, T.sapphire],
      [0, T.topaz],
      [112, T.ruby],
    ].map(([x, c], i) => [balloon(c), x, i === 1 ? -206 : -178, floatingTracks]),
  ),
  10720001: addProps(
    ...[
      [34, 27],
      [64, 12],
      [94, -3],
      [-94, -3],
    ].map(([x, y], i) => [shield([T.ruby, T.topaz, T.sapphire][i % 3]), x, y]),
  ),
  10721001: addProps(
    ...[
      [-94, 50, 52],
      [86, 54, 58],
      [0, 74, 46],
    ].map(([x, y, w]) => [cloud(w), x, y, p => ({ x: swingTrack(LONG, -8, 8, p) })]),
  ),
  10722001: addProps(
    ...[
      [-58, -108],
      [58, -108],
      [0, -14],
    ].map(([x, y], i) => [candle([T.sapphire, T.topaz, T.emerald][i]), x, y]),
  ),
  10723001: addProps([pond, 92, 60], [palm(2), -118, 46], [palm(1.7), 128, 48], [palm(1.2), -84, 62]),
  10725001: addProps(
    [pumpkin(1), 106, 58],
    [ghost(1.5), -112, 38, floatingTracks],
    [ghost(1.7), 104, -150, floatingTracks],
  ),
  10726001: addProps(
    [heart(1.6), 96, -150, beatingTracks],
    [heart(1.3, T.rose), -108, 44, beatingTracks],
    [heart(1.2), 106, 50, beatingTracks],
  ),
};

module.exports = { withRoofs, cone, hip, surroundings };
