'use strict';
// The caravan, which brings other wares every few hours.
const { isPack } = require('../state/tables');
const { AbilityCode, ResourceCode } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const { HOUR } = require('../services/durations');
const dice = require('../services/dice');
const { anySuch } = require('../profile/treasures');
const { shopOf, pay } = require('./item_shop');

const CARAVAN = 4 * HOUR;

const { caravan: WARES, caravanSales: SALES } = read('traders');
const GOODS = [ResourceCode.food, ResourceCode.wood, ResourceCode.stone, ResourceCode.gold];
const WORTH = 1000; // of them for a crystal, as in the shop

const iso = time => new Date(time).toISOString();

// A better trading post counts at once: more wares, at lower prices. What was bought is gone all the same.
function caravan(kingdom) {
  const block = Math.floor(kingdom.game.now() / CARAVAN);
  const shop = shopOf(kingdom);
  if (shop.caravan?.block !== block)
    shop.caravan = {
      _id: `${kingdom._id}-${block}`,
      kingdomId: kingdom._id,
      block,
      started: iso(block * CARAVAN),
      expired: iso((block + 1) * CARAVAN),
      time: CARAVAN / 1000,
      items: [],
    };
  const roll = dice(block * 131 + kingdom.id * 7919);
  const wares = [...WARES];
  const here = shop.caravan.items;
  const length = kingdom.boosted([AbilityCode.trading_volume], 0);
  shop.caravan.items = Array.from({ length }, (_, i) => {
    const [{ thing: code, amount, price }] = wares.splice(roll(wares.length), 1);
    const saleRate = SALES[roll(SALES.length)];
    const cost = Math.ceil(
      ((price * (100 - saleRate)) / 100) * (1 + kingdom.boosted([AbilityCode.transaction_fee], 0)),
    );
    // Two in eight are paid with goods, unless they are goods.
    return {
      _id: `${kingdom._id}-${block}-${i}`,
      code: anySuch(code, roll),
      amount: here[i]?.amount ?? amount,
      saleRate,
      ...(i % 4 === 3 && !isPack(code)
        ? { costItemCode: GOODS[roll(4)], cost: cost * WORTH }
        : { costItemCode: ResourceCode.crystal, cost }),
    };
  });
  return shop.caravan;
}
const shownCaravan = kingdom => {
  const { block, ...shown } = caravan(kingdom);
  return shown;
};

module.exports = {
  '/kingdom/caravan/list': ({ kingdom }) => ({ caravan: shownCaravan(kingdom) }),
  '/kingdom/caravan/buy'({ kingdom, ask }) {
    const ware = caravan(kingdom).items.find(({ _id }) => _id === ask.caravanItemId);
    if (!ware) throw refuse('no_package'); // the next caravan is here
    if (!ware.amount) throw refuse('sold_out');
    pay(kingdom, ware.costItemCode, ware.cost);
    kingdom.give(ware.code, 1);
    ware.amount--;
    kingdom.countAction('caravan', 1);
    return { caravan: shownCaravan(kingdom) };
  },
};
