'use strict';
// Weekly rankings of an alliance's members.
const { findOrReplaceCounter, periodWithBounds } = require('../quest/action_counts');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { refuse } = require('../services/refuse');
const { requireAlliance } = require('../state/membership');
const { on } = require('../state/events');

// Scores start at zero each Monday. A neighbour's scores follow from his power and a random preference, so
// that each is good at something.
const weekPeriod = now => periodWithBounds('weekly', now);
// Actions from before a member joined don't count.
const keySinceJoining = weekName => `${weekName}/joined`;
const weeklyScoreGetter = (neighbourFactor, action) => (person, now) => {
  const { turn, name, begin, end } = weekPeriod(now);
  const joined = keySinceJoining(name);
  if (!person.isNeighbour)
    return findOrReplaceCounter(person, person.periods.has(joined) ? joined : name)(action);
  const roll = dice(numberIn(person) * 7919 + Math.round(neighbourFactor * 10) * 104729 + turn);
  const elapsed = (now - Math.max(begin, person.joined || 0)) / (end - begin);
  return Math.round(Math.sqrt(person.power) * neighbourFactor * (0.2 + roll(100) / 50) * elapsed);
};
const KINDS = {
  donation: weeklyScoreGetter(7, 'donation'),
  help: weeklyScoreGetter(1.5, 'help'),
  kill: weeklyScoreGetter(20, 'kill'),
  gathering: weeklyScoreGetter(4000, 'gather'),
  power: ({ power }) => power,
  medal: ({ medal }) => medal,
  siege: weeklyScoreGetter(0.2, 'siege'),
};
const requireRanking = (kingdom, kind) => {
  if (!Object.hasOwn(KINDS, kind)) throw refuse('cant_find');
  return requireAlliance(kingdom)
    .members.map(member => ({
      _id: member._id,
      name: member.name,
      faceCode: member.faceCode,
      point: KINDS[kind](member, kingdom.game.now()),
    }))
    .sort((a, b) => b.point - a.point);
};

function resetScoresOnJoining(person, { game }) {
  if (person.isNeighbour) return void (person.joined = game.now());
  const joined = keySinceJoining(weekPeriod(person.game.now()).name);
  person.periods.delete(joined);
  findOrReplaceCounter(person, joined);
}

on({ allianceJoined: resetScoresOnJoining });

module.exports = {
  '/alliance/ranking/dashboard'({ kingdom }) {
    const { begin, end } = weekPeriod(kingdom.game.now());
    return {
      dashboard: Object.keys(KINDS).map(type => ({ type, kingdom: requireRanking(kingdom, type)[0] })),
      expired: new Date(end).toISOString(),
      time: (end - begin) / 1000,
    };
  },
  '/alliance/ranking/list': ({ kingdom, ask }) => ({ ranking: requireRanking(kingdom, ask.type) }),
};
