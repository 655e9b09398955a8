'use strict';
// Requests about plots of land: their records, earnings and development.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { abilitiesOf, findRow: rowOf } = require('../state/tables');
const { AbilityCode } = require('../content/codes');
const { isPlotId } = require('./land_map');
const lands = require('./lands');

const MAX_MOTTO = 15; // letters

const requirePlotId = ({ landId }) => {
  if (!isPlotId(landId)) throw refuse('cant_find');
  return landId;
};
function requireOwnPlot(kingdom, ask) {
  const id = requirePlotId(ask);
  const plot = lands.plotsInCurrentWorld(kingdom).find(one => one.id === id);
  if (!plot) throw refuse('foreign_land');
  return plot;
}
const plotReply = (kingdom, { id }) => ({ land: lands.plotRecord(kingdom.world, id) });

module.exports = {
  '/land/info': ({ kingdom, ask }) => plotReply(kingdom, { id: requirePlotId(ask) }),
  '/land/mylands': ({ kingdom }) => ({
    publicKey: kingdom.user.publicKey || '',
    mainLandId: lands.plotsInCurrentWorld(kingdom).some(({ id }) => id === kingdom.mainLand)
      ? kingdom.mainLand
      : 0,
    myLands: lands.plotsInCurrentWorld(kingdom).map(({ id }) => lands.plotRecord(kingdom.world, id)),
    elsewhere: lands.hasPlotsElsewhere(kingdom),
  }),

  '/land/update/profile'({ kingdom, ask }) {
    const plot = requireOwnPlot(kingdom, ask);
    const { comment, color } = ask;
    if (comment !== undefined && (typeof comment !== 'string' || [...comment].length > MAX_MOTTO))
      throw refuse('wrong_key');
    if (color !== undefined && !lands.COLOURS.includes(color)) throw refuse('wrong_key');
    Object.assign(plot, { ...(comment !== undefined && { comment }), color: color ?? plot.color });
    return plotReply(kingdom, plot);
  },

  '/land/claim/resources'({ kingdom, ask }) {
    const plot = requireOwnPlot(kingdom, ask);
    lands.collectResources(kingdom, plot);
    return plotReply(kingdom, plot);
  },
  '/land/claim/resources/all'({ kingdom }) {
    for (const plot of lands.plotsInCurrentWorld(kingdom)) lands.collectResources(kingdom, plot);
    return {};
  },

  '/land/contribute'({ kingdom, ask, game }) {
    const plot = requireOwnPlot(kingdom, ask);
    if (!lands.tryAddDailyDevPoints(plot, game.now())) throw refuse('wrong_level');
    return plotReply(kingdom, plot);
  },
  '/land/contribute/all'({ kingdom, game }) {
    for (const plot of lands.plotsInCurrentWorld(kingdom)) lands.tryAddDailyDevPoints(plot, game.now());
    return {};
  },

  '/kingdom/setMainLand'({ kingdom, ask }) {
    kingdom.mainLand = ask.landId === 0 ? 0 : requireOwnPlot(kingdom, ask).id;
    return { landId: kingdom.mainLand };
  },

  '/item/use/devpoint'({ kingdom, ask }) {
    const plot = requireOwnPlot(kingdom, ask);
    const { code } = ask;
    const [, , points] =
      abilitiesOf(rowOf('item', code) || {}).find(([ability]) => ability === AbilityCode.dev_point) || [];
    if (!points) throw refuse('wrong_amount');
    const missing = lands.pointsToMaxDevRank(plot);
    if (!missing) throw refuse('max_level');
    // uses no more items than the plot needs
    const amount = Math.min(ask.amount, Math.ceil(missing / points));
    if (kingdom.count(code) < amount)
      throw refuse('insufficient_items', {
        insufficientItems: [{ code, amount: amount - kingdom.count(code) }],
      });
    kingdom.give(code, -amount);
    plot.points += points * amount;
    return { landInfo: lands.plotRecord(kingdom.world, plot.id) };
  },

  // [0 for the player's own plot or 1, id, colour]
  '/field/worldmap/lands': ({ kingdom }) => ({
    lands: lands
      .ownedPlotsAndOwners(kingdom.world)
      .map(({ person, plot: { id, color } }) => [
        person === kingdom && chain.isLinked(kingdom) ? 0 : 1,
        id,
        color,
      ]),
  }),
  '/field/worldmap/devrank': ({ kingdom }) => ({ lands: lands.encodePlotRanks(kingdom.world) }),
  '/field/worldmap/sale': ({ kingdom }) => ({
    soldOuts: lands.ownedPlotsAndOwners(kingdom.world).map(({ plot: { id } }) => id),
    onSales: [...lands.unownedPlotIdsForSale(kingdom.world)],
  }),
};
