'use strict';
// Prizes of the war between continents and of raids, and the medal shop of the shrines.
const { ResourceCode, ItemCode } = require('../codes');
const { read } = require('../table');
const { rewards, nice, range } = require('../rows');

const contest = read('contest');

// The chests of the war for the points of a lord, an alliance or a continent
const warChestRows = owner =>
  contest.chests.map(row => ({
    level: row.level,
    point: row[owner],
    asset: `icon_box0${Math.min(5, Math.ceil(row.level / 2))}`,
    ...rewards(row.pays),
  }));

const amountAtRank = (firstAmount, rank) => nice(firstAmount / rank ** 0.55);
// Returns [code, number].
const chestsBesideCrystalPrize = crystals =>
  crystals < 50
    ? [ItemCode.silver_chest, Math.ceil(crystals / 10)]
    : [ItemCode.gold_chest, Math.round(crystals / 100)];

function prizesOf({ crystals, tokens, final }, rank) {
  const own = amountAtRank(crystals, rank);
  const extras = contest.extras
    .filter(({ places, finals_only }) => rank <= places && (final || !finals_only))
    .flatMap(({ pays }) => pays);
  return [
    [ResourceCode.crystal, own],
    chestsBesideCrystalPrize(own),
    ...extras,
    tokens && [ItemCode.osva_token, amountAtRank(tokens, rank)],
  ];
}
const rankings = Object.fromEntries(
  contest.rankings.map(one => [
    one.ranking,
    range(1, one.places).map(rank => ({ rank, ...rewards(prizesOf(one, rank)) })),
  ]),
);

const CONTINENTS = 8;
const kingdoms = Object.fromEntries(
  contest.kingdoms.map(({ ranking, crystals }) => [
    ranking,
    range(1, 50).map(rank => ({
      rank,
      ...Object.fromEntries(
        range(1, CONTINENTS).map(place => [`ranking_${place}`, nice(crystals / rank ** 0.5 / place)]),
      ),
    })),
  ]),
);

// Each size of shrine has columns of its own: 1 is the smallest.
const medalShopRow = ({ thing, price, great, middle, small }, index) => ({
  code: thing,
  ...Object.fromEntries(
    [small, middle, great].flatMap((count, size) => [
      [`sell_${size + 1}`, count ? 1 : 0],
      [`count_${size + 1}`, count],
      [`cost_${size + 1}`, count ? price : 0],
    ]),
  ),
  sort: index + 1,
});

exports.tables = {
  cvc_point_reward: warChestRows('lord'),
  cvc_point_alliance_reward: warChestRows('alliance'),
  cvc_point_continent_reward: warChestRows('continent'),
  ...rankings,
  cvc_continent_ranking_total: contest.continents.map(({ rank, pays }) => ({ rank, ...rewards(pays) })),
  ...kingdoms,
  medal_shop: contest.medalShop.map(medalShopRow),
};
