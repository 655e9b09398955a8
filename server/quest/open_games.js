'use strict';
// Whether the treasure hunt and the wheel are open: always. The hunt goes on from one week to the next, the wheel from
// one day to the next.
const { periodOf } = require('./deeds');
const { hasFreeSpin } = require('./wheel');
const { isoDate } = require('../services/dates');

const openFor =
  (kind, calls = () => false) =>
  ({ game, kingdom }) => {
    const { begin, end } = periodOf(kind, game.now());
    return {
      event: {
        isOpen: true,
        isOnline: true,
        startDate: isoDate(begin),
        endDate: isoDate(end),
        time: 0,
        alarm: calls(kingdom),
      },
    };
  };

module.exports = {
  '/event/treasureHunt/open': openFor('weekly'),
  '/event/roulette/open': openFor('daily', hasFreeSpin),
};
