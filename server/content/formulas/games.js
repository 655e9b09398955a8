'use strict';
// Gifts of the normal treasure hunt for the client's tables. The server's rules read the other tables of
// tables/games.js.
const { read } = require('../table');

exports.tables = {
  th_bonus_box: read('games')
    .gifts.filter(({ hunt }) => hunt === 'normal')
    .map(({ chests, thing, amount }) => ({ level: chests, item: thing, count: amount })),
};
