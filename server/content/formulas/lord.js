'use strict';
// The lord's levels and masteries, VIP levels, and the levels for pledged DOV.
const { read } = require('../table');
const { abilities, rewards, numberedColumns, round } = require('../rows');

const lord = read('lord');
const groupOf = ({ code }) => Math.floor(code / 1000);

function prerequisitesOf(skill) {
  return skill.after.map(name => {
    const found = lord.mastery.find(one => one.name === name && groupOf(one) === groupOf(skill));
    if (!found)
      throw new Error(`tables/lord.js, mastery: there is no "${name}" in the tree of ${skill.name}`);
    return [found.code];
  });
}

const vipBonuses = level =>
  lord.vipBonuses
    .filter(({ above }) => level > above)
    .map(({ ability, above, each: [type, value], most }) => {
      const bonus = round((level - above) * value);
      return [ability, type, most ? Math.min(most, bonus) : bonus];
    });

exports.tables = {
  lord_level: lord.levels.map(({ level, points, xp, pays }) => ({
    level,
    mastery: points,
    xp,
    ...rewards(pays),
  })),
  mastery: lord.mastery.map(skill => ({
    group: groupOf(skill),
    grade: skill.size,
    code: skill.code,
    level: skill.levels,
    ...abilities(skill.gives),
    ...numberedColumns(prerequisitesOf(skill), ['pre_#']),
    asset: `icon_mastery_${skill.code}`,
  })),
  vip: lord.vip.map(({ level, points, pays }) => ({
    level,
    point: points,
    ...abilities(vipBonuses(level)),
    ...rewards(pays),
  })),
  vip_bonus: lord.vipDays.map(({ day, points }) => ({ day, point: points })),
  dsa_vip_bonus: lord.pledges.map(({ level, dov, pays }) => ({
    level,
    pledging: dov,
    ...(level
      ? abilities(
          lord.pledgeBonuses.map(({ ability, each: [type, value] }) => [ability, type, round(value * level)]),
        )
      : {}),
    ...rewards(pays),
  })),
};
