'use strict';
// One server for each file: two would overwrite what the other one keeps. The system holds the lock for as long
// as the file of that name is open here, so it goes with the server, however that ends. Node.js can't lock, but
// `flock` can for it: both share the open file.
const fs = require('fs');
const path = require('path');
const { spawnSync } = require('child_process');

const PATIENCE = 2; // seconds: the last server may still be writing its world down
const TAKEN = 1;
const HANDED = 3; // the open file, as `flock` knows it

function lock(file) {
  let open;
  try {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    open = fs.openSync(`${file}.lock`, 'a', 0o600);
  } catch {
    return; // where nobody can write, nothing is overwritten
  }
  const { status } = spawnSync('flock', ['--timeout', PATIENCE, HANDED], {
    stdio: ['ignore', 'ignore', 'inherit', open],
  });
  if (status === TAKEN) throw new Error(`Another server is running that keeps its kingdoms in ${file}`);
}

module.exports = { lock };
