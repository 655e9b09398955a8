'use strict';
// Places rectangles on shelves of falling height.
// sizes: [[w, h], ...]; gives { places: [[page, x, y], ...], pages: [[w, h], ...] }.
function shelves(sizes, width, height, gap) {
  const order = sizes.map((_, i) => i).sort((a, b) => sizes[b][1] - sizes[a][1] || sizes[b][0] - sizes[a][0]);
  const places = [],
    pages = [],
    open = []; // shelves with room: page, x, y, height
  for (const i of order) {
    const [w, h] = sizes[i].map(v => v + gap);
    let shelf = open.find(s => s.x + w <= width && h <= s.h);
    if (!shelf) {
      let page = pages.findIndex(p => p.used + h <= height);
      if (page < 0) page = pages.push({ used: 0, wide: 0 }) - 1;
      open.push((shelf = { page, x: 0, y: pages[page].used, h }));
      pages[page].used += h;
    }
    places[i] = [shelf.page, shelf.x, shelf.y];
    shelf.x += w;
    pages[shelf.page].wide = Math.max(pages[shelf.page].wide, shelf.x);
  }
  return { places, pages: pages.map(p => [p.wide, p.used]) };
}

module.exports = shelves;
