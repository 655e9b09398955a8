'use strict';
// Contents of chests. A chest gives one thing from each of its drawers; the `weight` of a thing, compared with the
// others in the drawer, is its chance. Players with small castles get smaller packs of resources. The wardrobe chest
// contains all castle skins: see skins.js.
const { table } = require('../table');

exports.things = table('chest drawer thing weight amount', [
  ['silver_chest', 1, 'food_5k', 4, 2],
  ['silver_chest', 1, 'wood_5k', 4, 2],
  ['silver_chest', 1, 'stone_5k', 4, 2],
  ['silver_chest', 1, 'gold_5k', 4, 2],
  ['silver_chest', 1, 'food_10k', 2, 1],
  ['silver_chest', 1, 'wood_10k', 2, 1],
  ['silver_chest', 1, 'stone_10k', 2, 1],
  ['silver_chest', 1, 'gold_10k', 2, 1],
  ['silver_chest', 2, 'hourglass_1m', 30, 3],
  ['silver_chest', 2, 'hourglass_5m', 24, 1],
  ['silver_chest', 2, 'small_waterskin', 10, 1],
  ['silver_chest', 2, 'normal_shard', 24, 2],
  ['silver_chest', 2, 'magic_shard', 12, 1],
  ['gold_chest', 1, 'food_50k', 4, 2],
  ['gold_chest', 1, 'wood_50k', 4, 2],
  ['gold_chest', 1, 'stone_50k', 4, 2],
  ['gold_chest', 1, 'gold_50k', 4, 2],
  ['gold_chest', 1, 'food_100k', 2, 1],
  ['gold_chest', 1, 'wood_100k', 2, 1],
  ['gold_chest', 1, 'stone_100k', 2, 1],
  ['gold_chest', 1, 'gold_100k', 2, 1],
  ['gold_chest', 2, 'hourglass_15m', 24, 2],
  ['gold_chest', 2, 'hourglass_1h', 16, 1],
  ['gold_chest', 2, 'gathering_bell_8h', 8, 1],
  ['gold_chest', 2, 'hunters_meal', 6, 1],
  ['gold_chest', 3, 'magic_shard', 30, 3],
  ['gold_chest', 3, 'epic_shard', 20, 2],
  ['gold_chest', 3, 'legendary_shard', 4, 1],
  ['platinum_chest', 1, 'food_500k', 3, 2],
  ['platinum_chest', 1, 'wood_500k', 3, 2],
  ['platinum_chest', 1, 'stone_500k', 3, 2],
  ['platinum_chest', 1, 'gold_500k', 3, 2],
  ['platinum_chest', 1, 'food_1m', 2, 2],
  ['platinum_chest', 1, 'wood_1m', 2, 2],
  ['platinum_chest', 1, 'stone_1m', 2, 2],
  ['platinum_chest', 1, 'gold_1m', 2, 2],
  ['platinum_chest', 1, 'crystal_500', 2, 1],
  ['platinum_chest', 2, 'hourglass_3h', 20, 2],
  ['platinum_chest', 2, 'hourglass_8h', 14, 1],
  ['platinum_chest', 2, 'golden_hammer_3', 6, 1],
  ['platinum_chest', 2, 'kingdom_shield_1d', 6, 1],
  ['platinum_chest', 3, 'epic_shard', 24, 5],
  ['platinum_chest', 3, 'legendary_shard', 16, 3],
  ['platinum_chest', 3, 'mythic_shard', 5, 1],
]);

// Pieces of treasures. The weight applies to each treasure of the grade.
exports.pieces = table('chest drawer grade weight amount', [
  ['silver_chest', 2, 1, 2, 3],
  ['silver_chest', 2, 2, 0.8, 2],
  ['silver_chest', 2, 3, 0.2, 1],
  ['gold_chest', 3, 3, 1.5, 3],
  ['gold_chest', 3, 4, 0.3, 2],
  ['platinum_chest', 3, 5, 0.5, 2],
]);
