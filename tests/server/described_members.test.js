'use strict';
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');
const { described, undescribed } = require('./described_members');
const { OrdinaryLord } = require('../../server/testing/ordinary_lord');
const { VISITS, playVisit } = require('../../server/testing/ordinary_day');

const SERVER = path.join(__dirname, '../../server');

test('the JSDoc in server/state has every member that a day of play creates', t => {
  const lord = new OrdinaryLord(10);
  t.after(() => lord.game.reset());
  const missing = new Set();
  for (const visit of VISITS) {
    lord.comeOnlineAt(visit / VISITS.length);
    playVisit(lord, visit);
    for (const member of undescribed(lord.game)) missing.add(member);
  }
  assert.deepEqual([...missing], []);
});

test('the JSDoc in server/state names only members that exist, and their features', () => {
  const code = fs
    .readdirSync(SERVER, { recursive: true })
    .filter(file => file.endsWith('.js') && !file.startsWith('content'))
    .map(file => fs.readFileSync(path.join(SERVER, file), 'utf8').replace(/^ ?(\*|\/\/).*$/gm, ''))
    .join('\n');
  const all = Object.entries(described).flatMap(([name, members]) => members.map(one => [name, ...one]));
  assert.ok(all.length > 100);
  for (const [name, member, feature] of all) {
    assert.match(code, new RegExp(`\\b${member}\\b`), `${name}.${member} isn't used any more`);
    assert.ok(fs.existsSync(path.join(SERVER, feature)), `${name}.${member}: no folder ${feature}`);
  }
});
