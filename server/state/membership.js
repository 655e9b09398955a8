'use strict';
// Who may do what in an alliance.
const { MemberRank } = require('../content/codes');
const { refuse } = require('../services/refuse');

const RANKS = Object.values(MemberRank).sort((a, b) => b - a); // from the leader down

// His alliance, or the refusal of what only members can do
const requireAlliance = kingdom => {
  const alliance = kingdom.world.allianceOf(kingdom);
  if (!alliance) throw refuse('not_in_alliance');
  return alliance;
};
// Likewise for what only some ranks can do
const requireRank = (kingdom, least = MemberRank.rank_4) => {
  const alliance = requireAlliance(kingdom);
  if (kingdom.rank < least) throw refuse('no_alliance_auth');
  return alliance;
};

// Somebody in his world: nobody else can be taken in, or honoured
const requireSameWorld = ({ world }, person) => {
  if (!person) throw refuse('no_from_kingdom');
  if (!world.isHomeOf(person)) throw refuse('lives_elsewhere');
  return person;
};

// The other players in his alliance
const otherPlayers = kingdom =>
  requireAlliance(kingdom).members.filter(one => !one.isNeighbour && one !== kingdom);

// Pushes something to all players in an alliance, but for one.
const pushToMembers = ({ members }, event, data, but) => {
  for (const one of members) if (!one.isNeighbour && one !== but) one.push(event, data);
};

module.exports = {
  RANKS,
  requireAlliance,
  requireRank,
  requireSameWorld,
  otherPlayers,
  pushToMembers,
};
