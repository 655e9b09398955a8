'use strict';
// Masteries, which the player improves with the points that the lord gets for each level.
const { ItemCode } = require('../content/codes');
const { on } = require('../state/events');
const { tables, abilitiesOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');

const RESET_PRICE = 1000; // price of a reset without an item for it

const masteryRows = new Map(tables.mastery.map(row => [row.code, row]));
const groups = [...new Set(tables.mastery.map(({ group }) => group))];
const isMaxLevel = (levels, code) => levels.get(code) === masteryRows.get(code).level;
const alternativePrerequisites = row => [row.pre_1, row.pre_2, row.pre_3].filter(Boolean);
const canRaise = (levels, row) =>
  (levels.get(row.code) || 0) < row.level &&
  (!alternativePrerequisites(row).length ||
    alternativePrerequisites(row).some(code => isMaxLevel(levels, code)));

const masteryBonuses = ({ mastery }) =>
  [...mastery].flatMap(([code, point]) =>
    abilitiesOf(masteryRows.get(code)).map(([ability, type, value]) => [ability, type, value * point]),
  );

function improveMastery(kingdom, code) {
  const { mastery, lord } = kingdom;
  const row = masteryRows.get(code);
  if (row && isMaxLevel(mastery, code)) throw refuse('max_level');
  if (!row || !canRaise(mastery, row)) throw refuse('not_enough_condition');
  if (lord.point < 1) throw refuse('no_mastery_point');
  lord.point--;
  mastery.set(code, (mastery.get(code) || 0) + 1);
  kingdom.refreshStats();
}

function buyMasteryReset(kingdom) {
  const points = [...kingdom.mastery.values()].reduce((a, b) => a + b, 0);
  if (!points) throw refuse('no_mastery');
  if (kingdom.count(ItemCode.reset_mastery)) kingdom.give(ItemCode.reset_mastery, -1);
  else kingdom.spend(RESET_PRICE);
  kingdom.mastery.clear();
  kingdom.lord.point += points;
  kingdom.refreshStats();
}

// A neighbour's masteries, which follow from his id and level
function neighbourMastery({ _id, lord }) {
  const mastery = new Map();
  const roll = dice(numberIn({ _id }));
  const favourite = groups[roll(groups.length)];
  for (let point = 3 * (lord.level - 1); point > 0; point--) {
    const learnable = [...masteryRows.values()].filter(row => canRaise(mastery, row));
    const preferred = learnable.filter(({ group }) => group === favourite && roll(3));
    const { code } = (preferred.length ? preferred : learnable)[
      roll((preferred.length ? preferred : learnable).length)
    ];
    mastery.set(code, (mastery.get(code) || 0) + 1);
  }
  return mastery;
}

// Points per group of masteries. Only the owner sees his unspent points.
function masteryDashboard(person, own = true) {
  const mastery = person.mastery || neighbourMastery(person);
  return {
    point: own ? person.lord.point : 0,
    groups: groups.map(group => ({
      group,
      numPoint: [...mastery].reduce(
        (sum, [code, point]) => sum + (masteryRows.get(code).group === group ? point : 0),
        0,
      ),
    })),
  };
}

const groupRecord = ({ mastery }, group) => ({
  group,
  skills: [...mastery]
    .filter(([code]) => masteryRows.get(code).group === group)
    .map(([code, point]) => ({ code, point })),
});

on({
  initKingdom(kingdom) {
    kingdom.mastery = new Map(); // points by code
  },
  boosts: masteryBonuses,
});

module.exports = {
  masteryBonuses,
  neighbourMastery,
  improveMastery,
  buyMasteryReset,
  masteryDashboard,
  groupRecord,
  groupOf: code => masteryRows.get(code)?.group,
};
