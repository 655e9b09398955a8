'use strict';
// Prevents two servers from saving to the same file. The operating system releases the lock when the process ends, even
// after a crash. Node.js can't lock files, so the command `flock` locks the open file that both share.
const fs = require('fs');
const path = require('path');
const { spawnSync } = require('child_process');

const PATIENCE = 2; // seconds, in which a server that is ending can finish saving
const TAKEN = 1; // exit status of `flock` after the timeout
const HANDED = 3; // number of the open file in the child process

function lock(file) {
  let open;
  try {
    fs.mkdirSync(path.dirname(file), { recursive: true });
    open = fs.openSync(`${file}.lock`, 'a', 0o600);
  } catch {
    return; // nothing can be saved there anyway
  }
  const { status } = spawnSync('flock', ['--timeout', PATIENCE, HANDED], {
    stdio: ['ignore', 'ignore', 'inherit', open],
  });
  if (status === TAKEN) throw new Error(`Another server is running that keeps its kingdoms in ${file}`);
}

module.exports = { lock };
