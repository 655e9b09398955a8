'use strict';
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const { suffer } = require('../../server/rules/troops');
const { A } = require('../../server/tables');

test('each missing pillar has its price', t => {
  const { kingdom } = guest(t);
  kingdom.setCrystal(2000);
  kingdom.pay([[10104029, 3]], 0, true);
  assert.equal(kingdom.crystal, 800);
});

test('the hospital takes no more than it has beds, whoever is hurt', t => {
  const { kingdom } = guest(t);
  const beds = Math.floor(kingdom.boost([A.hospital_capacity], 0));
  const [SPEAR, BOW] = [50100101, 50100102];
  for (const code of [SPEAR, BOW]) kingdom.addTroops(code, 2 * beds);
  const lost = suffer(
    kingdom,
    [SPEAR, BOW].map(code => ({ code, amount: 2 * beds })),
    false,
  );
  assert.equal(
    lost.reduce((sum, { wounded }) => sum + wounded, 0),
    beds,
  );
});
