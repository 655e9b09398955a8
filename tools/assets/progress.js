'use strict';
// Says in the terminal how far the drawing is, every few seconds. What is done at once says nothing.
const PAUSE = 10000;
// A compiler at work beside it shows how far it is in the terminal's last line.
const clear = process.stdout.isTTY ? '\r\x1b[K' : '';

let all = 0;
let done = 0;
let last = Date.now();

const expect = count => (all += count);
function advance(count = 1) {
  done += count;
  if (Date.now() - last < PAUSE) return;
  last = Date.now();
  console.log(`${clear}Drawing pictures: ${Math.floor((done / all) * 100)}%`);
}

module.exports = { expect, advance };
