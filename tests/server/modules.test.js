'use strict';
// Checks the modules of the server: each requires only those below it in the table of server/README.md, and no
// two files require each other.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');

const SERVER = path.join(__dirname, '../../server');
const page = fs.readFileSync(path.join(SERVER, 'README.md'), 'utf8');
const modules = page
  .split('\n')
  .filter(line => /^\| `\w+(\/|\.js)`/.test(line))
  .map(line => [...line.split('|')[1].matchAll(/`([\w.]+)/g)].map(([, module]) => module));
const layerOf = file => modules.findIndex(row => row.includes(file.split(path.sep)[0]));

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

test('the table lists every module', () => {
  const all = fs.readdirSync(SERVER).filter(name => name !== 'README.md');
  assert.deepEqual(all.sort(), modules.flat().sort());
});

test('the page names existing files', () => {
  const named = [...page.matchAll(/`([\w/.]+\.js)`/g)].map(([, name]) => name);
  const missing = named.filter(
    name => ![SERVER, __dirname].some(folder => fs.existsSync(path.join(folder, name))),
  );
  assert.deepEqual(missing, []);
});

test('no module requires a higher one', () => {
  const wrong = [...needs].flatMap(([file, others]) =>
    others.filter(other => layerOf(other) < layerOf(file)).map(other => `${file} needs ${other}`),
  );
  assert.deepEqual(wrong, [], 'state/events.js shows how to notify a higher module');
});

test('no files require each other', () => {
  const cycles = [];
  const done = new Set();
  const visit = (file, chain) => {
    if (chain.includes(file)) cycles.push([...chain.slice(chain.indexOf(file)), file].join(' > '));
    if (chain.includes(file) || done.has(file)) return;
    for (const other of needs.get(file)) visit(other, [...chain, file]);
    done.add(file);
  };
  for (const file of files) visit(file, []);
  assert.deepEqual(cycles, []);
});
