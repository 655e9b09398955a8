'use strict';
// Reading of the tables in server/content/tables, which are written by hand.
const test = require('node:test');
const assert = require('node:assert/strict');
const { check, table } = require('../../server/content/table');
const { AbilityCode, AbilityType, ItemCode, QuestType, TroopCode } = require('../../server/content/codes');

const HEADING = 'kind target amount time pays gives';
const GOOD = ['train', 'archers_1', 100, '15m', { food_1k: 2 }, { troops_hp: '1.5%', march_size: 500 }];
const read = (...rows) => check('quests', { daily: table(HEADING, [GOOD, ...rows]) }).daily;

test('names, times and percentages in tables become numbers', () => {
  const { plus, multi } = AbilityType;
  assert.deepEqual(
    { ...read()[0] },
    {
      kind: QuestType.train,
      target: TroopCode.hunter,
      amount: 100,
      time: 900,
      pays: [[ItemCode.food_1k, 2]],
      gives: [
        [AbilityCode.troops_hp, multi, 0.015],
        [AbilityCode.march_size, plus, 500],
      ],
    },
  );
});

test('a wrong row is refused with its file, table and position', () => {
  const but = (cell, value) => GOOD.map((old, i) => (i === cell ? value : old));
  for (const [row, fault] of [
    [GOOD.slice(1), 'has 5 cells instead of the 6'],
    [but(0, 'trian'), 'do you mean "train"?'],
    [but(1, 'archer_1'), 'do you mean "archers_1"?'],
    [but(2, '100'), 'amount: is a string'],
    [but(2, undefined), 'amount: is empty'],
    [but(3, '15'), 'time: "15" is no time'],
    [but(4, { hourglas_5m: 1 }), 'do you mean "hourglass_5m"?'],
    [but(4, { food_1k: 0 }), 'food_1k needs an amount'],
    [but(4, 5), 'pays: { name: amount } is missing'],
    [but(5, { troops_hp: '1,5%' }), 'neither a number nor a share'],
  ])
    assert.throws(
      () => read(row),
      ({ message }) => message.startsWith('tables/quests.js, daily, row 2 (') && message.includes(fault),
      fault,
    );
});

test("a column that isn't in the heading is refused by its name", () => {
  assert.throws(() => read()[0].points, /^Error: tables\/quests.js, daily: there is no column "points"$/);
});
