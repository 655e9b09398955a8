'use strict';
// The shops for guests of honour: one for VIP levels, one for what is pledged to the realm.
const { priceOfSeveral } = require('../state/tables');
const { ItemCode, ResourceCode } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { anySuch } = require('../profile/treasures');
const { dovLevel } = require('../chain/tokens');
const { shopStateOf, payPrice } = require('./item_shop');
const { DAY } = require('../services/durations');

const { vip: VIP_WARES, pledged: DOV_WARES } = read('traders');

const iso = time => new Date(time).toISOString();

function ware(kingdom, { thing: code, level, price, most, discount }, dov) {
  const { bought } = shopStateOf(kingdom);
  const own = dov ? dovLevel(kingdom) : kingdom.vip.level;
  const gone = bought.get(`${dov}/${code}`);
  const numRemain = most - (gone?.day === kingdom.game.today() ? gone.times : 0);
  return {
    code,
    vip: dov ? 0 : level,
    pledging: dov ? level : 0,
    discount,
    lockState: own < level,
    numRemain,
    needs: [{ code: dov ? ItemCode.dsa : ResourceCode.crystal, amount: price }],
  };
}

// The wares of the day. Pieces belong to a different treasure each day.
const waresOf = (kingdom, dov) =>
  (dov ? DOV_WARES : VIP_WARES).map(row => ({
    ...row,
    thing: anySuch(row.thing, dice(kingdom.game.today())),
  }));

const list = (kingdom, dov) => ({
  items: waresOf(kingdom, dov).map(row => ware(kingdom, row, dov)),
  expired: iso((kingdom.game.today() + 1) * DAY),
  time: DAY / 1000,
});

function buyWare(kingdom, { code, amount }, dov) {
  const row = waresOf(kingdom, dov).find(({ thing }) => thing === code);
  if (!row) throw refuse('not_for_sale');
  const {
    lockState,
    numRemain,
    needs: [price],
  } = ware(kingdom, row, dov);
  if (lockState) throw refuse('vip_level_low');
  if (amount > numRemain) throw refuse(numRemain ? 'few_left' : 'sold_out');
  payPrice(kingdom, price.code, priceOfSeveral(price.amount, amount));
  shopStateOf(kingdom).bought.set(`${dov}/${code}`, {
    day: kingdom.game.today(),
    times: row.most - numRemain + amount,
  });
  kingdom.give(code, amount);
  return ware(kingdom, row, dov);
}

module.exports = {
  '/kingdom/vipshop/list': ({ kingdom }) => ({ vipShop: list(kingdom, false) }),
  '/kingdom/dsavipshop/list': ({ kingdom }) => ({ dsaVipShop: list(kingdom, true) }),
  '/kingdom/vipshop/buy': ({ kingdom, ask }) => ({ vipShopItem: buyWare(kingdom, ask, false) }),
  '/kingdom/dsavipshop/buy': ({ kingdom, ask }) => ({ dsaVipShopItem: buyWare(kingdom, ask, true) }),
};
