'use strict';
// The item shop, which sells items for crystals, and the purchases that all shops store in the kingdom.
const { tables, findRow, priceOfSeveral } = require('../state/tables');
const { ResourceCode } = require('../content/codes');
const { refuse } = require('../services/refuse');

const savedShopState = kingdom => (kingdom.shop ||= { bought: new Map(), vip: -1, dov: -1 });

function payPrice(kingdom, currencyCode, price) {
  if (currencyCode === ResourceCode.crystal) kingdom.spend(price);
  else kingdom.pay([[currencyCode, price]], 0, false);
}

module.exports = {
  savedShopState,
  payPrice,

  '/kingdom/shop/items/list': () => ({
    allShopItems: tables.item
      .filter(({ shop }) => shop)
      .map(({ code, cost, category }) => ({ code, cost, category })),
  }),

  '/kingdom/shop/items/buy'({ kingdom, ask: { code, amount } }) {
    const row = findRow('item', code);
    if (!row?.cost) throw refuse('not_for_sale');
    kingdom.spend(priceOfSeveral(row.cost, amount));
    kingdom.give(code, amount);
    return {};
  },
};
