'use strict';
// The wardrobe of a castle: wearing skins, three of a kind become a better one, DOV makes one stronger.
const { tables } = require('../state/tables');
const { ItemCode, ItemGrade } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { info, add, wear, enchant, drawn } = require('./skins');

const MOST = 10;
const FAMOUS = 7; // an enchantment that everybody hears of
const SECOND = 0.1; // chance of another mythic skin
const EVENTS = [
  ItemCode.merry_christmas,
  ItemCode.roaming_spirits,
  ItemCode.happy_anniversary,
  ItemCode.sweet_anniversary,
  ItemCode.roaming_spirits_2,
  ItemCode.valentine_skin,
];

const wardrobe = ({ skins, skin }) => ({ skins, ...(skin ? { equipped: skin } : {}) });

function own(kingdom, id) {
  const skin = kingdom.skins.find(({ _id }) => _id === id);
  if (!skin) throw refuse('no_skin');
  return skin;
}

function tell({ game, name }, event, { code, skinEnchantLevel: level }) {
  for (const one of game.kingdoms.values()) one.push(event, { name, code, level });
}

// Three skins of a grade become one skin of the next grade.
function merge(kingdom, ids, grade) {
  const skins = [...new Set(Array.isArray(ids) ? ids : [])].map(id => own(kingdom, id));
  if (skins.length !== 3 || skins.some(skin => skin.grade !== grade)) throw refuse('wrong_skins');
  if (skins.some(skin => skin === kingdom.skin || skin.nftStatus)) throw refuse('locked_skin');
  kingdom.skins = kingdom.skins.filter(skin => !skins.includes(skin));
  return add(kingdom, drawn(), grade + 1);
}

module.exports = {
  '/kingdom/skin/list': ({ kingdom }) => wardrobe(kingdom),

  '/kingdom/skin/equip'({ kingdom, ask }) {
    const skin = ask.itemId ? own(kingdom, ask.itemId) : null;
    if (skin?.nftStatus) throw refuse('locked_skin');
    wear(kingdom, skin);
    return wardrobe(kingdom);
  },

  '/field/skin/info'({ ask, game }) {
    const look = game.findMapObject(ask.foId)?.occupied;
    if (!look?.skin) throw refuse('no_skin');
    return { info: info(look) };
  },

  '/item/combine/skin/legends'({ kingdom, ask }) {
    const skin = merge(kingdom, ask.skinIds, ItemGrade.epic);
    tell(kingdom, '/skin/legends', skin);
    return { skin };
  },

  '/item/combine/skin/mythic'({ kingdom, ask }) {
    const skin = merge(kingdom, ask.skinIds, ItemGrade.legend);
    const second = Math.random() < SECOND && add(kingdom, drawn(), ItemGrade.mythic);
    for (const one of [skin, second]) if (one) tell(kingdom, '/skin/mythic', one);
    return { skin, ...(second && { second }) };
  },

  '/item/enchant/skin'({ kingdom, ask }) {
    const skin = own(kingdom, ask.itemId);
    if (skin.nftStatus) throw refuse('locked_skin');
    if (skin.skinEnchantLevel >= MOST || EVENTS.includes(skin.code)) throw refuse('max_level');
    const { dsa, prob } = tables.skin_enchant_prob[skin.skinEnchantLevel];
    if (kingdom.count(ItemCode.dsa) < dsa) throw refuse('not_enough_dsa');
    kingdom.give(ItemCode.dsa, -dsa);
    const result = Math.random() < prob;
    if (result) {
      enchant(kingdom, skin);
      if (skin.skinEnchantLevel >= FAMOUS) tell(kingdom, '/skin/enchant', skin);
    }
    return { ...wardrobe(kingdom), enchant: { result } };
  },
};
