'use strict';
// The opening scene: the figures on a small map, and the steps of the scene. The lessons follow in tutorial.js.
const { table } = require('../table');

// Castles of friends, each with a skin of its own.
exports.friends = table('thing x y', [
  ['golden_palace', -660, 190],
  ['forest_hall', -470, -250],
  ['longship_hall', -170, 246],
  ['marble_court', 500, -260],
  ['moon_tower', 650, 200],
]);

exports.gravelord = table('x y', [[250, -60]]);

exports.monsters = table('monster x y', [
  ['monster_1', -260, 110],
  ['monster_2', -230, -90],
  ['monster_3', 90, 180],
  ['monster_1', 230, -110],
  ['monster_2', 270, 90],
]);

// `first` and `second` depend on the step: a speaker and the key of his text in prologue.txt, a monster and the
// friend whom it attacks, or a friend and the one to whom he marches.
exports.steps = table('step delay first second', [
  ['zoom', 0, '1.25', ''],
  ['say', 0, 'npc_name', 'prologue_1'],
  ['arrive', 0, '', ''],
  ['say', 1.3, 'npc_name_woman', 'prologue_2'],
  ['attack', 0.2, '1', '1'],
  ['attack', 0.4, '2', '2'],
  ['attack', 0.4, '3', '3'],
  ['attack', 0.4, '4', '4'],
  ['attack', 0.4, '5', '5'],
  ['deathkar', 6.8, '', ''],
  ['say', 0.3, 'npc_name', 'prologue_3'],
  ['gather', 0.1, '4', '5'],
  ['gather', 0.1, '2', '1'],
  ['gather', 0.1, '5', '3'],
  ['gather', 0.1, '1', '3'],
  ['rally', 0, '3', ''],
  ['extinguish', 0, '', ''],
  ['say', 1.2, 'npc_name_woman', 'prologue_4'],
  ['leave', 0.2, '', ''],
]);
