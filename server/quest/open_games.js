'use strict';
// Whether the treasure hunt and the wheel are open: always, from one week to the next.
const { periodOf } = require('./deeds');

const iso = time => new Date(time).toISOString();

const openThisWeek = ({ game }) => {
  const { begin, end } = periodOf('weekly', game.now());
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
  '/event/treasureHunt/open': openThisWeek,
  '/event/roulette/open': openThisWeek,
};
