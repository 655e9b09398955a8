'use strict';
// VIP points, the level that they make, and its gift of the day.
const { ReddotIdx } = require('../content/codes');
const { vip: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/events');
const { tables, abilities, rewards } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { dovLevel } = require('../chain/tokens');
const { shopStateOf } = require('./item_shop');
const { DAY } = require('../services/durations');

function raise(kingdom, points) {
  const point = kingdom.vip.point + points;
  const level = Math.max(
    kingdom.vip.level,
    ...tables.vip.filter(row => (row.point || 0) <= point).map(row => row.level),
  );
  const rose = level > kingdom.vip.level;
  kingdom.vip = { ...kingdom.vip, point, level };
  kingdom.push('/vip/update', { delta: points, vip: kingdom.vip });
  if (rose) kingdom.refreshStats();
}

// What a day brings by itself: more with each day in a row
const dailyPoints = days => tables.vip_bonus.find(({ day = 0 }) => day === Math.min(days, 7)).point;

// --- the gift of the day, for VIP points (`dov` false) and for what is pledged to the realm

function guest(kingdom, dov) {
  const { vip } = kingdom;
  const isClaimed = shopStateOf(kingdom)[dov ? 'dov' : 'vip'] === kingdom.game.today();
  return {
    level: dov ? dovLevel(kingdom) : vip.level,
    point: vip.point,
    pledging: vip.pledging,
    isClaimed,
    numSeriesLogin: kingdom.days.inRow, // one more than at his login, if midnight has passed
    nextRewardDate: new Date((kingdom.game.today() + 1) * DAY).toISOString(),
  };
}

// A red dot, until the gifts of the day are taken
function showGifts(kingdom) {
  const waiting = [false, true].map(dov => guest(kingdom, dov)).filter(one => one.level && !one.isClaimed);
  kingdom.showDot(ReddotIdx.vip_bonus, waiting.length);
}

function claim(kingdom, dov) {
  const { level, isClaimed } = guest(kingdom, dov);
  const row = tables[dov ? 'dsa_vip_bonus' : 'vip'].find(row => (row.level || 0) === level);
  if (isClaimed) throw refuse('claimed');
  if (!level) throw refuse('not_complete');
  shopStateOf(kingdom)[dov ? 'dov' : 'vip'] = kingdom.game.today();
  for (const [code, amount] of rewards(row)) kingdom.give(code, amount);
  if (!dov) raise(kingdom, dailyPoints(kingdom.days.inRow));
  showGifts(kingdom);
  return guest(kingdom, dov);
}

on({
  kingdomCreated(kingdom) {
    kingdom.vip = { level: FIRST, point: 0, pledging: 0, isClaimed: false };
  },
  progressChanged: showGifts,
  kingdomRecord: ({ vip }) => ({ vip }),
  boosts: ({ vip }) => tables.vip.filter(({ level }) => level === vip.level).flatMap(abilities),
});

module.exports = {
  raise,

  '/kingdom/vip/info': ({ kingdom }) => ({ vip: guest(kingdom, false) }),
  '/kingdom/dsavip/info': ({ kingdom }) => ({ dsaVip: guest(kingdom, true) }),
  '/kingdom/vip/claim': ({ kingdom }) => ({ vip: claim(kingdom, false) }),
  '/kingdom/dsavip/claim': ({ kingdom }) => ({ dsaVip: claim(kingdom, true) }),
};
