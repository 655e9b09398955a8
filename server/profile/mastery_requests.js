'use strict';
// Requests about masteries.
const { requirePersonInAnyWorld } = require('./lord_profile');
const mastery = require('./mastery');

module.exports = {
  '/lord/mastery/dashboard'({ kingdom, ask }) {
    const person = requirePersonInAnyWorld(kingdom, ask.kingdomId || kingdom._id);
    return { dashboard: mastery.masteryDashboard(person, person === kingdom) };
  },
  '/lord/mastery': ({ kingdom, ask }) => ({ mastery: mastery.groupRecord(kingdom, ask.group) }),

  '/lord/mastery/train'({ kingdom, ask }) {
    mastery.improveMastery(kingdom, ask.code);
    return {
      dashboard: mastery.masteryDashboard(kingdom),
      mastery: mastery.groupRecord(kingdom, mastery.groupOf(ask.code)),
    };
  },

  '/lord/mastery/reset'({ kingdom }) {
    mastery.buyMasteryReset(kingdom);
    return { dashboard: mastery.masteryDashboard(kingdom) };
  },
};
