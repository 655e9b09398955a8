'use strict';
// The shops for guests of honour: one for VIP levels, one for what is pledged to the realm.
const { priceOfSeveral } = require('../state/tables');
const { ItemCode, ResourceCode, PieceCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { anySuch } = require('../profile/treasures');
const { dovLevel } = require('../chain/tokens');
const { shopOf, pay } = require('./item_shop');
const { DAY } = require('../services/spans');

// A shop's offers: thing, level, crystals (or the price in DOV), how many a day, sale
const VIP_WARES = [
  [ItemCode.hourglass_5m, 1, 7, 20, 0.2],
  [ItemCode.food_10k, 1, 6, 20, 0.2],
  [ItemCode.wood_10k, 1, 6, 20, 0.2],
  [ItemCode.small_waterskin, 2, 30, 10, 0.25],
  [ItemCode.hourglass_15m, 3, 18, 10, 0.25],
  [ItemCode.silver_chest, 3, 14, 10, 0.3],
  [ItemCode.gathering_bell_8h, 4, 70, 3, 0.3],
  [ItemCode.hourglass_1h, 5, 60, 10, 0.3],
  [PieceCode.epic, 6, 70, 10, 0.2],
  [10604001, 6, 200, 10, 0.25],
  [ItemCode.gold_chest, 7, 175, 5, 0.3],
  [ItemCode.battle_banner_2h, 8, 95, 3, 0.35],
  [ItemCode.platinum_chest, 10, 780, 2, 0.35],
];
const DOV_WARES = [
  [ItemCode.hourglass_15m, 1, 2000, 20, 0],
  [ItemCode.silver_chest, 1, 1500, 10, 0],
  [ItemCode.hunters_meal, 2, 10000, 5, 0.1],
  [ItemCode.hourglass_3h, 3, 15000, 10, 0.1],
  [ItemCode.gold_chest, 4, 15000, 10, 0.2],
  [PieceCode.legendary, 5, 30000, 5, 0],
  [ItemCode.platinum_chest, 6, 90000, 3, 0.2],
  [PieceCode.mythic, 8, 120000, 2, 0],
];

const iso = time => new Date(time).toISOString();

function ware(kingdom, [code, level, price, most, discount], dov) {
  const { bought } = shopOf(kingdom);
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
  (dov ? DOV_WARES : VIP_WARES).map(([code, ...how]) => [anySuch(code, dice(kingdom.game.today())), ...how]);

const list = (kingdom, dov) => ({
  items: waresOf(kingdom, dov).map(row => ware(kingdom, row, dov)),
  expired: iso((kingdom.game.today() + 1) * DAY),
  time: DAY / 1000,
});

function buyWare(kingdom, { code, amount }, dov) {
  const row = waresOf(kingdom, dov).find(([thing]) => thing === code);
  if (!row) throw refuse('not_for_sale');
  const {
    lockState,
    numRemain,
    needs: [price],
  } = ware(kingdom, row, dov);
  if (lockState) throw refuse('vip_level_low');
  if (amount > numRemain) throw refuse(numRemain ? 'few_left' : 'sold_out');
  pay(kingdom, price.code, priceOfSeveral(price.amount, amount));
  shopOf(kingdom).bought.set(`${dov}/${code}`, {
    day: kingdom.game.today(),
    times: row[3] - numRemain + amount,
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
