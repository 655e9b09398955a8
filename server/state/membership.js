'use strict';
// Checks of membership and rank for requests about alliances.
const { MemberRank } = require('../content/codes');
const { refuse } = require('../services/refuse');

const RANKS = Object.values(MemberRank).sort((a, b) => b - a); // the leader first

// Returns the kingdom's alliance, or refuses.
const requireAlliance = kingdom => {
  const alliance = kingdom.world.allianceOf(kingdom);
  if (!alliance) throw refuse('not_in_alliance');
  return alliance;
};
// Returns the kingdom's alliance, or refuses a member with a lower rank.
const requireAllianceWithRank = (kingdom, least = MemberRank.rank_4) => {
  const alliance = requireAlliance(kingdom);
  if (kingdom.rank < least) throw refuse('no_alliance_auth');
  return alliance;
};

// Returns the person, or refuses if he doesn't live in the kingdom's world.
const requirePersonInSameWorld = ({ world }, person) => {
  if (!person) throw refuse('no_from_kingdom');
  if (!world.isHomeOf(person)) throw refuse('lives_elsewhere');
  return person;
};

const otherPlayersInAlliance = kingdom =>
  requireAlliance(kingdom).members.filter(one => !one.isNeighbour && one !== kingdom);

// Pushes to all players in an alliance except `but`.
const pushToMembers = ({ members }, event, data, but) => {
  for (const one of members) if (!one.isNeighbour && one !== but) one.push(event, data);
};

module.exports = {
  RANKS,
  requireAlliance,
  requireAllianceWithRank,
  requirePersonInSameWorld,
  otherPlayersInAlliance,
  pushToMembers,
};
