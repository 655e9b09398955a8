'use strict';
// The war of the continents, as its players ask for it.
const { currentWar } = require('./continent_war');
const { refuse } = require('../services/refuse');

function warOf(kingdom) {
  const war = kingdom.game.war(kingdom);
  if (!war) throw refuse('no_rule');
  return war;
}

module.exports = {
  '/event/cvc/open': ({ kingdom, game }) => ({ cvcEvent: currentWar(game).eventRecord(kingdom) }),
  '/event/cvc/dashboard': ({ kingdom, game }) => ({ dashboard: currentWar(game).dashboard(kingdom) }),
  '/event/cvc/enter'({ kingdom }) {
    if (kingdom.bf.status) throw refuse('cant_move');
    return { fo: warOf(kingdom).addPlayer(kingdom) };
  },
  '/event/cvc/leave'({ kingdom }) {
    const { world } = warOf(kingdom);
    if (kingdom.bf.worldId !== world.id) throw refuse('cant_move');
    return { fo: world.leave(kingdom) };
  },
  '/field/cvc/king/kick'({ kingdom, ask }) {
    const war = warOf(kingdom);
    const castle = war.world.land.object(ask.foId);
    const person = castle && war.world.person(castle.occupied?.id);
    if (!person) throw refuse('not_exist_fo');
    war.sendHome(kingdom, person);
    return {};
  },
};
