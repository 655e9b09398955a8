'use strict';
// VIP points, and the level that they make.
const { vip: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/news');
const { tables, abilities } = require('../state/tables');

function raise(kingdom, points) {
  const point = kingdom.vip.point + points;
  const level = Math.max(
    kingdom.vip.level,
    ...tables.vip.filter(row => (row.point || 0) <= point).map(row => row.level),
  );
  const rose = level > kingdom.vip.level;
  kingdom.vip = { ...kingdom.vip, point, level };
  kingdom.push('/vip/update', { delta: points, vip: kingdom.vip });
  if (rose) kingdom.grown();
}

// What a day brings by itself: more with each day in a row
const dailyPoints = days => tables.vip_bonus.find(({ day = 0 }) => day === Math.min(days, 7)).point;

on({
  newKingdom(kingdom) {
    kingdom.vip = { level: FIRST, point: 0, pledging: 0, isClaimed: false };
  },
  record: ({ vip }) => ({ vip }),
  boosts: ({ vip }) => tables.vip.filter(({ level }) => level === vip.level).flatMap(abilities),
});

module.exports = { raise, dailyPoints };
