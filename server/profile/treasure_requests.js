'use strict';
// The treasure house: treasures to make, raise and wear, and what others wear.
const treasures = require('./treasures');
const { requirePerson } = require('./lord_profile');

const worn = kingdom => ({ equipped: treasures.equipped(kingdom), page: kingdom.treasurePage });

module.exports = {
  '/kingdom/treasure/list'({ kingdom, ask }) {
    if (!ask.kingdomId || ask.kingdomId === kingdom._id)
      return { treasures: treasures.list(kingdom), ...worn(kingdom) };
    return { equipped: treasures.wornBy(requirePerson(kingdom, ask.kingdomId)) };
  },

  '/kingdom/treasure/page'({ kingdom, ask }) {
    treasures.turn(kingdom, ask.page);
    return worn(kingdom);
  },

  '/kingdom/treasure/equip'({ kingdom, ask }) {
    treasures.wear(kingdom, ask.itemId, ask.equip);
    return worn(kingdom);
  },

  '/kingdom/treasure/upgrade'({ kingdom, ask }) {
    treasures.make(kingdom, ask.itemCode);
    return {};
  },

  '/kingdom/treasure/skill/upgrade'({ kingdom, ask }) {
    treasures.raise(kingdom, ask.itemId, ask.skillIdx);
    return {};
  },

  '/kingdom/treasure/exchange'({ kingdom, ask }) {
    treasures.exchange(kingdom, ask.itemCode, ask.amount);
    return {};
  },
};
