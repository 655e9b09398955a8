'use strict';
// Puts parts in order, gives them one outline and one shadow.
const { C, defsFor } = require('./palette');
const { P, num, poly } = require('./kit');

// What stands further back is drawn first: compared along the three axes, as blocks would hide each other.
function ordered(parts) {
  const behind = (a, b) => a.hi[0] <= b.lo[0] + 1 || a.hi[1] <= b.lo[1] + 1 || a.hi[2] <= b.lo[2] + 1;
  const depth = p => (p.lo[0] + p.hi[0] + p.lo[1] + p.hi[1]) / 2 + p.lo[2] * 0.02;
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

// The sun stands at the upper left: shadows fall along x, longer behind taller parts.
function shadows(parts) {
  const d = parts
    .filter(p => !p.soft && p.lo[2] < 3 && p.hi[2] - p.lo[2] > 7)
    .map(p => {
      const [x0, y0, z] = p.lo;
      const [x1, y1] = p.hi;
      const l = Math.min(42, (p.hi[2] - z) * 0.42);
      const s = l * 0.16;
      const i = Math.min(3, (y1 - y0) * 0.12);
      return poly([
        P(x0, y0 + i, z),
        P(x1, y0 + i, z),
        P(x1 + l, y0 + i + s, z),
        P(x1 + l, y1 - i + s, z),
        P(x1, y1 + 2, z),
        P(x0, y1 + 2, z),
      ]);
    })
    .join('');
  return d && `<path d="${d}" fill="#2c1a38" opacity=".26"/>`;
}

const OUTLINE = 4.6;
function assemble(parts, outline = OUTLINE, sunny = true) {
  const list = ordered(parts.flat().filter(Boolean));
  const rim = list.map(p => (p.bars || '') + (p.rim ? `<path d="${p.rim}"/>` : '')).join('');
  return `<g stroke-linejoin="round" stroke-linecap="round">${sunny ? shadows(list) : ''}<g fill="${C.ink}" stroke="${
    C.ink
  }" stroke-width="${outline}">${rim}</g>${list.map(p => p.svg).join('')}</g>`;
}

// A diamond of ground with soft corners.
function diamond(size, sink = 0, soft = 0.14) {
  const h = size / 2;
  const c = [P(-h, -h), P(h, -h), P(h, h), P(-h, h)];
  const at = (a, b, t) => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t + sink];
  return (
    c
      .map((p, i) => {
        const a = at(p, c[(i + 3) % 4], soft);
        const b = at(p, c[(i + 1) % 4], soft);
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

module.exports = { assemble, diamond, svg, OUTLINE };
