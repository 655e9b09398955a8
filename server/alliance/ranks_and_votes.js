'use strict';
// How an alliance governs itself: ranks, votes and medals. Each rank may do what the tables say.
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');
const dice = require('../services/dice');
const { list, tongueTo } = require('../services/texts');
const { later } = require('../services/timers');
const { LEADER, own, tellMembers } = require('../state/membership');
const { member } = require('./alliances');
const { recount } = require('./joining');

const [NAME_LEADER, APPOINT, DISMISS, GIVE_MEDALS, OPEN_POLL] = [2, 5, 6, 11, 12]; // rights
const MOST_OFFICERS = 8;
const MEDAL = 10104082;
const HOUR = 3600 * 1000;
const DAY = 24 * HOUR;
const TIMES = [28800, 86400, 259200, 604800];
const SHOWN = 3 * DAY; // after its end
const POLLS = 14; // entry of the red dots

const may = ({ rank }, right) =>
  Boolean(tables.alliance_auth.find(({ auth }) => auth === right)[`rank_${rank}`]);
const fellow = (kingdom, id) => {
  const found = own(kingdom).members.find(({ _id }) => _id === id);
  if (!found) throw refuse('no_member');
  return found;
};

// --- what the alliance has decided and given; alliances of neighbours have a history from before the player came

const STORY = [
  { topic: 'voteOnPlace', began: 5 * HOUR, time: TIMES[1] },
  { topic: 'voteOnHelp', began: 30 * HOUR, time: TIMES[2] },
  { topic: 'voteOnDay', began: 26 * HOUR, time: TIMES[1], all: true },
];
function archiveOf(kingdom) {
  const alliance = own(kingdom);
  const { game } = kingdom;
  if (!alliance.archive) {
    const busy = !alliance.calm && alliance.members.some(({ isNeighbour }) => isNeighbour);
    const given = busy ? alliance.members.filter(({ isNeighbour }) => isNeighbour).slice(0, 12) : [];
    alliance.medals = (alliance.medals || 0) + (busy ? 150 : 0);
    alliance.archive = {
      history: given
        .map((one, i) => ({
          logDate: new Date(game.now() - (i + 1) * 7 * HOUR).toISOString(),
          kingdom: kingdom.world.brief(one),
          delta: Math.min(one.medal, 1 + ((i * 3) % 8)),
          after: one.medal,
        }))
        .filter(({ delta }) => delta),
      polls: busy
        ? STORY.map(({ topic, began, time, all }) => {
            const [subject, ...answers] = list(tongueTo(kingdom, given[0]), topic);
            const voters = all && kingdom.rank > 1 ? [kingdom] : [];
            return poll(game, alliance, subject, answers, time, game.now() - began, voters);
          })
        : [],
    };
  }
  return alliance.archive;
}

// --- votes

function poll(game, alliance, subject, answers, processTime, began, voters = []) {
  const end = began + processTime * 1000;
  if (end > game.now()) game.at(end, 'pollEnds', alliance);
  return {
    _id: game.newId('poll'),
    subject,
    answers,
    processTime,
    registered: new Date(began).toISOString(),
    processExpired: new Date(end).toISOString(),
    postExpired: new Date(end + SHOWN).toISOString(),
    votes: new Map(voters.map(one => [one, 0])),
    seed: began % 99991,
  };
}
// Everybody sees how many votes wait for him: a new one calls him, and one that is over no longer.
const recountPolls = ({ members }) => members.filter(({ isNeighbour }) => !isNeighbour).forEach(pollList);
later({ pollEnds: recountPolls });
const isOpen = ({ game }, { processExpired }) => Date.parse(processExpired) > game.now();

// Most neighbours vote soon, some late, and one in seven never.
function countVotes(kingdom, { answers, processTime, registered, votes, seed }) {
  own(kingdom).members.forEach((one, i) => {
    const roll = dice(seed + i * 7919);
    const never = i % 7 === 3;
    const after = processTime * ((roll(100) + 1) / 100) ** 4;
    if (
      one.isNeighbour &&
      !votes.has(one) &&
      !never &&
      Date.parse(registered) + after * 1000 <= kingdom.game.now()
    )
      votes.set(one, Math.min(roll(answers.length), roll(answers.length)));
  });
}

function pollRecord(kingdom, one) {
  countVotes(kingdom, one);
  const { _id, subject, answers, processTime, registered, processExpired, postExpired, votes } = one;
  const { _id: allianceId, members } = own(kingdom);
  const chose = i => members.filter(person => votes.get(person) === i).map(member(kingdom.game));
  return {
    _id,
    allianceId,
    status: isOpen(kingdom, one) ? 1 : 2,
    subject,
    processTime,
    registered,
    processExpired,
    postExpired,
    selectedOption: votes.get(kingdom) ?? -1,
    options: answers.map((content, i) => ({
      idx: i + 1,
      content,
      numVote: chose(i).length,
      members: chose(i),
    })),
  };
}

function pollList(kingdom) {
  const archive = archiveOf(kingdom);
  archive.polls = archive.polls.filter(({ postExpired }) => Date.parse(postExpired) > kingdom.game.now());
  kingdom.showDot(POLLS, archive.polls.filter(one => isOpen(kingdom, one) && !one.votes.has(kingdom)).length);
  return archive.polls.map(one => pollRecord(kingdom, one));
}
const pollOf = (kingdom, { pollId }) => {
  const found = archiveOf(kingdom).polls.find(({ _id }) => _id === pollId);
  if (!found) throw refuse('cant_find');
  return found;
};
const within = (text, most) => typeof text === 'string' && text.length >= 3 && text.length <= most;

module.exports = {
  remind: pollList,

  // Gives a member a rank. The leader may hand the lead over, and is an officer from then on.
  '/alliance/member/rank'({ kingdom, ask }) {
    const other = fellow(kingdom, ask.memberKingdomId);
    const { rank } = ask;
    const alliance = own(kingdom);
    const officers = alliance.members.filter(one => one.rank === 4).length;
    if (![LEADER, 4, 3, 2, 1].includes(rank)) throw refuse('cant_find');
    if (
      other === kingdom ||
      !may(kingdom, rank === LEADER ? NAME_LEADER : APPOINT) ||
      other.rank >= kingdom.rank ||
      (rank !== LEADER && rank >= kingdom.rank)
    )
      throw refuse('no_auth_for_setlevel');
    // Whoever hands the lead over becomes an officer.
    if (rank >= 4 && other.rank !== 4 && officers >= MOST_OFFICERS) throw refuse('full_rank');
    const before = other.rank;
    other.rank = rank;
    if (rank === LEADER) {
      kingdom.rank = 4;
      kingdom.world.reign.succeed();
      tellMembers(alliance, '/alliance/rank/leader', kingdom.world.brief(other));
    } else if (rank !== before)
      tellMembers(alliance, `/alliance/rank/${rank > before ? 'up' : 'down'}`, {
        kingdom: kingdom.world.brief(other),
        rank,
      });
    recount(alliance);
    return {};
  },

  // Sends a member away, and tells him, too.
  '/alliance/member/disband'({ kingdom, ask }) {
    const other = fellow(kingdom, ask.memberKingdomId);
    if (other.rank === LEADER) throw refuse('cannot_disband_leader');
    if (!may(kingdom, DISMISS) || other.rank >= kingdom.rank) throw refuse('no_auth_for_disband');
    kingdom.world.leave(other);
    tellMembers({ members: [other] }, '/alliance/member/leave', kingdom.world.brief(other));
    return {};
  },

  '/alliance/poll/list': ({ kingdom }) => ({ polls: pollList(kingdom) }),
  '/alliance/poll': ({ kingdom, ask }) => ({
    poll: pollRecord(kingdom, pollOf(kingdom, ask)),
    numMembers: own(kingdom).members.length,
  }),
  '/alliance/poll/create'({ kingdom, ask, game }) {
    const { subject, options, processTime } = ask;
    if (!may(kingdom, OPEN_POLL)) throw refuse('no_alliance_auth');
    if (!within(subject, 50)) throw refuse('invalid_poll_subject_length');
    if (!Array.isArray(options) || options.length < 2 || options.length > 4)
      throw refuse('invalid_poll_option_num');
    if (!options.every(option => within(option, 30))) throw refuse('invalid_poll_content_length');
    if (!TIMES.includes(processTime)) throw refuse('invalid_amount');
    const alliance = own(kingdom);
    archiveOf(kingdom).polls.unshift(poll(game, alliance, subject, options, processTime, game.now()));
    tellMembers(alliance, '/alliance/poll/new', {}, kingdom);
    recountPolls(alliance);
    return {};
  },
  '/alliance/poll/vote'({ kingdom, ask }) {
    const one = pollOf(kingdom, ask);
    if (one.votes.has(kingdom)) return { poll: pollRecord(kingdom, one) };
    if (!isOpen(kingdom, one)) throw refuse('poll_over');
    if (!(ask.optionIdx in one.answers)) throw refuse('cant_find');
    one.votes.set(kingdom, ask.optionIdx);
    pollList(kingdom);
    return { poll: pollRecord(kingdom, one) };
  },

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
