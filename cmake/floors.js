// Refuses an include that runs up: a folder of src/ knows itself and what stands below it in the
// table of CONTRIBUTING.md. Folders in one row of the table know each other. A folder of the engine
// knows what its layer needs.
'use strict';
const fs = require('fs');
const path = require('path');

const ROOT = path.join(__dirname, '..');
const read = file => fs.readFileSync(path.join(ROOT, file), 'utf8');

const level = new Map();
const rows = read('CONTRIBUTING.md')
  .split('\n')
  .filter(line => /^\| `src\//.test(line));
rows.forEach((row, place) => {
  for (const [, folder] of row.split('|')[1].matchAll(/`src\/(\w+)`/g)) level.set(folder, place);
});

// What each folder of the engine sees: "engine/data" -> engine/data, engine/core
const seen = new Map();
for (const [, name, needs] of read('CMakeLists.txt').matchAll(
  /^layer\((engine\/\w+)(?:\s+NEEDS((?:\s+engine\/\w+)+))?/gm,
)) {
  const below = (needs || '').trim().split(/\s+/);
  seen.set(name, new Set([name, ...below.flatMap(other => [...(seen.get(other) || [])])]));
}

const wrong = [];
for (const folder of fs.readdirSync(path.join(ROOT, 'src'))) {
  if (!fs.statSync(path.join(ROOT, 'src', folder)).isDirectory()) continue;
  if (!level.has(folder)) wrong.push(`CONTRIBUTING.md: no row of its table names src/${folder}`);
  const files = fs.readdirSync(path.join(ROOT, 'src', folder), { recursive: true });
  for (const file of files.filter(name => /\.(h|cpp)$/.test(name))) {
    read(`src/${folder}/${file}`)
      .split('\n')
      .forEach((line, i) => {
        const [, to, other] = line.match(/^\s*#\s*include "((\w+)(?:\/\w+)*)\//) || [];
        const from = path.dirname(`${folder}/${file}`);
        const isHigher = seen.has(to) && seen.has(from) && !seen.get(from).has(to);
        if (isHigher || level.get(other) < level.get(folder))
          wrong.push(`src/${folder}/${file}:${i + 1}: error: ${line.trim()} runs up, from ${from} to ${to}`);
      });
  }
}
if (wrong.length) {
  console.error(wrong.join('\n') + '\nCONTRIBUTING.md ("What a floor can only tell") shows the way up.');
  process.exit(1);
}
