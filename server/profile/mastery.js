'use strict';
// Mastery: every level of the lord brings points, and each point improves a mastery.
const { ItemCode } = require('../content/codes');
const { on } = require('../state/events');
const { tables, abilities } = require('../state/tables');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');

const PRICE = 1000; // without it

const arts = new Map(tables.mastery.map(row => [row.code, row]));
const groups = [...new Set(tables.mastery.map(({ group }) => group))];
const isFull = (mastery, code) => mastery.get(code) === arts.get(code).level;
const before = row => [row.pre_1, row.pre_2, row.pre_3].filter(Boolean);
const canLearn = (mastery, row) =>
  (mastery.get(row.code) || 0) < row.level &&
  (!before(row).length || before(row).some(code => isFull(mastery, code)));

const boosts = ({ mastery }) =>
  [...mastery].flatMap(([code, point]) =>
    abilities(arts.get(code)).map(([ability, type, value]) => [ability, type, value * point]),
  );

function learn(kingdom, code) {
  const { mastery, lord } = kingdom;
  const row = arts.get(code);
  if (row && isFull(mastery, code)) throw refuse('max_level');
  if (!row || !canLearn(mastery, row)) throw refuse('not_enough_condition');
  if (lord.point < 1) throw refuse('no_mastery_point');
  lord.point--;
  mastery.set(code, (mastery.get(code) || 0) + 1);
  kingdom.refreshStats();
}

function forget(kingdom) {
  const points = [...kingdom.mastery.values()].reduce((a, b) => a + b, 0);
  if (!points) throw refuse('no_mastery');
  if (kingdom.count(ItemCode.reset_mastery)) kingdom.give(ItemCode.reset_mastery, -1);
  else kingdom.spend(PRICE);
  kingdom.mastery.clear();
  kingdom.lord.point += points;
  kingdom.refreshStats();
}

// Neighbours have learnt, too: each goes his own way.
function learnt({ _id, lord }) {
  const mastery = new Map();
  const roll = dice(numberIn({ _id }));
  const liking = groups[roll(groups.length)];
  for (let point = 3 * (lord.level - 1); point > 0; point--) {
    const open = [...arts.values()].filter(row => canLearn(mastery, row));
    const liked = open.filter(({ group }) => group === liking && roll(3));
    const { code } = (liked.length ? liked : open)[roll((liked.length ? liked : open).length)];
    mastery.set(code, (mastery.get(code) || 0) + 1);
  }
  return mastery;
}

// What somebody hasn't spent yet is nobody else's business.
function dashboard(person, own = true) {
  const mastery = person.mastery || learnt(person);
  return {
    point: own ? person.lord.point : 0,
    groups: groups.map(group => ({
      group,
      numPoint: [...mastery].reduce(
        (sum, [code, point]) => sum + (arts.get(code).group === group ? point : 0),
        0,
      ),
    })),
  };
}

const tree = ({ mastery }, group) => ({
  group,
  skills: [...mastery]
    .filter(([code]) => arts.get(code).group === group)
    .map(([code, point]) => ({ code, point })),
});

on({
  kingdomCreated(kingdom) {
    kingdom.mastery = new Map(); // code: points
  },
  boosts,
});

module.exports = {
  boosts,
  learnt,
  learn,
  forget,
  dashboard,
  tree,
  groupOf: code => arts.get(code)?.group,
};
