'use strict';
// All that fits into the bag, except treasures and skins.
const { AbilityCode, AbilityType, ItemCode, ItemGrade, ResourceCode } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { abilities, rewards } = require('../rows');

const bag = read('items');
const TABS = { none: 0, resources: 1, boosts: 2, speedups: 3, others: 4 };
const USES = { never: [0, 0], one: [1, 0], many: [1, 1] };

function itemRow(code, { type = 1, grade, use = 'one', tab, shop, price, time, gives = [], holds = [] }) {
  if (!(tab in TABS) || !(use in USES))
    throw new Error(`tables/items.js: no tab "${tab}", or no use "${use}"`);
  const [canuse, multiuse] = USES[use];
  return {
    code,
    name: english(`item_${code}`),
    item_type: type,
    grade,
    canuse,
    multiuse,
    use: 1,
    category: TABS[tab],
    shop: shop ? 1 : 0,
    cost: price || 0,
    duration: time || 0,
    ...abilities(gives),
    ...rewards(holds),
    // Prices in an alliance's shop: the points that leaders pay to restock it, and those that members pay
    ap_1: shop ? price * 2 : 0,
    ap_2: shop ? price * 5 : 0,
  };
}

const currencies = [...Object.values(ResourceCode), ItemCode.victor_medal].map(code => ({
  ...itemRow(code, { type: 0, grade: ItemGrade.normal, use: 'never', tab: 'none' }),
  use: 0,
}));
const opened = [[AbilityCode.package_item, AbilityType.plus, 1]];
const all = [
  ...currencies,
  ...bag.packs.map(row => itemRow(row.thing, { ...row, use: 'many' })),
  ...bag.boosts.map(row => itemRow(row.thing, { ...row, tab: 'boosts', shop: true })),
  ...bag.hourglasses.map(row => itemRow(row.thing, { ...row, use: 'never', tab: 'speedups' })),
  ...bag.others.map(row => itemRow(row.thing, { ...row, tab: 'others' })),
  ...bag.packages.map(row => itemRow(row.thing, { ...row, tab: 'others', gives: opened })),
  ...bag.gifts.map(row => itemRow(row.thing, { ...row, type: 0, use: 'never', tab: 'none' })),
];

// Converts an amount of a resource into packs of one size, as [pack, number]. Prefers the largest pack that holds at
// most a quarter of the amount.
exports.inPacks = (resource, amount) => {
  const ability = AbilityCode.food + resource - ResourceCode.food;
  const packs = bag.packs
    .map(({ thing, gives: [[code, , size]] }) => ({ thing, code, size }))
    .filter(({ code }) => code === ability);
  const { thing, size } = packs.findLast(one => 4 * one.size <= amount) || packs[0];
  return [thing, Math.max(1, Math.round(amount / size))];
};

exports.tables = { item: all.map((row, i) => ({ ...row, order: i + 1, asset: `icon_${row.code}` })) };
