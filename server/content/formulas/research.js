'use strict';
// The levels of each research.
const { BuildingCode, ResourceCode, AbilityType } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { abilities, needs, nice, curve, range, round } = require('../rows');

const trees = read('research');
const cost = curve(trees.cost);
const time = curve(trees.time);
const power = curve(trees.power);

const givesUnlock = ([[, type]]) => type === AbilityType.unlock;

// The depth of a level in its tree, which begins at `startDepth`
function depthInTree({ column, gives, levels }, level, startDepth) {
  const step = givesUnlock(gives) ? 3 : (level - 1) * (8 / levels);
  return Math.min(40, startDepth + (column - 1) * 3.2 + step);
}

// The research that leads to the next one must have reached three fifths of its levels.
function prerequisiteCodeAndLevel(tree, requiredName) {
  const found = tree.find(({ name }) => name === requiredName);
  if (!found && requiredName)
    throw new Error(`tables/research.js: no research "${requiredName}" in this tree`);
  return found ? [found.code, Math.ceil(found.levels * 0.6)] : [0, 0];
}

const researchRows = (tree, group, startDepth) =>
  tree.flatMap(one =>
    range(1, one.levels).map(level => {
      const depth = depthInTree(one, level, startDepth);
      const [pre_1, pre_1_level] = prerequisiteCodeAndLevel(tree, one.after);
      return {
        code: one.code,
        group,
        name: english(`research_${one.code}`),
        level,
        pre_1,
        pre_1_level,
        max_level: one.levels,
        horizontal: one.column,
        vertical: 4 - 2 * one.line,
        depth,
        time: nice(time(depth)),
        power: nice(power(depth)),
        ...abilities(
          one.gives.map(([code, type, gain]) => [
            code,
            type,
            givesUnlock(one.gives) ? gain : round(gain * level),
          ]),
        ),
      };
    }),
  );

const academyRows = (tree, group, startDepth) =>
  researchRows(tree, group, startDepth).map(({ depth, ...row }) => ({
    ...row,
    building_1: BuildingCode.arcademy,
    building_level_1: Math.max(1, Math.min(30, Math.round(depth * 0.85))),
    ...needs([
      [ResourceCode.food, nice(cost(depth) * 0.3)],
      [ResourceCode.wood, nice(cost(depth) * 0.3)],
      [ResourceCode.stone, nice(cost(depth) * 0.15)],
      [ResourceCode.gold, nice(cost(depth) * 0.25)],
    ]),
  }));

// Each donation to a research costs a little of one resource and earns 10 points; rp_2 to rp_4 are the lucky ones.
const ALLIANCE_START_DEPTH = 6;
const allianceRows = (tree, group) =>
  researchRows(tree, group, ALLIANCE_START_DEPTH).map(({ depth, ...row }) => ({
    ...row,
    need_rp: nice(400 * 1.4 ** (depth - ALLIANCE_START_DEPTH)),
    rp_1: 10,
    rp_2: 20,
    rp_3: 50,
    rp_4: 100,
    ...needs([[ResourceCode.food + (row.code % 4), nice(1000 * 1.12 ** depth)]]),
  }));

exports.tables = {
  research: [
    ...academyRows(trees.battle, 1, 0),
    ...academyRows(trees.production, 2, 0),
    ...academyRows(trees.advanced, 3, 14),
  ],
  alliance_research: [...allianceRows(trees.allianceWar, 1), ...allianceRows(trees.allianceHome, 2)],
};
