'use strict';
// Ranks in an alliance: each may do what the tables say, also to give others theirs, or to send them away.
const { MemberRank } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');
const { RANKS, own, tellMembers } = require('../state/membership');
const { updateAllDots, mailDecision } = require('./joining');

const [NAME_LEADER, APPOINT, DISMISS] = [2, 5, 6]; // rights
const MOST_OFFICERS = 8;

const may = ({ rank }, right) =>
  Boolean(tables.alliance_auth.find(({ auth }) => auth === right)[`rank_${rank}`]);
const fellow = (kingdom, id) => {
  const found = own(kingdom).members.find(({ _id }) => _id === id);
  if (!found) throw refuse('no_member');
  return found;
};

module.exports = {
  may,
  fellow,

  // Gives a member a rank. The leader may hand the lead over, and is an officer from then on.
  '/alliance/member/rank'({ kingdom, ask }) {
    const other = fellow(kingdom, ask.memberKingdomId);
    const { rank } = ask;
    const alliance = own(kingdom);
    const officers = alliance.members.filter(one => one.rank === MemberRank.rank_4).length;
    if (!RANKS.includes(rank)) throw refuse('cant_find');
    if (
      other === kingdom ||
      !may(kingdom, rank === MemberRank.rank_leader ? NAME_LEADER : APPOINT) ||
      other.rank >= kingdom.rank ||
      (rank !== MemberRank.rank_leader && rank >= kingdom.rank)
    )
      throw refuse('no_auth_for_setlevel');
    // Whoever hands the lead over becomes an officer.
    if (rank >= MemberRank.rank_4 && other.rank !== MemberRank.rank_4 && officers >= MOST_OFFICERS)
      throw refuse('full_rank');
    const before = other.rank;
    other.rank = rank;
    if (rank === MemberRank.rank_leader) {
      kingdom.rank = MemberRank.rank_4;
      kingdom.world.reign.succeed();
      tellMembers(alliance, '/alliance/rank/leader', kingdom.world.brief(other));
    } else if (rank !== before)
      tellMembers(alliance, `/alliance/rank/${rank > before ? 'up' : 'down'}`, {
        kingdom: kingdom.world.brief(other),
        rank,
      });
    updateAllDots(alliance);
    return {};
  },

  // Sends a member away, and tells him, too.
  '/alliance/member/disband'({ kingdom, ask }) {
    const other = fellow(kingdom, ask.memberKingdomId);
    if (other.rank === MemberRank.rank_leader) throw refuse('cannot_disband_leader');
    if (!may(kingdom, DISMISS) || other.rank >= kingdom.rank) throw refuse('no_auth_for_disband');
    const alliance = own(kingdom);
    kingdom.world.leave(other);
    mailDecision(other, alliance, 'alliance_sent_away_title', 'alliance_sent_away');
    tellMembers({ members: [other] }, '/alliance/member/leave', kingdom.world.brief(other));
    return {};
  },
};
