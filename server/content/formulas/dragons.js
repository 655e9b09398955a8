'use strict';
// Dragons: levels, parts, fusion and soul.
const { AbilityCode, AbilityType } = require('../codes');
const { read } = require('../table');
const { abilities, range } = require('../rows');

const { levels, parts, legendary, fusion } = read('dragons');
const ATTRIBUTES = range(0, 4); // a part has one of five, all equally strong

exports.tables = {
  drago_level: levels.map(({ level, xp, strength, work_time }) => ({
    level,
    xp,
    stat: strength,
    mint_time: work_time,
  })),
  drago_stats: parts.flatMap(({ part, ability, strength }) =>
    ATTRIBUTES.map(attr => ({
      type: part,
      attr,
      code: attr + 1,
      ...abilities([[ability, AbilityType.multi, strength]]),
    })),
  ),
  drago_legendary_bonus: legendary.map(row => ({ legendary: row.parts, bonus: row.bonus })),
  drago_fusion: fusion.map(row => ({
    fusion: row.fusion,
    bonus: row.bonus,
    soul: row.soul,
    prob: row.chance,
    need_dsa: row.needs_dov,
    dsa: row.dov,
    ...abilities([[AbilityCode.troops_attack, AbilityType.multi, row.troops_attack]]),
  })),
  drago_soul_extract: legendary.map(row => ({
    legendary: row.parts,
    soul_min: row.soul_min,
    soul_max: row.soul_max,
  })),
};
