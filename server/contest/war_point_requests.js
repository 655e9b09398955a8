'use strict';
// Requests about rankings and chests of the war between continents. war_events.js has its events.
const { refuse } = require('../services/refuse');
const {
  SEASON,
  rankingReply,
  rankContinents,
  rankPeople,
  worldsAndLeague,
  eventCodeOf,
  rankings,
  warOf,
} = require('./war_points');
const { claimChest } = require('./war_prizes');

function requireWar(kingdom) {
  const war = warOf(kingdom);
  if (!war) throw refuse('no_event');
  return war;
}

module.exports = {
  '/event/cvc/ranking'({ kingdom, ask, game }) {
    const war = requireWar(kingdom);
    const mast = eventCodeOf(ask.eventId);
    const lines = rankings[mast];
    const { cvcPeriod } = ask;
    if (!lines || cvcPeriod > SEASON) throw refuse('no_event');
    return {
      ...worldsAndLeague(war),
      cvcPeriod,
      ...rankingReply(kingdom, lines(game, war, cvcPeriod), mast),
    };
  },
  '/event/cvc/ranking/continent'({ kingdom, ask, game }) {
    const war = requireWar(kingdom);
    if (!war.worlds.includes(ask.worldId)) throw refuse('cant_find');
    const { rank } = rankContinents(game, war).find(({ worldId }) => worldId === ask.worldId);
    return {
      ...worldsAndLeague(war),
      rank,
      ...rankingReply(kingdom, rankPeople(game, war, SEASON, [ask.worldId])),
    };
  },
  '/event/claim/cvc/point/reward': ({ kingdom, ask }) => claimChest(kingdom, ask),
};
