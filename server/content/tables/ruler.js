'use strict';
// Titles, gifts and skills that the king of a world gives.
const { table } = require('../table');

// The last four titles have disadvantages: kings give them to tease somebody.
exports.titles = table('title name gives', [
  ['king', 'King', { troops_attack: '10%', construction_speed: '10%', research_speed: '10%' }],
  ['queen', 'Queen', { troops_training_speed: '10%', healing_time_reduced: '10%' }],
  ['duke', 'Duke', { troops_attack: '5%', troops_hp: '5%' }],
  ['count', 'Count', { troops_defense: '5%', troops_hp: '5%' }],
  ['baron', 'Baron', { troops_speed: '5%', troops_storage: '10%' }],
  ['general', 'General', { troops_attack: '5%', troops_training_speed: '10%' }],
  ['minister', 'Minister', { food_production: '15%', wood_production: '15%' }],
  ['architect', 'Architect', { construction_speed: '15%' }],
  ['alchemist', 'Alchemist', { research_speed: '15%' }],
  ['maid', 'Cleaner', { construction_speed: '-5%' }],
  ['clown', 'Jester', { troops_attack: '-5%' }],
  ['butcher', 'Butcher', { healing_time_reduced: '-5%' }],
  ['slave', 'Gooseherd', { troops_speed: '-5%' }],
]);

exports.gifts = table('code a_week holds', [
  [1, 20, { crystal: 100, hourglass_1h: 5, silver_chest: 5 }],
  [2, 10, { crystal: 300, hourglass_8h: 3, gold_chest: 3 }],
  [3, 3, { crystal: 1000, hourglass_8h: 10, platinum_chest: 2, kingdom_shield_1d: 2 }],
]);

// Skills that affect all players of the world. `rests`: the cooldown
exports.skills = table('gives lasts rests medals', [
  [{ food_production: '30%' }, '1h', '4h', 0],
  [{ gathering_speed: '20%' }, '1h', '4h', 0],
  [{ construction_speed: '10%' }, '30m', '8h', 0],
  [{ research_speed: '10%' }, '30m', '8h', 0],
  [{ troops_training_speed: '20%' }, '30m', '4h', 10],
  [{ healing_time_reduced: '30%' }, '30m', '4h', 10],
  [{ troops_speed: '10%' }, '30m', '4h', 20],
  [{ troops_spd_when_rally: '15%' }, '30m', '4h', 20],
  [{ troops_attack: '10%' }, '20m', '8h', 50],
  [{ troops_defense: '10%' }, '20m', '8h', 50],
  [{ troops_hp: '10%' }, '20m', '8h', 50],
  [{ troops_limit: '20%' }, '1h', '8h', 30],
]);

// The highest power of players who may move to this world, as the king chooses it; 0 for no limit. Saved kingdoms
// refer to a row by its index.
exports.limits = table('power', [[0], [500_000], [1_000_000], [2_000_000], [5_000_000], [10_000_000], [20_000_000], [50_000_000]]);
