'use strict';
// What an alliance has decided and given. Alliances of neighbours have a history from before the player came.
const { countOf } = require('../services/texts');
const { own } = require('../state/membership');
const { HOUR, DAY } = require('../services/durations');

const TIMES = [28800, 86400, 259200, 604800]; // that a vote can take, in seconds
const SHOWN = 3 * DAY; // after its end
const STORY = [
  { topic: 'voteOnPlace', began: 5 * HOUR, time: TIMES[1] },
  { topic: 'voteOnHelp', began: 30 * HOUR, time: TIMES[2] },
  { topic: 'voteOnDay', began: 26 * HOUR, time: TIMES[1], all: true },
];

// What neighbours ask each other: some time ago when the player comes, now when the last poll is gone. It is
// kept as sentences, which everybody reads in his own language.
function usualPolls(kingdom, isNow = false) {
  const { game } = kingdom;
  return STORY.map(({ topic, began, time, all }) => {
    const [subject, ...answers] = Array.from({ length: countOf(topic) }, (_, i) => ['speak', topic, i]);
    const voters = all && !isNow && kingdom.rank > 1 ? [kingdom] : [];
    return newPoll(game, own(kingdom), subject, answers, time, game.now() - (isNow ? 0 : began), voters);
  });
}

function archiveOf(kingdom) {
  const alliance = own(kingdom);
  const { game } = kingdom;
  if (!alliance.archive) {
    const busy = !alliance.calm && !alliance.isNew && alliance.members.some(({ isNeighbour }) => isNeighbour);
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
      polls: busy ? usualPolls(kingdom) : [],
    };
  }
  return alliance.archive;
}

function newPoll(game, alliance, subject, answers, processTime, began, voters = []) {
  const end = began + processTime * 1000;
  if (end > game.now()) game.schedule(end, 'pollEnds', alliance);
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

module.exports = { TIMES, archiveOf, newPoll, usualPolls };
