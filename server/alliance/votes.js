'use strict';
// An alliance votes: who may, asks a question, and everybody has some days for his answer.
const { ReddotIdx } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { interpret } = require('../services/texts');
const dice = require('../services/dice');
const { registerTimers } = require('../services/timers');
const { appears } = require('../state/last_seen');
const { own, tellMembers } = require('../state/membership');
const { POLL_DURATIONS, archiveOf, createPoll, createNeighbourPolls } = require('./alliance_archive');
const { memberRecord } = require('./alliances');
const { hasRight } = require('./ranks');

const OPEN_POLL = 12; // as a right

// Everybody sees how many votes wait for him: a new one calls him, and one that is over no longer.
const recountPolls = ({ members }) => members.filter(({ isNeighbour }) => !isNeighbour).forEach(pollList);
registerTimers({ pollEnds: recountPolls });
const isOpen = ({ game }, { processExpired }) => Date.parse(processExpired) > game.now();

// Most neighbours vote soon, some late, and one in seven never.
function countVotes(kingdom, { answers, processTime, registered, votes, seed }) {
  own(kingdom).members.forEach((one, i) => {
    const roll = dice(seed + i * 7919);
    const never = i % 7 === 3;
    const time = Date.parse(registered) + processTime * 1000 * ((roll(100) + 1) / 100) ** 4;
    if (!one.isNeighbour || votes.has(one) || never || time > kingdom.game.now()) return;
    appears(one, time);
    votes.set(one, Math.min(roll(answers.length), roll(answers.length)));
  });
}

function pollRecord(kingdom, one) {
  countVotes(kingdom, one);
  const { _id, subject, answers, processTime, registered, processExpired, postExpired, votes } = one;
  const { _id: allianceId, members } = own(kingdom);
  const read = sentence => interpret(kingdom.user.tongue || 'en', sentence);
  const chose = i => members.filter(person => votes.get(person) === i).map(memberRecord(kingdom.game));
  return {
    _id,
    allianceId,
    status: isOpen(kingdom, one) ? 1 : 2,
    subject: read(subject),
    processTime,
    registered,
    processExpired,
    postExpired,
    selectedOption: votes.get(kingdom) ?? -1,
    options: answers.map((content, i) => ({
      idx: i + 1,
      content: read(content),
      numVote: chose(i).length,
      members: chose(i),
    })),
  };
}

function pollList(kingdom) {
  const archive = archiveOf(kingdom);
  archive.polls = archive.polls.filter(({ postExpired }) => Date.parse(postExpired) > kingdom.game.now());
  const leader = kingdom.world.lead(kingdom.allianceId);
  if (!archive.polls.length && leader.isNeighbour && !own(kingdom).calm)
    archive.polls = createNeighbourPolls(kingdom, true);
  kingdom.showDot(
    ReddotIdx.alliance_poll,
    archive.polls.filter(one => isOpen(kingdom, one) && !one.votes.has(kingdom)).length,
  );
  return archive.polls.map(one => pollRecord(kingdom, one));
}
const pollOf = (kingdom, { pollId }) => {
  const found = archiveOf(kingdom).polls.find(({ _id }) => _id === pollId);
  if (!found) throw refuse('cant_find');
  return found;
};
const within = (text, most) => typeof text === 'string' && text.length >= 3 && text.length <= most;

module.exports = {
  updateDots: pollList,

  '/alliance/poll/list': ({ kingdom }) => ({ polls: pollList(kingdom) }),
  '/alliance/poll': ({ kingdom, ask }) => ({
    poll: pollRecord(kingdom, pollOf(kingdom, ask)),
    numMembers: own(kingdom).members.length,
  }),
  '/alliance/poll/create'({ kingdom, ask, game }) {
    const { subject, options, processTime } = ask;
    if (!hasRight(kingdom, OPEN_POLL)) throw refuse('no_alliance_auth');
    if (!within(subject, 50)) throw refuse('invalid_poll_subject_length');
    if (!Array.isArray(options) || options.length < 2 || options.length > 4)
      throw refuse('invalid_poll_option_num');
    if (!options.every(option => within(option, 30))) throw refuse('invalid_poll_content_length');
    if (!POLL_DURATIONS.includes(processTime)) throw refuse('invalid_amount');
    const alliance = own(kingdom);
    archiveOf(kingdom).polls.unshift(createPoll(game, alliance, subject, options, processTime, game.now()));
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
};
