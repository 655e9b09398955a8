'use strict';
// The gifts of the usual treasure hunt, which players download. The rules read the other tables of tables/games.js.
const { read } = require('../table');

exports.tables = {
  th_bonus_box: read('games')
    .gifts.filter(({ hunt }) => hunt === 'normal')
    .map(({ chests, thing, amount }) => ({ level: chests, item: thing, count: amount })),
};
