'use strict';
// Items in the bag. Using one removes it and applies the effect of its abilities.
const { isDeepStrictEqual } = require('util');
const { tables, findRow, abilitiesOf, rewardsOf, priceOfSeveral } = require('../state/tables');
const { AbilityCode, ItemCode, BuffType, ResourceCode, TroopCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const chests = require('../quest/chests');
const { summonMonstersOrFields } = require('../field/summons');
const wander = require('../field/random_teleport');
const { addXpAndLevelRewards } = require('../profile/lord_level');
const actionPoints = require('../profile/action_points');
const { addVipPoints } = require('./vip');
const { startSubscriptionFromItem } = require('./packages');
const { requireTroopSlots } = require('../kingdom/troops');
const marchItems = require('../march/march_items');

// Teleports: the requests of the map use these up.
const TELEPORTS = [
  ItemCode.random_teleport,
  ItemCode.target_teleport,
  ItemCode.alliance_teleport,
  ItemCode.continent_teleport,
];
const MAX_AMOUNT = 10000; // maximum per use, where items are applied one by one, such as chests

// Abilities whose values are added up, so that any number can be used at once
const ADDITIVE = [
  AbilityCode.food,
  AbilityCode.wood,
  AbilityCode.stone,
  AbilityCode.gold,
  AbilityCode.crystal,
  AbilityCode.action_point_refill,
  AbilityCode.vip_point,
  AbilityCode.xp_point_gain,
  AbilityCode.recruit_T1,
];
const maxAmountPerUse = row => {
  const codes = abilitiesOf(row).map(([code]) => code);
  return codes.length && codes.every(code => ADDITIVE.includes(code)) ? Infinity : MAX_AMOUNT;
};

// Whether an item can remove this buff. The ban on shields after an attack stays: it protects the victims.
const isRemovableCurse = ({ buffType, ability }) =>
  (buffType === BuffType.debuff && ability.every(([code]) => code !== AbilityCode.ban_shield)) ||
  (buffType === BuffType.charm &&
    ability.some(([code, , value]) => value < 0 || code === AbilityCode.giant_lost));

const isAtHighestLevel = (levelRows, { level }) => levelRows.every(row => row.level <= level);
const missingPoints = {
  [AbilityCode.vip_point]: ({ vip }) => tables.vip.at(-1).point - vip.point,
  [AbilityCode.xp_point_gain]: ({ lord }) => tables.lord_level.at(-1).xp - lord.xp,
};
// Reduces the amount to what is needed for the highest level.
function amountUntilMaxLevel(kingdom, row, amount) {
  const [code, , value] = abilitiesOf(row)[0] || [];
  const points = missingPoints[code]?.(kingdom);
  return points > 0 ? Math.min(amount, Math.ceil(points / value)) : amount;
}

// ability: (kingdom, sum of the values, item row) => members of the reply
const effects = {
  [AbilityCode.food]: (kingdom, value) => kingdom.give(ResourceCode.food, value),
  [AbilityCode.wood]: (kingdom, value) => kingdom.give(ResourceCode.wood, value),
  [AbilityCode.stone]: (kingdom, value) => kingdom.give(ResourceCode.stone, value),
  [AbilityCode.gold]: (kingdom, value) => kingdom.give(ResourceCode.gold, value),
  [AbilityCode.crystal]: (kingdom, value) => kingdom.give(ResourceCode.crystal, value),
  [AbilityCode.action_point_refill]: actionPoints.changePoints,
  [AbilityCode.vip_point](kingdom, value) {
    if (isAtHighestLevel(tables.vip, kingdom.vip)) throw refuse('max_level');
    addVipPoints(kingdom, value);
  },
  [AbilityCode.xp_point_gain](kingdom, value) {
    if (isAtHighestLevel(tables.lord_level, kingdom.lord)) throw refuse('max_level');
    addXpAndLevelRewards(kingdom, value);
  },
  [AbilityCode.recruit_T1](kingdom, value) {
    requireTroopSlots(kingdom, value);
    kingdom.changeTroopCount(TroopCode.militia, value);
    kingdom.refreshStats();
  },
  [AbilityCode.recall_monster]: (kingdom, value) => summonMonstersOrFields(kingdom, value, 'lurk'),
  [AbilityCode.recall_resource]: (kingdom, value) => summonMonstersOrFields(kingdom, value, 'grow'),
  [AbilityCode.teleport_limit]: (kingdom, value) => ({ fo: wander(kingdom, value) }),
  [AbilityCode.instant_return]: marchItems.bringLongestMarchHome,
  [AbilityCode.march_speedup]: marchItems.speedUpLongestMarch,
  [AbilityCode.dispell](kingdom) {
    if (!kingdom.buffs.some(isRemovableCurse)) throw refuse('no_curse');
    kingdom.setBuffs(kingdom.buffs.filter(buff => !isRemovableCurse(buff)));
  },
  // These items are used on a plot instead.
  [AbilityCode.dev_point]() {
    throw refuse('no_land');
  },
};

// Adds the item's buff. If an item's buff with the same effect is active, extends that one.
function addItemBuff(kingdom, row, count) {
  const isShield = abilitiesOf(row).some(([code]) => code === AbilityCode.kingdom_shield);
  if (isShield && kingdom.bf.status) throw refuse('at_war'); // shields have no effect there
  if (isShield && kingdom.boosted([AbilityCode.ban_shield], 0) > 0) throw refuse('shield_in_banshield');
  // an attack ends the shield
  if (isShield && marchItems.isAttacking(kingdom)) throw refuse('shield_in_attacking');
  const { game } = kingdom;
  const old = kingdom.buffs.find(
    ({ buffType, ability }) => buffType === BuffType.item && isDeepStrictEqual(ability, abilitiesOf(row)),
  );
  const end = (old ? Date.parse(old.expiredDate) : game.now()) + (row.duration * 1000 * count) / game.fast;
  const shown = old?.row || row;
  kingdom.addBuff(shown, BuffType.item, { itemCode: shown.code }, end);
}

function giveContents(kingdom, gains) {
  for (const [code, amount] of gains) kingdom.give(code, amount);
  return { gainItems: gains.map(([code, amount]) => ({ code, amount, grade: findRow('item', code).grade })) };
}

// Players who have blocked him don't get it.
function pushMessageToAllPlayers(kingdom, words) {
  const text = String(words || '')
    .trim()
    .slice(0, 200);
  const { game, worldId: world, name } = kingdom;
  if (!text) throw refuse('no_text');
  const alliance = kingdom.world.allianceOf(kingdom)?.tag || '';
  for (const one of game.kingdoms.values())
    if (!one.blocked.includes(kingdom._id)) one.push('/messenger', { name, world, alliance, text });
}

function effectOf(row, ask) {
  if (TELEPORTS.includes(row.code))
    return () => {
      throw refuse('cant_move');
    };
  if (row.code === ItemCode.messenger_scroll) return kingdom => pushMessageToAllPlayers(kingdom, ask.param);
  if (row.duration) return (kingdom, _, count) => addItemBuff(kingdom, row, count);
  if (chests.drawChestContents(row.code))
    return (kingdom, _, count) =>
      giveContents(kingdom, chests.drawChestContents(row.code, count, kingdom.level));
  const gains = rewardsOf(row);
  if (gains.length)
    return (kingdom, _, count) =>
      giveContents(
        kingdom,
        gains.map(([code, amount]) => [code, amount * count]),
      );
  const known = abilitiesOf(row).filter(([code]) => effects[code]);
  if (known.length)
    return (kingdom, _, count) =>
      known.map(([code, , value]) => effects[code](kingdom, value * count, row)).find(Boolean);
  return abilitiesOf(row).some(([code]) => code === AbilityCode.package_item)
    ? kingdom => startSubscriptionFromItem(kingdom, row.code)
    : null;
}

function useItem({ kingdom, ask, game, path }, payWithCrystals) {
  const row = findRow('item', ask.code);
  if (!row || ask.amount > maxAmountPerUse(row) || (ask.amount > 1 && !row.multiuse && !row.duration))
    throw refuse('wrong_amount');
  if (!row.canuse) throw refuse('cant_use');
  const amount = amountUntilMaxLevel(kingdom, row, ask.amount);
  const effect = effectOf(row, ask);
  if (!effect) game.refuseMissingRule(`${path} ${ask.code}`);
  const price = priceOfSeveral(row.cost, amount);
  if (payWithCrystals) {
    if (!row.cost) throw refuse('not_for_sale');
    kingdom.checkShownPrice(ResourceCode.crystal, price);
    if (price > kingdom.crystal) throw refuse('insufficient_crystal');
  } else if (kingdom.count(ask.code) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code: ask.code, amount: amount - kingdom.count(ask.code) }],
    });
  const reply = effect(kingdom, row, amount) || {}; // a refusal comes before any change
  if (payWithCrystals) kingdom.spend(price);
  else kingdom.give(ask.code, -amount);
  return { ...reply, used: amount };
}

module.exports = {
  '/item/list': ({ kingdom }) => ({ items: kingdom.itemList() }),
  '/item/use': context => useItem(context, false),
  '/item/buyuse': context => useItem(context, true),
};
