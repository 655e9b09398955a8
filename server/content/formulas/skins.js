'use strict';
// Castle skins, and their bonuses after each enchantment.
const { AbilityType } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { abilities, round, range } = require('../rows');

const { skins, grades, enchantments } = read('skins');
const [lowest] = grades;
const STEP = 0.15; // an enchantment adds this share

const enchanted = grades.flatMap(({ track, strength }) =>
  range(1, 10).map(level => [`${track}_enchant_${level}`, round(strength * (1 + level * STEP))]),
);

exports.tables = {
  item: skins.map(({ thing: code, ability }, i) => ({
    code,
    name: english(`item_${code}`),
    item_type: 7,
    grade: lowest.grade,
    order: 3000 + i,
    asset: `icon_${code}`,
    ...abilities([[ability, AbilityType.multi, lowest.strength]]),
  })),
  skin: skins.map(({ thing: code, ability, chance }) => ({
    code,
    prob: chance,
    ...abilities(grades.map(({ strength }) => [ability, AbilityType.multi, strength])),
    ...Object.fromEntries(enchanted),
  })),
  skin_enchant_prob: enchantments.map(({ level, dov, chance }) => ({ level, dsa: dov, prob: chance })),
};
