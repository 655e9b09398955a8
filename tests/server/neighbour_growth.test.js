'use strict';
// The growth of neighbours and their attacks over weeks.
const test = require('node:test');
const assert = require('node:assert/strict');
const { TroopCode, MailType, MarchType, BuildingCode } = require('../../server/content/codes');
const { sendVisitor } = require('../../server/march/visitors');
const guest = require('./guest');
const dice = require('../../server/services/dice');
const { distance } = require('../../server/state/land');

const [HOUR, DAY] = [3600, 86400];

function strong(t) {
  const all = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { kingdom, ask } = all;
  const roll = dice(7);
  t.mock.method(Math, 'random', () => roll(1000) / 1000);
  for (const b of kingdom.buildings) b.level = 12;
  kingdom.changeTroopCount(TroopCode.knight, 40000);
  ask('/kingdom/enter');
  return {
    ...all,
    attacks: () => kingdom.mails.filter(({ type }) => type === MailType.report_battle).length,
  };
}

test("players who are offline aren't attacked", t => {
  const { game, kingdom, land, advance, attacks } = strong(t);
  const before = [kingdom.troopList(), [...kingdom.resources]];
  sendVisitor(kingdom, MarchType.battle);
  game.isConnected = () => false; // the player goes offline while they are marching
  advance(DAY);
  assert.deepEqual([kingdom.troopList(), kingdom.resources, attacks()], [...before, 0]);
});

test('active players lose some fights but no army, and have equal neighbours', t => {
  const { kingdom, ask, advance, attacks } = strong(t);
  const { world, land } = kingdom;
  const hospital = kingdom.buildings.find(({ code }) => code === BuildingCode.hospital);
  const equals = () =>
    world.neighboursWithCastleHere().filter(({ power, loc }) => {
      const share = power / kingdom.power;
      return share > 0.7 && share < 1.4 && distance(loc, kingdom.loc) < 25;
    }).length;
  for (let day = 0; day < 4; day++) {
    for (let minute = 0; minute < 120; minute += 4) {
      ask('/quest/main');
      advance(240);
    }
    advance(22 * HOUR);
    ask('/kingdom/hospital/wounded');
    if (hospital.param.cured.length) ask('/kingdom/hospital/recover');
    kingdom.changeTroopCount(TroopCode.knight, 2000); // troops that barracks train in a day
  }
  assert.ok(attacks() > 5, `${attacks()} attacks`);
  assert.ok(kingdom.troops.get(TroopCode.knight) > 43000, `${kingdom.troops.get(TroopCode.knight)} are left`);
  assert.ok(equals() > 7, `${equals()} equals`);
  assert.ok(
    world.neighboursWithCastleHere().every(({ _id, level }) => land.object(`fo-${_id}`).level === level),
    'the map shows how high their castles are',
  );
});

test('leaders change from month to month, and weak neighbours remain for new players', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const small = () => kingdom.world.neighboursWithCastleHere().filter(({ level }) => level < 6).length;
  const leaders = () =>
    [1, 2, 3, 4, 5, 6].map(type =>
      ask('/kingdom/profile/ranking', { type })
        .rankings.slice(0, 10)
        .map(({ _id }) => _id),
    );
  ask('/kingdom/enter');
  const before = small();
  for (let month = 0, last = leaders(); month < 2; month++) {
    advance(30 * DAY);
    const now = leaders();
    now.forEach((list, i) => assert.notDeepEqual(list, last[i], `ranking ${i + 1}, month ${month + 1}`));
    last = now;
  }
  assert.equal(small(), before);
  assert.ok(
    kingdom.world.neighboursWithCastleHere().every(({ army }) => army > 0),
    'they keep their troops',
  );
});

test("neighbours have peace shields in turn and don't attack meanwhile", t => {
  const { game, kingdom, land, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const people = kingdom.world.neighboursWithCastleHere();
  const atPeace = () => people.filter(({ _id }) => land.object(`fo-${_id}`).occupied.shield);
  const hostile = [];
  const { sendMarch } = land.marchControl;
  land.marchControl.sendMarch = function (person, order) {
    if (person.look.shield && [MarchType.battle, MarchType.spy].includes(order.marchType))
      hostile.push(person.name);
    return sendMarch.call(this, person, order);
  };
  kingdom.world.joinAlliance(kingdom, people.find(({ allianceId }) => allianceId).allianceId);
  ask('/kingdom/enter');
  ask('/alliance/battle/list/v2');
  land.startAndListMarches([...land.zones.keys()]);
  for (const one of people) sendVisitor(kingdom, MarchType.battle);
  assert.deepEqual(hostile, []);

  game.isQuiet = true;
  const had = new Set(atPeace());
  assert.ok(had.size > 20);
  for (let hour = 0; hour < 8 * 24; hour += 6) {
    advance(6 * HOUR);
    for (const one of atPeace()) had.add(one);
    assert.ok(atPeace().length < people.length / 5);
  }
  assert.equal(had.size, people.length);
});
