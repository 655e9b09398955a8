'use strict';
// Whoever is refused hears why: a code without a text would say nothing at all.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');

const ROOT = path.join(__dirname, '../..');
const read = folder =>
  fs
    .readdirSync(path.join(ROOT, folder))
    .filter(file => /\.(js|txt)$/.test(file))
    .map(file => fs.readFileSync(path.join(ROOT, folder, file), 'utf8'))
    .join('\n');

test('every refusal has its words in every language', () => {
  const rules = read('server') + read('server/rules');
  const codes = [...rules.matchAll(/refuse\('(\w+)'/g)].map(([, code]) => code);
  assert.ok(codes.length > 100);
  for (const language of fs.readdirSync(path.join(ROOT, 'assets/text'))) {
    const texts = read(`assets/text/${language}`);
    const silent = codes.filter(
      code => code !== 'not_alliance_leader' && !texts.includes(`\nerror_${code} = `),
    );
    assert.deepEqual([...new Set(silent)], [], language);
  }
});
