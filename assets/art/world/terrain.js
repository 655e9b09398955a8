// The ground of the world map: one picture that repeats without a seam, and the forests and hills that stand
// on it.
const { C, mix, darker, lighter } = require('./palette');
const D = require('./draw');
const nature = require('./nature');
const SIZE = 4096;
const TAU = 2 * Math.PI;

const lands = {
  world: {
    grass: ['#7fab4c', '#93bd59', '#b4d273'],
    spots: ['#a9cc66', '#7faf4d', '#b9cf6c', '#86b656'],
    road: ['#9c7648', '#cfa970', '#e3c48c'],
    sand: '#e2cf97',
    water: ['#8fd0dc', '#5fb0cf', '#3f8fbd'],
    flowers: ['#fffaf0', '#ffe27a', '#f4a6b8', '#c9b4f2'],
    seed: 7,
  },
  battleworld: {
    grass: ['#5a5a42', '#706c4d', '#8d8762'],
    spots: ['#7d7653', '#57563f', '#84744f', '#625a4e'],
    road: ['#4d3d38', '#776050', '#927a62'],
    sand: '#8f8263',
    water: ['#6f8f8c', '#4d6f78', '#375160'],
    flowers: ['#c9bfa2', '#a3563c', '#8a8296', '#d88b45'],
    seed: 11,
    war: true,
  },
};

// Draws again on the opposite side what is near an edge, so that the picture repeats without a seam.
const repeatAtEdges = (x, y, r, draw) => {
  const xs = [x];
  const ys = [y];
  if (x < r) xs.push(x + SIZE);
  if (x > SIZE - r) xs.push(x - SIZE);
  if (y < r) ys.push(y + SIZE);
  if (y > SIZE - r) ys.push(y - SIZE);
  return xs.flatMap(a => ys.map(b => draw(a, b))).join('');
};

// A river or road. Its position is periodic, so both ends meet when the picture repeats.
const band = (mid, width, upright) => k => {
  const up = [];
  const low = [];
  for (let t = -256; t <= SIZE + 256; t += 64) {
    const m = mid(t);
    const w = width(t) * k;
    up.push(upright ? [m - w, t] : [t, m - w]);
    low.unshift(upright ? [m + w, t] : [t, m + w]);
  }
  return D.smoothPath([...up, ...low]);
};
const wavyLine =
  (base, ...waves) =>
  t =>
    base + waves.reduce((s, [k, a, p]) => s + a * Math.sin((TAU * k * t) / SIZE + p), 0);
const river = wavyLine(1500, [1, 330, 0.4], [2, 150, 2], [5, 46, 1], [9, 14, 0]);
const breadth = wavyLine(62, [2, 20, 1], [5, 16, 3], [11, 6, 0]);
const street = wavyLine(2350, [1, 420, 2.2], [3, 110, 0.5], [7, 22, 0]);
const lane = wavyLine(3050, [1, -260, 1], [2, 130, 0], [6, 24, 2]);
const lakes = [
  [1180, 1050, 250, 150],
  [3300, 2270, 210, 130],
  [520, 2500, 170, 100],
  [2900, 640, 150, 86],
  [1500, 3640, 200, 120],
];

function water(c, rnd) {
  const bodies = [
    band(river, breadth),
    ...lakes.map(
      ([x, y, a, b], i) =>
        k =>
          D.blobPath(x, y, a * k, b * k, D.random(i + 5), 0.2, 13),
    ),
  ];
  const layer = (k, fill, edge, w) =>
    bodies.map(f => `<path d="${f(k)}" fill="${fill}" stroke="${edge}" stroke-width="${w}"/>`).join('');
  let s =
    layer(1, c.grass[0], c.grass[0], 62) +
    layer(1, c.sand, c.sand, 38) +
    layer(1, c.sand, mix(c.sand, '#6b5232', 0.45), 9) +
    layer(1, c.water[0], c.water[0], 1) +
    layer(0.82, c.water[1], c.water[1], 1) +
    layer(0.52, c.water[2], c.water[2], 1);
  const ripple = (x, y) => D.strokePath(`M${D.num(x - 16)} ${D.num(y)}q8 -6 16 0t16 0`, '#ffffff', 3, 0.5);
  for (let x = 30; x < SIZE - 30; x += 90 + rnd() * 90) s += ripple(x, river(x) + (rnd() - 0.5) * breadth(x));
  for (let x = 40; x < SIZE - 40; x += 34 + rnd() * 70) {
    const e = rnd() < 0.5 ? -1 : 1;
    const y = river(x) + e * (breadth(x) + 8 + rnd() * 10);
    const k = rnd();
    s +=
      k < 0.5
        ? nature.tuft(x, y, 1.8 + rnd(), darker(c.grass[0], 0.12))
        : k < 0.72
          ? D.place(x, y, nature.rock(0.22 + rnd() * 0.3, C.stone, false))
          : k < 0.86 && !c.war
            ? D.fillEllipse(x, y - e * 34, 11, 6.4, C.leaf[1]) +
              D.fillEllipse(x + 15, y - e * 38, 7, 4.4, C.leaf[2]) +
              nature.flower(x, y - e * 34 - 4, '#fbd0dd', 1.2)
            : '';
  }
  for (const [x, y, a, b] of lakes)
    for (let i = 0; i < 9; i++) s += ripple(x + (rnd() - 0.5) * a * 1.2, y + (rnd() - 0.5) * b * 1.2);
  for (const [x, y, a, b] of lakes)
    for (let i = 0; i < 16; i++) {
      const t = rnd() * TAU;
      const p = [x + Math.cos(t) * a * 1.06, y + Math.sin(t) * b * 1.06];
      s +=
        i % 3
          ? nature.tuft(...p, 2.3, darker(c.grass[0], 0.15))
          : D.place(...p, nature.rock(0.3 + rnd() * 0.3, C.stone, false));
    }
  return s;
}

function roads(c, rnd) {
  const all = [band(street, () => 21, true), band(lane, () => 18)];
  const layer = (k, fill, w) =>
    all.map(f => `<path d="${f(k)}" fill="${fill}" stroke="${fill}" stroke-width="${w}"/>`).join('');
  let s =
    layer(1, mix(c.road[0], c.grass[0], 0.55), 16) +
    layer(1, c.road[0], 5) +
    layer(0.92, c.road[1], 0) +
    layer(0.4, c.road[2], 0);
  for (let t = 0; t < SIZE; t += 26)
    for (const [x, y] of [
      [street(t), t],
      [t, lane(t)],
    ]) {
      const e = rnd() < 0.5 ? -1 : 1;
      s +=
        rnd() < 0.5
          ? D.fillEllipse(x + (rnd() - 0.5) * 34, y + (rnd() - 0.5) * 30, 3 + rnd() * 3, 2.4, c.road[0], 0.6)
          : nature.tuft(
              x + (x === t ? 0 : e * 25),
              y + (x === t ? e * 22 : 0),
              1.3,
              c.grass[rnd() < 0.5 ? 0 : 2],
            );
    }
  return s;
}

// The bridge is where the street crosses the river, which a few iterations find.
function bridge(c) {
  let y = 1500;
  for (let i = 0; i < 60; i++) y = river(street(y));
  const x = street(y);
  const h = breadth(x) + 34;
  const w = 30;
  let s =
    D.fillPath(`M${x - w + 16} ${y - h + 14}h${2 * w}v${2 * h}h${-2 * w}Z`, '#163a4d', 0.3) +
    D.path(`M${x - w} ${y - h}h${2 * w}v${2 * h}h${-2 * w}Z`, C.wood[1], 4);
  for (let t = -h + 12; t < h; t += 13)
    s += D.strokePath(`M${x - w + 2} ${y + t}h${2 * w - 4}`, C.wood[0], 2.6, 0.8);
  return (
    s + [-1, 1].map(i => D.outlinedStroke(`M${x + i * w} ${y - h - 8}V${y + h + 8}`, C.wood[2], 7)).join('')
  );
}

// Strips of ploughed land in four colours.
function ploughedField(x, y, w, h, turn, c, rnd) {
  const crops = [
    ['#cda24c', '#e6c26a'],
    ['#8a6a45', '#a78557'],
    ['#77a045', '#9cc05c'],
    ['#b9b457', '#d2cc72'],
  ].map(p => p.map(q => (c === lands.world ? q : mix(q, '#4f473f', 0.55))));
  let s = '';
  let u = 0;
  while (u < w) {
    const k = Math.min(w - u, 60 + rnd() * 50);
    const [a, b] = crops[Math.floor(rnd() * 4)];
    s += `<path d="M${D.num(u)} ${D.num(rnd() * 12)}H${D.num(u + k - 5)}V${D.num(h - rnd() * 14)}H${D.num(u)}Z" fill="${
      a
    }" stroke="${darker(c.grass[0], 0.12)}" stroke-width="5"/>`;
    for (let v = u + 7; v < u + k - 8; v += 11)
      s += D.strokePath(`M${D.num(v)} 15V${D.num(h - 18)}`, b, 5, 0.85);
    u += k;
  }
  return `<g transform="translate(${x} ${y}) rotate(${turn}) skewX(-18)">${s}</g>`;
}

// Craters, cracks and lost weapons.
function battleRemains(c, rnd) {
  const randomBetween = (a, b) => a + rnd() * (b - a);
  let s = '';
  for (let i = 0; i < 46; i++) {
    const x = randomBetween(160, SIZE - 160);
    const y = randomBetween(120, SIZE - 120);
    const w = randomBetween(36, 110);
    const q = D.random(i);
    s +=
      D.fillPath(D.blobPath(x, y, w, w * 0.5, q, 0.2), darker(c.grass[0], 0.3), 0.55) +
      D.fillPath(D.blobPath(x - w * 0.05, y + w * 0.06, w * 0.7, w * 0.32, q, 0.2), '#2f2629', 0.6) +
      (i % 3 ? '' : D.fillEllipse(x, y + w * 0.08, w * 0.5, w * 0.2, D.glowGradient(C.orange[1], 0.65)));
  }
  for (let i = 0; i < 70; i++) {
    let x = randomBetween(140, SIZE - 140);
    let y = randomBetween(140, SIZE - 140);
    let d = `M${D.num(x)} ${D.num(y)}`;
    for (let j = 0; j < 5; j++)
      d += `L${D.num((x += randomBetween(8, 34)))} ${D.num((y += randomBetween(-16, 18)))}`;
    s += D.strokePath(d, '#332a2b', 3.4, 0.6);
  }
  for (let i = 0; i < 60; i++)
    s += D.place(
      randomBetween(60, SIZE - 60),
      randomBetween(60, SIZE - 60),
      i % 3
        ? D.outline(D.outlinedStroke('M0 0L10 -38', C.wood[1], 3), 0.8) +
            D.fillPath('M7 -36L12 -50L15 -35Z', C.iron[2])
        : D.outline(D.ellipse(0, 0, 15, 9, D.sphereGradient(i % 2 ? C.red : C.blue), 1.2), 1) +
            D.fillEllipse(0, -1, 4, 2.6, C.iron[2]),
    );
  return s;
}

// Whether this point is water or road, with a margin.
const isWaterOrRoad = (x, y, edge = 30) =>
  Math.abs(y - river(x)) < breadth(x) + edge ||
  lakes.some(([a, b, w, h]) => Math.hypot((x - a) / (w + edge), (y - b) / (h + edge)) < 1.1) ||
  Math.abs(x - street(y)) < edge ||
  Math.abs(y - lane(x)) < edge;

function ground(name) {
  const c = lands[name];
  const r = D.random(c.seed);
  const pick = a => a[Math.floor(r() * a.length)];
  const randomBetween = (a, b) => a + r() * (b - a);
  let s = `<rect width="${SIZE}" height="${SIZE}" fill="${c.grass[1]}"/>`;
  for (let i = 0; i < 90; i++) {
    const w = randomBetween(260, 720);
    const f = D.glowGradient(pick(c.spots), 0.75);
    s += repeatAtEdges(randomBetween(0, SIZE), randomBetween(0, SIZE), w, (x, y) =>
      D.fillEllipse(x, y, w, w * 0.62, f),
    );
  }
  for (let i = 0; i < 230; i++) {
    const w = randomBetween(60, 230);
    const seed = i + 50;
    const f = i % 2 ? c.grass[2] : c.grass[0];
    const a = randomBetween(0.14, 0.3);
    s += repeatAtEdges(randomBetween(0, SIZE), randomBetween(0, SIZE), w * 1.6, (x, y) =>
      D.fillPath(D.blobPath(x, y, w, w * 0.42, D.random(seed), 0.42, 13), f, a),
    );
  }
  if (c.war) s += battleRemains(c, r);
  else
    for (const [x, y, w, h, t] of [
      [2560, 2470, 400, 190, -6],
      [2590, 2680, 340, 170, -6],
      [1960, 3300, 380, 200, 5],
      [1340, 2260, 400, 180, 4],
      [1330, 2460, 330, 160, 4],
      [3420, 3200, 400, 200, -5],
      [3450, 3420, 300, 150, -5],
      [560, 3160, 380, 190, -4],
      [2560, 1560, 380, 180, 5],
    ])
      s += ploughedField(x, y, w, h, t, c, r);
  if (c.rivers !== false) s += water(c, r) + roads(c, r) + bridge(c);
  const scatter = (count, draw) => {
    for (let i = 0; i < count; i++) {
      const x = randomBetween(0, SIZE);
      const y = randomBetween(0, SIZE);
      if (!isWaterOrRoad(x, y)) s += repeatAtEdges(x, y, 30, draw());
    }
  };
  scatter(2600, () => {
    const k = randomBetween(0.9, 1.7);
    const f = r() < 0.5 ? darker(c.grass[0], 0.1) : lighter(c.grass[2], 0.15);
    return (x, y) => nature.tuft(x, y, k, f);
  });
  for (let i = 0; i < 150; i++) {
    const x = randomBetween(0, SIZE);
    const y = randomBetween(0, SIZE);
    const f = pick(c.flowers);
    const k = randomBetween(0.9, 1.5);
    for (let j = 0; j < 7; j++) {
      const a = x + randomBetween(-60, 60);
      const b = y + randomBetween(-32, 32);
      if (!isWaterOrRoad(a, b))
        s += repeatAtEdges((a + SIZE) % SIZE, (b + SIZE) % SIZE, 20, (p, q) => nature.flower(p, q, f, k));
    }
  }
  scatter(260, () => {
    const k = randomBetween(0.14, 0.3);
    return (x, y) => D.place(x, y, nature.rock(k, C.stone, false));
  });
  return s;
}

// --- Forests and hills of a cell, by the names that the game uses. The first eight are for the ordinary world
// Each brings its own turf, since the game may place it on a river.
const turf = (g = lands.world.grass) =>
  D.fillPath(D.blobPath(0, 3, 74, 40, D.random(9), 0.1), g[0], 0.45) +
  D.fillPath(D.blobPath(-1, 1, 71, 37, D.random(9), 0.1), mix(g[1], g[0], 0.18), 0.95);
const grove = (...list) =>
  turf() +
  list
    .sort((a, b) => a[1] - b[1])
    .map(([x, y, s]) => D.place(x, y, s))
    .join('');
const burntGrove = (...list) =>
  turf(lands.battleworld.grass) +
  list
    .sort((a, b) => a[1] - b[1])
    .map(([x, y, s]) => D.place(x, y, s))
    .join('');
const amber = ['#a8611f', '#dd9438', '#f9c96b'];
const spring = ['#5c8a34', '#8fbb4a', '#c6de7c'];
const cells = {
  fo_501: () =>
    grove(
      [-42, -14, nature.pine(88)],
      [0, -30, nature.pine(104)],
      [40, -12, nature.pine(92)],
      [-16, 16, nature.pine(78)],
      [30, 24, nature.pine(66)],
      [-56, 26, nature.bush(0.7)],
    ),
  fo_502: () =>
    grove(
      [-38, -18, nature.tree(84, C.leaf, 2)],
      [22, -26, nature.tree(98, spring, 3)],
      [-8, 16, nature.tree(78, C.leaf, 4)],
      [48, 18, nature.tree(64, C.leaf, 5)],
    ),
  fo_503: () =>
    grove(
      [-34, -22, nature.pine(98)],
      [14, -22, nature.tree(90, C.leaf, 6)],
      [48, 2, nature.pine(80)],
      [-36, 20, nature.tree(66, spring, 7)],
      [14, 26, nature.bush(0.8, C.leaf, C.red[2])],
    ),
  fo_504: () =>
    grove(
      [-30, -16, nature.tree(86, amber, 8)],
      [24, -22, nature.tree(92, C.leaf, 9)],
      [2, 20, nature.tree(68, spring, 10)],
      [48, 22, nature.bush(0.7, amber)],
    ),
  fo_505: () =>
    grove(
      [-30, -4, nature.bush(1.1)],
      [20, -14, nature.tree(62, spring, 11)],
      [-2, 20, nature.stump(1)],
      [44, 16, nature.bush(0.9, C.leaf, '#fff4dc')],
    ),
  fo_601: () =>
    grove(
      [18, -22, nature.hill(60, 54, C.grass, 3)],
      [-16, 8, nature.hill(66, 44, C.grass, 4)],
      [46, 18, nature.bush(0.6)],
      [-10, -36, nature.pine(48)],
    ),
  fo_602: () =>
    grove(
      [-18, -8, nature.rock(1.5)],
      [32, 6, nature.rock(1)],
      [-2, 24, nature.rock(0.6)],
      [-52, 16, nature.bush(0.6)],
    ),
  fo_603: () =>
    D.fillPath(D.blobPath(0, 0, 66, 36, D.random(4), 0.14), '#cdbb82') +
    D.fillPath(D.blobPath(0, 0, 57, 30, D.random(4), 0.14), '#4f8f9f') +
    D.fillPath(D.blobPath(0, 3, 54, 27, D.random(4), 0.14), C.water[2]) +
    D.fillPath(D.blobPath(2, 6, 42, 18, D.random(4), 0.14), C.water[1]) +
    D.strokePath('M-20 2q7 -5 14 0t14 0M4 14q6 -4 12 0', '#fff', 2.4, 0.7) +
    [
      [-26, 10],
      [24, 0],
    ]
      .map(p => D.fillEllipse(...p, 9, 5, C.leaf[1]) + nature.flower(p[0] + 2, p[1] - 3, '#f7b6cb', 1.1))
      .join('') +
    [
      [-56, 4],
      [-50, 14],
      [54, 8],
      [46, -16],
    ]
      .map(p => nature.tuft(...p, 2.4, C.leaf[0]))
      .join('') +
    D.place(56, 18, nature.rock(0.4)),
  fo_604: () =>
    burntGrove(
      [-28, -10, nature.bareTree(96)],
      [26, -14, nature.bareTree(108, -1)],
      [2, 20, nature.stump(1)],
      [46, 22, nature.rock(0.5, C.dark, false)],
    ),
  fo_605: () =>
    burntGrove(
      [-18, -8, nature.rock(1.5, C.dark, false)],
      [30, 6, nature.rock(1, C.dark, false)],
      [-2, 26, nature.rock(0.5, C.dark, false)],
    ) + D.outline(D.outlinedStroke('M-54 22q10 -14 20 -4M-46 26q10 -14 20 -4', C.bone[1], 3), 0.8),
  fo_606: () =>
    D.fillPath(D.blobPath(0, 2, 64, 34, D.random(6), 0.16), '#3a2f33', 0.9) +
    D.fillPath(D.blobPath(0, 6, 50, 24, D.random(6), 0.16), '#231b22') +
    D.fillEllipse(0, 8, 44, 20, D.glowGradient(C.orange[1], 0.8)) +
    D.strokePath('M-28 4L-10 12L2 4L20 14', C.orange[2], 3, 0.8) +
    D.place(-52, 12, nature.rock(0.5, C.dark, false)) +
    D.place(50, 16, nature.rock(0.6, C.dark, false)) +
    D.place(34, -16, nature.bareTree(58)),
};

// The map of forests and hills: 256 x 256 cells, with an index of `cells`, or 255 for bare land.
function fieldMap() {
  const r = D.random(21);
  const seeds = [...Array(620)].map(() => ({
    x: r() * 256,
    y: r() * 256,
    w: 1.4 + r() * 4.2,
    kind: Math.floor(r() * 6),
  }));
  const kinds = [
    [0, 0, 0, 2],
    [1, 1, 2, 3],
    [2, 0, 1, 4],
    [3, 1, 3, 4],
    [5, 5, 6, 4],
    [6, 4, 7, 1],
  ];
  const map = Buffer.alloc(65536, 255);
  const gap = (a, b) => Math.min(Math.abs(a - b), 256 - Math.abs(a - b));
  for (let y = 0; y < 256; y++)
    for (let x = 0; x < 256; x++) {
      const s = seeds.find(
        q => gap(x, q.x) ** 2 + (gap(y, q.y) * 1.3) ** 2 < (q.w * (0.72 + r() * 0.4)) ** 2,
      );
      if (s ? r() < 0.8 : r() < 0.07)
        map[x + 256 * y] = s ? kinds[s.kind][Math.floor(r() * 4)] : 4 + Math.floor(r() * 4);
    }
  return map;
}

const cloud = seed => {
  const r = D.random(seed);
  const puffs = [...Array(6)].map((_, i) => [
    (i - 2.5) * 25 + r() * 8,
    -Math.sin(((i + 0.5) / 6) * Math.PI) * 20 - r() * 6,
    21 + Math.sin(((i + 0.5) / 6) * Math.PI) * 13 + r() * 5,
  ]);
  const puffLayer = (dx, dy, k, c, a) =>
    D.fillPath(puffs.map(([x, y, w]) => D.ellipsePath(x + dx, y + dy, w * k, w * k * 0.74)).join(''), c, a);
  return (
    puffLayer(0, 5, 1.05, '#dfeaf2', 0.35) +
    puffLayer(0, 3, 1, '#c9dbe8', 0.75) +
    puffLayer(-2, -2, 0.93, '#ffffff', 0.9)
  );
};

// The clouds at the edge of the world repeat horizontally without a seam.
const CLOUD_EDGE = [512, 300];
function cloudEdge() {
  const r = D.random(33);
  const [w, h] = CLOUD_EDGE;
  const row = (count, base, rise, size, fill, a) => {
    let s = '';
    for (let i = 0; i < count; i++) {
      const x = ((i + r() * 0.5) * w) / count;
      const y = base - r() * rise;
      const k = size * (0.75 + r() * 0.5);
      for (const dx of [-w, 0, w]) s += D.ellipsePath(x + dx, y, k, k * 0.78);
    }
    return (
      D.fillPath(s, fill, a) +
      `<rect y="${base}" width="${w}" height="${h - base}" fill="${fill}" fill-opacity="${a}"/>`
    );
  };
  return (
    row(6, 150, 40, 74, '#bcd3e2', 0.35) +
    row(7, 176, 34, 66, '#cfe0ec', 0.8) +
    row(6, 206, 30, 64, '#e4eff6', 1) +
    row(7, 246, 26, 62, '#f6fafd', 1)
  );
}

module.exports = { SIZE, CLOUD_EDGE, isWaterOrRoad, lands, ground, cells, fieldMap, cloud, cloudEdge };
