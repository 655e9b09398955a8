'use strict';
// Prints the first stages of the puzzle with the damage of a kingdom that has only the buildings which the stage's
// castle level requires.
const { tables, findRow } = require('../../server/state/tables');

function power(castle) {
  const built = new Map();
  const build = (code, level) => {
    if (!code || (built.get(code) || 0) >= level) return;
    for (let i = built.get(code) || 0; i < level; i++) {
      const row = findRow('building', code, i + 1);
      build(row.building_1, row.building_level_1);
      build(row.building_2, row.building_level_2);
    }
    built.set(code, Math.max(level, built.get(code) || 0));
  };
  build(40100101, castle);
  return [...built].reduce((sum, [code, level]) => sum + (findRow('building', code, level).power || 0), 0);
}

const hit = strength => tables.match3_power.filter(row => (row.power || 0) <= strength).at(-1).damage;
console.log(
  JSON.stringify(
    tables.match3_stage
      .slice(0, 40)
      .map(stage => ({ stage, damage: hit(power(stage.level_limit)), power: power(stage.level_limit) })),
  ),
);
