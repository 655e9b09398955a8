'use strict';
// The player's own alliance, and the red dots that count what waits for him there.
const { on } = require('../state/events');
const { requireAlliance } = require('../state/membership');
const { memberRecord } = require('./alliances');
const features = [
  require('./help'),
  require('./gifts'),
  require('./joining'),
  require('./alliance_research_requests'),
  require('./polls'),
];

function updateAllDots(kingdom) {
  if (kingdom.allianceId && !kingdom.isNeighbour) for (const feature of features) feature.updateDots(kingdom);
}

on({
  gameOpened: updateAllDots,
  stillOnline: updateAllDots,
  allianceJoined: updateAllDots,
});

module.exports = {
  '/alliance/info/my'({ kingdom }) {
    const alliance = {
      ...kingdom.world.allianceRecord(requireAlliance(kingdom)),
      my: memberRecord(kingdom.game, kingdom),
    };
    updateAllDots(kingdom);
    return { alliance };
  },
};
