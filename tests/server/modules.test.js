'use strict';
// Modules of the server require only those below them in the table of server/README.md, without circles.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');

const SERVER = path.join(__dirname, '../../server');
const page = fs.readFileSync(path.join(SERVER, 'README.md'), 'utf8');
const rooms = page
  .split('\n')
  .filter(line => /^\| `\w+(\/|\.js)`/.test(line))
  .map(line => [...line.split('|')[1].matchAll(/`([\w.]+)/g)].map(([, room]) => room));
const floorOf = file => rooms.findIndex(row => row.includes(file.split(path.sep)[0]));

const files = fs
  .readdirSync(SERVER, { recursive: true })
  .filter(file => file.endsWith('.js') && !file.startsWith('content/tables/'));
const needs = new Map(
  files.map(file => [
    file,
    [...fs.readFileSync(path.join(SERVER, file), 'utf8').matchAll(/require\('(\.[^']*)'\)/g)]
      .map(([, name]) => path.join(path.dirname(file), name.replace(/\.js$/, '')))
      .map(name => `${name}.js`)
      .filter(name => files.includes(name)),
  ]),
);

test('the table of modules is complete', () => {
  const all = fs.readdirSync(SERVER).filter(name => name !== 'README.md');
  assert.deepEqual(all.sort(), rooms.flat().sort());
});

test('the page names only existing files', () => {
  const named = [...page.matchAll(/`([\w/.]+\.js)`/g)].map(([, name]) => name);
  const lost = named.filter(
    name => ![SERVER, __dirname].some(folder => fs.existsSync(path.join(folder, name))),
  );
  assert.deepEqual(lost, []);
});

test('no module requires a higher one', () => {
  const up = [...needs].flatMap(([file, others]) =>
    others.filter(other => floorOf(other) < floorOf(file)).map(other => `${file} needs ${other}`),
  );
  assert.deepEqual(up, [], 'state/news.js shows the way up');
});

test('no files require each other in a circle', () => {
  const circles = [];
  const done = new Set();
  const follow = (file, way) => {
    if (way.includes(file)) circles.push([...way.slice(way.indexOf(file)), file].join(' > '));
    if (way.includes(file) || done.has(file)) return;
    for (const other of needs.get(file)) follow(other, [...way, file]);
    done.add(file);
  };
  for (const file of files) follow(file, []);
  assert.deepEqual(circles, []);
});
