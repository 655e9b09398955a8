'use strict';
// Castle skins. Each is a thing of its own: epic ones have one power, legendary ones two, mythic ones
// three, and enchantments make all of them stronger.
const { ItemGrade } = require('../content/codes');
const { itemStores } = require('../state/kingdom');
const { on } = require('../state/events');
const { tables } = require('../state/tables');

const TRACK = { [ItemGrade.epic]: 'normal', [ItemGrade.legend]: 'legendary', [ItemGrade.mythic]: 'mythic' };
const COMMON = 8; // weight of those that merging can bring
const pick = list => list[Math.floor(Math.random() * list.length)];
const rowOf = code => tables.skin.find(row => row.code === code);
const isSkin = code => Boolean(rowOf(code));

// The strength of powers, which depends only on the skin's grade and level.
function powers(codes, grade, level) {
  const n = grade - ItemGrade.epic + 1;
  return codes
    .map(rowOf)
    .map(row => [
      row[`ability_${n}`],
      row[`ability_type_${n}`],
      level ? row[`${TRACK[grade]}_enchant_${level}`] : row[`ability_value_${n}`],
    ]);
}

// A skin's own power, then the powers of the next skins in the table
function themes(code, grade) {
  const all = tables.skin.map(row => row.code);
  const own = all.indexOf(code);
  return [0, 5, 11].slice(0, grade - ItemGrade.epic + 1).map(step => all[(own + step) % all.length]);
}

// A skin as everybody sees it on a castle
const info = ({ skin: code, skinGrade: grade, skinEnchantLevel: level }) => ({
  code,
  grade,
  skinEnchantLevel: level,
  nftId: '',
  abilities: powers(themes(code, grade), grade, level),
});

function add(kingdom, code, grade = ItemGrade.epic) {
  const skin = {
    _id: kingdom.game.newId('skin'),
    amount: 1,
    nftStatus: 0,
    ...info({ skin: code, skinGrade: grade, skinEnchantLevel: 0 }),
  };
  kingdom.skins.push(skin);
  return skin;
}

// Puts a skin on the castle: everybody sees it, and its powers work.
function wear(kingdom, skin) {
  kingdom.skin = skin;
  Object.assign(kingdom.look, {
    skin: skin?.code || 0,
    skinGrade: skin?.grade || 0,
    skinEnchantLevel: skin?.skinEnchantLevel || 0,
  });
  kingdom.world.refresh(kingdom);
  kingdom.refreshStats();
}

function enchant(kingdom, skin) {
  const { code, grade } = skin;
  Object.assign(skin, info({ skin: code, skinGrade: grade, skinEnchantLevel: skin.skinEnchantLevel + 1 }));
  if (kingdom.skin === skin) wear(kingdom, skin);
}

const drawn = () => pick(tables.skin.filter(({ prob }) => prob === COMMON)).code;

itemStores.push({
  owns: isSkin,
  give(kingdom, code, amount) {
    for (let i = 0; i < amount; i++) add(kingdom, code);
  },
  count: () => 0, // each is a thing of its own
});
on({
  kingdomCreated(kingdom) {
    kingdom.skins = [];
    kingdom.skin = null; // that the castle wears
  },
  boosts: ({ skin }) => skin?.abilities || [],
});

module.exports = { isSkin, info, add, wear, enchant, drawn };
