'use strict';
// Keeps what was drawn, named by a hash of what it was drawn from, so that no picture is drawn twice on a machine.
const fs = require('fs');
const os = require('os');
const path = require('path');
const { createHash } = require('crypto');

const caches = process.env.XDG_CACHE_HOME || path.join(os.homedir(), '.cache');
const root = process.env.OSTRAVEL_ART_CACHE || path.join(caches, 'ostravel', 'art');
const KEPT = 30 * 24 * 3600e3; // a month without use

const hash = (...parts) =>
  parts.reduce((all, part) => all.update(part).update('\0'), createHash('sha1')).digest('hex');
const place = key => path.join(root, key.slice(0, 2), key);
// What was written just before a power cut may be left empty.
const isWhole = file => fs.statSync(file, { throwIfNoEntry: false })?.size > 0;
const has = key => isWhole(place(key));
const read = key => fs.readFileSync(place(key));

// Another build may write the same file at the same time: it shows up only when it is whole.
function write(key, data) {
  const file = place(key);
  const part = `${file}.${process.pid}`;
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(part, data);
  fs.renameSync(part, file);
}

// Makes what is missing, and gives its key.
async function stored(key, make) {
  if (!has(key)) write(key, await make());
  return key;
}

function keep(data) {
  const key = hash('content', data);
  if (!has(key)) write(key, data);
  return key;
}

// Throws away what was not used for long.
function clean(used) {
  const now = new Date();
  used.forEach(key => fs.utimesSync(place(key), now, now));
  for (const name of fs.readdirSync(root, { recursive: true })) {
    const file = path.join(root, name);
    const found = fs.statSync(file, { throwIfNoEntry: false });
    if (found?.isFile() && now - found.mtime > KEPT) fs.rmSync(file, { force: true });
  }
}

module.exports = { hash, isWhole, has, read, stored, keep, write, clean };
