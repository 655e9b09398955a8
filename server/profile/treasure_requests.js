'use strict';
// Requests about treasures.
const treasures = require('./treasures');
const { requirePersonInAnyWorld } = require('./lord_profile');

const wornPageReply = kingdom => ({ equipped: treasures.slotRecords(kingdom), page: kingdom.treasurePage });

module.exports = {
  '/kingdom/treasure/list'({ kingdom, ask }) {
    if (!ask.kingdomId || ask.kingdomId === kingdom._id)
      return { treasures: treasures.ownedOrStartedTreasures(kingdom), ...wornPageReply(kingdom) };
    return { equipped: treasures.treasureSlotsOf(requirePersonInAnyWorld(kingdom, ask.kingdomId)) };
  },

  '/kingdom/treasure/page'({ kingdom, ask }) {
    treasures.selectPage(kingdom, ask.page);
    return wornPageReply(kingdom);
  },

  '/kingdom/treasure/equip'({ kingdom, ask }) {
    treasures.setWorn(kingdom, ask.itemId, ask.equip);
    return wornPageReply(kingdom);
  },

  '/kingdom/treasure/upgrade'({ kingdom, ask }) {
    treasures.makeTreasureFromPieces(kingdom, ask.itemCode);
    return {};
  },

  '/kingdom/treasure/skill/upgrade'({ kingdom, ask }) {
    treasures.upgradePowerWithPieces(kingdom, ask.itemId, ask.skillIdx);
    return {};
  },

  '/kingdom/treasure/exchange'({ kingdom, ask }) {
    treasures.exchangeShardsForPieces(kingdom, ask.itemCode, ask.amount);
    return {};
  },
};
