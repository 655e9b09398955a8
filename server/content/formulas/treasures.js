'use strict';
// Treasures, their pieces, and the abilities and skills that they lend.
const { AbilityCode, AbilityType, ItemType } = require('../codes');
const { read } = require('../table');
const { pieceOf } = require('../names');
const { english } = require('../texts');
const { abilities, numberedColumns, round, range } = require('../rows');

const { treasures, themes, grades, skills, routes } = read('treasures');

const gradeRow = ({ grade }) => grades[grade - 1];
const themeIndex = treasure => {
  const i = themes.findIndex(({ theme }) => theme === treasure.theme);
  if (i < 0) throw new Error(`tables/treasures.js: there is no theme "${treasure.theme}"`);
  return i;
};
const abilityOf = (theme, slot) => themes[theme][`ability_${slot + 1}`];
const passiveSkillCode = (theme, grade, slot) => 20000 + theme * 100 + grade * 10 + slot + 1;
const starBonusCode = treasureCode => 30000 + (treasureCode % 10000);
const skillLevel = grade => grade - 2;

// Reductions of costs are half as large as increases of other abilities.
const bonusOrCostReduction = (ability, value) =>
  round(value * (ability === AbilityCode.troops_training_cost ? -0.5 : 1), 4);

const pskill = themes.flatMap((_, theme) =>
  grades
    .filter(({ grade }) => treasures.some(one => one.grade === grade && themeIndex(one) === theme))
    .flatMap(({ grade, slots, strength }) =>
      range(0, slots - 1).map(slot => ({
        code: passiveSkillCode(theme, grade, slot),
        ability: abilityOf(theme, slot),
        ability_type: AbilityType.multi,
        ...Object.fromEntries(
          range(1, 5).map(level => [
            `level_value_${level}`,
            bonusOrCostReduction(abilityOf(theme, slot), strength * level),
          ]),
        ),
      })),
    ),
);

// Each star adds a bonus; the second star of the great ones lends a skill.
const bonusAddedByEachStar = treasure => {
  const { slots, strength } = gradeRow(treasure);
  return range(0, slots - 1).map(slot => {
    const ability = abilityOf(themeIndex(treasure), slot);
    return treasure.skill && slot === 1
      ? [treasure.skill, AbilityType.unlock, skillLevel(treasure.grade)]
      : [ability, AbilityType.multi, bonusOrCostReduction(ability, strength * 2)];
  });
};

// Higher levels last longer.
const askill = skills.flatMap(one =>
  range(1, 3).map(level => {
    const lent = treasures.filter(({ skill, grade }) => skill === one.skill && skillLevel(grade) === level);
    return {
      code: one.skill,
      type: one.curse ? 3 : 1,
      level,
      duration: Math.round(one.lasts * (1 + (level - 1) / 2)),
      cooltime: one.rests,
      ...numberedColumns(
        lent.slice(0, 4).map(({ thing }) => [thing]),
        ['treasure_#'],
      ),
      ...abilities([[one.ability, ...one[`at_${level}`]]]),
    };
  }),
);

const item = treasures.flatMap((treasure, i) => {
  const { thing: code, grade } = treasure;
  const name = english(`item_${code}`);
  const asset = `icon_${code}`;
  const slots = range(0, gradeRow(treasure).slots - 1).map(slot => [
    passiveSkillCode(themeIndex(treasure), grade, slot),
    AbilityType.multi,
    0,
  ]);
  return [
    {
      code,
      name,
      item_type: ItemType.treasure,
      grade,
      master: starBonusCode(code),
      order: 1000 + i,
      worlds: '',
      asset,
      ...abilities(slots),
    },
    { code: pieceOf(code), name: `${name} Piece`, item_type: 0, grade, order: 2000 + i, asset },
  ];
});

exports.tables = {
  item,
  pskill,
  askill,
  master: treasures.map(one => ({ code: starBonusCode(one.thing), ...abilities(bonusAddedByEachStar(one)) })),
  upgrade: grades.map(({ grade, pieces, level_2, level_3, level_4, level_5 }) => ({
    grade,
    level_1: pieces,
    level_2,
    level_3,
    level_4,
    level_5,
  })),
  gain_route: treasures.map(({ thing, grade }) => ({
    code: pieceOf(thing),
    ...Object.fromEntries(routes[grade - 1].found.map(route => [route, 1])),
    piece: 1,
  })),
};
