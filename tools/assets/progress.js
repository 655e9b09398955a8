'use strict';
// Prints the progress of the drawing every ten seconds, so nothing for fast builds.
const INTERVAL = 10000;
// Clears the terminal's last line, in which a parallel compiler shows its progress.
const clear = process.stdout.isTTY ? '\r\x1b[K' : '';

let all = 0;
let done = 0;
let last = Date.now();

const addExpected = count => (all += count);
function addDone(count = 1) {
  done += count;
  if (Date.now() - last < INTERVAL) return;
  last = Date.now();
  console.log(`${clear}Drawing pictures: ${Math.floor((done / all) * 100)}%`);
}

module.exports = { addExpected, addDone };
