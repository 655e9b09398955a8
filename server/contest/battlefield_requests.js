'use strict';
// The tournament of the continents: who meets where, and the way to the battlefields and back.
const { SITE_KINDS } = require('./battlefields');
const { refuse } = require('../services/refuse');

const iso = time => new Date(time).toISOString();

// The times of the tournament, or of one of its battles
function eventOf({ game, bf }, battle) {
  const { begins, ends, battles } = game.tournament;
  const { started, ended } = battle || { started: begins, ended: ends };
  return {
    _id: `tournament${begins}`,
    isOpen: game.now() < ended,
    isOnline: battles.has(bf.worldId),
    startDate: iso(started),
    endDate: iso(ended),
    time: (ended - started) / 1000,
    alarm: false,
  };
}

module.exports = {
  '/event/bf/dashboard'({ kingdom, game: { tournament } }) {
    const fixtures = [...tournament.battles.values()].map(battle => ({
      bfWorldId: battle.id,
      round: battle.round,
      started: iso(battle.started),
      ended: iso(battle.ended),
      worlds: tournament.continents(battle),
      result: tournament.result(battle),
    }));
    return { dashboard: { fixtures }, bfEventOpenData: eventOf(kingdom) };
  },
  '/event/bf/ranking'({ kingdom, ask, game: { tournament } }) {
    const battle = tournament.battles.get(ask.bfWorldId);
    if (!battle) throw refuse('cant_find');
    return { ranking: tournament.ranking(battle), bfEventOpenData: eventOf(kingdom, battle) };
  },
  '/event/bf/enter': ({ kingdom, ask, game }) => ({
    fo: game.tournament.enter(kingdom, ask.worldId),
  }),
  '/event/bf/leave': ({ kingdom, game }) => ({ fo: game.tournament.leave(kingdom) }),

  // Land on which a castle can stand
  '/event/bf/building/list': ({ kingdom: { land, worldId } }) => ({
    buildings: [...land.sieges.values()]
      .filter(({ side, site }) => side === worldId && SITE_KINDS.has(site.code))
      .map(({ site }) => site.param),
  }),
};
