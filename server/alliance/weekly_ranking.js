'use strict';
// Who of an alliance did most in this week.
const { since, periodOf } = require('../quest/deeds');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { refuse } = require('../services/refuse');
const { own } = require('../state/membership');
const { on } = require('../state/news');

// The figures of a ranking, which begins anew each Monday. What neighbours did follows their power and what
// they like, so that each is best at something.
const weekOf = now => periodOf('weekly', now);
// Who came in this week begins with nothing: what he did before was for others.
const sinceJoined = week => `${week}/joined`;
const done = (factor, deed) => (person, now) => {
  const { turn, name, begin, end } = weekOf(now);
  const joined = sinceJoined(name);
  if (!person.isNeighbour) return since(person, person.periods.has(joined) ? joined : name)(deed);
  const roll = dice(numberIn(person) * 7919 + Math.round(factor * 10) * 104729 + turn);
  const gone = (now - Math.max(begin, person.joined || 0)) / (end - begin);
  return Math.round(Math.sqrt(person.power) * factor * (0.2 + roll(100) / 50) * gone);
};
const KINDS = {
  donation: done(7, 'donation'),
  help: done(1.5, 'help'),
  kill: done(20, 'kill'),
  gathering: done(4000, 'gather'),
  power: ({ power }) => power,
  medal: ({ medal }) => medal,
  siege: done(0.2, 'siege'),
};
const ranking = (kingdom, kind) => {
  if (!Object.hasOwn(KINDS, kind)) throw refuse('cant_find');
  return own(kingdom)
    .members.map(member => ({
      _id: member._id,
      name: member.name,
      faceCode: member.faceCode,
      point: KINDS[kind](member, kingdom.game.now()),
    }))
    .sort((a, b) => b.point - a.point);
};

on({
  joined(person, { game }) {
    if (person.isNeighbour) return void (person.joined = game.now());
    const joined = sinceJoined(weekOf(person.game.now()).name);
    person.periods.delete(joined);
    since(person, joined);
  },
});

module.exports = {
  '/alliance/ranking/dashboard'({ kingdom }) {
    const { begin, end } = weekOf(kingdom.game.now());
    return {
      dashboard: Object.keys(KINDS).map(type => ({ type, kingdom: ranking(kingdom, type)[0] })),
      expired: new Date(end).toISOString(),
      time: (end - begin) / 1000,
    };
  },
  '/alliance/ranking/list': ({ kingdom, ask }) => ({ ranking: ranking(kingdom, ask.type) }),
};
