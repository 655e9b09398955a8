'use strict';
// Lands on the chain: what they look like, what they bring in, and what their owner makes of them.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { abilities, find: rowOf } = require('../state/tables');
const { AbilityCode } = require('../content/codes');
const { isLand } = require('./land_map');
const lands = require('./lands');

const LONGEST = 15; // letters of a motto

const landOf = ({ landId }) => {
  if (!isLand(landId)) throw refuse('cant_find');
  return landId;
};
function own(kingdom, ask) {
  const id = landOf(ask);
  const land = lands.plotsOf(kingdom).find(one => one.id === id);
  if (!land) throw refuse('foreign_land');
  return land;
}
const shown = (kingdom, { id }) => ({ land: lands.record(kingdom.world, id) });

module.exports = {
  '/land/info': ({ kingdom, ask }) => shown(kingdom, { id: landOf(ask) }),
  '/land/mylands': ({ kingdom }) => ({
    publicKey: kingdom.user.publicKey || '',
    mainLandId: lands.plotsOf(kingdom).some(({ id }) => id === kingdom.mainLand) ? kingdom.mainLand : 0,
    myLands: lands.plotsOf(kingdom).map(({ id }) => lands.record(kingdom.world, id)),
    elsewhere: lands.areElsewhere(kingdom),
  }),

  '/land/update/profile'({ kingdom, ask }) {
    const land = own(kingdom, ask);
    const { comment, color } = ask;
    if (comment !== undefined && (typeof comment !== 'string' || [...comment].length > LONGEST))
      throw refuse('wrong_key');
    if (color !== undefined && !lands.COLOURS.includes(color)) throw refuse('wrong_key');
    Object.assign(land, { ...(comment !== undefined && { comment }), color: color ?? land.color });
    return shown(kingdom, land);
  },

  '/land/claim/resources'({ kingdom, ask }) {
    const land = own(kingdom, ask);
    lands.collect(kingdom, land);
    return shown(kingdom, land);
  },
  '/land/claim/resources/all'({ kingdom }) {
    for (const land of lands.plotsOf(kingdom)) lands.collect(kingdom, land);
    return {};
  },

  '/land/contribute'({ kingdom, ask }) {
    const land = own(kingdom, ask);
    if (!lands.contribute(kingdom, land)) throw refuse('wrong_level');
    return shown(kingdom, land);
  },
  '/land/contribute/all'({ kingdom }) {
    for (const land of lands.plotsOf(kingdom)) lands.contribute(kingdom, land);
    return {};
  },

  '/kingdom/setMainLand'({ kingdom, ask }) {
    kingdom.mainLand = ask.landId === 0 ? 0 : own(kingdom, ask).id;
    return { landId: kingdom.mainLand };
  },

  '/item/use/devpoint'({ kingdom, ask }) {
    const land = own(kingdom, ask);
    const { code } = ask;
    const [, , points] =
      abilities(rowOf('item', code) || {}).find(([ability]) => ability === AbilityCode.dev_point) || [];
    if (!points) throw refuse('wrong_amount');
    const missing = lands.missing(land);
    if (!missing) throw refuse('max_level');
    const amount = Math.min(ask.amount, Math.ceil(missing / points)); // the others stay in the bag
    if (kingdom.count(code) < amount)
      throw refuse('insufficient_items', {
        insufficientItems: [{ code, amount: amount - kingdom.count(code) }],
      });
    kingdom.give(code, -amount);
    land.points += points * amount;
    return { landInfo: lands.record(kingdom.world, land.id) };
  },

  // 0 is the player's own, 1 somebody else's.
  '/field/worldmap/lands': ({ kingdom }) => ({
    lands: lands
      .all(kingdom.world)
      .map(({ person, plot: { id, color } }) => [
        person === kingdom && chain.isLinked(kingdom) ? 0 : 1,
        id,
        color,
      ]),
  }),
  '/field/worldmap/devrank': ({ kingdom }) => ({ lands: lands.ranks(kingdom.world) }),
  '/field/worldmap/sale': ({ kingdom }) => ({
    soldOuts: lands.all(kingdom.world).map(({ plot: { id } }) => id),
    onSales: [...lands.forSale(kingdom.world)],
  }),
};
