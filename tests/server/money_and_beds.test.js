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

test('whoever tears down a farm keeps what stands on its field', t => {
  const { kingdom, ask, pass } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  kingdom.buildings.push(kingdom.building(101, 40100203, 1));
  kingdom.grown();
  pass(3600);
  const [, wood] = kingdom.resources;
  const { prod } = kingdom.at(101).param;
  ask('/kingdom/building/demolish', { position: 101 });
  assert.deepEqual([kingdom.at(101), kingdom.resources[1] - wood], [undefined, prod]);
});
