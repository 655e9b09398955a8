'use strict';
// The treasure hunt and the wheel are always open. The reply has the start and end of the current week or day.
const { periodWithBounds } = require('./action_counts');
const { hasFreeSpin } = require('./wheel');
const { isoDate } = require('../services/dates');

const alwaysOpenEventRule =
  (dailyOrWeekly, hasAlarm = () => false) =>
  ({ game, kingdom }) => {
    const { begin, end } = periodWithBounds(dailyOrWeekly, game.now());
    return {
      event: {
        isOpen: true,
        isOnline: true,
        startDate: isoDate(begin),
        endDate: isoDate(end),
        time: 0,
        alarm: hasAlarm(kingdom),
      },
    };
  };

module.exports = {
  '/event/treasureHunt/open': alwaysOpenEventRule('weekly'),
  '/event/roulette/open': alwaysOpenEventRule('daily', hasFreeSpin),
};
