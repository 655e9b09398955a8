'use strict';
// Applications to join an alliance, invitations, and the neighbours' part in both: they apply, accept
// invitations, and invite players.
const dice = require('../services/dice');
const { plainName } = require('../services/names');
const { refuse } = require('../services/refuse');
const { localize, phrase, textOf } = require('../services/texts');
const { registerTimers } = require('../services/timers');
const { MINUTE } = require('../services/durations');
const mailBox = require('../social/mail_box');
const { MailType, MailModType, ReddotIdx, MemberRank, AllowType } = require('../content/codes');
const { on } = require('../state/events');
const { markNeighbourSeen } = require('../state/last_seen');
const {
  requireAlliance,
  requireAllianceWithRank,
  requirePersonInSameWorld,
  pushToMembers,
} = require('../state/membership');
const { requireAllianceById, isInvited } = require('./alliances');

// Time from a new player's first login to the invitation of a neighbour alliance
const FIRST_INVITATION = 10 * MINUTE;
const ANSWER_TIME = MINUTE; // how long neighbours take to answer
const [ACCEPTED, DECLINED] = [1, 2];
const INVITER_RANK = 2; // lowest rank that may invite
const [APPLICANTS, CANDIDATES] = [3, 8]; // How many neighbours apply to an alliance, and how many it can invite

const neighboursWithoutAlliance = ({ world }) =>
  [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
// The neighbours who apply to the alliance, and those it can invite. Once a day, new ones replace those who
// have joined an alliance or were turned down.
function neighbourApplicantsAndCandidates(kingdom, alliance = requireAlliance(kingdom)) {
  const day = kingdom.game.dayNumber();
  const { club } = alliance;
  if (!club || (club.day !== day && !kingdom.world.isFull(alliance)))
    alliance.club = { ...pickApplicantsAndCandidates(kingdom, alliance), day };
  return alliance.club;
}
function pickApplicantsAndCandidates(kingdom, alliance) {
  const { requests = [], candidates = [], day = 0 } = alliance.club || {};
  const [applicants, invitable] = [[...requests], candidates].map(list =>
    list.filter(one => !one.allianceId),
  );
  const roll = dice(alliance.members.length * 331 + alliance.tag.charCodeAt(0) + day);
  const available = alliance.calm
    ? []
    : neighboursWithoutAlliance(kingdom).filter(one => ![...applicants, ...invitable].includes(one));
  const newcomers = available.splice(
    roll(Math.max(1, available.length - APPLICANTS - CANDIDATES)),
    APPLICANTS + CANDIDATES,
  );
  return {
    requests: new Set([...applicants, ...newcomers.splice(0, APPLICANTS - applicants.length)]),
    candidates: [...invitable, ...newcomers.slice(0, CANDIDATES - invitable.length)],
  };
}
const welcomeText = ({ name, description, welcome }, { user: { language = 'en' } }) =>
  welcome ?? `${phrase(language, 'entrance', 0, name)}\n\n${localize(language, description)}`.trim();
// Letters with this alliance's invitation that the player hasn't answered
const unansweredInvitationLetters = ({ mails }, { _id }) =>
  mails.filter(({ param }) =>
    (param || []).some(
      part => part?.type === MailModType.alliance_invite && !part.status && part.alliance?._id === _id,
    ),
  );
// Whether an invitation waits for this person's answer. A player who has deleted the letter can't answer and
// can be invited again, though `isInvited` still lets him join.
const hasOpenInvitation = (person, alliance) =>
  isInvited(person, alliance) &&
  (person.isNeighbour || unansweredInvitationLetters(person, alliance).length > 0);
const recordInvitation = (person, { _id }) => {
  person.invitedBy = [...new Set([...(person.invitedBy || []), _id])];
};
const removeInvitation = (person, { _id }) => {
  person.invitedBy = (person.invitedBy || []).filter(id => id !== _id);
};
const requireInvitingAlliance = (kingdom, { allianceId }) => {
  const alliance = kingdom.world.alliances.get(allianceId);
  if (!alliance || !hasOpenInvitation(kingdom, alliance)) throw refuse('cant_find');
  return alliance;
};
// Closes the invitation: its letter shows the answer and can't be answered again.
const closeInvitation = (person, alliance, letterStatus) => {
  for (const { param } of person.isNeighbour ? [] : unansweredInvitationLetters(person, alliance))
    param.find(part => part?.type === MailModType.alliance_invite).status = letterStatus;
  removeInvitation(person, alliance);
};
const mailInvitation = (alliance, { _id: by, name: from }, person) => {
  const { _id, tag, name, flag } = alliance;
  person.sendMail(MailType.alliance_invite, { from, tag, name }, [
    { type: MailModType.alliance_invite, status: 0, by, from, alliance: { _id, tag, name, flag } },
  ]);
};
// Withdraws the invitation and deletes its letter.
const withdrawInvitation = (alliance, person) => {
  if (!isInvited(person, alliance)) return;
  removeInvitation(person, alliance);
  const letters = person.isNeighbour ? [] : unansweredInvitationLetters(person, alliance);
  if (!letters.length) return;
  mailBox.claimAndDeleteMails(person, letters);
  person.push('/mail/update', {});
};
// Adds a member and mails him the alliance's welcome text. Joining also closes an invitation, which would
// otherwise let him back in after his dismissal.
function admitAndMailWelcome(person, world, allianceId) {
  const alliance = world.joinAlliance(person, allianceId);
  closeInvitation(person, alliance, ACCEPTED);
  const leader = world.leaderOf(allianceId);
  const { _id, name, faceCode } = leader;
  const welcome = person.isNeighbour ? '' : welcomeText(alliance, person);
  const from = { _id, name, faceCode };
  if (!welcome.trim()) return alliance;
  markNeighbourSeen(leader, world.game.now());
  person.sendMail(MailType.normal, { subject: alliance.name, from, allianceId }, [], {
    from: { ...from, alliance: world.allianceSummary(alliance) },
    content: welcome,
  });
  return alliance;
}
// Admits an applicant, and tells his client, which may be waiting for it.
const admitWelcomeAndPush = (person, world, allianceId) => {
  admitAndMailWelcome(person, world, allianceId);
  if (!person.isNeighbour) person.push('/alliance/member/new', world.personSummary(person));
};
const sendLeadersInvitation = (kingdom, alliance) => {
  const leader = alliance && kingdom.world.leaderOf(alliance._id);
  if (!leader || kingdom.blocked.includes(leader._id)) return;
  markNeighbourSeen(leader, kingdom.game.now());
  recordInvitation(kingdom, alliance);
  mailInvitation(alliance, leader, kingdom);
};
// Refreshes the lists of invitations that officers may have open.
const pushInvitesChangedToMembers = (alliance, except) =>
  pushToMembers(alliance, '/alliance/invite/update', {}, except);
const candidateRecord = ({ _id, faceCode, name, power, kill = 0 }, invited = false) => ({
  _id,
  faceCode,
  name,
  power,
  kill,
  invited,
});

function listApplicantsAndUpdateDot(kingdom) {
  const { _id } = requireAlliance(kingdom);
  const players = [...kingdom.game.kingdoms.values()].filter(({ applications = [] }) =>
    applications.includes(_id),
  );
  const list = [...neighbourApplicantsAndCandidates(kingdom).requests, ...players].filter(
    one => !one.allianceId && kingdom.world.isHomeOf(one),
  );
  kingdom.showDot(ReddotIdx.alliance_request, list.length);
  return list;
}
// The red dot counts applications, but only for ranks that can accept them.
const updateApplicationDot = kingdom =>
  kingdom.rank >= MemberRank.rank_4
    ? listApplicantsAndUpdateDot(kingdom)
    : kingdom.showDot(ReddotIdx.alliance_request, 0);
const updateMembersDots = ({ members }) =>
  members.filter(({ isNeighbour }) => !isNeighbour).forEach(updateApplicationDot);
const updateMembersDotsAfterLeaving = (_, alliance) => updateMembersDots(alliance);

// Updates no red dots and sends no mail.
function removeApplication(kingdom, person) {
  neighbourApplicantsAndCandidates(kingdom).requests.delete(person);
  if (person.applications) person.applications = person.applications.filter(id => id !== kingdom.allianceId);
}
// Mails a player what an alliance has decided about him.
function mailDecision(person, { name }, ...texts) {
  if (person.isNeighbour) return;
  const [subject, content] = texts.map(key => textOf(person.user.language || 'en', key, name));
  person.sendMail(MailType.system, { subject }, [], { content });
}
function rejectApplication(person, alliance, reason = 'alliance_turned_down') {
  if (!person.applications?.includes(alliance._id)) return;
  person.applications = person.applications.filter(id => id !== alliance._id);
  mailDecision(person, alliance, 'alliance_turned_down_title', reason);
}
// Withdraws all applications of a person who has joined an alliance or left the world.
function withdrawApplications(person, { alliances }) {
  const { applications = [], allianceId } = person;
  person.applications = [];
  for (const id of [allianceId, ...applications]) if (alliances.has(id)) updateMembersDots(alliances.get(id));
}

// An alliance of neighbours invites each new player once.
registerTimers({
  inviteNewPlayer(kingdom) {
    if (kingdom.hasFirstInvitation) return;
    kingdom.hasFirstInvitation = true;
    if (!kingdom.allianceId && !kingdom.game.isQuiet)
      sendLeadersInvitation(kingdom, kingdom.world.findOpenAlliance(kingdom));
  },
});

function scheduleFirstInvitation(kingdom) {
  const { game, hasFirstInvitation } = kingdom;
  if (!hasFirstInvitation) game.schedule(game.now() + FIRST_INVITATION, 'inviteNewPlayer', kingdom);
}

function withdrawAtEmigration(kingdom, world) {
  withdrawApplications(kingdom, world);
  // Invitations count only in the world of their alliance.
  for (const alliance of world.alliances.values()) withdrawInvitation(alliance, kingdom);
}

function cancelInvitationsAndRejectApplications(alliance, world) {
  for (const person of world.playersAndNeighbours()) {
    withdrawInvitation(alliance, person);
    rejectApplication(person, alliance, 'alliance_turned_down_ended');
  }
}

on({
  gameOpened: scheduleFirstInvitation,
  allianceJoined: withdrawApplications,
  allianceLeft: updateMembersDotsAfterLeaving,
  emigrating: withdrawAtEmigration,
  allianceDissolved: cancelInvitationsAndRejectApplications,
});

registerTimers({
  admitApplicantOrRejectIfFull(kingdom, world, alliance) {
    if (!world.isHomeOf(kingdom) || !kingdom.applications?.includes(alliance._id)) return;
    if (!world.alliances.has(alliance._id)) return;
    if (world.isFull(alliance)) return void rejectApplication(kingdom, alliance);
    admitWelcomeAndPush(kingdom, world, alliance._id);
  },
  admitInvitedNeighbour(person, world, alliance) {
    if (hasOpenInvitation(person, alliance) && !person.allianceId && !world.isFull(alliance)) {
      world.joinAlliance(person, alliance._id);
      markNeighbourSeen(person, world.game.now());
    }
    removeInvitation(person, alliance);
    pushInvitesChangedToMembers(alliance);
  },
});

module.exports = {
  recordInvitation,
  updateMembersDots,
  mailDecision,
  updateDots: updateApplicationDot,

  // Joins at once when the alliance is open or has invited the player. Otherwise he applies: neighbours
  // accept after a while, players decide themselves.
  '/alliance/join'({ kingdom, ask, game }) {
    const { world } = kingdom;
    const alliance = requireAllianceById(kingdom, ask.allianceId);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (alliance.allowType === AllowType.always || isInvited(kingdom, alliance)) {
      if (world.isFull(alliance)) throw refuse('full_alliance');
      return { alliance: world.allianceRecord(admitAndMailWelcome(kingdom, world, alliance._id)) };
    }
    kingdom.applications = [...new Set([...(kingdom.applications || []), alliance._id])];
    if (world.leaderOf(alliance._id).isNeighbour)
      game.schedule(
        game.now() + ANSWER_TIME / game.fast,
        'admitApplicantOrRejectIfFull',
        kingdom,
        world,
        alliance,
      );
    else updateMembersDots(alliance);
    return {};
  },

  '/alliance/request/list'({ kingdom }) {
    requireAllianceWithRank(kingdom);
    return { requestList: listApplicantsAndUpdateDot(kingdom).map(person => candidateRecord(person)) };
  },
  '/alliance/request/accept'({ kingdom, ask }) {
    const alliance = requireAllianceWithRank(kingdom);
    const person = listApplicantsAndUpdateDot(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person)
      throw refuse(
        kingdom.world.findPersonInAnyWorld(ask.kingdomId)?.allianceId ? 'has_alliance' : 'cant_find',
      );
    if (kingdom.world.isFull(alliance)) throw refuse('full_alliance');
    removeApplication(kingdom, person);
    admitWelcomeAndPush(person, kingdom.world, alliance._id);
    return {};
  },
  '/alliance/request/deny'({ kingdom, ask }) {
    const alliance = requireAllianceWithRank(kingdom);
    const person = listApplicantsAndUpdateDot(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person) return {};
    rejectApplication(person, alliance);
    removeApplication(kingdom, person);
    updateMembersDots(alliance);
    return {};
  },

  '/alliance/invite/list'({ kingdom }) {
    const alliance = requireAlliance(kingdom);
    return {
      inviteList: neighbourApplicantsAndCandidates(kingdom)
        .candidates.filter(({ allianceId }) => !allianceId)
        .map(person => candidateRecord(person, isInvited(person, alliance))),
    };
  },
  // Finds only people without an alliance.
  '/alliance/invite/search'({ kingdom, ask }) {
    const name = plainName(ask.name).toLowerCase();
    const found = name ? kingdom.world.searchPeople(name) : [];
    const person =
      found.find(one => one.name.toLowerCase() === name) || found.find(({ allianceId }) => !allianceId);
    if (!person || person.allianceId) return {};
    return { targetKingdom: candidateRecord(person, isInvited(person, requireAlliance(kingdom))) };
  },
  '/alliance/invite'({ kingdom, ask }) {
    requireAllianceWithRank(kingdom, INVITER_RANK);
    const person = requirePersonInSameWorld(kingdom, kingdom.world.findPersonInAnyWorld(ask.kingdomId));
    if (person.allianceId) throw refuse('has_alliance');
    if (person.blocked?.includes(kingdom._id)) return {}; // The inviter mustn't learn that he is blocked.
    const alliance = requireAlliance(kingdom);
    // A neighbour can't wait until there is a place.
    if (person.isNeighbour && kingdom.world.isFull(alliance)) throw refuse('full_alliance');
    if (!person.isNeighbour && !hasOpenInvitation(person, alliance))
      mailInvitation(alliance, kingdom, person);
    recordInvitation(person, alliance);
    pushInvitesChangedToMembers(alliance, kingdom);
    // Neighbours accept unless they have joined another alliance by then.
    if (person.isNeighbour)
      kingdom.game.schedule(
        kingdom.game.now() + ANSWER_TIME / kingdom.game.fast,
        'admitInvitedNeighbour',
        person,
        kingdom.world,
        alliance,
      );
    return {};
  },
  '/alliance/invite/cancel'({ kingdom, ask }) {
    requireAllianceWithRank(kingdom, INVITER_RANK);
    const person = kingdom.world.findPersonInAnyWorld(ask.kingdomId);
    if (person) withdrawInvitation(requireAlliance(kingdom), person);
    pushInvitesChangedToMembers(requireAlliance(kingdom), kingdom);
    return {};
  },
  '/alliance/invite/accept'({ kingdom, ask }) {
    const { world } = kingdom;
    const alliance = requireInvitingAlliance(kingdom, ask);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (world.isFull(alliance)) throw refuse('full_alliance');
    return { alliance: world.allianceRecord(admitAndMailWelcome(kingdom, world, alliance._id)) };
  },
  '/alliance/invite/deny'({ kingdom, ask }) {
    const alliance = requireInvitingAlliance(kingdom, ask);
    closeInvitation(kingdom, alliance, DECLINED);
    pushInvitesChangedToMembers(alliance);
    return {};
  },

  '/alliance/welcome': ({ kingdom }) => ({ welcome: welcomeText(requireAlliance(kingdom), kingdom) }),
  '/alliance/welcome/edit'({ kingdom, ask }) {
    requireAllianceWithRank(kingdom).welcome = ask.welcome;
    return {};
  },
};
