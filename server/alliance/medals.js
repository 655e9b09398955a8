'use strict';
// The medals that an alliance has won, and who got them from it.
const { on } = require('../state/news');
const { refuse } = require('../services/refuse');
const { ItemCode } = require('../content/codes');
const { RANKS, own, tellMembers } = require('../state/membership');
const { archiveOf } = require('./alliance_archive');
const { memberRecord } = require('./alliances');
const { may, fellow } = require('./ranks');

const GIVE_MEDALS = 11; // as a right
const LINES = 200; // of the history
const MOST = 100; // that a player gets in a day, also where earlier versions have heaped them up

function hand(kingdom, person, delta) {
  own(kingdom).medals -= delta;
  if (person.isNeighbour) person.medal += delta;
  else person.give(ItemCode.alliance_medal, delta);
  const { history } = archiveOf(kingdom);
  history.unshift({
    logDate: kingdom.game.date(),
    kingdom: kingdom.world.brief(person),
    delta,
    after: person.medal,
  });
  history.splice(LINES);
}

// Neighbours who lead give every player a tenth of the medals each day, from his second one on.
function honour(kingdom) {
  const { game, world, allianceId, honoured } = kingdom;
  const day = game.today();
  if (honoured?.day === day && honoured.allianceId === allianceId) return;
  kingdom.honoured = { day, allianceId };
  if (!world.lead(allianceId)?.isNeighbour || honoured?.allianceId !== allianceId) return;
  archiveOf(kingdom);
  const share = Math.min(MOST, Math.floor(own(kingdom).medals / 10));
  if (!share) return;
  hand(kingdom, kingdom, share);
  tellMembers(own(kingdom), '/alliance/medal/update', {});
}

on({ progress: honour });

module.exports = {
  '/alliance/medal/list'({ kingdom }) {
    const { members, medals } = archiveOf(kingdom) && own(kingdom);
    return {
      medal: medals,
      rank: kingdom.rank,
      members: RANKS.map(rank => ({
        _id: rank,
        members: members.filter(one => one.rank === rank).map(memberRecord(kingdom.game)),
      })).filter(group => group.members.length),
    };
  },
  // All or nothing
  '/alliance/medal/distribute'({ kingdom, ask }) {
    const alliance = archiveOf(kingdom) && own(kingdom);
    const lines = ask.members.map(({ kingdomId, delta }) => ({
      person: fellow(kingdom, kingdomId),
      delta,
    }));
    if (!may(kingdom, GIVE_MEDALS)) throw refuse('not_alliance_leader');
    if (!lines.every(({ delta }) => delta >= 0)) throw refuse('invalid_amount');
    const sum = lines.reduce((all, { delta }) => all + delta, 0);
    if (sum > alliance.medals) throw refuse('not_enough_medal');
    for (const { person, delta } of lines.filter(line => line.delta)) hand(kingdom, person, delta);
    tellMembers(alliance, '/alliance/medal/update', {}, kingdom);
    return {};
  },
  '/alliance/medal/history': ({ kingdom }) => ({
    history: archiveOf(kingdom).history.map(line => ({
      ...line,
      kingdom: kingdom.world.asNow(line.kingdom),
    })),
  }),
};
