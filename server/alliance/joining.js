'use strict';
// How people find an alliance: they apply, are invited, or just come in. The neighbours want to join, and
// think about invitations, on their own.
const dice = require('../services/dice');
const { plainName } = require('../services/names');
const { refuse } = require('../services/refuse');
const { interpret, speak, word } = require('../services/texts');
const { registerTimers } = require('../services/timers');
const { MINUTE } = require('../services/durations');
const mailBox = require('../social/mail_box');
const { MailType, MailModType, ReddotIdx, MemberRank, AllowType } = require('../content/codes');
const { on } = require('../state/news');
const { appears } = require('../state/last_seen');
const { own, leads, compatriot, tellMembers } = require('../state/membership');
const { requireAllianceById, isInvited } = require('./alliances');

const CALL = 10 * MINUTE; // after his first login
const ANSWER = MINUTE; // until a kingdom has thought about it
const [ACCEPTED, DECLINED] = [1, 2];
const INVITER = 2; // the least rank that may invite whom it meets
const [HOPEFUL, KNOWN] = [3, 8]; // neighbours who apply at once, and whom one can invite

const loners = ({ world }) => [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
// Who would like to join an alliance, and whom its members know. Each day others take the places of those who have
// found one, or were turned down.
function clubOf(kingdom, alliance = own(kingdom)) {
  const day = kingdom.game.today();
  const { club } = alliance;
  if (!club || (club.day !== day && !kingdom.world.isFull(alliance)))
    alliance.club = { ...makeClub(kingdom, alliance), day };
  return alliance.club;
}
function makeClub(kingdom, alliance) {
  const { requests = [], candidates = [], day = 0 } = alliance.club || {};
  const [hopeful, known] = [[...requests], candidates].map(list => list.filter(one => !one.allianceId));
  const roll = dice(alliance.members.length * 331 + alliance.tag.charCodeAt(0) + day);
  const free = alliance.calm ? [] : loners(kingdom).filter(one => ![...hopeful, ...known].includes(one));
  const others = free.splice(roll(Math.max(1, free.length - HOPEFUL - KNOWN)), HOPEFUL + KNOWN);
  return {
    requests: new Set([...hopeful, ...others.splice(0, HOPEFUL - hopeful.length)]),
    candidates: [...known, ...others.slice(0, KNOWN - known.length)],
  };
}
const welcomeOf = ({ name, description, welcome }, { user: { tongue = 'en' } }) =>
  welcome ?? `${speak(tongue, 'entrance', 0, name)}\n\n${interpret(tongue, description)}`.trim();
// A player's letters in which this alliance waits for an answer
const openLetters = ({ mails }, { _id }) =>
  mails.filter(({ param }) =>
    (param || []).some(
      part => part?.type === MailModType.alliance_invite && !part.status && part.alliance?._id === _id,
    ),
  );
// Whether an alliance has invited this person, and waits for an answer. A player who deletes the letter has
// none to give, and can be sent another one; until it is taken back he is welcome all the same, and
// whoever invited him sees that.
const hasOpenInvitation = (person, alliance) =>
  isInvited(person, alliance) && (person.isNeighbour || openLetters(person, alliance).length > 0);
const awaits = (person, { _id }) => {
  person.invitedBy = [...new Set([...(person.invitedBy || []), _id])];
};
const forget = (person, { _id }) => {
  person.invitedBy = (person.invitedBy || []).filter(id => id !== _id);
};
const invitation = (kingdom, { allianceId }) => {
  const alliance = kingdom.world.alliances.get(allianceId);
  if (!alliance || !hasOpenInvitation(kingdom, alliance)) throw refuse('cant_find');
  return alliance;
};
// This alliance waits no longer: its letter shows the answer, and can't be answered again.
const answer = (person, alliance, status) => {
  for (const { param } of person.isNeighbour ? [] : openLetters(person, alliance))
    param.find(part => part?.type === MailModType.alliance_invite).status = status;
  forget(person, alliance);
};
const invite = (alliance, { _id: by, name: from }, person) => {
  const { _id, tag, name, flag } = alliance;
  person.mail(MailType.alliance_invite, { from, tag, name }, [
    { type: MailModType.alliance_invite, status: 0, by, from, alliance: { _id, tag, name, flag } },
  ]);
};
// Taken back, it can't be answered any more: its letter goes, too.
const takeBack = (alliance, person) => {
  if (!isInvited(person, alliance)) return;
  forget(person, alliance);
  const letters = person.isNeighbour ? [] : openLetters(person, alliance);
  if (!letters.length) return;
  mailBox.remove(person, letters);
  person.push('/mail/update', {});
};
// A new member reads the welcome of his alliance in a letter of its leader. An invitation that he didn't
// need doesn't bring him back when he was sent away.
function admit(person, world, allianceId) {
  const alliance = world.join(person, allianceId);
  answer(person, alliance, ACCEPTED);
  const leader = world.lead(allianceId);
  const { _id, name, faceCode } = leader;
  const welcome = person.isNeighbour ? '' : welcomeOf(alliance, person);
  const from = { _id, name, faceCode };
  if (!welcome.trim()) return alliance;
  appears(leader, world.game.now());
  person.mail(MailType.normal, { subject: alliance.name, from, allianceId }, [], {
    from: { ...from, alliance: world.banner(alliance) },
    content: welcome,
  });
  return alliance;
}
// Who has waited for the answer hears at once that he is in.
const letIn = (person, world, allianceId) => {
  admit(person, world, allianceId);
  if (!person.isNeighbour) person.push('/alliance/member/new', world.brief(person));
};
// An alliance of neighbours invites the player.
const callIn = (kingdom, alliance) => {
  const leader = alliance && kingdom.world.lead(alliance._id);
  if (!leader || kingdom.blocked.includes(leader._id)) return;
  appears(leader, kingdom.game.now());
  awaits(kingdom, alliance);
  invite(alliance, leader, kingdom);
};
// Officers may be looking at whom the others invite, and who declines.
const tellInvited = (alliance, but) => tellMembers(alliance, '/alliance/invite/update', {}, but);
const candidate = ({ _id, faceCode, name, power, kill = 0 }, invited = false) => ({
  _id,
  faceCode,
  name,
  power,
  kill,
  invited,
});

function waiting(kingdom) {
  const { _id } = own(kingdom);
  const players = [...kingdom.game.kingdoms.values()].filter(({ asked = [] }) => asked.includes(_id));
  const list = [...clubOf(kingdom).requests, ...players].filter(
    one => !one.allianceId && kingdom.world.isHomeOf(one),
  );
  kingdom.showDot(ReddotIdx.alliance_request, list.length);
  return list;
}
// Only those who can let somebody in see how many wait.
const showWaiting = kingdom =>
  kingdom.rank >= MemberRank.rank_4 ? waiting(kingdom) : kingdom.showDot(ReddotIdx.alliance_request, 0);
const recount = ({ members }) => members.filter(({ isNeighbour }) => !isNeighbour).forEach(showWaiting);

// The alliance has answered a player's application: it is no longer open.
function settle(kingdom, person) {
  clubOf(kingdom).requests.delete(person);
  if (person.asked) person.asked = person.asked.filter(id => id !== kingdom.allianceId);
}
// A player reads what an alliance has decided about him, also when he was away.
function tellDecision(person, { name }, ...texts) {
  if (person.isNeighbour) return;
  const [subject, content] = texts.map(key => word(person.user.tongue || 'en', key, name));
  person.mail(MailType.system, { subject }, [], { content });
}
// Whoever hoped to come in reads that he can't.
function turnDown(person, alliance, reason = 'alliance_turned_down') {
  if (!person.asked?.includes(alliance._id)) return;
  person.asked = person.asked.filter(id => id !== alliance._id);
  tellDecision(person, alliance, 'alliance_turned_down_title', reason);
}
// He waits for nobody's answer any more: he has found an alliance, or is gone.
function hopesNoMore(person, { alliances }) {
  const { asked = [], allianceId } = person;
  person.asked = [];
  for (const id of [allianceId, ...asked]) if (alliances.has(id)) recount(alliances.get(id));
}

// An alliance of neighbours calls a new lord, once, however often he comes.
registerTimers({
  allianceCalls(kingdom) {
    if (kingdom.isCalled) return;
    kingdom.isCalled = true;
    if (!kingdom.allianceId && !kingdom.game.isQuiet) callIn(kingdom, kingdom.world.openAlliance(kingdom));
  },
});

on({
  enters(kingdom) {
    const { game, isCalled } = kingdom;
    if (!isCalled) game.schedule(game.now() + CALL, 'allianceCalls', kingdom);
  },
  joined: hopesNoMore,
  left: (person, alliance) => recount(alliance),
  emigrates(kingdom, world) {
    hopesNoMore(kingdom, world);
    for (const alliance of world.alliances.values()) takeBack(alliance, kingdom); // they stay behind
  },
  // Nobody can come in any more.
  dissolved(alliance, world) {
    for (const person of world.people()) {
      takeBack(alliance, person);
      turnDown(person, alliance, 'alliance_turned_down_ended');
    }
  },
});

registerTimers({
  neighboursAgree(kingdom, world, alliance) {
    if (!world.isHomeOf(kingdom) || !kingdom.asked?.includes(alliance._id)) return;
    if (!world.alliances.has(alliance._id)) return;
    if (world.isFull(alliance)) return void turnDown(kingdom, alliance);
    letIn(kingdom, world, alliance._id);
  },
  neighbourAnswers(person, world, alliance) {
    if (hasOpenInvitation(person, alliance) && !person.allianceId && !world.isFull(alliance)) {
      world.join(person, alliance._id);
      appears(person, world.game.now());
    }
    forget(person, alliance);
    tellInvited(alliance);
  },
});

module.exports = {
  awaits,
  recount,
  tellDecision,
  remind: showWaiting,

  // Some alliances take everybody at once, and all take whom they have invited. Else neighbours think about
  // it for a while, or players decide.
  '/alliance/join'({ kingdom, ask, game }) {
    const { world } = kingdom;
    const alliance = requireAllianceById(kingdom, ask.allianceId);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (alliance.allowType === AllowType.always || isInvited(kingdom, alliance)) {
      if (world.isFull(alliance)) throw refuse('full_alliance');
      return { alliance: world.record(admit(kingdom, world, alliance._id)) };
    }
    kingdom.asked = [...new Set([...(kingdom.asked || []), alliance._id])];
    if (world.lead(alliance._id).isNeighbour)
      game.schedule(game.now() + ANSWER / game.fast, 'neighboursAgree', kingdom, world, alliance);
    else recount(alliance);
    return {};
  },

  '/alliance/request/list'({ kingdom }) {
    leads(kingdom);
    return { requestList: waiting(kingdom).map(person => candidate(person)) };
  },
  '/alliance/request/accept'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const person = waiting(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person) throw refuse(kingdom.world.person(ask.kingdomId)?.allianceId ? 'has_alliance' : 'cant_find');
    if (kingdom.world.isFull(alliance)) throw refuse('full_alliance');
    settle(kingdom, person);
    letIn(person, kingdom.world, alliance._id);
    return {};
  },
  '/alliance/request/deny'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const person = waiting(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person) return {};
    turnDown(person, alliance);
    settle(kingdom, person);
    recount(alliance);
    return {};
  },

  '/alliance/invite/list'({ kingdom }) {
    const alliance = own(kingdom);
    return {
      inviteList: clubOf(kingdom)
        .candidates.filter(({ allianceId }) => !allianceId)
        .map(person => candidate(person, isInvited(person, alliance))),
    };
  },
  // Only who could come is shown.
  '/alliance/invite/search'({ kingdom, ask }) {
    const name = plainName(ask.name).toLowerCase();
    const found = name ? kingdom.world.find(name) : [];
    const person =
      found.find(one => one.name.toLowerCase() === name) || found.find(({ allianceId }) => !allianceId);
    if (!person || person.allianceId) return {};
    return { targetKingdom: candidate(person, isInvited(person, own(kingdom))) };
  },
  '/alliance/invite'({ kingdom, ask }) {
    leads(kingdom, INVITER);
    const person = compatriot(kingdom, kingdom.world.person(ask.kingdomId));
    if (person.allianceId) throw refuse('has_alliance');
    if (person.blocked?.includes(kingdom._id)) return {}; // in vain, as all that he writes to him
    const alliance = own(kingdom);
    if (person.isNeighbour && kingdom.world.isFull(alliance)) throw refuse('full_alliance'); // he answers at once
    if (!person.isNeighbour && !hasOpenInvitation(person, alliance)) invite(alliance, kingdom, person);
    awaits(person, alliance);
    tellInvited(alliance, kingdom);
    // Whoever is still alone by then comes.
    if (person.isNeighbour)
      kingdom.game.schedule(
        kingdom.game.now() + ANSWER / kingdom.game.fast,
        'neighbourAnswers',
        person,
        kingdom.world,
        alliance,
      );
    return {};
  },
  '/alliance/invite/cancel'({ kingdom, ask }) {
    leads(kingdom, INVITER);
    const person = kingdom.world.person(ask.kingdomId);
    if (person) takeBack(own(kingdom), person);
    tellInvited(own(kingdom), kingdom);
    return {};
  },
  // Players find the invitation in their mail.
  '/alliance/invite/accept'({ kingdom, ask }) {
    const { world } = kingdom;
    const alliance = invitation(kingdom, ask);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (world.isFull(alliance)) throw refuse('full_alliance');
    return { alliance: world.record(admit(kingdom, world, alliance._id)) };
  },
  '/alliance/invite/deny'({ kingdom, ask }) {
    const alliance = invitation(kingdom, ask);
    answer(kingdom, alliance, DECLINED);
    tellInvited(alliance);
    return {};
  },

  '/alliance/welcome': ({ kingdom }) => ({ welcome: welcomeOf(own(kingdom), kingdom) }),
  '/alliance/welcome/edit'({ kingdom, ask }) {
    leads(kingdom).welcome = ask.welcome;
    return {};
  },
};
