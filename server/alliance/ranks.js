'use strict';
// Ranks of members, and the rights that the tables give to each rank: among them promotion and dismissal.
const { MemberRank } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');
const { RANKS, requireAlliance, pushToMembers } = require('../state/membership');
const { updateMembersDots, mailDecision } = require('./joining');

const [CHANGE_LEADER, PROMOTE, DISMISS] = [2, 5, 6]; // values of `auth` in the table
const MAX_OFFICERS = 8;

const hasRight = ({ rank }, right) =>
  Boolean(tables.alliance_auth.find(({ auth }) => auth === right)[`rank_${rank}`]);
const requireMember = (kingdom, id) => {
  const found = requireAlliance(kingdom).members.find(({ _id }) => _id === id);
  if (!found) throw refuse('no_member');
  return found;
};

module.exports = {
  hasRight,
  requireMember,

  // Changes a member's rank. A leader who promotes another one to leader becomes an officer.
  '/alliance/member/rank'({ kingdom, ask }) {
    const other = requireMember(kingdom, ask.memberKingdomId);
    const { rank } = ask;
    const alliance = requireAlliance(kingdom);
    const officers = alliance.members.filter(one => one.rank === MemberRank.rank_4).length;
    if (!RANKS.includes(rank)) throw refuse('cant_find');
    if (
      other === kingdom ||
      !hasRight(kingdom, rank === MemberRank.rank_leader ? CHANGE_LEADER : PROMOTE) ||
      other.rank >= kingdom.rank ||
      (rank !== MemberRank.rank_leader && rank >= kingdom.rank)
    )
      throw refuse('no_auth_for_setlevel');
    // Counts the new officers: the former leader needs a place, too.
    if (rank >= MemberRank.rank_4 && other.rank !== MemberRank.rank_4 && officers >= MAX_OFFICERS)
      throw refuse('full_rank');
    const before = other.rank;
    other.rank = rank;
    if (rank === MemberRank.rank_leader) {
      kingdom.rank = MemberRank.rank_4;
      kingdom.world.reign.updateKingAndTitles();
      pushToMembers(alliance, '/alliance/rank/leader', kingdom.world.personSummary(other));
    } else if (rank !== before)
      pushToMembers(alliance, `/alliance/rank/${rank > before ? 'up' : 'down'}`, {
        kingdom: kingdom.world.personSummary(other),
        rank,
      });
    updateMembersDots(alliance);
    return {};
  },

  // Dismisses a member and informs him.
  '/alliance/member/disband'({ kingdom, ask }) {
    const other = requireMember(kingdom, ask.memberKingdomId);
    if (other.rank === MemberRank.rank_leader) throw refuse('cannot_disband_leader');
    if (!hasRight(kingdom, DISMISS) || other.rank >= kingdom.rank) throw refuse('no_auth_for_disband');
    const alliance = requireAlliance(kingdom);
    kingdom.world.leaveAlliance(other);
    mailDecision(other, alliance, 'alliance_sent_away_title', 'alliance_sent_away');
    pushToMembers({ members: [other] }, '/alliance/member/leave', kingdom.world.personSummary(other));
    return {};
  },
};
