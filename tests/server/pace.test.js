'use strict';
// What neighbours make of a player's kingdom in weeks: with him, and while he is away.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const dice = require('../../server/dice');

const [SHIELD, BATTLE, ATTACK] = [50100103, 2, 21];
const [HOUR, DAY] = [3600, 86400];
const HOSPITAL = 40100106;

function strong(t) {
  const all = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { kingdom, ask } = all;
  const roll = dice(7);
  t.mock.method(Math, 'random', () => roll(1000) / 1000);
  for (const b of kingdom.buildings) b.level = 12;
  kingdom.addTroops(SHIELD, 40000);
  ask('/kingdom/enter');
  return { ...all, attacks: () => kingdom.mails.filter(({ type }) => type === ATTACK).length };
}

test('who is away is left in peace', t => {
  const { game, kingdom, land, pass, attacks } = strong(t);
  const before = [kingdom.troopList(), [...kingdom.resources]];
  land.marshal.visit(kingdom, BATTLE);
  game.isConnected = () => false; // he closes the game while they march
  pass(DAY);
  assert.deepEqual([kingdom.troopList(), kingdom.resources, attacks()], [...before, 0]);
});

test('who plays can lose fights, but no army, and has his equals near him', t => {
  const { kingdom, ask, pass, attacks } = strong(t);
  const { world, land } = kingdom;
  const hospital = kingdom.buildings.find(({ code }) => code === HOSPITAL);
  const equals = () =>
    world.dwellers().filter(({ power, loc }) => {
      const share = power / kingdom.power;
      return share > 0.7 && share < 1.4 && land.marshal.distance(loc, kingdom.loc) < 25;
    }).length;
  for (let day = 0; day < 4; day++) {
    for (let minute = 0; minute < 120; minute += 4) {
      ask('/quest/main');
      pass(240);
    }
    pass(22 * HOUR);
    ask('/kingdom/hospital/wounded');
    if (hospital.param.cured.length) ask('/kingdom/hospital/recover');
    kingdom.addTroops(SHIELD, 2000); // as many as barracks train in a day
  }
  assert.ok(attacks() > 5, `${attacks()} attacks`);
  assert.ok(kingdom.troops.get(SHIELD) > 43000, `${kingdom.troops.get(SHIELD)} are left`);
  assert.ok(equals() > 7, `${equals()} equals`);
  assert.ok(
    world.dwellers().every(({ _id, level }) => land.object(`fo-${_id}`).level === level),
    'the map shows how high their castles are',
  );
});
