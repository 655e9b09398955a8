'use strict';
// Treasures and masteries.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  AbilityCode,
  PieceCode,
  ItemCode,
  BuildingCode,
  QuestGroup,
  AbilityType,
  QuestType,
} = require('../../server/content/codes');
const guest = require('./guest');
const { numberedColumns, tables } = require('../../server/state/tables');
const { isTreasure, replacePieceByRandomOne } = require('../../server/profile/treasures');
const { drawChestContents } = require('../../server/quest/chests');

const [CAP, HORN, PIECE] = [ItemCode.millers_cap, ItemCode.horn_of_plenty, 10601001];
const HARVEST = 10001;

function playing(t) {
  const { game, kingdom, ask } = guest(t);
  const wear = (code, equip = true) =>
    ask('/kingdom/treasure/equip', { itemId: `${kingdom._id}-${code}`, equip });
  const food = () =>
    kingdom.totalBoosts.find(
      ([code, type]) => code === AbilityCode.food_production && type === AbilityType.multi,
    )?.[2] || 0;
  return { game, kingdom, ask, wear, food };
}

test('a treasure is made of pieces, and gives its bonus while worn on the current page', t => {
  const { kingdom, ask, wear, food } = playing(t);
  const plain = food();
  assert.equal(ask('/kingdom/treasure/upgrade', { itemCode: HORN }), 'not_enough_pieces');
  assert.equal(ask('/kingdom/treasure/upgrade', { itemCode: PIECE }), 'no_treasure');
  assert.ok(ask('/kingdom/treasure/upgrade', { itemCode: CAP }).result);
  assert.equal(ask('/kingdom/treasure/upgrade', { itemCode: CAP }), 'has_treasure');
  assert.equal(food(), plain);
  assert.equal(wear(CAP).equipped[0].item.code, CAP);
  assert.equal(food().toFixed(3), (plain + 0.01).toFixed(3));
  kingdom.give(HORN, 1);
  assert.equal(wear(HORN), 'full_treasure_slot'); // the treasure house has one slot
  assert.deepEqual(ask('/kingdom/treasure/page', { page: 1 }), {
    result: true,
    equipped: [{ slot: 0 }],
    page: 1,
  });
  assert.equal(food(), plain);
  for (const page of [4, -1, 'length', undefined])
    assert.equal(ask('/kingdom/treasure/page', { page }), 'wrong_amount');

  // With all six slots, no further one can be won.
  kingdom.buildings.find(({ code }) => code === BuildingCode.treasurehouse).level = 25;
  kingdom.refreshStats();
  const many = tables.item.filter(({ code }) => isTreasure(code)).slice(0, 7);
  for (const { code } of many) kingdom.give(code, 1);
  const last = many.map(({ code }) => wear(code)).at(-1);
  assert.equal(last, 'full_treasure_house');
});

test('a second treasure of a kind becomes pieces, which improve the first one', t => {
  const { kingdom, ask } = playing(t);
  const raise = skillIdx =>
    ask('/kingdom/treasure/skill/upgrade', { itemId: `${kingdom._id}-${CAP}`, skillIdx });
  assert.equal(raise(0), 'no_treasure');
  kingdom.give(CAP, 2);
  assert.equal(kingdom.count(PIECE), 30);
  for (const slot of [2, -1]) assert.equal(raise(slot), 'max_level');
  kingdom.give(PIECE, 45);
  for (let i = 0; i < 4; i++) assert.ok(raise(0).result);
  assert.equal(kingdom.count(PIECE), 0);
  assert.equal(raise(0), 'max_level');
  assert.equal(raise(1), 'not_enough_pieces');
  assert.deepEqual(ask('/kingdom/treasure/list').treasures, [
    { _id: `${kingdom._id}-${CAP}`, code: CAP, amount: 1, level: 1, skillLevel: [5, 0], piece: 0 },
  ]);
});

test('shards become pieces of owned treasures', t => {
  const { kingdom, ask } = playing(t);
  const exchange = amount => ask('/kingdom/treasure/exchange', { itemCode: CAP, amount });
  kingdom.give(PieceCode.normal, 5);
  assert.equal(exchange(3), 'no_treasure');
  kingdom.give(CAP, 1);
  for (const amount of [0, -3, 1.5, '2']) assert.equal(exchange(amount), 'wrong_amount');
  assert.equal(exchange(6), 'insufficient_items');
  assert.ok(exchange(3).result);
  assert.deepEqual([kingdom.count(PieceCode.normal), kingdom.count(PIECE)], [2, 23]);
  kingdom.give(HORN, 1);
  assert.equal(
    ask('/kingdom/treasure/exchange', { itemCode: HORN, amount: 1 }),
    'insufficient_items',
    'a better one needs better shards',
  );
});

test('pieces of every treasure can be found', () => {
  const found = new Set(
    [ItemCode.silver_chest, ItemCode.gold_chest, ItemCode.platinum_chest]
      .flatMap(chest => drawChestContents(chest, 5000))
      .map(([code]) => code),
  );
  for (let i = 0; i < 500; i++) found.add(replacePieceByRandomOne(10602001, sides => i % sides));
  for (const { code, grade } of tables.item.filter(({ code }) => isTreasure(code)))
    assert.ok(found.has(code + 100000), `${grade}: ${code}`);
  const hunted = new Set(tables.field_monster.flatMap(row => numberedColumns(row, 'item_#').flat()));
  for (const { code } of tables.gain_route) assert.ok(hunted.has(code), `some monster has ${code}`);
  assert.equal(
    replacePieceByRandomOne(ItemCode.hourglass_1m, () => 0),
    ItemCode.hourglass_1m,
  ); // other items don't change
});

test('the Horn of Plenty exists when its main quest comes, and gives its skill', t => {
  const { kingdom, ask, wear } = playing(t);
  const row = tables.quest.find(
    ({ type, group }) => type === QuestType.equip_treasure && group === QuestGroup.main,
  );
  const before = tables.quest.find(({ code }) => code === row.pre);
  assert.ok([1, 2, 3, 4, 5, 6].some(i => before[`reward_code_${i}`] === HORN));
  assert.ok(ask('/item/freechest', { type: 1 }).result);
  assert.deepEqual(
    [kingdom.treasures.size, kingdom.treasures.has(HORN)],
    [1, false],
    'another one was there',
  );
  kingdom.give(HORN, 1);
  assert.equal(ask('/skill/use', { code: HARVEST }), 'no_skill');
  wear(HORN);
  assert.equal(kingdom.actionCounts.treasure, 1);
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.farm, 1));
  kingdom.refreshStats();
  const [stock] = kingdom.resources;
  kingdom.buildingAt(101).harvested = 37;
  assert.ok(ask('/skill/use', { code: HARVEST }).result);
  assert.equal(
    Math.round(kingdom.resources[0] - stock),
    37 + kingdom.buildingAt(101).param.prod,
    'what stands there, and an hour more',
  );
  const [{ nextSkillTime, coolTime }] = ask('/skill/list').skills;
  assert.ok(Math.abs(Date.parse(nextSkillTime) - kingdom.game.now() - coolTime * 1000) < 60000);
  wear(HORN, false);
  assert.equal(ask('/skill/use', { code: HARVEST }), 'no_skill');
  wear(HORN);
  assert.equal(ask('/skill/use', { code: HARVEST }), 'not_cooltime_skill'); // the cooldown continues
});

test('masteries follow their tree, and a reset returns all points', t => {
  const { kingdom, ask } = playing(t);
  const learn = code => ask('/lord/mastery/train', { code });
  assert.equal(learn(13001), 'no_mastery_point');
  assert.equal(ask('/lord/mastery/reset'), 'no_mastery');
  kingdom.lord.point = 7;
  assert.equal(learn(13002), 'not_enough_condition');
  const plain = kingdom.boosted([AbilityCode.food_production], 100);
  for (let i = 0; i < 5; i++) assert.ok(learn(13001).result);
  assert.equal(learn(13001), 'max_level');
  assert.equal(Math.round(kingdom.boosted([AbilityCode.food_production], 100) - plain), 10);
  const { dashboard, mastery } = learn(13002);
  assert.equal(dashboard.point, 1);
  assert.deepEqual(mastery, {
    group: 13,
    skills: [
      { code: 13001, point: 5 },
      { code: 13002, point: 1 },
    ],
  });
  assert.equal(ask('/lord/mastery/reset'), 'insufficient_crystal');
  kingdom.give(ItemCode.reset_mastery, 1);
  assert.equal(ask('/lord/mastery/reset').dashboard.point, 7);
  assert.equal(kingdom.count(ItemCode.reset_mastery), 0);
  assert.equal(kingdom.boosted([AbilityCode.food_production], 100), plain);
});

test('neighbours have treasures and masteries, too', t => {
  const { kingdom, ask } = playing(t);
  for (const { _id, lord } of kingdom.world.neighbours.values()) {
    const { groups } = ask('/lord/mastery/dashboard', { kingdomId: _id }).dashboard;
    assert.equal(
      groups.reduce((sum, { numPoint }) => sum + numPoint, 0),
      3 * (lord.level - 1),
    );
    const reply = ask('/kingdom/treasure/list', { kingdomId: _id });
    assert.ok(reply.equipped.length && !('page' in reply));
  }
  assert.equal(ask('/kingdom/treasure/list', { kingdomId: 'nobody' }), 'no_from_kingdom');
});
