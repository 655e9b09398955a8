// Refuses includes of higher layers: a folder of src/ may include only itself and the layers that it NEEDS in
// CMakeLists.txt. Any feature may include the windows (popup_*.h) of all others.
'use strict';
const fs = require('fs');
const path = require('path');

const ROOT = path.join(__dirname, '..');
const read = file => fs.readFileSync(path.join(ROOT, file), 'utf8');

// Layers that each folder may include, such as "engine/data" -> engine/data, engine/core
const allowed = new Map();
for (const [, name, needs] of read('CMakeLists.txt').matchAll(
  /^layer\(([\w/]+)(?:\s+NEEDS((?:\s+[a-z][\w/]*)+))?/gm,
)) {
  const needed = (needs || '').trim().split(/\s+/);
  allowed.set(name, new Set([name, ...needed.flatMap(other => [...(allowed.get(other) || [])])]));
}
const layers = [...allowed.keys()];
const isHigher = (one, other) => layers.indexOf(one) > layers.indexOf(other);
const isFeature = folder => isHigher(folder, 'ui') && isHigher('hud', folder);

const wrong = new Set();
for (const file of fs.readdirSync(path.join(ROOT, 'src'), { recursive: true })) {
  const from = path.dirname(file);
  if (from === '.' || !/\.(h|cpp)$/.test(file)) continue;
  if (!allowed.get('app').has(from)) {
    wrong.add(`CMakeLists.txt: error: has no layer(${from} ...) that "app" needs`);
    continue;
  }
  read(`src/${file}`)
    .split('\n')
    .forEach((line, i) => {
      const [, to, header] = line.match(/^\s*#\s*include "([\w/]+)\/(\w+)\.h"/) || [];
      const isWindow = /^popup_/.test(header) && isFeature(from) && isFeature(to);
      if (!allowed.has(to) || allowed.get(from).has(to) || isWindow) return;
      const why = isHigher(to, from)
        ? `includes a higher layer: ${from} is below ${to}`
        : `isn't allowed: ${from} doesn't name ${to} after NEEDS in CMakeLists.txt`;
      wrong.add(`src/${file}:${i + 1}: error: ${line.trim()} ${why}`);
    });
}
if (wrong.size) {
  console.error([...wrong].join('\n'));
  console.error('CONTRIBUTING.md ("Lower layers") shows how to notify a higher layer.');
  process.exit(1);
}
