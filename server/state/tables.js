'use strict';
// The game's tables, and functions that read them.
const content = require('../content/content');
const { AbilityCode, ResourceCode, BuildingCode } = require('../content/codes');

const tables = content.tables();
const indexByCodeAndLevel = rows => new Map(rows.map(row => [`${row.code}/${row.level || 1}`, row]));
const byLevel = {
  building: indexByCodeAndLevel(tables.building),
  research: indexByCodeAndLevel(tables.research),
};
const byCode = Object.fromEntries(
  ['item', 'troop', 'quest'].map(name => [name, new Map(tables[name].map(row => [row.code, row]))]),
);

const findRow = (table, code, level) =>
  byLevel[table] ? byLevel[table].get(`${code}/${level}`) : byCode[table].get(code);

// The numbered columns of a row as a list: numberedColumns(row, 'need_code_#', 'need_value_#')
function numberedColumns(row, ...patterns) {
  const list = [];
  for (let i = 1; i <= 17; i++) {
    const values = patterns.map(name => row[name.replace('#', i)] || 0);
    if (values[0]) list.push(values);
  }
  return list;
}

const costsOf = row => numberedColumns(row, 'need_code_#', 'need_value_#');
const rewardsOf = row => numberedColumns(row, 'reward_code_#', 'reward_value_#');
const abilitiesOf = row => numberedColumns(row, 'ability_#', 'ability_type_#', 'ability_value_#');

// Items with an ability, such as packs of food
const itemsWithAbility = ability =>
  tables.item.filter(row => abilitiesOf(row).some(([code]) => code === ability));
const packs = new Map(
  [AbilityCode.food, AbilityCode.wood, AbilityCode.stone, AbilityCode.gold, AbilityCode.task_speedup].map(
    ability => [ability, itemsWithAbility(ability)],
  ),
);

// The client computes the same, see tests/prices.json.
const priceOfSeveral = (unitPrice, amount) => unitPrice * amount;

// The price in crystals of an amount of resources or seconds, in the largest packs that fit and one of the smallest for
// the rest. In single precision, as the client computes it.
function priceOfPacks(ability, neededAmount) {
  const list = packs.get(ability);
  let [sum, left] = [0, neededAmount];
  for (const row of [...list].reverse()) {
    const count = Math.floor(Math.fround(Math.fround(left) / row.ability_value_1));
    sum += count * row.cost;
    left = Math.max(0, left - count * row.ability_value_1);
  }
  return left >= 1 ? sum + list[0].cost : sum;
}

// All packs of the same resource as this one, from the smallest; none for other items
const GOODS = [AbilityCode.food, AbilityCode.wood, AbilityCode.stone, AbilityCode.gold].map(ability =>
  packs.get(ability),
);
const packsOfSameResource = code => GOODS.find(list => list.some(row => row.code === code)) || [];
const isResourcePack = code => packsOfSameResource(code).length > 0;

// The code of the resource that a field in the city produces
const resourceProducedBy = building => ResourceCode.food + building.code - BuildingCode.farm;

module.exports = {
  tables,
  findRow,
  packsOfSameResource,
  isResourcePack,
  resourceProducedBy,
  numberedColumns,
  costsOf,
  rewardsOf,
  abilitiesOf,
  priceOfSeveral,
  priceOfPacks,
};
