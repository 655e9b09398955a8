// Refuses an include that runs up: a folder of src/ knows itself and what its layer NEEDS, as
// CMakeLists.txt says. A window (popup_*.h) is a door that every feature may open.
'use strict';
const fs = require('fs');
const path = require('path');

const ROOT = path.join(__dirname, '..');
const read = file => fs.readFileSync(path.join(ROOT, file), 'utf8');

// What each folder knows: "engine/data" -> engine/data, engine/core
const known = new Map();
for (const [, name, needs] of read('CMakeLists.txt').matchAll(
  /^layer\(([\w/]+)(?:\s+NEEDS((?:\s+[a-z][\w/]*)+))?/gm,
)) {
  const below = (needs || '').trim().split(/\s+/);
  known.set(name, new Set([name, ...below.flatMap(other => [...(known.get(other) || [])])]));
}
const places = [...known.keys()];
const isHigher = (one, other) => places.indexOf(one) > places.indexOf(other);
const isFeature = folder => isHigher(folder, 'ui') && isHigher('hud', folder);

const wrong = new Set();
for (const file of fs.readdirSync(path.join(ROOT, 'src'), { recursive: true })) {
  const from = path.dirname(file);
  if (from === '.' || !/\.(h|cpp)$/.test(file)) continue;
  if (!known.get('app').has(from)) {
    wrong.add(`CMakeLists.txt: error: has no layer(${from} ...) that "app" needs`);
    continue;
  }
  read(`src/${file}`)
    .split('\n')
    .forEach((line, i) => {
      const [, to, header] = line.match(/^\s*#\s*include "([\w/]+)\/(\w+)\.h"/) || [];
      const isDoor = /^popup_/.test(header) && isFeature(from) && isFeature(to);
      if (!known.has(to) || known.get(from).has(to) || isDoor) return;
      const why = isHigher(to, from)
        ? `runs up, from ${from} to ${to}`
        : `is unforeseen: CMakeLists.txt doesn't say that ${from} NEEDS ${to}`;
      wrong.add(`src/${file}:${i + 1}: error: ${line.trim()} ${why}`);
    });
}
if (wrong.size) {
  console.error([...wrong].join('\n'));
  console.error('CONTRIBUTING.md ("What a floor can only tell") shows what to do.');
  process.exit(1);
}
