// Refuses an include that runs up: a folder of src/ knows itself and what stands below it in the
// table of CONTRIBUTING.md. Folders in one row of the table know each other.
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

const wrong = [];
for (const folder of fs.readdirSync(path.join(ROOT, 'src'))) {
  if (!fs.statSync(path.join(ROOT, 'src', folder)).isDirectory()) continue;
  if (!level.has(folder)) wrong.push(`CONTRIBUTING.md: no row of its table names src/${folder}`);
  const files = fs.readdirSync(path.join(ROOT, 'src', folder), { recursive: true });
  for (const file of files.filter(name => /\.(h|cpp)$/.test(name))) {
    read(`src/${folder}/${file}`)
      .split('\n')
      .forEach((line, i) => {
        const [, other] = line.match(/^\s*#\s*include "(\w+)\//) || [];
        if (level.get(other) < level.get(folder))
          wrong.push(
            `src/${folder}/${file}:${i + 1}: error: ${line.trim()} runs up, from ${folder} to ${other}`,
          );
      });
  }
}
if (wrong.length) {
  console.error(wrong.join('\n') + '\nCONTRIBUTING.md ("What a floor can only tell") shows the way up.');
  process.exit(1);
}
