'use strict';
// The VIP shops: one for VIP levels, one for levels from pledged DOV.
const { priceOfSeveral } = require('../state/tables');
const { ItemCode, ResourceCode } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { replacePieceByRandomOne } = require('../profile/treasures');
const { pledgedVipLevel } = require('../chain/tokens');
const { savedShopState, payPrice } = require('./item_shop');
const { DAY } = require('../services/durations');
const { isoDate } = require('../services/dates');

const { vip: VIP_OFFERS, pledged: DOV_OFFERS } = read('traders');

function offerRecord(kingdom, { thing: code, level, price, most, discount }, isDov) {
  const { bought } = savedShopState(kingdom);
  const own = isDov ? pledgedVipLevel(kingdom) : kingdom.vip.level;
  const sold = bought.get(`${isDov}/${code}`);
  const numRemain = most - (sold?.day === kingdom.game.dayNumber() ? sold.times : 0);
  return {
    code,
    vip: isDov ? 0 : level,
    pledging: isDov ? level : 0,
    discount,
    lockState: own < level,
    numRemain,
    needs: [{ code: isDov ? ItemCode.dsa : ResourceCode.crystal, amount: price }],
  };
}

// Today's offers. Pieces of treasures belong to a different treasure each day.
const todaysOffers = (kingdom, isDov) =>
  (isDov ? DOV_OFFERS : VIP_OFFERS).map(row => ({
    ...row,
    thing: replacePieceByRandomOne(row.thing, dice(kingdom.game.dayNumber())),
  }));

const shopRecord = (kingdom, isDov) => ({
  items: todaysOffers(kingdom, isDov).map(row => offerRecord(kingdom, row, isDov)),
  expired: isoDate((kingdom.game.dayNumber() + 1) * DAY),
  time: DAY / 1000,
});

function buyOffer(kingdom, { code, amount }, isDov) {
  const row = todaysOffers(kingdom, isDov).find(({ thing }) => thing === code);
  if (!row) throw refuse('not_for_sale');
  const {
    lockState,
    numRemain,
    needs: [price],
  } = offerRecord(kingdom, row, isDov);
  if (lockState) throw refuse('vip_level_low');
  if (amount > numRemain) throw refuse(numRemain ? 'few_left' : 'sold_out');
  payPrice(kingdom, price.code, priceOfSeveral(price.amount, amount));
  savedShopState(kingdom).bought.set(`${isDov}/${code}`, {
    day: kingdom.game.dayNumber(),
    times: row.most - numRemain + amount,
  });
  kingdom.give(code, amount);
  return offerRecord(kingdom, row, isDov);
}

module.exports = {
  '/kingdom/vipshop/list': ({ kingdom }) => ({ vipShop: shopRecord(kingdom, false) }),
  '/kingdom/dsavipshop/list': ({ kingdom }) => ({ dsaVipShop: shopRecord(kingdom, true) }),
  '/kingdom/vipshop/buy': ({ kingdom, ask }) => ({ vipShopItem: buyOffer(kingdom, ask, false) }),
  '/kingdom/dsavipshop/buy': ({ kingdom, ask }) => ({ dsaVipShopItem: buyOffer(kingdom, ask, true) }),
};
