'use strict';
// Allies' troops that support the player's castle or are on their way. He can send them home.
const { refuse } = require('../services/refuse');
const { MarchType, MarchState } = require('../content/codes');

const stationedAndIncomingAllies = ({ _id, supports = [], land }) => [
  ...supports,
  ...[...land.marches.values()].filter(
    ({ marchType, targetKingdomId, state }) =>
      marchType === MarchType.support && targetKingdomId === _id && state === MarchState.march,
  ),
];

module.exports = {
  '/kingdom/support/troops': ({ kingdom }) => ({ troops: stationedAndIncomingAllies(kingdom) }),

  '/kingdom/support/troops/return'({ kingdom, ask }) {
    const march = stationedAndIncomingAllies(kingdom).find(march => march._id === ask.moId);
    if (!march) throw refuse('gone_home');
    kingdom.supports = (kingdom.supports || []).filter(other => other !== march);
    const { marchControl } = kingdom.land;
    if (marchControl.findMarch(march._id)) marchControl.recall(march, 'march_home_sent', kingdom);
    return { moId: march._id };
  },
};
