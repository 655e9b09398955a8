'use strict';
// Polls and medal history of an alliance. An alliance of neighbours starts with some of both, as if it had
// been active before the player joined.
const { phraseCount } = require('../services/texts');
const { requireAlliance } = require('../state/membership');
const { HOUR, DAY } = require('../services/durations');

const POLL_DURATIONS = [28800, 86400, 259200, 604800]; // seconds
const RESULT_SHOWN = 3 * DAY; // a closed poll stays in the list for this time
const NEIGHBOUR_POLLS = [
  { topic: 'voteOnPlace', age: 5 * HOUR, time: POLL_DURATIONS[1] },
  { topic: 'voteOnHelp', age: 30 * HOUR, time: POLL_DURATIONS[2] },
  { topic: 'voteOnDay', age: 26 * HOUR, time: POLL_DURATIONS[1], votedByPlayer: true },
];

// Adds the polls that neighbours start. Backdated ones make the alliance look as if it had been active before the
// player joined. The texts are stored by their keys, so that each member reads them in his own language.
function addNeighbourPolls(archive, kingdom, { isBackdated }) {
  const { game } = kingdom;
  for (const { topic, age, time, votedByPlayer } of NEIGHBOUR_POLLS) {
    const [subject, ...answers] = Array.from({ length: phraseCount(topic) }, (_, i) => ['speak', topic, i]);
    const voters = votedByPlayer && isBackdated && kingdom.rank > 1 ? [kingdom] : [];
    archive.polls.push(
      createPollRecordAndTimer(
        game,
        requireAlliance(kingdom),
        subject,
        answers,
        time,
        game.now() - (isBackdated ? age : 0),
        voters,
      ),
    );
  }
}

function getOrCreateMedalsAndPolls(kingdom) {
  const alliance = requireAlliance(kingdom);
  const { game } = kingdom;
  if (!alliance.archive) {
    const isEstablished =
      !alliance.calm && !alliance.isNew && alliance.members.some(({ isNeighbour }) => isNeighbour);
    const receivers = isEstablished
      ? alliance.members.filter(({ isNeighbour }) => isNeighbour).slice(0, 12)
      : [];
    alliance.medals = (alliance.medals || 0) + (isEstablished ? 150 : 0);
    alliance.archive = {
      history: receivers
        .map((one, i) => ({
          logDate: new Date(game.now() - (i + 1) * 7 * HOUR).toISOString(),
          kingdom: kingdom.world.personSummary(one),
          delta: Math.min(one.medal, 1 + ((i * 3) % 8)),
          after: one.medal,
        }))
        .filter(({ delta }) => delta),
      polls: [],
    };
    if (isEstablished) addNeighbourPolls(alliance.archive, kingdom, { isBackdated: true });
  }
  return alliance.archive;
}

function createPollRecordAndTimer(game, alliance, subject, answers, processTime, began, voters = []) {
  const end = began + processTime * 1000;
  if (end > game.now()) game.schedule(end, 'pollEnds', alliance);
  return {
    _id: game.newId('poll'),
    subject,
    answers,
    processTime,
    registered: new Date(began).toISOString(),
    processExpired: new Date(end).toISOString(),
    postExpired: new Date(end + RESULT_SHOWN).toISOString(),
    votes: new Map(voters.map(one => [one, 0])),
    seed: began % 99991,
  };
}

module.exports = { POLL_DURATIONS, getOrCreateMedalsAndPolls, createPollRecordAndTimer, addNeighbourPolls };
