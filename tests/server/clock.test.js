'use strict';
// Changes of the system's clock, and sleep of the machine.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('fs');
const os = require('os');
const path = require('path');
const { BuildingCode, TroopCode, MarchType, MailType } = require('../../server/content/codes');
const { sendVisitor } = require('../../server/march/visitors');
const guest = require('./guest');
const { Game } = require('../../server/game');
const { loadGameOrStartNew, saveSync } = require('../../server/saving/save_file');

const [SECOND, HOUR, DAY] = [1000, 3600e3, 86400e3];
const YEARS = 6 * 365 * DAY;
const FARM = { position: 101 };

// Mocks the system's time and uptime.
function machine(t) {
  let [clock, ran] = [Date.parse('2026-05-04T12:00:00Z'), 0];
  t.mock.method(Date, 'now', () => clock);
  t.mock.method(os, 'uptime', () => ran / 1000);
  return {
    run(time) {
      clock += time;
      ran += time;
    },
    set: by => (clock += by),
  };
}

function play(t) {
  const all = guest(t);
  const { kingdom } = all;
  kingdom.buildings.push(kingdom.newBuildingRecord(FARM.position, BuildingCode.farm, 4));
  kingdom.buildingAt(1).level = 9;
  kingdom.refreshStats();
  for (const kind of [0, 1, 2, 3]) kingdom.setResource(kind, 2e6);
  return all;
}

for (const [name, by] of [
  ['a day', DAY],
  ['six years', YEARS],
])
  test(`a clock that falls back by ${name} takes nothing, and holds up nothing`, t => {
    const { run, set } = machine(t);
    const { game, kingdom, ask } = play(t);
    const began = game.now();
    run(10 * SECOND);
    set(-by);
    run(10 * SECOND);
    const [{ harvested }] = ask('/kingdom/resource/harvest', FARM).harvested;
    assert.ok(harvested > 0 && kingdom.resources[0] === 2e6 + harvested, `${harvested}`);
    const { newTask } = ask('/kingdom/building/upgrade', FARM);
    run((newTask.time + 1) * SECOND);
    ask('/kingdom/enter');
    assert.deepEqual([kingdom.buildingAt(FARM.position).level, kingdom.tasks], [5, []]);
    const now = began + (21 + newTask.time) * SECOND;
    assert.equal(game.now(), now);
    set(by); // corrects the clock
    assert.equal(game.now(), now);
  });

test('a saved game continues from its time plus the downtime, also if the system clock is behind', t => {
  const { run, set } = machine(t);
  const { game } = play(t);
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'clock-'));
  t.after(() => fs.rmSync(folder, { recursive: true }));
  const file = path.join(folder, 'kingdoms');
  const later = () => {
    const again = new Game({ quiet: true });
    t.after(() => again.reset());
    loadGameOrStartNew(again, file);
    return again.now();
  };
  const now = game.now();
  saveSync(game, file);
  set(-YEARS);
  assert.equal(later(), now, 'set back while the server rested');
  saveSync(game, file);
  run(HOUR);
  assert.equal(later(), now + HOUR);
  set(YEARS);
  assert.equal(later(), now + HOUR, 'set right while the server rested');
});

test('after eight hours of sleep all timers have run, no neighbour has attacked, and no clock goes back', t => {
  const { run } = machine(t);
  const { game, kingdom, land, ask } = play(t);
  const soldiers = kingdom.troopList();
  const { newTask } = ask('/kingdom/building/upgrade', FARM);
  const troops = [{ code: TroopCode.militia, amount: 100 }];
  const field = land.spawnResourceFieldWithoutPush(kingdom.loc[1] + 5, kingdom.loc[2]);
  land.marchControl.sendMarch(kingdom, {
    marchType: MarchType.gather,
    target: field,
    troops,
    work: HOUR / 1000,
  });
  sendVisitor(kingdom, MarchType.battle);
  const told = [];
  game.push = (to, channel, event, data) => told.push([event, data?._id, data?.status, game.dbTime]);
  run(8 * HOUR);
  const now = game.isoNow();
  game.runDueTimers();
  assert.deepEqual(
    told.filter(([, id]) => id === newTask._id),
    [['/task/update', newTask._id, 3, now]],
    'he hears of it once',
  );
  assert.deepEqual([kingdom.buildingAt(FARM.position).level, kingdom.fieldTasks], [5, []]);
  assert.deepEqual(kingdom.troopList(), soldiers);
  assert.ok(!kingdom.mails.some(({ type }) => type === MailType.report_battle));
  assert.ok(told.every(([, , , time]) => time === now));
});
