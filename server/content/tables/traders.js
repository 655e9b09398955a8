'use strict';
// Prices and goods of the caravan and of the shops for VIP levels and pledged DOV. Prices of the item shop are in
// items.js, packages for money in shop.js, and the medal shop in contest.js.
const { table } = require('../table');

// Goods that the caravan may bring, with their amount, and the price of one in crystals. Two in eight are sold for a
// resource instead, at a thousand for a crystal.
exports.caravan = table('thing amount price', [
  ['food_50k', 5, 30],
  ['wood_50k', 5, 30],
  ['stone_50k', 5, 30],
  ['gold_50k', 5, 45],
  ['hourglass_15m', 5, 22],
  ['hourglass_1h', 5, 80],
  ['hourglass_3h', 2, 220],
  ['builders_hourglass_15m', 5, 22],
  ['scholars_hourglass_15m', 5, 22],
  ['gathering_bell_8h', 2, 95],
  ['battle_banner_2h', 2, 140],
  ['drill_drum_8h', 2, 110],
  ['kingdom_shield_8h', 1, 190],
  ['small_waterskin', 5, 38],
  ['waterskin', 3, 90],
  ['silver_chest', 5, 19],
  ['gold_chest', 2, 240],
  ['alliance_badge', 10, 48],
  ['epic_shard', 5, 85],
  ['normal_shard', 10, 9],
  ['pages_notebook', 10, 18],
  ['random_teleport', 1, 190],
  ['harvest_sickle_piece', 10, 28],
  ['horn_of_plenty_piece', 5, 85],
]);

// Discounts in percent, all with the same chance
exports.caravanSales = [0, 0, 10, 20, 30, 50];

// `level`: the VIP level from which on a thing is sold. `price`: in crystals, after the discount. `most`: the limit
// for a day. `discount` is only shown.
exports.vip = table('thing level price most discount', [
  ['hourglass_5m', 1, 7, 20, 0.2],
  ['food_10k', 1, 6, 20, 0.2],
  ['wood_10k', 1, 6, 20, 0.2],
  ['small_waterskin', 2, 30, 10, 0.25],
  ['hourglass_15m', 3, 18, 10, 0.25],
  ['silver_chest', 3, 14, 10, 0.3],
  ['gathering_bell_8h', 4, 70, 3, 0.3],
  ['hourglass_1h', 5, 60, 10, 0.3],
  ['epic_shard', 6, 70, 10, 0.2],
  ['golden_sheaf_piece', 6, 200, 10, 0.25],
  ['gold_chest', 7, 175, 5, 0.3],
  ['battle_banner_2h', 8, 95, 3, 0.35],
  ['platinum_chest', 10, 780, 2, 0.35],
]);

// The shop for levels of pledged DOV, with prices in DOV
exports.pledged = table('thing level price most discount', [
  ['hourglass_15m', 1, 2000, 20, 0],
  ['silver_chest', 1, 1500, 10, 0],
  ['hunters_meal', 2, 10_000, 5, 0.1],
  ['hourglass_3h', 3, 15_000, 10, 0.1],
  ['gold_chest', 4, 15_000, 10, 0.2],
  ['legendary_shard', 5, 30_000, 5, 0],
  ['platinum_chest', 6, 90_000, 3, 0.2],
  ['mythic_shard', 8, 120_000, 2, 0],
]);
