'use strict';
// The alliance's polls.
const { ReddotIdx } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { localize } = require('../services/texts');
const dice = require('../services/dice');
const { registerTimers } = require('../services/timers');
const { markNeighbourSeen } = require('../state/last_seen');
const { requireAlliance, pushToMembers } = require('../state/membership');
const {
  POLL_DURATIONS,
  getOrCreateMedalsAndPolls,
  createPollRecordAndTimer,
  addNeighbourPolls,
} = require('./alliance_archive');
const { memberRecord } = require('./alliances');
const { hasRight } = require('./ranks');

const CREATE_POLL = 12; // code of this right in the table of alliance rights (`auth`)

// Updates each player's red dot, which counts open polls without his vote.
const updateMembersDots = ({ members }) =>
  members.filter(({ isNeighbour }) => !isNeighbour).forEach(listPollsAndUpdateDot);
registerTimers({ pollEnds: updateMembersDots });
const isOpen = ({ game }, { processExpired }) => Date.parse(processExpired) > game.now();

// Adds the votes of neighbours that are due. Most vote early, some late, and one in seven never.
function addNeighbourVotes(kingdom, { answers, processTime, registered, votes, seed }) {
  requireAlliance(kingdom).members.forEach((one, i) => {
    const roll = dice(seed + i * 7919);
    const neverVotes = i % 7 === 3;
    const time = Date.parse(registered) + processTime * 1000 * ((roll(100) + 1) / 100) ** 4;
    if (!one.isNeighbour || votes.has(one) || neverVotes || time > kingdom.game.now()) return;
    markNeighbourSeen(one, time);
    votes.set(one, Math.min(roll(answers.length), roll(answers.length)));
  });
}

function pollRecordWithNeighbourVotes(kingdom, one) {
  addNeighbourVotes(kingdom, one);
  const { _id, subject, answers, processTime, registered, processExpired, postExpired, votes } = one;
  const { _id: allianceId, members } = requireAlliance(kingdom);
  const inPlayersLanguage = sentence => localize(kingdom.user.language || 'en', sentence);
  const voterRecords = i =>
    members.filter(person => votes.get(person) === i).map(person => memberRecord(kingdom.game, person));
  return {
    _id,
    allianceId,
    status: isOpen(kingdom, one) ? 1 : 2,
    subject: inPlayersLanguage(subject),
    processTime,
    registered,
    processExpired,
    postExpired,
    selectedOption: votes.get(kingdom) ?? -1,
    options: answers.map((content, i) => ({
      idx: i + 1,
      content: inPlayersLanguage(content),
      numVote: voterRecords(i).length,
      members: voterRecords(i),
    })),
  };
}

function listPollsAndUpdateDot(kingdom) {
  const archive = getOrCreateMedalsAndPolls(kingdom);
  archive.polls = archive.polls.filter(({ postExpired }) => Date.parse(postExpired) > kingdom.game.now());
  const leader = kingdom.world.leaderOf(kingdom.allianceId);
  if (!archive.polls.length && leader.isNeighbour && !requireAlliance(kingdom).calm)
    addNeighbourPolls(archive, kingdom, { isBackdated: false });
  kingdom.showDot(
    ReddotIdx.alliance_poll,
    archive.polls.filter(one => isOpen(kingdom, one) && !one.votes.has(kingdom)).length,
  );
  return archive.polls.map(one => pollRecordWithNeighbourVotes(kingdom, one));
}
const requirePoll = (kingdom, { pollId }) => {
  const found = getOrCreateMedalsAndPolls(kingdom).polls.find(({ _id }) => _id === pollId);
  if (!found) throw refuse('cant_find');
  return found;
};
const hasLength = (text, least, most) =>
  typeof text === 'string' && text.length >= least && text.length <= most;

module.exports = {
  updateDots: listPollsAndUpdateDot,

  '/alliance/poll/list': ({ kingdom }) => ({ polls: listPollsAndUpdateDot(kingdom) }),
  '/alliance/poll': ({ kingdom, ask }) => ({
    poll: pollRecordWithNeighbourVotes(kingdom, requirePoll(kingdom, ask)),
    numMembers: requireAlliance(kingdom).members.length,
  }),
  '/alliance/poll/create'({ kingdom, ask, game }) {
    const { subject, options, processTime } = ask;
    if (!hasRight(kingdom, CREATE_POLL)) throw refuse('no_alliance_auth');
    if (!hasLength(subject, 3, 50)) throw refuse('invalid_poll_subject_length');
    if (!Array.isArray(options) || options.length < 2 || options.length > 4)
      throw refuse('invalid_poll_option_num');
    if (!options.every(option => hasLength(option, 3, 30))) throw refuse('invalid_poll_content_length');
    if (!POLL_DURATIONS.includes(processTime)) throw refuse('invalid_amount');
    const alliance = requireAlliance(kingdom);
    getOrCreateMedalsAndPolls(kingdom).polls.unshift(
      createPollRecordAndTimer(game, alliance, subject, options, processTime, game.now()),
    );
    pushToMembers(alliance, '/alliance/poll/new', {}, kingdom);
    updateMembersDots(alliance);
    return {};
  },
  '/alliance/poll/vote'({ kingdom, ask }) {
    const one = requirePoll(kingdom, ask);
    if (one.votes.has(kingdom)) return { poll: pollRecordWithNeighbourVotes(kingdom, one) };
    if (!isOpen(kingdom, one)) throw refuse('poll_over');
    if (!(ask.optionIdx in one.answers)) throw refuse('cant_find');
    one.votes.set(kingdom, ask.optionIdx);
    listPollsAndUpdateDot(kingdom);
    return { poll: pollRecordWithNeighbourVotes(kingdom, one) };
  },
};
