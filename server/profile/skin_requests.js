'use strict';
// Requests about castle skins: wearing them, merging three of a grade into a better one, and enchanting them
// for DOV.
const { tables } = require('../state/tables');
const { ItemCode, ItemGrade } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { skinWithAbilities, addSkin, wearSkin, addEnchantmentLevel, randomMergeSkinCode } = require('./skins');

const MAX_ENCHANTMENT = 10;
const ANNOUNCED_LEVEL = 7; // enchantments from this level on are announced to all players
const BONUS_CHANCE = 0.1; // chance of a second mythic skin
const EVENT_SKINS = [
  ItemCode.merry_christmas,
  ItemCode.roaming_spirits,
  ItemCode.happy_anniversary,
  ItemCode.sweet_anniversary,
  ItemCode.roaming_spirits_2,
  ItemCode.valentine_skin,
];

const skinsReply = ({ skins, skin }) => ({ skins, ...(skin ? { equipped: skin } : {}) });

function requireSkin(kingdom, id) {
  const skin = kingdom.skins.find(({ _id }) => _id === id);
  if (!skin) throw refuse('no_skin');
  return skin;
}

function pushSkinToAllPlayers({ game, name }, event, { code, skinEnchantLevel: level }) {
  for (const one of game.kingdoms.values()) one.push(event, { name, code, level });
}

// Replaces three skins of a grade by a random one of the next grade.
function mergeSkins(kingdom, ids, grade) {
  const skins = [...new Set(Array.isArray(ids) ? ids : [])].map(id => requireSkin(kingdom, id));
  if (skins.length !== 3 || skins.some(skin => skin.grade !== grade)) throw refuse('wrong_skins');
  if (skins.some(skin => skin === kingdom.skin || skin.nftStatus)) throw refuse('locked_skin');
  kingdom.skins = kingdom.skins.filter(skin => !skins.includes(skin));
  return addSkin(kingdom, randomMergeSkinCode(), grade + 1);
}

module.exports = {
  '/kingdom/skin/list': ({ kingdom }) => skinsReply(kingdom),

  '/kingdom/skin/equip'({ kingdom, ask }) {
    const skin = ask.itemId ? requireSkin(kingdom, ask.itemId) : null;
    if (skin?.nftStatus) throw refuse('locked_skin');
    wearSkin(kingdom, skin);
    return skinsReply(kingdom);
  },

  '/field/skin/info'({ ask, game }) {
    const look = game.findMapObject(ask.foId)?.occupied;
    if (!look?.skin) throw refuse('no_skin');
    return { info: skinWithAbilities(look) };
  },

  '/item/combine/skin/legends'({ kingdom, ask }) {
    const skin = mergeSkins(kingdom, ask.skinIds, ItemGrade.epic);
    pushSkinToAllPlayers(kingdom, '/skin/legends', skin);
    return { skin };
  },

  '/item/combine/skin/mythic'({ kingdom, ask }) {
    const skin = mergeSkins(kingdom, ask.skinIds, ItemGrade.legend);
    const second = Math.random() < BONUS_CHANCE && addSkin(kingdom, randomMergeSkinCode(), ItemGrade.mythic);
    for (const one of [skin, second]) if (one) pushSkinToAllPlayers(kingdom, '/skin/mythic', one);
    return { skin, ...(second && { second }) };
  },

  '/item/enchant/skin'({ kingdom, ask }) {
    const skin = requireSkin(kingdom, ask.itemId);
    if (skin.nftStatus) throw refuse('locked_skin');
    if (skin.skinEnchantLevel >= MAX_ENCHANTMENT || EVENT_SKINS.includes(skin.code))
      throw refuse('max_level');
    const { dsa, prob } = tables.skin_enchant_prob[skin.skinEnchantLevel];
    if (kingdom.count(ItemCode.dsa) < dsa) throw refuse('not_enough_dsa');
    kingdom.give(ItemCode.dsa, -dsa);
    const result = Math.random() < prob;
    if (result) {
      addEnchantmentLevel(kingdom, skin);
      if (skin.skinEnchantLevel >= ANNOUNCED_LEVEL) pushSkinToAllPlayers(kingdom, '/skin/enchant', skin);
    }
    return { ...skinsReply(kingdom), enchant: { result } };
  },
};
