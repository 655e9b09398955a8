'use strict';
// Draws a list of parts (see kit.js) as one object with a common outline and shadow.
const { C, defsFor } = require('./palette');
const { project, num, polygonPath } = require('./kit');

// Sorts parts from back to front. Part a is behind part b if it ends before b begins on one of the three axes.
function sortByDepth(parts) {
  const behind = (a, b) => a.max[0] <= b.min[0] + 1 || a.max[1] <= b.min[1] + 1 || a.max[2] <= b.min[2] + 1;
  const depth = p => (p.min[0] + p.max[0] + p.min[1] + p.max[1]) / 2 + p.min[2] * 0.02;
  const list = parts.slice().sort((a, b) => depth(a) - depth(b));
  const done = new Set();
  const out = [];
  const visit = (p, trail) => {
    if (done.has(p) || trail.has(p)) return;
    trail.add(p);
    list.forEach(q => {
      if (q !== p && !done.has(q) && behind(q, p) && !behind(p, q)) visit(q, trail);
    });
    done.add(p);
    out.push(p);
  };
  list.forEach(p => visit(p, new Set()));
  return out;
}

// Light comes from the upper left, so shadows fall along x. Taller parts have longer ones, up to 42 units.
function shadows(parts) {
  const d = parts
    .filter(p => !p.castsNoShadow && p.min[2] < 3 && p.max[2] - p.min[2] > 7)
    .map(p => {
      const [x0, y0, z] = p.min;
      const [x1, y1] = p.max;
      const l = Math.min(42, (p.max[2] - z) * 0.42);
      const s = l * 0.16;
      const i = Math.min(3, (y1 - y0) * 0.12);
      return polygonPath([
        project(x0, y0 + i, z),
        project(x1, y0 + i, z),
        project(x1 + l, y0 + i + s, z),
        project(x1 + l, y1 - i + s, z),
        project(x1, y1 + 2, z),
        project(x0, y1 + 2, z),
      ]);
    })
    .join('');
  return d && `<path d="${d}" fill="#2c1a38" opacity=".26"/>`;
}

const OUTLINE = 4.6;
function drawParts(parts, outline = OUTLINE, sunny = true) {
  const list = sortByDepth(parts.flat().filter(Boolean));
  const rim = list
    .map(p => (p.outlineSvg || '') + (p.silhouette ? `<path d="${p.silhouette}"/>` : ''))
    .join('');
  return `<g stroke-linejoin="round" stroke-linecap="round">${sunny ? shadows(list) : ''}<g fill="${C.ink}" stroke="${
    C.ink
  }" stroke-width="${outline}">${rim}</g>${list.map(p => p.svg).join('')}</g>`;
}

// Path of a square on the ground, which is a diamond in this projection. `soft` is the share of each side that
// the rounded corners take, `sink` moves the path down.
function diamondPath(size, sink = 0, soft = 0.14) {
  const h = size / 2;
  const c = [project(-h, -h), project(h, -h), project(h, h), project(-h, h)];
  const between = (a, b, t) => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t + sink];
  return (
    c
      .map((p, i) => {
        const a = between(p, c[(i + 3) % 4], soft);
        const b = between(p, c[(i + 1) % 4], soft);
        return `${i ? 'L' : 'M'}${a.map(num)}Q${num(p[0])} ${num(p[1] + sink)} ${b.map(num)}`;
      })
      .join('') + 'Z'
  );
}

function svg(x, y, w, h, body, scale = 1) {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${num(x)} ${num(y)} ${num(w)} ${num(h)}" width="${Math.round(
    w * scale,
  )}" height="${Math.round(h * scale)}">${defsFor(body)}${body}</svg>`;
}

module.exports = { drawParts, diamondPath, svg, OUTLINE };
