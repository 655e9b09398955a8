'use strict';
// The masteries of lords: seen by everybody, learnt and forgotten by their own.
const { personOf } = require('./lord_profile');
const mastery = require('./mastery');

module.exports = {
  '/lord/mastery/dashboard'({ kingdom, ask }) {
    const person = personOf(kingdom, ask.kingdomId || kingdom._id);
    return { dashboard: mastery.dashboard(person, person === kingdom) };
  },
  '/lord/mastery': ({ kingdom, ask }) => ({ mastery: mastery.tree(kingdom, ask.group) }),

  '/lord/mastery/train'({ kingdom, ask }) {
    mastery.learn(kingdom, ask.code);
    return {
      dashboard: mastery.dashboard(kingdom),
      mastery: mastery.tree(kingdom, mastery.groupOf(ask.code)),
    };
  },

  '/lord/mastery/reset'({ kingdom }) {
    mastery.forget(kingdom);
    return { dashboard: mastery.dashboard(kingdom) };
  },
};
