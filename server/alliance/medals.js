'use strict';
// The alliance's medals: leaders distribute them among the members.
const { on } = require('../state/events');
const { refuse } = require('../services/refuse');
const { ItemCode } = require('../content/codes');
const { RANKS, requireAlliance, pushToMembers } = require('../state/membership');
const { getOrCreateMedalsAndPolls } = require('./alliance_archive');
const { memberRecord } = require('./alliances');
const { hasRight, requireMember } = require('./ranks');

const GIVE_MEDALS = 11; // code of this right in the table of alliance rights (`auth`)
const HISTORY_LENGTH = 200; // length of the history
// Most medals for a player per day. Alliances saved by earlier versions may have piled up too many.
const MAX_PER_DAY = 100;

function giveMedalsFromAllianceStock(kingdom, receiver, count) {
  requireAlliance(kingdom).medals -= count;
  if (receiver.isNeighbour) receiver.medal += count;
  else receiver.give(ItemCode.alliance_medal, count);
  const { history } = getOrCreateMedalsAndPolls(kingdom);
  history.unshift({
    logDate: kingdom.game.isoNow(),
    kingdom: kingdom.world.personSummary(receiver),
    delta: count,
    after: receiver.medal,
  });
  history.splice(HISTORY_LENGTH);
}

// A leading neighbour gives each player a tenth of the medals per day, starting on the second day of
// membership.
function letNeighbourLeaderGiveDailyMedals(kingdom) {
  const { game, world, allianceId, lastDailyMedals } = kingdom;
  const day = game.dayNumber();
  if (lastDailyMedals?.day === day && lastDailyMedals.allianceId === allianceId) return;
  kingdom.lastDailyMedals = { day, allianceId };
  if (!world.leaderOf(allianceId)?.isNeighbour || lastDailyMedals?.allianceId !== allianceId) return;
  getOrCreateMedalsAndPolls(kingdom);
  const share = Math.min(MAX_PER_DAY, Math.floor(requireAlliance(kingdom).medals / 10));
  if (!share) return;
  giveMedalsFromAllianceStock(kingdom, kingdom, share);
  pushToMembers(requireAlliance(kingdom), '/alliance/medal/update', {});
}

on({ progressChanged: letNeighbourLeaderGiveDailyMedals });

module.exports = {
  '/alliance/medal/list'({ kingdom }) {
    const { members, medals } = getOrCreateMedalsAndPolls(kingdom) && requireAlliance(kingdom);
    return {
      medal: medals,
      rank: kingdom.rank,
      members: RANKS.map(rank => ({
        _id: rank,
        members: members.filter(one => one.rank === rank).map(one => memberRecord(kingdom.game, one)),
      })).filter(group => group.members.length),
    };
  },
  // Checks all amounts before any medal is given.
  '/alliance/medal/distribute'({ kingdom, ask }) {
    const alliance = getOrCreateMedalsAndPolls(kingdom) && requireAlliance(kingdom);
    const lines = ask.members.map(({ kingdomId, delta }) => ({
      person: requireMember(kingdom, kingdomId),
      delta,
    }));
    if (!hasRight(kingdom, GIVE_MEDALS)) throw refuse('not_alliance_leader');
    if (!lines.every(({ delta }) => delta >= 0)) throw refuse('invalid_amount');
    const sum = lines.reduce((all, { delta }) => all + delta, 0);
    if (sum > alliance.medals) throw refuse('not_enough_medal');
    for (const { person, delta } of lines.filter(line => line.delta))
      giveMedalsFromAllianceStock(kingdom, person, delta);
    pushToMembers(alliance, '/alliance/medal/update', {}, kingdom);
    return {};
  },
  '/alliance/medal/history': ({ kingdom }) => ({
    history: getOrCreateMedalsAndPolls(kingdom).history.map(line => ({
      ...line,
      kingdom: kingdom.world.currentPersonSummary(line.kingdom),
    })),
  }),
};
