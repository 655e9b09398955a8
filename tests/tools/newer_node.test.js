'use strict';
// Debian 12 has Node.js 18, where newer functions and options are missing or ignored.
const assert = require('assert');
const fs = require('fs');
const path = require('path');
const test = require('node:test');

const root = path.join(__dirname, '../..');
const NEWER =
  /\.(toSorted|toReversed|toSpliced|with|isWellFormed|toWellFormed|groupBy|withResolvers|fromAsync|styleText|parseEnv)\(|\bt\.(plan|assert)\b|\bflush: *true|timers\.enable\(\{/;

test("no file uses features that Debian's Node.js lacks", () => {
  const scripts = ['assets', 'cmake', 'server', 'tests', 'tools'].flatMap(folder =>
    fs
      .readdirSync(path.join(root, folder), { recursive: true })
      .filter(name => name.endsWith('.js'))
      .map(name => path.join(folder, name)),
  );
  assert.ok(scripts.length > 100);
  const found = scripts.flatMap(file =>
    fs
      .readFileSync(path.join(root, file), 'utf8')
      .split('\n')
      .flatMap((line, i) => (NEWER.test(line) ? `${file}:${i + 1} ${line.match(NEWER)[0]}` : [])),
  );
  assert.deepEqual(found, []);
});
