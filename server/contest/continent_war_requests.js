'use strict';
// Requests about the war of the continents.
const { getWarOrAnnounceNext } = require('./continent_war');
const { refuse } = require('../services/refuse');

function requireWar(kingdom) {
  const war = kingdom.game.war(kingdom);
  if (!war) throw refuse('no_rule');
  return war;
}

module.exports = {
  '/event/cvc/open': ({ kingdom, game }) => ({ cvcEvent: getWarOrAnnounceNext(game).eventRecord(kingdom) }),
  '/event/cvc/dashboard': ({ kingdom, game }) => ({
    dashboard: getWarOrAnnounceNext(game).scheduleAndPrizesRecord(kingdom),
  }),
  '/event/cvc/enter'({ kingdom }) {
    if (kingdom.bf.status) throw refuse('cant_move');
    return { fo: requireWar(kingdom).enterWithAllianceNeighbours(kingdom) };
  },
  '/event/cvc/leave'({ kingdom }) {
    const { world } = requireWar(kingdom);
    if (kingdom.bf.worldId !== world.id) throw refuse('cant_move');
    return { fo: world.leave(kingdom) };
  },
  '/field/cvc/king/kick'({ kingdom, ask }) {
    const war = requireWar(kingdom);
    const castle = war.world.land.object(ask.foId);
    const person = castle && war.world.findPersonInAnyWorld(castle.occupied?.id);
    if (!person) throw refuse('not_exist_fo');
    war.banFromWar(kingdom, person);
    return {};
  },
};
