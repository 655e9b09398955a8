'use strict';
// The tournament of the continents: who meets where, and the way to the battlefields and back.
const { KINDS } = require('./battlefields');
const { refuse } = require('../services/refuse');

const iso = time => new Date(time).toISOString();

function eventOf({ game, bf }) {
  const { begins, ends } = game.tournament;
  return {
    _id: `tournament${begins}`,
    isOpen: game.now() < ends,
    isOnline: game.tournament.battles.has(bf.worldId),
    startDate: iso(begins),
    endDate: iso(ends),
    time: (ends - begins) / 1000,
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
    return { ranking: tournament.ranking(battle), bfEventOpenData: eventOf(kingdom) };
  },
  '/event/bf/enter': ({ kingdom, ask, game }) => ({
    fo: game.tournament.enter(kingdom, ask.worldId),
  }),
  '/event/bf/leave': ({ kingdom, game }) => ({ fo: game.tournament.leave(kingdom) }),

  // Land on which a castle can stand
  '/event/bf/building/list': ({ kingdom: { land, worldId } }) => ({
    buildings: [...land.sieges.values()]
      .filter(({ side, site }) => side === worldId && KINDS.has(site.code))
      .map(({ site }) => site.param),
  }),
};
