'use strict';
// Durations in milliseconds, as `game.now()` counts them
const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

module.exports = { SECOND, MINUTE, HOUR, DAY };
