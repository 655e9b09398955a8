'use strict';
// Dates as replies have them

const isoDate = time => new Date(time).toISOString();

module.exports = { isoDate };
