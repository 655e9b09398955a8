'use strict';
// VIP points and levels, and the daily gift for them.
const { ReddotIdx } = require('../content/codes');
const { vip: FIRST } = require('../data/new_kingdom.json');
const { on } = require('../state/events');
const { tables, abilitiesOf, rewardsOf } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { pledgedVipLevel } = require('../chain/tokens');
const { savedShopState } = require('./item_shop');
const { DAY } = require('../services/durations');

function addVipPoints(kingdom, points) {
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

// VIP points for a daily gift, which grow with each day in a row
const dailyPoints = days => tables.vip_bonus.find(({ day = 0 }) => day === Math.min(days, 7)).point;

// --- daily gifts: for the VIP level (`isDov` false), and for the level that follows from pledged DOV

function vipRecord(kingdom, isDov) {
  const { vip } = kingdom;
  const isClaimed = savedShopState(kingdom)[isDov ? 'dov' : 'vip'] === kingdom.game.dayNumber();
  return {
    level: isDov ? pledgedVipLevel(kingdom) : vip.level,
    point: vip.point,
    pledging: vip.pledging,
    isClaimed,
    numSeriesLogin: kingdom.days.inRow,
    nextRewardDate: new Date((kingdom.game.dayNumber() + 1) * DAY).toISOString(),
  };
}

// The red dot counts unclaimed daily gifts.
function updateDot(kingdom) {
  const waiting = [false, true]
    .map(isDov => vipRecord(kingdom, isDov))
    .filter(one => one.level && !one.isClaimed);
  kingdom.showDot(ReddotIdx.vip_bonus, waiting.length);
}

function claimDailyGift(kingdom, isDov) {
  const { level, isClaimed } = vipRecord(kingdom, isDov);
  const row = tables[isDov ? 'dsa_vip_bonus' : 'vip'].find(row => (row.level || 0) === level);
  if (isClaimed) throw refuse('claimed');
  if (!level) throw refuse('not_complete');
  savedShopState(kingdom)[isDov ? 'dov' : 'vip'] = kingdom.game.dayNumber();
  for (const [code, amount] of rewardsOf(row)) kingdom.give(code, amount);
  if (!isDov) addVipPoints(kingdom, dailyPoints(kingdom.days.inRow));
  updateDot(kingdom);
  return vipRecord(kingdom, isDov);
}

on({
  initKingdom(kingdom) {
    kingdom.vip = { level: FIRST, point: 0, pledging: 0, isClaimed: false };
  },
  progressChanged: updateDot,
  kingdomRecordPart: ({ vip }) => ({ vip }),
  boosts: ({ vip }) => tables.vip.filter(({ level }) => level === vip.level).flatMap(abilitiesOf),
});

module.exports = {
  addVipPoints,

  '/kingdom/vip/info': ({ kingdom }) => ({ vip: vipRecord(kingdom, false) }),
  '/kingdom/dsavip/info': ({ kingdom }) => ({ dsaVip: vipRecord(kingdom, true) }),
  '/kingdom/vip/claim': ({ kingdom }) => ({ vip: claimDailyGift(kingdom, false) }),
  '/kingdom/dsavip/claim': ({ kingdom }) => ({ dsaVip: claimDailyGift(kingdom, true) }),
};
