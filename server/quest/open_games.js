'use strict';
// Whether the treasure hunt and the wheel are open: always. The hunt goes on from one week to the next, the wheel from
// one day to the next.
const { periodOf } = require('./deeds');

const iso = time => new Date(time).toISOString();

const openFor =
  kind =>
  ({ game }) => {
    const { begin, end } = periodOf(kind, game.now());
    return {
      event: {
        isOpen: true,
        isOnline: true,
        startDate: iso(begin),
        endDate: iso(end),
        time: 0,
        alarm: false,
      },
    };
  };

module.exports = {
  '/event/treasureHunt/open': openFor('weekly'),
  '/event/roulette/open': openFor('daily'),
};
