'use strict';
// The caravan, a trader whose offers change every few hours.
const { isResourcePack } = require('../state/tables');
const { AbilityCode, ResourceCode } = require('../content/codes');
const { read } = require('../content/table');
const { refuse } = require('../services/refuse');
const { HOUR } = require('../services/durations');
const dice = require('../services/dice');
const { replacePieceByRandomOne } = require('../profile/treasures');
const { savedShopState, payPrice } = require('./item_shop');
const { isoDate } = require('../services/dates');

const CARAVAN_TIME = 4 * HOUR;

const { caravan: OFFERS, caravanSales: DISCOUNTS } = read('traders');
const GOODS = [ResourceCode.food, ResourceCode.wood, ResourceCode.stone, ResourceCode.gold];
const GOODS_PER_CRYSTAL = 1000; // amount of goods worth a crystal, as in the shop

// The current caravan. Offers are computed on each call from a fixed seed, since an upgraded trading post has
// more of them at lower prices at once. Sold-out offers stay sold out.
function currentCaravan(kingdom) {
  const block = Math.floor(kingdom.game.now() / CARAVAN_TIME);
  const shop = savedShopState(kingdom);
  if (shop.caravan?.block !== block)
    shop.caravan = {
      _id: `${kingdom._id}-${block}`,
      kingdomId: kingdom._id,
      block,
      started: isoDate(block * CARAVAN_TIME),
      expired: isoDate((block + 1) * CARAVAN_TIME),
      time: CARAVAN_TIME / 1000,
      items: [],
    };
  const roll = dice(block * 131 + kingdom.id * 7919);
  const offers = [...OFFERS];
  const previous = shop.caravan.items;
  const length = kingdom.boosted([AbilityCode.trading_volume], 0);
  shop.caravan.items = Array.from({ length }, (_, i) => {
    const [{ thing: code, amount, price }] = offers.splice(roll(offers.length), 1);
    const saleRate = DISCOUNTS[roll(DISCOUNTS.length)];
    const cost = Math.ceil(
      ((price * (100 - saleRate)) / 100) * (1 + kingdom.boosted([AbilityCode.transaction_fee], 0)),
    );
    // Every fourth offer is paid with goods, unless it contains goods itself.
    return {
      _id: `${kingdom._id}-${block}-${i}`,
      code: replacePieceByRandomOne(code, roll),
      amount: previous[i]?.amount ?? amount,
      saleRate,
      ...(i % 4 === 3 && !isResourcePack(code)
        ? { costItemCode: GOODS[roll(4)], cost: cost * GOODS_PER_CRYSTAL }
        : { costItemCode: ResourceCode.crystal, cost }),
    };
  });
  return shop.caravan;
}
const caravanRecord = kingdom => {
  const { block, ...shown } = currentCaravan(kingdom);
  return shown;
};

module.exports = {
  '/kingdom/caravan/list': ({ kingdom }) => ({ caravan: caravanRecord(kingdom) }),
  '/kingdom/caravan/buy'({ kingdom, ask }) {
    const offer = currentCaravan(kingdom).items.find(({ _id }) => _id === ask.caravanItemId);
    if (!offer) throw refuse('no_package'); // the caravan has changed meanwhile
    if (!offer.amount) throw refuse('sold_out');
    payPrice(kingdom, offer.costItemCode, offer.cost);
    kingdom.give(offer.code, 1);
    offer.amount--;
    kingdom.countAction('caravan', 1);
    return { caravan: caravanRecord(kingdom) };
  },
};
