'use strict';
// Prices, times and limits that the client computes, too: its tests read the same cases from ../prices.json.
const test = require('node:test');
const assert = require('node:assert/strict');
const cases = require('../prices.json');
const content = require('../../server/content/content');

// The cases have their own rows of tables, so that balancing the game doesn't change them.
const { tables: own } = content;
const SOLD = new Set(cases.rows.item.map(row => row.ability_1));
content.tables = address => {
  const tables = own(address);
  for (const [name, rows] of Object.entries(cases.rows)) {
    const key = ({ code, level, day, grade }) => `${code || grade}/${level}/${day}`;
    const told = new Set(rows.map(key));
    tables[name] = tables[name]
      .filter(row => !told.has(key(row)))
      .map(row => (name === 'item' && SOLD.has(row.ability_1) ? { ...row, ability_1: 0 } : row))
      .concat(rows)
      .sort((a, b) => (a.code || a.day || 0) - (b.code || b.day || 0));
  }
  return tables;
};

const guest = require('./guest');
const { priceOfPacks } = require('../../server/state/tables');
const {
  AbilityCode,
  ItemCode,
  PieceCode,
  ResourceCode,
  TroopCode,
  FoCode,
  AbilityType,
} = require('../../server/content/codes');
const { carryCapacity, travelTime } = require('../../server/march/armies');
const { supportLimitAndCount, requireTroops } = require('../../server/march/setting_out');
const { currentPoints, huntCost } = require('../../server/profile/action_points');
const { updateAndGetWall } = require('../../server/kingdom/wall');
const { harvestableAmount } = require('../../server/kingdom/harvest');

const [STORAGE, RESEARCH] = [2, 30101001];
const PLENTY = 1e9;

const every = (name, run) =>
  test(name, t => {
    const play = guest(t, { clock: '2026-05-01T12:00:00Z' });
    for (const one of cases[name]) {
      // Training needs a free troop slot.
      const base = [
        [13, 1, 1e8],
        [70, 3, 1],
        ...((one.with || []).some(([code]) => code === AbilityCode.troops_training_amount)
          ? []
          : [[AbilityCode.troops_training_amount, AbilityType.plus, 1e7]]),
      ];
      play.kingdom.computeBoostSums = () => [...base, ...(one.with || [])];
      play.kingdom.refreshStats();
      run(play, one, one.for || JSON.stringify(one));
    }
  });

function endow(kingdom, has) {
  kingdom.resources = [has.food ?? PLENTY, PLENTY, PLENTY, PLENTY];
  kingdom.items.set(ItemCode.golden_pillar, has.pillars ?? 100);
  kingdom.items.set(ItemCode.dsa, PLENTY);
  kingdom.setCrystal(PLENTY);
}

// Checks that a request takes exactly the shown price.
function atOnce({ kingdom, ask }, has, crystals, what, path, order = {}) {
  endow(kingdom, has);
  assert.equal(ask(path, order, { [ResourceCode.crystal]: crystals - 1 }), 'price_changed', what);
  const reply = ask(path, order, { [ResourceCode.crystal]: crystals });
  assert.ok(reply.result, `${what}: ${reply} at ${crystals} crystals`);
}

// Sends a request twice: as a task, and with `instant`.
function give(play, one, what, path, order) {
  const { kingdom, ask } = play;
  endow(kingdom, {});
  const { newTask } = ask(path, order);
  const coins = PLENTY - kingdom.count(ItemCode.dsa);
  assert.deepEqual(
    [PLENTY - kingdom.resources[0], coins, newTask.time],
    [one.food, one.coins || 0, one.seconds],
    what,
  );
  ask('/kingdom/task/cancel', { taskId: newTask._id });
  atOnce(play, one.has || {}, one['at once'], what, path, { ...order, instant: 1 });
}

every('crystals for time', (_, { seconds, crystals }) =>
  assert.equal(priceOfPacks(AbilityCode.task_speedup, seconds), crystals),
);
every('crystals for food', (_, { food, crystals }) =>
  assert.equal(priceOfPacks(AbilityCode.food, food), crystals, food),
);

every('several pillars', (play, { amount, crystals }) =>
  atOnce(play, {}, crystals, amount, '/kingdom/shop/items/buy', { code: ItemCode.golden_pillar, amount }),
);

every('raising the storage', (play, one, what) => {
  play.kingdom.buildingAt(STORAGE).level = 1;
  give(play, one, what, '/kingdom/building/upgrade', { position: STORAGE });
});

every('learning', (play, one, what) => {
  play.kingdom.researches = [];
  give(play, one, what, '/kingdom/arcademy/research', { researchCode: RESEARCH });
});

every('training infantry', (play, one, what) =>
  give(play, one, what, '/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: one.amount }),
);

every('promoting infantry', (play, one, what) => {
  play.kingdom.changeTroopCount(TroopCode.militia, 1000);
  give(play, one, what, '/kingdom/barrack/promote', { troopCode: TroopCode.warrior, amount: one.amount });
});

every('recruits at a time', (play, one, what) => {
  for (const [troopCode, most] of [
    [TroopCode.militia, one.infantry],
    [TroopCode.hunter, one.archers],
  ]) {
    const path = '/kingdom/barrack/train';
    assert.equal(play.ask(path, { troopCode, amount: most + 1, instant: 1 }), 'exceed_training', what);
    endow(play.kingdom, {});
    assert.equal(play.ask(path, { troopCode, amount: most, instant: 1 }).result, true, what);
  }
});

every('healing infantry', (play, one, what) => {
  const { kingdom, game, ask } = play;
  const hospital = kingdom.buildingAt(6);
  Object.assign(hospital, { param: { wounded: [], cured: [] }, lastHarvested: game.isoNow() });
  hospital.param.wounded.push([{ code: TroopCode.militia, amount: one.wounded }]);
  const [[{ time }]] = ask('/kingdom/hospital/wounded').wounded;
  assert.ok(Math.abs(time - one.seconds) < 0.001, what);
  atOnce(play, {}, one['at once'], what, '/kingdom/heal/instant');
});

every('marching', ({ kingdom }, one, what) => {
  const troops = [
    [TroopCode.militia, one.infantry],
    [TroopCode.hunter, one.archers],
    [TroopCode.stableman, one.riders],
  ]
    .filter(([, amount]) => amount)
    .map(([code, amount]) => ({ code, amount }));
  const [type, target] = one.monster ? [5, { code: FoCode.monster_1 }] : [1, { code: FoCode.mine_food }];
  assert.deepEqual(
    [travelTime(kingdom, troops, one.cells, type, target), carryCapacity(kingdom, troops)],
    [one.seconds, one.load],
    what,
  );
});

every('troops in a march', ({ kingdom }, one, what) => {
  kingdom.changeTroopCount(TroopCode.militia, 2000);
  for (const [hunts, most] of [
    [false, one.most],
    [true, one['against monsters']],
  ]) {
    const go = amount => () =>
      requireTroops(kingdom, { marchTroops: [{ code: TroopCode.militia, amount }] }, hunts);
    assert.equal(go(most)().length, 1, what);
    assert.throws(go(most + 1), ({ reply }) => reply.err.code === 'exceed_limit_troops', what);
  }
});

every('points for a hunt', ({ kingdom }, one, what) =>
  assert.equal(huntCost(kingdom, cases.rows.field_monster[0]), one.points, what),
);

every('points after a rest', ({ kingdom, game }, one, what) => {
  const lastUpdated = new Date(game.now() - one.seconds * 1000).toISOString();
  kingdom.actionPoint = { value: one.had, lastUpdated };
  assert.equal(currentPoints(kingdom), one.has, what);
});

every('goods on a field', ({ kingdom, game }, one, what) => {
  const lastHarvested = new Date(game.now() - one.seconds * 1000).toISOString();
  const field = { param: { prod: one['an hour'], cap: PLENTY }, harvested: 0, lastHarvested };
  assert.equal(harvestableAmount(kingdom, field), one.ready, what);
});

every('a burning wall of 1000', ({ kingdom, game }, one, what) => {
  kingdom.computeBoostSums = () => [
    [AbilityCode.wall_durability, 1, 1000],
    [AbilityCode.wall_attack_buff, 1, 0.1],
  ];
  kingdom.refreshStats();
  const ago = seconds => new Date(game.now() - seconds * 1000).toISOString();
  kingdom.wall = {
    durability: one['stood at'],
    maxDurability: 1000,
    lastRepairDate: ago(0),
    lastFireDate: ago(one.burns),
    lastCheckDate: ago(one['seconds ago']),
    fireType: { small: 2, big: 3 }[one.fire],
  };
  const { durability, atkBuf } = updateAndGetWall(kingdom, game);
  assert.deepEqual([durability, Number(atkBuf.toFixed(5))], [one['stands at'], one.attack], what);
});

every("the masons' rest", ({ kingdom, game, ask }, one, what) => {
  ask('/kingdom/wall/info');
  const since = one['seconds since the last repair'];
  kingdom.wall.lastRepairDate = new Date(game.now() - since * 1000).toISOString();
  assert.equal(ask('/kingdom/wall/repair').result === true, one.repair, what);
});

every('friends behind the wall', ({ kingdom }, one, what) => {
  const castle = kingdom.land.object(`fo-${kingdom._id}`);
  assert.equal(supportLimitAndCount(kingdom, castle)[0], one.most, what);
});

every('pieces that a treasure with two powers still needs', ({ kingdom, ask }, one, what) => {
  const [treasure, piece] = [ItemCode.millers_cap, 10601001];
  kingdom.treasures.set(treasure, one.levels);
  kingdom.items.set(piece, one.has);
  kingdom.items.set(PieceCode.normal, PLENTY);
  const exchange = amount => ask('/kingdom/treasure/exchange', { itemCode: treasure, amount });
  assert.equal(exchange(one.missing + 1), one.missing ? 'wrong_amount' : 'enough_pieces', what);
  if (one.missing) assert.equal(exchange(one.missing).result, true, what);
  assert.equal(kingdom.count(PieceCode.normal), PLENTY - one.missing, what);
});

every('VIP points of the day', ({ kingdom, ask, advance }, one, what) => {
  advance(86400);
  ask('/kingdom/vip/info');
  kingdom.days.inRow = one['days in a row'];
  const { point } = kingdom.vip;
  ask('/kingdom/vip/claim');
  assert.equal(kingdom.vip.point - point, one.points, what);
});
