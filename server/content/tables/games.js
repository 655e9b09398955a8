'use strict';
// The wheel of fortune and the treasure hunts.
const { table } = require('../table');

// The prizes in the order in which they are painted on the wheel, clockwise from the top. The first one is the main
// prize.
exports.wheel = table('thing amount chance', [
  ['platinum_chest', 1, 2],
  ['crystal_100', 1, 10],
  ['silver_chest', 3, 14],
  ['hourglass_1h', 1, 14],
  ['gold_chest', 1, 10],
  ['food_5k', 1, 12],
  ['crystal_1k', 1, 3],
  ['hourglass_15m', 1, 16],
  ['kingdom_shield_8h', 1, 8],
  ['wood_5k', 1, 12],
]);

// Price of a paid spin in DOV, and the number of such spins in a day
exports.spinPrice = 10_000;
exports.spinsPerDay = 5;

// `price`: for a chest on the first board of a day; `price_again`: on the next boards. `keys`: number of keys that
// open a box. `reset`: price of a new board.
exports.hunts = table('hunt coin price price_again keys reset', [
  ['normal', 'crystal', 25, 100, 3, 100],
  ['platinum', 'blue_crystal', 5, 5, 5, 10],
]);

// The prizes on a board, one in each chest. No thing appears twice.
exports.prizes = table('hunt thing amount', [
  ['normal', 'hourglass_15m', 2],
  ['normal', 'food_5k', 3],
  ['normal', 'wood_5k', 3],
  ['normal', 'small_waterskin', 1],
  ['normal', 'silver_chest', 2],
  ['normal', 'builders_hourglass_5m', 4],
  ['normal', 'stone_5k', 3],
  ['normal', 'magic_shard', 2],
  ['normal', 'gathering_bell_8h', 1],
  ['normal', 'gold_chest', 1],
  ['platinum', 'platinum_chest', 1],
  ['platinum', 'hourglass_3h', 2],
  ['platinum', 'gold_chest', 3],
  ['platinum', 'legendary_shard', 2],
  ['platinum', 'kingdom_shield_1d', 1],
  ['platinum', 'crystal_500', 1],
  ['platinum', 'hourglass_8h', 1],
  ['platinum', 'epic_shard', 5],
  ['platinum', 'hunters_meal', 2],
  ['platinum', 'mythic_shard', 1],
]);

// A box contains one of these.
exports.boxes = table('hunt thing amount', [
  ['normal', 'gold_chest', 3],
  ['normal', 'hourglass_3h', 2],
  ['normal', 'crystal_500', 1],
  ['normal', 'battle_banner_2h', 1],
  ['normal', 'hunters_meal', 1],
  ['normal', 'platinum_chest', 1],
  ['platinum', 'skin_chest', 1],
  ['platinum', 'platinum_chest', 3],
  ['platinum', 'crystal_1k', 1],
  ['platinum', 'kingdom_shield_7d', 1],
  ['platinum', 'hourglass_1d', 1],
]);

// Gifts for this number of chests opened in a week. In the normal hunt, pieces of the week's treasure replace them.
exports.gifts = table('hunt chests thing amount', [
  ['normal', 5, 'hourglass_1h', 3],
  ['normal', 10, 'silver_chest', 5],
  ['normal', 20, 'gold_chest', 8],
  ['normal', 35, 'epic_shard', 12],
  ['normal', 50, 'platinum_chest', 20],
  ['platinum', 5, 'hourglass_3h', 2],
  ['platinum', 15, 'platinum_chest', 1],
  ['platinum', 30, 'platinum_chest', 3],
  ['platinum', 50, 'skin_chest', 1],
]);

// The treasures of the normal hunt, a different one each week
exports.treasures = table('thing', [['heartseeker'], ['antler_crown'], ['thunder_bell'], ['banner_of_old_kings']]);
