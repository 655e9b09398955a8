'use strict';
// Objects of the map: monsters, fields, charms and shrines, and the sites of the wars.
const { AbilityType, FoCode, ItemCode, ResourceCode } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { abilities, numberedColumns, nice, curve, range } = require('../rows');
const { item: treasures } = require('./treasures').tables;
const warPlaces = require('../../data/war_places.json');

const world = read('world');

// --- Monsters

const health = curve(world.health);
const packs = curve(world.packs);
const isBoss = ({ gift }) => Boolean(gift);

// Replaces a drop of treasure pieces by pieces of several treasures of the same grade, which differ from level to
// level. Adds as many as the row has columns for.
const [USUAL, MOST] = [3, 10];
const pieces = treasures.filter(row => !row.item_type);
const isPiece = ({ thing }) => pieces.some(({ code }) => code === thing);
function dropsWithVariedPieces(drops, level) {
  const named = drops.filter(isPiece);
  const others = drops.filter(drop => !isPiece(drop)).map(drop => [drop.thing, drop.amount, drop.chance]);
  if (!named.length) return others;
  const [{ thing: first, amount }] = named;
  const { grade } = pieces.find(({ code }) => code === first);
  const alike = pieces.filter(row => row.grade === grade).map(({ code }) => code);
  const count = MOST - USUAL - others.length;
  const chance = Math.round(named.reduce((sum, drop) => sum + drop.chance, 0) / count);
  const start = alike.indexOf(first) + level - 1;
  return [...range(0, count - 1).map(i => [alike[(start + i) % alike.length], amount, chance]), ...others];
}

// The level that determines the loot. A boss is meant for four players, so each gets the loot of a monster with a
// fourth of its health.
const lootLevel = (monster, level, fullHp) =>
  isBoss(monster) ? range(1, 30).find(one => health(one) >= fullHp / 4) || 30 : level;

const PACKS = [ItemCode.food_1k, ItemCode.wood_1k, ItemCode.stone_1k, ItemCode.gold_1k];
function dropsWithChances(monster, level, fullHp) {
  const worth = lootLevel(monster, level, fullHp);
  const drops = world.drops.filter(drop => drop.monster === monster.monster);
  return [
    [PACKS[level % 4], Math.ceil(packs(worth)), 100],
    [ItemCode.hourglass_1m, Math.ceil(worth / 2), 60],
    [ItemCode.pages_notebook, worth, 50],
    ...dropsWithVariedPieces(drops, level).map(([thing, amount, chance]) => [
      thing,
      amount + Math.floor(level / 5),
      chance,
    ]),
  ];
}

const monsterRowPerLevel = (monster, { code = monster.monster, maxLevel = monster.levels, asset = 0 } = {}) =>
  range(1, Math.min(maxLevel, monster.levels)).map(level => {
    const hp = nice(health(level) * monster.strength);
    const might = level ** 1.2 * Math.min(monster.strength, 5);
    return {
      code,
      name: english(`fo_${code}`),
      name_code: 0,
      level,
      amount: hp,
      hp,
      attack: nice(8 * might),
      defense: nice(6 * might),
      action_point: monster.action_points,
      power: nice(hp / 8),
      ...(isBoss(monster) ? { alliance_gift_1: monster.gift, alliance_gift_count_1: 1 } : {}),
      ...numberedColumns(dropsWithChances(monster, level, hp), ['item_#', 'count_#', 'prob_#']),
      xp: nice(10 * level * monster.strength ** 0.5),
      asset,
    };
  });

const monsterOf = code => {
  const found = world.monsters.find(({ monster }) => monster === code);
  if (!found) throw new Error(`tables/world.js, monsters: there is no monster ${code}`);
  return found;
};
const isWarMonster = ({ monster }) => monster > FoCode.kingdom;
const CUB = FoCode.monster_0; // of the first lesson; it looks like an orc
const wild = world.monsters.filter(one => !isWarMonster(one));

const COPIED_LEVELS = 10;
const copies = world.copies.flatMap(({ monster, like }) =>
  monsterRowPerLevel(monsterOf(like), { code: monster, maxLevel: COPIED_LEVELS, asset: like }),
);

// --- Fields and sites

const amounts = curve(world.amounts);
const FIELD_LASTS = 86400;
const fieldRows = (first, kinds, hasAsset) =>
  kinds.flatMap(({ share, per_hour }, i) =>
    range(1, 10).map(level => ({
      code: first + i,
      name: english(`fo_${first + i}`),
      level,
      production: Math.max(1, nice(amounts(level) * share)),
      gathering: Math.max(1, nice(per_hour * level ** 0.8)),
      asset: hasAsset ? FoCode.mine_food + i : 0,
      duration: FIELD_LASTS,
    })),
  );
const resources = world.fields.filter(({ thing }) => thing <= ResourceCode.crystal);

const siteRow = ({ site: code }) => ({
  code,
  name: english(`fo_${code}`),
  level: 1,
  production: 0,
  gathering: 0,
  asset: 0,
  duration: 0,
});

// --- Charms and shrines

const charms = range(1, 4).flatMap(grade =>
  world.charms.map(({ ability, strength, time }, i) => ({
    code: grade * 100 + i + 1,
    grade,
    duration: time * grade,
    ...abilities([[ability, AbilityType.multi, strength * grade]]),
  })),
);

const shrine = world.shrines.map(({ code, gives, buff, size, guards, medals, leads_to }) => ({
  code,
  name: english(`shrine_${code}`),
  ...abilities(gives),
  ...numberedColumns(buff, ['buff_#', 'buff_type_#', 'buff_value_#']),
  ...numberedColumns(leads_to ? [[leads_to]] : [], ['attack_#']),
  size,
  troops: guards,
  amount: guards / 10,
  reserved: 10,
  medal: medals,
  active: 1,
}));

exports.tables = {
  field_monster: wild.flatMap(one =>
    monsterRowPerLevel(one, { asset: one.monster === CUB ? FoCode.monster_1 : 0 }),
  ),
  bf_field_monster: [
    ...copies,
    ...world.monsters.filter(isWarMonster).flatMap(one => monsterRowPerLevel(one)),
  ],
  raid_monster: wild
    .filter(({ monster }) => monster >= FoCode.monster_magdar)
    .flatMap(one => monsterRowPerLevel(one)),
  field_object: [
    ...fieldRows(FoCode.mine_food, world.fields, false),
    ...fieldRows(FoCode.alliance_food, resources, false),
    ...world.sites.map(siteRow),
  ],
  bf_field_object: [
    ...fieldRows(FoCode.bf_mine_food, resources, true),
    ...fieldRows(FoCode.cvc_mine_food, resources, true),
    ...world.warSites.map(siteRow),
  ],
  monster_buff: charms,
  shrine,
  // Gates and sites of the war between continents: position, a gate's direction in degrees, and map zone
  cvc_objects: warPlaces.map(([, x, y, d]) => ({
    x,
    y,
    d,
    zones: JSON.stringify([Math.floor(x / 32) + Math.floor(y / 32) * 64]),
  })),
};
