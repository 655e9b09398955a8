'use strict';
// A cache of drawings on disk. Each file is named by a hash of its source, so that no picture is drawn twice
// on a machine.
const fs = require('fs');
const os = require('os');
const path = require('path');
const { createHash } = require('crypto');

const caches = process.env.XDG_CACHE_HOME || path.join(os.homedir(), '.cache');
const root = process.env.OSTRAVEL_ART_CACHE || path.join(caches, 'ostravel', 'art');
const MAX_AGE = 30 * 24 * 3600e3; // files are deleted after a month without use

const hash = (...parts) =>
  parts.reduce((all, part) => all.update(part).update('\0'), createHash('sha1')).digest('hex');
const fileOf = key => path.join(root, key.slice(0, 2), key);
// A power cut can leave an empty file, which counts as missing.
const isComplete = file => fs.statSync(file, { throwIfNoEntry: false })?.size > 0;
const has = key => isComplete(fileOf(key));
const read = key => fs.readFileSync(fileOf(key));

// Writes a temporary file and renames it, since another build may read or write the same one.
function write(key, data) {
  const file = fileOf(key);
  const part = `${file}.${process.pid}`;
  fs.mkdirSync(path.dirname(file), { recursive: true });
  fs.writeFileSync(part, data);
  fs.renameSync(part, file);
}

// Creates the file if it is missing. Returns its key.
async function ensure(key, make) {
  if (!has(key)) write(key, await make());
  return key;
}

function writeContent(data) {
  const key = hash('content', data);
  if (!has(key)) write(key, data);
  return key;
}

// Deletes files that weren't used for a month.
function deleteUnused(used) {
  const now = new Date();
  used.forEach(key => fs.utimesSync(fileOf(key), now, now));
  for (const name of fs.readdirSync(root, { recursive: true })) {
    const file = path.join(root, name);
    const found = fs.statSync(file, { throwIfNoEntry: false });
    if (found?.isFile() && now - found.mtime > MAX_AGE) fs.rmSync(file, { force: true });
  }
}

module.exports = { hash, isComplete, has, read, ensure, writeContent, write, deleteUnused };
