'use strict';
// Requests about the tournament of the continents: battles, rankings, and moving to a battlefield and back.
const { SITE_KINDS } = require('./battlefields');
const { refuse } = require('../services/refuse');
const { isoDate } = require('../services/dates');

// Event record with the times of the tournament, or of one of its battles
function eventRecord({ game, bf }, battle) {
  const { begins, ends, battles } = game.tournament;
  const { started, ended } = battle || { started: begins, ended: ends };
  return {
    _id: `tournament${begins}`,
    isOpen: game.now() < ended,
    isOnline: battles.has(bf.worldId),
    startDate: isoDate(started),
    endDate: isoDate(ended),
    time: (ended - started) / 1000,
    alarm: false,
  };
}

module.exports = {
  '/event/bf/dashboard'({ kingdom, game: { tournament } }) {
    const fixtures = [...tournament.battles.values()].map(battle => ({
      bfWorldId: battle.id,
      round: battle.round,
      started: isoDate(battle.started),
      ended: isoDate(battle.ended),
      worlds: tournament.continentsOfBattle(battle),
      result: tournament.resultIfEnded(battle),
    }));
    return { dashboard: { fixtures }, bfEventOpenData: eventRecord(kingdom) };
  },
  '/event/bf/ranking'({ kingdom, ask, game: { tournament } }) {
    const battle = tournament.battles.get(ask.bfWorldId);
    if (!battle) throw refuse('cant_find');
    return { ranking: tournament.sidePointsRecords(battle), bfEventOpenData: eventRecord(kingdom, battle) };
  },
  '/event/bf/enter': ({ kingdom, ask, game }) => ({
    fo: game.tournament.enterBattlefield(kingdom, ask.worldId),
  }),
  '/event/bf/leave': ({ kingdom, game }) => ({ fo: game.tournament.leaveBattlefield(kingdom) }),

  // Sites of the player's side, next to which he can place his castle
  '/event/bf/building/list': ({ kingdom: { land, worldId } }) => ({
    buildings: [...land.sieges.values()]
      .filter(({ side, site }) => side === worldId && SITE_KINDS.has(site.code))
      .map(({ site }) => site.param),
  }),
};
