'use strict';
// The alliance's shop. Leaders stock it, and members pay with the points that they earn by donating to the
// research.
const { on } = require('../state/events');
const { refuse } = require('../services/refuse');
const { priceOfSeveral } = require('../state/tables');
const { requireAlliance, requireAllianceWithRank, pushToMembers } = require('../state/membership');
const {
  updatedResearchStoreAndShop,
  requireResearchStoreAndShop,
  SHOP_ITEMS,
} = require('./alliance_research');

const requireShopItem = code => {
  const row = SHOP_ITEMS.find(item => item.code === code);
  if (!row) throw refuse('cant_find');
  return row;
};

function giveShopPoints(kingdom, deltaAP) {
  kingdom.alliancePoint += deltaAP;
  kingdom.push('/ap/update', { deltaAP, afterAP: kingdom.alliancePoint });
}

on({
  initKingdom(kingdom) {
    kingdom.alliancePoint = 0;
  },
  kingdomRecordPart: ({ alliancePoint }) => ({ alliancePoint }),
});

module.exports = {
  giveShopPoints,

  '/alliance/shop/list': ({ kingdom }) => ({
    allianceShopItems: [...requireResearchStoreAndShop(kingdom).shelf]
      .map(([code, amount]) => ({ ...requireShopItem(code), code, amount }))
      .map(({ code, amount, ap_1, ap_2 }) => ({ code, amount, ap_1, ap_2 })),
    alliancePoint: kingdom.alliancePoint,
  }),
  '/alliance/shop/buy'({ kingdom, ask: { code, amount } }) {
    const { shelf } = requireResearchStoreAndShop(kingdom);
    const price = priceOfSeveral(requireShopItem(code).ap_2, amount);
    const left = (shelf.get(code) || 0) - amount;
    if (left < 0) throw refuse(shelf.has(code) ? 'few_left' : 'sold_out');
    if (price > kingdom.alliancePoint) throw refuse('not_enough_ap');
    giveShopPoints(kingdom, -price);
    left ? shelf.set(code, left) : shelf.delete(code);
    kingdom.give(code, amount);
    pushToMembers(requireAlliance(kingdom), '/alliance/shop/update', {}, kingdom);
    return {};
  },
  '/alliance/shop/supply/list': ({ kingdom }) => ({
    items: SHOP_ITEMS.map(({ code, ap_1, ap_2 }) => ({ code, amount: -1, ap_1, ap_2 })),
    ap: updatedResearchStoreAndShop(requireAllianceWithRank(kingdom), kingdom.game).supplies,
  }),
  '/alliance/shop/supply'({ kingdom, ask: { code, amount } }) {
    const estate = updatedResearchStoreAndShop(requireAllianceWithRank(kingdom), kingdom.game);
    const price = priceOfSeveral(requireShopItem(code).ap_1, amount);
    if (price > estate.supplies) throw refuse('not_enough_ap');
    estate.supplies -= price;
    estate.shelf.set(code, (estate.shelf.get(code) || 0) + amount);
    pushToMembers(requireAlliance(kingdom), '/alliance/shop/update', {}, kingdom);
    return {};
  },
};
