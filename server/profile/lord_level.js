'use strict';
// `kingdom.lord` is { level, xp, point }: experience is never lost, and `point` are the points for
// masteries that the player hasn't spent yet. The lord learns by hunts and books, and whenever the
// kingdom is mightier than it ever was. Each new level has its gifts.
const { lord: FIRST } = require('../data/new_kingdom.json');
const { read } = require('../content/table');
const { on } = require('../state/events');
const { tables, rewards } = require('../state/tables');
const { mergeItems } = require('../social/mail_parts');

const { xpForPower } = read('lord');

// Gives the lord experience. Returns what reports tell of that.
function teach(kingdom, xp) {
  const { lord, _id } = kingdom;
  const oldLevel = lord.level;
  lord.xp += xp;
  lord.level = Math.max(
    oldLevel,
    ...tables.lord_level.filter(row => (row.xp || 0) <= lord.xp).map(row => row.level),
  );
  const risen = tables.lord_level.filter(({ level }) => level > oldLevel && level <= lord.level);
  const incPoint = risen.reduce((sum, row) => sum + (row.mastery || 0), 0);
  lord.point += incPoint;
  const lesson = { kingdomId: _id, oldLevel, newLevel: lord.level, xp: lord.xp, incXP: xp };
  kingdom.push('/lord/exp/update', lesson);
  if (!risen.length) return lesson;
  const gifts = mergeItems([risen.flatMap(rewards)]);
  for (const { code, amount } of gifts) kingdom.give(code, amount);
  kingdom.push('/lord/level/update', {
    oldLevel,
    newLevel: lord.level,
    incPoint,
    point: lord.point,
    rewards: gifts,
  });
  return lesson;
}

function praise(kingdom) {
  const { power, greatest = power } = kingdom;
  kingdom.greatest = Math.max(power, greatest);
  const xp = Math.round(xpForPower * (power - greatest));
  if (xp > 0) teach(kingdom, xp);
}

on({
  kingdomCreated(kingdom) {
    kingdom.lord = { ...FIRST };
  },
  kingdomRecord: ({ lord }) => ({ lord }),
  statsChanged: praise,
});

module.exports = { teach };
