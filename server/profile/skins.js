'use strict';
// Castle skins. Each one is an object of its own, with one power at epic grade, two at legendary and three at
// mythic. Enchantments strengthen them.
const { ItemGrade } = require('../content/codes');
const { itemStores } = require('../state/kingdom');
const { on } = require('../state/events');
const { tables } = require('../state/tables');

const GRADE_COLUMNS = {
  [ItemGrade.epic]: 'normal',
  [ItemGrade.legend]: 'legendary',
  [ItemGrade.mythic]: 'mythic',
};
const MERGE_WEIGHT = 8; // `prob` of the skins that merging can give
const randomOf = list => list[Math.floor(Math.random() * list.length)];
const rowOf = code => tables.skin.find(row => row.code === code);
const isSkin = code => Boolean(rowOf(code));

// Bonuses of these powers at a grade and level
function bonusesOfSkins(skinCodes, grade, level) {
  const n = grade - ItemGrade.epic + 1;
  return skinCodes
    .map(rowOf)
    .map(row => [
      row[`ability_${n}`],
      row[`ability_type_${n}`],
      level ? row[`${GRADE_COLUMNS[grade]}_enchant_${level}`] : row[`ability_value_${n}`],
    ]);
}

// Codes of the skins whose powers this one has: its own and, for higher grades, those of later rows in the
// table
function skinsWhoseBonusesApply(skinCode, grade) {
  const all = tables.skin.map(row => row.code);
  const own = all.indexOf(skinCode);
  return [0, 5, 11].slice(0, grade - ItemGrade.epic + 1).map(step => all[(own + step) % all.length]);
}

const skinWithAbilities = ({ skin: code, skinGrade: grade, skinEnchantLevel: level }) => ({
  code,
  grade,
  skinEnchantLevel: level,
  nftId: '',
  abilities: bonusesOfSkins(skinsWhoseBonusesApply(code, grade), grade, level),
});

function addSkin(kingdom, code, grade = ItemGrade.epic) {
  const skin = {
    _id: kingdom.game.newId('skin'),
    amount: 1,
    nftStatus: 0,
    ...skinWithAbilities({ skin: code, skinGrade: grade, skinEnchantLevel: 0 }),
  };
  kingdom.skins.push(skin);
  return skin;
}

// Puts the skin on the castle, or takes it off with `null`, and updates map and bonuses.
function wearSkin(kingdom, skin) {
  kingdom.skin = skin;
  Object.assign(kingdom.look, {
    skin: skin?.code || 0,
    skinGrade: skin?.grade || 0,
    skinEnchantLevel: skin?.skinEnchantLevel || 0,
  });
  kingdom.world.refreshCastle(kingdom);
  kingdom.refreshStats();
}

function addEnchantmentLevel(kingdom, skin) {
  const { code, grade } = skin;
  Object.assign(
    skin,
    skinWithAbilities({ skin: code, skinGrade: grade, skinEnchantLevel: skin.skinEnchantLevel + 1 }),
  );
  if (kingdom.skin === skin) wearSkin(kingdom, skin);
}

const randomMergeSkinCode = () => randomOf(tables.skin.filter(({ prob }) => prob === MERGE_WEIGHT)).code;

const alwaysZero = () => 0;
itemStores.push({
  owns: isSkin,
  give(kingdom, code, amount) {
    for (let i = 0; i < amount; i++) addSkin(kingdom, code);
  },
  count: alwaysZero, // skins aren't counted, since each differs
});
function startWithoutSkins(kingdom) {
  kingdom.skins = [];
  kingdom.skin = null; // on the castle
}
on({
  initKingdom: startWithoutSkins,
  boosts: ({ skin }) => skin?.abilities || [],
});

module.exports = { isSkin, skinWithAbilities, addSkin, wearSkin, addEnchantmentLevel, randomMergeSkinCode };
