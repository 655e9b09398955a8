'use strict';
// Stages of the puzzle, and the damage that a kingdom's power gives there.
const { read } = require('../table');
const { nice, curve, range } = require('../rows');

const puzzle = read('puzzle');
const STAGES = 100;
const hits = curve(puzzle.pieces);

const cyclicItem = (list, n) => list[n % list.length];
const expectedDamagePerPiece = stage => puzzle.strengths.findLast(one => stage >= one.stage).damage;

// Small amounts grow every 20 stages, large ones with each stage.
function prizeOf(stage) {
  const { thing, amount } =
    puzzle.rarePrizes.find(one => one.stage === stage) ||
    cyclicItem(puzzle.prizes, stage + puzzle.prizes.length - 1);
  return [thing, amount < 100 ? amount * Math.ceil(stage / 20) : nice(amount * 1.04 ** stage)];
}

// A stage is weak to one or two elements: 1 fire, 2 water, 3 light, 4 earth, 5 dark.
const cyclicElement = n => (n % 5) + 1;

const match3_stage = range(1, STAGES).map(stage => {
  const isBoss = stage % 5 === 0;
  const monsters = puzzle.monsters.filter(({ boss }) => boss === isBoss);
  const [reward_code_1, reward_value_1] = prizeOf(stage);
  return {
    stage,
    monster: cyclicItem(monsters, isBoss ? stage / 5 : stage).monster,
    grade: isBoss ? 2 : 1,
    hp: nice(expectedDamagePerPiece(stage) * hits(stage) * (isBoss ? 1.25 : 1)),
    turn: isBoss ? 25 : 20,
    level_limit: 1 + Math.floor(stage / 5),
    damage_limit: nice(expectedDamagePerPiece(stage) * 2.5),
    weak_1: cyclicElement(stage),
    weak_2: stage % 3 ? 0 : cyclicElement(stage + 2),
    strong_1: cyclicElement(stage + 1),
    strong_2: isBoss ? cyclicElement(stage + 3) : 0,
    reward_code_1,
    reward_value_1,
  };
});

const ENDLESS = { power: 9e15, damage: puzzle.hits.at(-1).damage }; // a bound for the last row
exports.tables = {
  match3_stage,
  match3_power: [...puzzle.hits, ENDLESS].map(({ power, damage }) => ({ power, damage })),
};
