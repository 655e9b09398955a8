'use strict';
// The lord's level. `kingdom.lord` is { level, xp, point }, where `point` counts unspent mastery points. The
// lord gets experience from hunts, books, and each new record of the kingdom's power.
const { lord: FIRST } = require('../data/new_kingdom.json');
const { read } = require('../content/table');
const { on } = require('../state/events');
const { tables, rewardsOf } = require('../state/tables');
const { mergeItems } = require('../social/mail_parts');

const { xpForPower } = read('lord');

// Adds experience and pays for new levels. Returns the change for reports.
function addXpAndLevelRewards(kingdom, xp) {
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
  const gifts = mergeItems([risen.flatMap(rewardsOf)]);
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

function addXpForNewHighestPower(kingdom) {
  const { power, highestPower = power } = kingdom;
  kingdom.highestPower = Math.max(power, highestPower);
  const xp = Math.round(xpForPower * (power - highestPower));
  if (xp > 0) addXpAndLevelRewards(kingdom, xp);
}

on({
  initKingdom(kingdom) {
    kingdom.lord = { ...FIRST };
  },
  kingdomRecordPart: ({ lord }) => ({ lord }),
  statsChanged: addXpForNewHighestPower,
});

module.exports = { addXpAndLevelRewards };
