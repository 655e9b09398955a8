'use strict';
// Packages, and offers for tokens.
const { ResourceCode, ItemCode, PkgType } = require('../codes');
const { read } = require('../table');
const { things } = require('../names');
const { numberedColumns } = require('../rows');
const { item } = require('./items').tables;

const shop = read('shop');
const SEASONS = ['winter', 'valentine', 'birthday', 'lanterns'];
const SALES = ['always', 'first_days', 'unlisted', 'never', ...SEASONS];

const tableError = (code, text) => new Error(`tables/shop.js, offer ${code}: ${text}`);
const multiplyAmounts = (holds, n) => holds.map(([thing, amount]) => [thing, amount * n]);
const classOf = number => shop.priceClasses.find(({ price_class }) => price_class === number);

function itemsFromBundles({ code, bundles }) {
  return Object.entries(bundles).flatMap(([name, count]) => {
    const found = shop.bundles.find(({ bundle }) => bundle === name);
    if (!found) throw tableError(code, `there is no bundle "${name}"`);
    return multiplyAmounts(found.holds, count);
  });
}

function limitsOf({ code, limits }) {
  const none = { daily: 0, limit: 0, days: 0, every: 0, tag: 0, sealed: 0 };
  const unknown = Object.keys(limits).find(name => !(name in none));
  if (unknown) throw tableError(code, `there is no limit "${unknown}"`);
  if (limits.sealed && !things[limits.sealed]) throw tableError(code, `there is no thing "${limits.sealed}"`);
  return { ...none, ...limits, sealed: things[limits.sealed] || 0 };
}

const dayOffers = [2, 3, 4, 5, 6].flatMap(price_class => {
  const { worth } = classOf(price_class);
  return shop.dayOffers.map(({ picture, sold, holds, once }, i) => ({
    code: 80200200 + price_class * 10 + i + 1,
    shelf: PkgType.daily,
    sold,
    price_class,
    crystals: worth * 500,
    holds: [...multiplyAmounts(holds, worth), ...once],
    bundles: {},
    picture,
    badge: true,
    limits: { daily: 2 },
  }));
});

const packages = [...shop.offers, ...dayOffers]
  .map(one => ({ ...one, holds: [...one.holds, ...itemsFromBundles(one)] }))
  .sort((a, b) => a.shelf - b.shelf);

// For the badge: the value of a package compared with crystals of the same price. Pieces of a feast count little, and
// items that aren't sold separately count like a mythic shard.
const prices = new Map([
  ...item.map(({ code, cost }) => [code, cost]),
  [ResourceCode.crystal, 1],
  [ItemCode.halloween_candy, 1],
]);
const MYTHIC = 800;
function worthInPercentOfPrice({ price_class, crystals, holds }) {
  const worth = holds.reduce((sum, [code, amount]) => sum + amount * (prices.get(code) || MYTHIC), crystals);
  return `${10 * Math.floor((10 * worth) / classOf(price_class).crystals)}%`;
}

// The offers as the server sells them. A store names each by its `sku`, which ends in the price class.
exports.offers = packages.map(one => ({
  code: one.code,
  type: one.shelf,
  sort: packages.filter(({ shelf }) => shelf === one.shelf).indexOf(one) + 1,
  costCode: one.price_class,
  asset: one.picture,
  sku: `ostravel.${one.code}.${one.price_class}`,
  crystals: one.crystals,
  ...limitsOf(one),
  bonus: one.badge ? worthInPercentOfPrice(one) : '100%',
}));

// The time at which each offer is on sale (`sold`), by its code
exports.sales = new Map(packages.map(({ code, sold }) => [code, sold]));
for (const [code, sold] of exports.sales)
  if (!SALES.includes(sold)) throw tableError(code, `sold is "${sold}" instead of ${SALES.join(', ')}`);

// The code of a season's offer
exports.offerOf = season => {
  const codes = [...exports.sales].filter(([, sold]) => sold === season).map(([code]) => code);
  if (codes.length !== 1)
    throw new Error(`tables/shop.js: ${codes.length} offers instead of one are sold in "${season}"`);
  return codes[0];
};
SEASONS.forEach(exports.offerOf);

exports.tables = {
  pkg: packages.map(({ code, price_class, crystals, holds }) => ({
    code,
    cost_code: price_class,
    ...numberedColumns(
      [crystals && [ResourceCode.crystal, crystals], ...holds],
      ['item_code_#', 'item_amount_#'],
    ),
  })),
  gold: shop.gold.map(({ amount, price }, i) => ({ uid: i + 1, amount, price })),
  // The highest tier comes first.
  osva_staking: [...shop.staking].reverse().map(row => ({
    tier: row.tier,
    staking: row.osva,
    resource_regen: row.resources,
    crystal_regen: row.crystals,
    monster_regen: row.monsters,
    medal_bonus: row.medals,
    cvc_reward: row.war,
    troops_buff: row.troops,
    dsa_regen: row.dov,
  })),
};
