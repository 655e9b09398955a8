'use strict';
// Requests about besieged sites: their holders, garrisons, tax and medal shops.
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');
const { ItemCode, FoCode } = require('../content/codes');
const { rowOf } = require('./shrines');

const [MIN_TAX, MAX_TAX] = [10, 50];

function requireSiege({ game }, { foId }) {
  const siege = [...game.worlds.values()].map(({ loadedLand }) => loadedLand?.sieges.get(foId)).find(Boolean);
  if (!siege) throw refuse('not_exist_fo');
  return siege;
}

// The medal shop of a site, restocked after each round. The council sells the same items as great shrines.
function shopItems(siege) {
  const size =
    siege.rules.market ||
    (siege.site.code === FoCode.parliament && 3) ||
    5 - Math.floor(rowOf(siege).code / 100);
  if (siege.stocked !== siege.round) Object.assign(siege, { stocked: siege.round, sold: new Map() });
  return tables.medal_shop
    .filter(row => row[`sell_${size}`])
    .map(row => ({
      code: row.code,
      max: row[`count_${size}`],
      remain: row[`count_${size}`] - (siege.sold.get(row.code) || 0),
      cost: row[`cost_${size}`],
      sort: row.sort,
    }));
}
const shopReply = (kingdom, siege) => ({
  shopItems: shopItems(siege),
  owner: siege.isHeldBy(kingdom),
  medal: kingdom.medal,
});
const requireSiegeWithShop = (kingdom, ask) => {
  const siege = requireSiege(kingdom, ask);
  if (!siege.site.param.shrineCode && !siege.rules.market) throw refuse('not_exist_fo');
  return siege;
};

module.exports = {
  '/field/shrine/info': ({ kingdom, ask }) => ({ shrine: requireSiege(kingdom, ask).record() }),
  '/field/shrine/history'({ kingdom, ask }) {
    const { history, land } = requireSiege(kingdom, ask);
    const currentAllianceSummary = formerHolder => {
      const alliance = land.world.alliances.get(formerHolder._id);
      return alliance ? land.world.allianceSummary(alliance) : formerHolder; // dissolved, or a continent
    };
    return { history: history.map(line => ({ ...line, alliance: currentAllianceSummary(line.alliance) })) };
  },
  '/alliance/shrine/support/list'({ kingdom, ask }) {
    const siege = requireSiege(kingdom, ask);
    if (!siege.isHeldBy(kingdom)) throw refuse('other_hands');
    return {
      memberLevel: kingdom.rank,
      troops: siege.guardRecordsWithStatus(),
      maxTroops: siege.rules.room,
      maxReserved: siege.rules.reserve,
    };
  },

  '/shrine/tax/change'({ kingdom, ask: { tax } }) {
    if (kingdom.world.reign.king() !== kingdom) throw refuse('not_king');
    if (tax < MIN_TAX || tax > MAX_TAX) throw refuse('invalid_amount');
    kingdom.world.tax = tax;
    return {};
  },

  '/field/shrine/medalshop/list': ({ kingdom, ask }) =>
    shopReply(kingdom, requireSiegeWithShop(kingdom, ask)),
  '/field/shrine/medalshop/buy'({ kingdom, ask }) {
    const siege = requireSiegeWithShop(kingdom, ask);
    const offer = shopItems(siege).find(({ code }) => code === ask.code);
    if (!offer) throw refuse('not_for_sale');
    if (!siege.isHeldBy(kingdom)) throw refuse('other_hands');
    if (offer.remain < 1) throw refuse('sold_out');
    if (offer.cost > kingdom.medal) throw refuse('not_enough_medal');
    siege.sold.set(offer.code, (siege.sold.get(offer.code) || 0) + 1);
    kingdom.give(ItemCode.alliance_medal, -offer.cost);
    kingdom.give(offer.code, 1);
    return shopReply(kingdom, siege);
  },
};
