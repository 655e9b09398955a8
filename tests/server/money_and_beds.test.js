'use strict';
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const { troopsUnlock } = require('../../server/content/abilities');
const { hospitalizeAndGetLosses } = require('../../server/kingdom/hospital');
const { troopsLeftUntilLimit, maxRallySize } = require('../../server/kingdom/troops');
const { tables, abilitiesOf, priceOfPacks } = require('../../server/state/tables');
const {
  A_SkillCode,
  AbilityCode,
  ResourceCode,
  ItemCode,
  TroopCode,
  BuildingCode,
  AbilityType,
  BuildingState,
} = require('../../server/content/codes');

const SAWS = 30102002; // research for lumber camps

test('missing pillars and hours have their prices in crystals', t => {
  const { kingdom } = guest(t);
  kingdom.setCrystal(2000);
  kingdom.pay([[ItemCode.golden_pillar, 3]], 0, true);
  assert.equal(kingdom.crystal, 800);
  kingdom.pay([], 3600, true);
  assert.equal(kingdom.crystal, 800 - priceOfPacks(49, 3600));

  kingdom.setCrystal(2000);
  kingdom.pay([[ResourceCode.food, 15000]], 0, true);
  assert.deepEqual(
    [kingdom.resources[0], kingdom.crystal],
    [0, 2000 - priceOfPacks(AbilityCode.food, 10000)],
    'what he had, first',
  );
});

test("requests take as many crystals as the client's buttons show", t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  kingdom.setCrystal(1e5);
  const [ware] = ask('/kingdom/vipshop/list').vipShop.items;
  const { pkgCode } = ask('/event/treasureHunt/dashboard').dashboard;
  ask('/event/gathering/dashboard');
  ask('/kingdom/wall/info');
  kingdom.wall.fireType = 2;
  kingdom.changeTroopCount(TroopCode.militia, 300);
  hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 375 }], false);
  const [[{ time }]] = ask('/kingdom/hospital/wounded').wounded;
  const { newTask } = ask('/kingdom/building/build', { position: 101, buildingCode: BuildingCode.farm });
  const HOURGLASS = ItemCode.hourglass_1m;
  const [{ cost }, { cost: passage }, { cost: glass }] = [
    ItemCode.food_1k,
    ItemCode.continent_teleport,
    HOURGLASS,
  ].map(one => tables.item.find(({ code }) => code === one));
  for (const [path, order, crystals] of [
    ['/item/buyuse', { code: ItemCode.food_1k, amount: 3 }, 3 * cost],
    ['/kingdom/task/speedup', { taskId: newTask._id, code: HOURGLASS, amount: 3, isBuy: 1 }, 3 * glass],
    ['/kingdom/vipshop/buy', { code: ware.code, amount: 2 }, 2 * ware.needs[0].amount],
    ['/kingdom/wall/extinguish', {}, 50],
    ['/kingdom/heal/instant', {}, priceOfPacks(AbilityCode.task_speedup, time)],
    ['/event/gathering/unlock/premium', {}, 300],
    ['/event/treasureHunt/spin', { pkgCode, idx: 0 }, 0],
    ['/event/treasureHunt/spin', { pkgCode, idx: 1 }, 25],
    ['/kingdom/world/immigration', { worldId: 2 }, passage],
  ]) {
    const before = kingdom.crystal;
    assert.equal(ask(path, order).result, true, path);
    assert.equal(before - kingdom.crystal, crystals, path);
  }
});

test('a request is refused if a bonus has ended and the price is higher than shown', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const [LAMP, ACADEMY, researchCode] = [ItemCode.study_lamp_8h, BuildingCode.arcademy, 30101001];
  kingdom.buildings.find(({ code }) => code === ACADEMY).level = 5;
  const learn = agreed => {
    kingdom.setResearch(researchCode, 4);
    kingdom.resources = [1e7, 1e7, 1e7, 1e7];
    kingdom.setCrystal(1e5);
    const said = ask('/kingdom/arcademy/research', { researchCode, instant: 1 }, agreed);
    return said.result ? 1e5 - kingdom.crystal : [said, kingdom.crystal, ...kingdom.resources];
  };
  const refused = ['price_changed', 1e5, 1e7, 1e7, 1e7, 1e7];
  ask('/item/buyuse', { code: LAMP, amount: 1 });
  const read = learn();
  advance(8 * 3600);
  assert.deepEqual(learn({ [ResourceCode.crystal]: read }), refused);
  const dearer = learn();
  assert.ok(dearer > read);
  assert.equal(learn({ [ResourceCode.crystal]: dearer }), dearer);
  assert.deepEqual(
    learn({ [ResourceCode.crystal]: dearer, [ResourceCode.food]: 1 }),
    refused,
    'goods have their price, too',
  );
  kingdom.spend(2 * dearer); // the shown price applies to one request only
});

test('the shown price of healing stays valid for some seconds', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const [hour, less] = [3600, 3599].map(seconds => priceOfPacks(AbilityCode.task_speedup, seconds));
  assert.ok(hour < less);
  kingdom.setCrystal(1e4);
  kingdom.changeTroopCount(TroopCode.militia, 5000);
  hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 5000 }], true);
  const [[{ time }]] = ask('/kingdom/hospital/wounded').wounded;
  advance(time - 3599);
  const heal = read => ask('/kingdom/heal/instant', {}, { [ResourceCode.crystal]: read });
  assert.equal(heal(hour - 1), 'price_changed');
  assert.equal(heal(hour).result, true);
  assert.equal(kingdom.crystal, 1e4 - hour);
});

test('the hourglasses that the client suggests heal all wounded', t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const HOURGLASS = tables.item.find(row =>
    abilitiesOf(row).some(([code]) => code === AbilityCode.task_speedup),
  );
  kingdom.changeTroopCount(TroopCode.militia, 5000);
  hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 5000 }], true);
  const [[{ time }]] = ask('/kingdom/hospital/wounded').wounded;
  const enough = Math.ceil(time / HOURGLASS.ability_value_1);
  kingdom.give(HOURGLASS.code, enough);
  const batches = amount => ask('/kingdom/heal/speedup', { code: HOURGLASS.code, amount }).wounded.length;
  assert.deepEqual([batches(enough - 1), batches(1)], [1, 0]);
});

test('the hospital never takes more wounded than its capacity', t => {
  const { kingdom, ask } = guest(t);
  const beds = Math.floor(kingdom.boosted([AbilityCode.hospital_capacity], 0));
  const BOW = TroopCode.warrior;
  for (const code of [TroopCode.militia, BOW]) kingdom.changeTroopCount(code, 2 * beds);
  const lost = hospitalizeAndGetLosses(
    kingdom,
    [TroopCode.militia, BOW].map(code => ({ code, amount: 2 * beds })),
    false,
  );
  const saved = list => list.reduce((sum, { wounded }) => sum + wounded, 0);
  assert.equal(saved(lost), beds);
  // Cured troops take no room, also before they are collected.
  kingdom.setCrystal(1e6);
  ask('/kingdom/heal/instant');
  assert.equal(
    saved(hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 100 }], false)),
    80,
  );
});

test('demolishing a farm pays out its harvest', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.lumbercamp, 1));
  kingdom.refreshStats();
  advance(3600);
  const [, wood] = kingdom.resources;
  const { prod, cap } = kingdom.buildingAt(101).param;
  ask('/kingdom/building/demolish', { position: 101 });
  assert.deepEqual([kingdom.buildingAt(101), kingdom.resources[1] - wood], [undefined, prod]);
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.lumbercamp, 1));
  kingdom.refreshStats();
  advance(1e6);
  assert.equal(ask('/kingdom/resource/harvest', { position: 101 }).harvested[0].harvested, cap, 'no more');
});

test('the harvest skill has no cooldown if there is nothing to harvest', t => {
  const { kingdom, ask } = guest(t);
  const fields = kingdom.buildings.filter(({ param }) => param?.prod);
  kingdom.buildings = kingdom.buildings.filter(b => !fields.includes(b));
  const code = A_SkillCode.instantHarvest;
  kingdom.skills.set(code, { level: 1, next: 0, end: 0 });
  assert.equal(ask('/skill/use', { code }), 'nothing_to_harvest');
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.farm, 1));
  kingdom.refreshStats();
  assert.ok(ask('/skill/use', { code }).result);
});

test('demolishing a building takes no event points away', t => {
  const { kingdom, ask } = guest(t);
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  kingdom.setCrystal(1e6);
  const SETTLERS = 605;
  const points = () => {
    const { _id: rootEventId } = ask('/event/list').events.find(({ mastCode }) => mastCode === SETTLERS);
    return ask('/event/ranking', { rootEventId, idx: 0 }).myRanking.point;
  };
  const build = () => {
    ask('/kingdom/building/build', { position: 101, buildingCode: BuildingCode.farm, instant: true });
    for (let level = 1; level < 8; level++)
      ask('/kingdom/building/upgrade', { position: 101, instant: true });
  };
  kingdom.buildingAt(1).level = 8;
  const before = points();
  build();
  const earned = points();
  assert.ok(earned > before);
  ask('/kingdom/building/demolish', { position: 101 });
  assert.equal(points(), earned);
  build();
  assert.equal(points(), earned, 'nor does the same house bring more');
});

test('fields produce while the city grows', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.lumbercamp, 1));
  kingdom.refreshStats();
  const { prod } = kingdom.buildingAt(101).param;
  for (let hour = 0; hour < 3; hour++) {
    advance(3600);
    kingdom.setResearch(30101001, hour + 1);
  }
  const [{ harvested }] = ask('/kingdom/resource/harvest', { position: 101 }).harvested;
  assert.equal(harvested, 3 * prod);
});

test("a change of a field's production is pushed", t => {
  const { kingdom } = guest(t);
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.lumbercamp, 1));
  kingdom.refreshStats();
  const { prod } = kingdom.buildingAt(101).param;
  const heard = t.mock.method(kingdom, 'push', () => {});
  kingdom.setResearch(SAWS, 1);
  const told = heard.mock.calls.find(({ arguments: [event] }) => event === '/building/update');
  assert.ok(told?.arguments[1].param.prod > prod);
});

test('a bonus on production has its full effect', t => {
  const { kingdom } = guest(t);
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.goldmine, 1));
  kingdom.setResearch(30102005, 5);
  assert.equal(kingdom.buildingAt(101).param.prod, 3450); // 3000 and 15%
});

test('missing resources are reported before a second builder is offered', t => {
  const { kingdom, ask } = guest(t);
  const [STORAGE, NEST] = [2, 10];
  kingdom.buildingAt(1).level = 6;
  kingdom.buildingAt(NEST).level = 5;
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  ask('/kingdom/building/upgrade', { position: STORAGE });
  const raise = () => ask('/kingdom/building/upgrade', { position: NEST });
  assert.equal(raise(), 'insufficient_items');
  kingdom.give(ItemCode.dsa, 1e6);
  assert.equal(raise(), 'full_task');
  kingdom.resources = [0, 0, 0, 0];
  assert.equal(raise(), 'insufficient_resources');
});

test('cancelling a construction frees the place, or keeps the old level', t => {
  const { kingdom, ask } = guest(t);
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  const [CASTLE, STORAGE, FREE] = [1, 2, 101];
  kingdom.buildingAt(CASTLE).level = 2;
  for (const [path, order, left] of [
    ['build', { position: FREE, buildingCode: BuildingCode.farm }, undefined],
    ['upgrade', { position: STORAGE }, { level: 1, state: BuildingState.normal }],
  ]) {
    const { newTask } = ask(`/kingdom/building/${path}`, order);
    ask('/kingdom/task/cancel', { taskId: newTask._id });
    const { level, state } = kingdom.buildingAt(order.position) || {};
    assert.deepEqual(level && { level, state }, left, path);
  }
});

test('cancelling a promotion returns the troops and half of the resources', t => {
  const { kingdom, ask } = guest(t);
  const unlocks = row => abilitiesOf(row).some(([code]) => code === troopsUnlock(1, 2));
  const { code, level } = tables.research.find(unlocks);
  kingdom.setResearch(code, level);
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.barrack, 1));
  kingdom.refreshStats();
  kingdom.resources = [1e6, 1e6, 1e6, 1e6];
  kingdom.changeTroopCount(TroopCode.militia, 10);
  const all = kingdom.homeCount(TroopCode.militia);
  const beds = troopsLeftUntilLimit(kingdom);
  const { newTask, resources } = ask('/kingdom/barrack/promote', {
    troopCode: TroopCode.militia + 1,
    amount: 10,
  });
  const paid = resources.map(left => 1e6 - left);
  const { promote_value_1: food, promote_time: each } = tables.troop.find(
    row => row.code === TroopCode.militia + 1,
  );
  assert.deepEqual([paid[0], newTask.time], [10 * food, 10 * each], 'less than for a recruit');
  assert.equal(kingdom.homeCount(TroopCode.militia), all - 10);
  assert.equal(troopsLeftUntilLimit(kingdom), beds, 'nobody new takes their beds meanwhile');
  const back = ask('/kingdom/task/cancel', { taskId: newTask._id }).resources;
  assert.equal(kingdom.homeCount(TroopCode.militia), all);
  assert.deepEqual(
    back,
    paid.map(amount => 1e6 - Math.ceil(amount / 2)),
  );

  const [STONE, stones] = [ItemCode.golden_pillar, kingdom.count(ItemCode.golden_pillar)];
  const { _id: taskId } = kingdom.startTask(1, 100, { position: 2 }, [[STONE, 3]]);
  ask('/kingdom/task/cancel', { taskId });
  assert.equal(kingdom.count(STONE) - stones, 3, 'all the things');

  const room = troopsLeftUntilLimit(kingdom);
  ask('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 10 });
  assert.equal(troopsLeftUntilLimit(kingdom), room - 10, 'recruits have their beds');
  assert.equal(
    ask('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 9999, instant: 1 }),
    'exceed_training',
  );
  assert.equal(
    ask('/kingdom/profile/troops/dismiss', { code: TroopCode.militia, amount: all + 1 }),
    'not_enough_troops',
  );
});

test('troops of tier 5 can be promoted to both kinds of tier 6', t => {
  const { kingdom, game, ask } = guest(t);
  const [FIFTH, ...SIXTH] = [TroopCode.crusader, TroopCode.paladin, TroopCode.destroyer];
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.barrack, 1));
  kingdom.changeTroopCount(FIFTH, 2);
  kingdom.setCrystal(1e6);
  for (const troopCode of SIXTH) {
    const unlocked = {
      ability_1: troopsUnlock(1, troopCode % 10),
      ability_type_1: AbilityType.unlock,
      ability_value_1: 1,
    };
    kingdom.addBuff({ code: troopCode, ...unlocked }, 2, {}, game.now() + 1e6);
    ask('/kingdom/barrack/promote', { troopCode, amount: 1, instant: 1 });
    assert.equal(kingdom.homeCount(troopCode), 1);
  }
  assert.equal(kingdom.homeCount(FIFTH), 0);
});

test('a repeated or late request changes nothing', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const [CASTLE, STORAGE, BARRACKS] = [1, 2, 101];
  kingdom.buildings.push(kingdom.newBuildingRecord(BARRACKS, BuildingCode.barrack, 1));
  kingdom.buildingAt(CASTLE).level = 5;
  kingdom.refreshStats();
  kingdom.setCrystal(1e5);
  const { newTask } = ask('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 10 });
  advance(newTask.time); // the trained troops wait to be claimed
  const [upgrade, box] = [{ position: STORAGE, level: 1, instant: 1 }, { level: 1 }];
  ask('/kingdom/building/upgrade', upgrade);
  ask('/quest/list/daily');
  kingdom.boards.daily.point = 100;
  ask('/quest/claim/daily/level', box);
  const has = () => [kingdom.crystal, kingdom.itemList(), kingdom.buildings.map(({ level }) => level)];
  const before = has();
  for (const [path, order, code] of [
    ['/kingdom/task/cancel', { taskId: newTask._id }, 'no_task'],
    ['/kingdom/building/demolish', { position: BARRACKS }, 'building_is_busy'],
    ['/kingdom/building/demolish', { position: STORAGE }, 'cannot_demolish'],
    ['/kingdom/building/upgrade', upgrade, 'wrong_level'],
    ['/quest/claim/daily/level', box, 'claimed'],
  ])
    assert.equal(ask(path, order), code, path);
  assert.deepEqual(has(), before);
});

test("hourglasses for construction can't be bought", t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const [FOR_ALL, FOR_MASONS] = [ItemCode.hourglass_1m, ItemCode.builders_hourglass_1m];
  kingdom.setCrystal(100);
  const { _id: taskId } = kingdom.startTask(1, 3600, { position: 1 });
  const buy = code => ask('/kingdom/task/speedup', { taskId, code, amount: 1, isBuy: true });
  assert.equal(buy(FOR_MASONS), 'not_for_sale');
  assert.ok(buy(FOR_ALL).result && kingdom.crystal < 100);
});

test("the kingdom's status separates bonuses of research and treasures", t => {
  const { kingdom, ask } = guest(t);
  const [BLADES, CAP, ATTACK, FOOD] = [30101001, ItemCode.millers_cap, 56, 2];
  kingdom.setResearch(BLADES, 1);
  kingdom.give(CAP, 1);
  ask('/kingdom/treasure/equip', { itemId: `${kingdom._id}-${CAP}`, equip: true });
  const { research, treasure, total } = ask('/kingdom/building/kingdomStatus').boost;
  const codes = list => list.map(([code]) => code);
  assert.deepEqual([codes(research), codes(treasure)], [[ATTACK], [FOOD]]);
  for (const code of [ATTACK, FOOD]) assert.ok(codes(total).includes(code));

  // A hall of level 5 allows 22,000 troops, and research adds 2,000.
  const [COUNCIL, RALLY] = [30103003, 19];
  kingdom.buildingAt(7).level = 5;
  kingdom.setResearch(COUNCIL, 1);
  const told = ask('/kingdom/building/kingdomStatus').boost;
  for (const list of [told.research, told.total])
    assert.equal(list.find(([code]) => code === RALLY)[2].toFixed(4), '0.0909');
  kingdom.buildingAt(1).level = 15; // two marches are more than the hall's limit
  kingdom.refreshStats();
  const { boost } = ask('/kingdom/building/kingdomStatus');
  const share = boost.total.find(([code]) => code === RALLY)[2];
  assert.equal(Math.round(22000 * (1 + share)), maxRallySize(kingdom));
  assert.ok(share > 1);
});

test('healing all for crystals works once, and bulk purchases cost their price', t => {
  const { kingdom, ask } = guest(t);
  kingdom.changeTroopCount(TroopCode.militia, 100);
  const all = kingdom.homeCount(TroopCode.militia);
  hospitalizeAndGetLosses(kingdom, [{ code: TroopCode.militia, amount: 100 }], false);
  kingdom.setCrystal(0);
  assert.equal(ask('/kingdom/heal/instant'), 'insufficient_crystal');
  kingdom.setCrystal(1000);
  ask('/kingdom/heal/instant');
  assert.ok(kingdom.crystal < 1000);
  ask('/kingdom/hospital/recover');
  assert.equal(kingdom.homeCount(TroopCode.militia), all - 20);
  assert.equal(ask('/kingdom/hospital/recover'), 'no_cured_troops');

  const { cost } = tables.item.find(({ code }) => code === ItemCode.food_1k);
  const [had, before] = [kingdom.count(ItemCode.food_1k), kingdom.crystal];
  ask('/kingdom/shop/items/buy', { code: ItemCode.food_1k, amount: 3 });
  assert.deepEqual([kingdom.count(ItemCode.food_1k) - had, before - kingdom.crystal], [3, 3 * cost]);
});
