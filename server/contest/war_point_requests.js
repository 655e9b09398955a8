'use strict';
// Rankings and chests of the war between continents. Its events stand in war_events.js.
const { refuse } = require('../services/refuse');
const {
  SEASON,
  rankingReply,
  rankContinents,
  rankPeople,
  warRecord,
  eventCodeOf,
  rankings,
  warOf,
} = require('./war_points');
const { claim } = require('./war_prizes');

function running(kingdom) {
  const war = warOf(kingdom);
  if (!war) throw refuse('no_event');
  return war;
}

module.exports = {
  '/event/cvc/ranking'({ kingdom, ask, game }) {
    const war = running(kingdom);
    const mast = eventCodeOf(ask.eventId);
    const lines = rankings[mast];
    const { cvcPeriod } = ask;
    if (!lines || cvcPeriod > SEASON) throw refuse('no_event');
    return { ...warRecord(war), cvcPeriod, ...rankingReply(kingdom, lines(game, war, cvcPeriod), mast) };
  },
  '/event/cvc/ranking/continent'({ kingdom, ask, game }) {
    const war = running(kingdom);
    if (!war.worlds.includes(ask.worldId)) throw refuse('cant_find');
    const { rank } = rankContinents(game, war).find(({ worldId }) => worldId === ask.worldId);
    return {
      ...warRecord(war),
      rank,
      ...rankingReply(kingdom, rankPeople(game, war, SEASON, [ask.worldId])),
    };
  },
  '/event/claim/cvc/point/reward': ({ kingdom, ask }) => claim(kingdom, ask),
};
