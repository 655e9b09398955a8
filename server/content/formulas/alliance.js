'use strict';
// Alliance levels, from the highest down, and the rights of each rank.
const { read } = require('../table');

const { levels, rights } = read('alliance');

exports.tables = {
  alliance_level: [...levels].reverse().map(({ level, points }) => ({ level, point: points })),
  alliance_auth: rights.map(({ code, leader, rank_4, rank_3, rank_2, rank_1 }) => ({
    auth: code,
    rank_99: Number(leader),
    rank_4: Number(rank_4),
    rank_3: Number(rank_3),
    rank_2: Number(rank_2),
    rank_1: Number(rank_1),
  })),
};
