'use strict';
// Friends' troops that stand behind the wall: their host sees them, and can send them home.
const { refuse } = require('../services/refuse');

module.exports = {
  '/kingdom/support/troops': ({ kingdom }) => ({ troops: kingdom.supports || [] }),

  '/kingdom/support/troops/return'({ kingdom, ask }) {
    const march = (kingdom.supports || []).find(march => march._id === ask.moId);
    if (!march) throw refuse('gone_home');
    kingdom.supports = kingdom.supports.filter(other => other !== march);
    const { marshal } = kingdom.land;
    if (marshal.find(march._id)) marshal.recall(march, 'march_home_sent', kingdom);
    return { moId: march._id };
  },
};
