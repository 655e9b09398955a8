'use strict';
// The medals that an alliance has won, and who got them from it.
const { refuse } = require('../services/refuse');
const { LEADER, own, tellMembers } = require('../state/membership');
const { archiveOf } = require('./alliance_archive');
const { member } = require('./alliances');
const { may, fellow } = require('./ranks');

const GIVE_MEDALS = 11; // as a right
const MEDAL = 10104082;

module.exports = {
  '/alliance/medal/list'({ kingdom }) {
    const { members, medals } = archiveOf(kingdom) && own(kingdom);
    return {
      medal: medals,
      rank: kingdom.rank,
      members: [LEADER, 4, 3, 2, 1]
        .map(rank => ({
          _id: rank,
          members: members.filter(one => one.rank === rank).map(member(kingdom.game)),
        }))
        .filter(group => group.members.length),
    };
  },
  // All or nothing
  '/alliance/medal/distribute'({ kingdom, ask, game }) {
    const archive = archiveOf(kingdom);
    const alliance = own(kingdom);
    const lines = ask.members.map(({ kingdomId, delta }) => ({
      person: fellow(kingdom, kingdomId),
      delta,
    }));
    if (!may(kingdom, GIVE_MEDALS)) throw refuse('not_alliance_leader');
    if (!lines.every(({ delta }) => delta >= 0)) throw refuse('invalid_amount');
    const sum = lines.reduce((all, { delta }) => all + delta, 0);
    if (sum > alliance.medals) throw refuse('not_enough_medal');
    alliance.medals -= sum;
    tellMembers(alliance, '/alliance/medal/update', {}, kingdom);
    for (const { person, delta } of lines.filter(line => line.delta)) {
      if (person.isNeighbour) person.medal += delta;
      else person.give(MEDAL, delta);
      archive.history.unshift({
        logDate: game.date(),
        kingdom: kingdom.world.brief(person),
        delta,
        after: person.medal,
      });
    }
    return {};
  },
  '/alliance/medal/history': ({ kingdom }) => ({ history: archiveOf(kingdom).history }),
};
