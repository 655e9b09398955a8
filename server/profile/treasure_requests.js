'use strict';
// Requests about treasures.
const treasures = require('./treasures');
const { requirePerson } = require('./lord_profile');

const wornReply = kingdom => ({ equipped: treasures.slotRecords(kingdom), page: kingdom.treasurePage });

module.exports = {
  '/kingdom/treasure/list'({ kingdom, ask }) {
    if (!ask.kingdomId || ask.kingdomId === kingdom._id)
      return { treasures: treasures.treasureList(kingdom), ...wornReply(kingdom) };
    return { equipped: treasures.wornBy(requirePerson(kingdom, ask.kingdomId)) };
  },

  '/kingdom/treasure/page'({ kingdom, ask }) {
    treasures.selectPage(kingdom, ask.page);
    return wornReply(kingdom);
  },

  '/kingdom/treasure/equip'({ kingdom, ask }) {
    treasures.setWorn(kingdom, ask.itemId, ask.equip);
    return wornReply(kingdom);
  },

  '/kingdom/treasure/upgrade'({ kingdom, ask }) {
    treasures.makeTreasure(kingdom, ask.itemCode);
    return {};
  },

  '/kingdom/treasure/skill/upgrade'({ kingdom, ask }) {
    treasures.upgradePower(kingdom, ask.itemId, ask.skillIdx);
    return {};
  },

  '/kingdom/treasure/exchange'({ kingdom, ask }) {
    treasures.exchangeShards(kingdom, ask.itemCode, ask.amount);
    return {};
  },
};
