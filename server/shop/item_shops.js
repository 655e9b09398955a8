'use strict';
// What crystals, medals and pledges buy: the item shop, the caravan that changes every few hours, and the
// shops and daily gifts for guests of honour.
const { tables, find, rewards, isPack, A, R } = require('../state/tables');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { anySuch } = require('../profile/treasures');
const { dovLevel } = require('../chain/tokens');
const { raise, dailyPoints } = require('./vip');

const HOUR = 3600 * 1000;
const DAY = 24 * HOUR;
const CARAVAN = 4 * HOUR;
const DOV = 10104137;

// What the caravan may bring: a thing, how many there are, and the price of one in crystals
const WARES = [
  [10101016, 5, 30],
  [10101025, 5, 30],
  [10101034, 5, 30],
  [10101043, 5, 45],
  [10103003, 5, 22],
  [10103004, 5, 80],
  [10103005, 2, 220],
  [10103013, 5, 22],
  [10103023, 5, 22],
  [10102009, 2, 95],
  [10102011, 2, 140],
  [10102019, 2, 110],
  [10102026, 1, 190],
  [10104006, 5, 38],
  [10104007, 3, 90],
  [10104024, 5, 19],
  [10104025, 2, 240],
  [10104022, 10, 48],
  [10104026, 5, 85],
  [10104028, 10, 9],
  [10104010, 10, 18],
  [10104001, 1, 190],
  [10602001, 10, 60],
  [10603001, 5, 90],
];
const GOODS = [R.food, R.wood, R.stone, R.gold];
const SALES = [0, 0, 10, 20, 30, 50];

// A shop's offers: thing, level, crystals (or the price in DOV), how many a day, sale
const VIP_WARES = [
  [10103002, 1, 7, 20, 0.2],
  [10101015, 1, 6, 20, 0.2],
  [10101024, 1, 6, 20, 0.2],
  [10104006, 2, 30, 10, 0.25],
  [10103003, 3, 18, 10, 0.25],
  [10104024, 3, 14, 10, 0.3],
  [10102009, 4, 70, 3, 0.3],
  [10103004, 5, 60, 10, 0.3],
  [10104026, 6, 70, 10, 0],
  [10604001, 6, 60, 10, 0],
  [10104025, 7, 175, 5, 0.3],
  [10102011, 8, 95, 3, 0.35],
  [10104142, 10, 780, 2, 0.35],
];
const DOV_WARES = [
  [10103003, 1, 2000, 20, 0],
  [10104024, 1, 1500, 10, 0],
  [10104008, 2, 10000, 5, 0.1],
  [10103005, 3, 15000, 10, 0.1],
  [10104025, 4, 15000, 10, 0.2],
  [10104023, 5, 30000, 5, 0],
  [10104142, 6, 90000, 3, 0.2],
  [10104141, 8, 120000, 2, 0],
];

const shopOf = kingdom => (kingdom.shop ||= { bought: new Map(), vip: -1, dov: -1 });
const today = ({ game }) => Math.floor(game.now() / DAY);
const iso = time => new Date(time).toISOString();

// --- the caravan

function caravan(kingdom) {
  const block = Math.floor(kingdom.game.now() / CARAVAN);
  const shop = shopOf(kingdom);
  if (shop.caravan?.block === block) return shop.caravan;
  const roll = dice(block * 131 + kingdom.id * 7919);
  const wares = [...WARES];
  const items = Array.from({ length: kingdom.boost([A.trading_volume], 0) }, (_, i) => {
    const [[code, amount, price]] = wares.splice(roll(wares.length), 1);
    const saleRate = SALES[roll(SALES.length)];
    const cost = Math.ceil(((price * (100 - saleRate)) / 100) * (1 + kingdom.boost([A.transaction_fee], 0)));
    // Two in eight are paid with goods, unless they are goods.
    return {
      _id: `${kingdom._id}-${block}-${i}`,
      code: anySuch(code, roll),
      amount,
      saleRate,
      ...(i % 4 === 3 && !isPack(code)
        ? { costItemCode: GOODS[roll(4)], cost: cost * 300 }
        : { costItemCode: R.crystal, cost }),
    };
  });
  shop.caravan = {
    _id: `${kingdom._id}-${block}`,
    kingdomId: kingdom._id,
    block,
    started: iso(block * CARAVAN),
    expired: iso((block + 1) * CARAVAN),
    time: CARAVAN / 1000,
    items,
  };
  return shop.caravan;
}
const shownCaravan = kingdom => {
  const { block, ...shown } = caravan(kingdom);
  return shown;
};

function pay(kingdom, code, amount) {
  if (code === R.crystal) kingdom.spend(amount);
  else kingdom.pay([[code, amount]], 0, false);
}

// --- shops for guests

function ware(kingdom, [code, level, price, most, discount], dov) {
  const { bought } = shopOf(kingdom);
  const own = dov ? dovLevel(kingdom) : kingdom.vip.level;
  const gone = bought.get(`${dov}/${code}`);
  const numRemain = most - (gone?.day === today(kingdom) ? gone.times : 0);
  return {
    code,
    vip: dov ? 0 : level,
    pledging: dov ? level : 0,
    discount,
    lockState: own < level,
    numRemain,
    needs: [{ code: dov ? DOV : R.crystal, amount: price }],
  };
}

// The wares of the day. Pieces belong to a different treasure each day.
const waresOf = (kingdom, dov) =>
  (dov ? DOV_WARES : VIP_WARES).map(([code, ...how]) => [anySuch(code, dice(today(kingdom))), ...how]);

const list = (kingdom, dov) => ({
  items: waresOf(kingdom, dov).map(row => ware(kingdom, row, dov)),
  expired: iso((today(kingdom) + 1) * DAY),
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
  pay(kingdom, price.code, price.amount * amount);
  shopOf(kingdom).bought.set(`${dov}/${code}`, { day: today(kingdom), times: row[3] - numRemain + amount });
  kingdom.give(code, amount);
  return ware(kingdom, row, dov);
}

// --- levels and their gift of the day

function guest(kingdom, dov) {
  const { vip } = kingdom;
  const isClaimed = shopOf(kingdom)[dov ? 'dov' : 'vip'] === today(kingdom);
  return {
    level: dov ? dovLevel(kingdom) : vip.level,
    point: vip.point,
    pledging: vip.pledging,
    isClaimed,
    nextRewardDate: iso((today(kingdom) + 1) * DAY),
  };
}

function claim(kingdom, dov) {
  const { level, isClaimed } = guest(kingdom, dov);
  const row = tables[dov ? 'dsa_vip_bonus' : 'vip'].find(row => (row.level || 0) === level);
  if (isClaimed) throw refuse('claimed');
  if (!level) throw refuse('not_complete');
  shopOf(kingdom)[dov ? 'dov' : 'vip'] = today(kingdom);
  for (const [code, amount] of rewards(row)) kingdom.give(code, amount);
  if (!dov) raise(kingdom, dailyPoints(kingdom.record().numSeriesLogin));
  return guest(kingdom, dov);
}

module.exports = {
  '/kingdom/shop/items/list': () => ({
    allShopItems: tables.item
      .filter(({ shop }) => shop)
      .map(({ code, cost, category }) => ({ code, cost, category })),
  }),

  '/kingdom/shop/items/buy'({ kingdom, ask: { code, amount } }) {
    const row = find('item', code);
    if (!row?.cost) throw refuse('not_for_sale');
    kingdom.spend(row.cost * amount);
    kingdom.give(code, amount);
    return {};
  },

  '/kingdom/caravan/list': ({ kingdom }) => ({ caravan: shownCaravan(kingdom) }),
  '/kingdom/caravan/buy'({ kingdom, ask }) {
    const ware = caravan(kingdom).items.find(({ _id }) => _id === ask.caravanItemId);
    if (!ware) throw refuse('no_package'); // the next caravan is here
    if (!ware.amount) throw refuse('sold_out');
    pay(kingdom, ware.costItemCode, ware.cost);
    kingdom.give(ware.code, 1);
    ware.amount--;
    kingdom.did('caravan', 1);
    return { caravan: shownCaravan(kingdom) };
  },

  '/kingdom/vip/info': ({ kingdom }) => ({ vip: guest(kingdom, false) }),
  '/kingdom/dsavip/info': ({ kingdom }) => ({ dsaVip: guest(kingdom, true) }),
  '/kingdom/vip/claim': ({ kingdom }) => ({ vip: claim(kingdom, false) }),
  '/kingdom/dsavip/claim': ({ kingdom }) => ({ dsaVip: claim(kingdom, true) }),

  '/kingdom/vipshop/list': ({ kingdom }) => ({ vipShop: list(kingdom, false) }),
  '/kingdom/dsavipshop/list': ({ kingdom }) => ({ dsaVipShop: list(kingdom, true) }),
  '/kingdom/vipshop/buy': ({ kingdom, ask }) => ({ vipShopItem: buyWare(kingdom, ask, false) }),
  '/kingdom/dsavipshop/buy': ({ kingdom, ask }) => ({ dsaVipShopItem: buyWare(kingdom, ask, true) }),
};
