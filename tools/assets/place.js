'use strict';
// Packs rectangles on pages, highest first. Each takes the lowest free rectangle that it fits in, and the
// rest of that one is split into two.
// sizes: [[w, h], ...]; returns { places: [[page, x, y], ...], pages: [[w, h], ...] }.
function place(sizes, width, height, gap) {
  const order = sizes.map((_, i) => i).sort((a, b) => sizes[b][1] - sizes[a][1] || sizes[b][0] - sizes[a][0]);
  const places = [];
  const pages = [];
  let gaps = [];
  for (const i of order) {
    const [w, h] = sizes[i].map(v => v + gap);
    let best = gaps
      .filter(g => w <= g.w && h <= g.h)
      .reduce((a, b) => (a && (a.h < b.h || (a.h === b.h && a.w <= b.w)) ? a : b), null);
    if (!best) {
      best = { page: pages.push([0, 0]) - 1, x: 0, y: 0, w: width, h: height };
      gaps.push(best);
    }
    const { page, x, y } = best;
    places[i] = [page, x, y];
    pages[page] = [Math.max(pages[page][0], x + w), Math.max(pages[page][1], y + h)];
    const rest = [
      { page, x: x + w, y, w: best.w - w, h },
      { page, x, y: y + h, w: best.w, h: best.h - h },
    ];
    gaps = [...gaps.filter(g => g !== best), ...rest.filter(g => g.w > gap && g.h > gap)];
  }
  return { places, pages };
}

module.exports = place;
