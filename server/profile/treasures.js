'use strict';
// The lord's treasures: made from pieces, raised power by power, and worn on one of four pages. A power
// at its highest level lights a star, and each star brings a bonus.
const { itemStores } = require('../state/kingdom');
const { on } = require('../state/events');
const { tables, find, abilities } = require('../state/tables');
const { AbilityCode, PieceCode, ItemGroup, ItemCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');

const TOP = 5; // levels of a power
const PAGES = 4;
const PLACES = 6; // of a page, in the largest treasure house
const LAST_ABILITY = 10000; // above are skills of the lord
const SHARDS = [0, PieceCode.normal, PieceCode.magic, PieceCode.epic, PieceCode.legendary, PieceCode.mythic]; // by grade
const OLD = { [ItemCode.horn_of_plenty]: 2 }; // stars that a treasure brings along: this horn has called many a harvest

const byCode = rows => new Map(rows.map(row => [row.code, row]));
const [powers, masters] = [byCode(tables.pskill), byCode(tables.master)];

const isTreasure = code => Math.floor(code / 100000) === ItemGroup.treasure;
const pieceOf = code => (code % 100000) + ItemGroup.treasure_piece * 100000;
// The pieces of a grade. A find may be a piece of any treasure of the grade.
const pieces = grade =>
  tables.item.filter(row => isTreasure(row.code) && row.grade === grade).map(({ code }) => pieceOf(code));
const anySuch = (code, roll) => {
  if (Math.floor(code / 100000) !== ItemGroup.treasure_piece) return code;
  const all = pieces(find('item', code).grade);
  return all[roll(all.length)];
};
const need = ({ grade }, level) => tables.upgrade.find(row => row.grade === grade)[`level_${level + 1}`];

function fresh(code) {
  const levels = Array(Math.min(5, find('item', code).grade + 1)).fill(0);
  return OLD[code] ? levels.fill(TOP, 0, OLD[code]) : levels.fill(1, 0, 1);
}

// A treasure with these powers, as everybody sees it
const show = (_id, code, skillLevel) => ({
  _id,
  code,
  amount: 1,
  level: skillLevel.filter(level => level === TOP).length,
  skillLevel,
});

function record(kingdom, code) {
  const piece = kingdom.count(pieceOf(code));
  const skillLevel = kingdom.treasures.get(code);
  return skillLevel
    ? { ...show(`${kingdom._id}-${code}`, code, skillLevel), piece }
    : { _id: '', code, amount: 0, level: 0, skillLevel: [], piece };
}

// Everything that a treasure gives: [ability or skill, type, value]
function gives({ code, skillLevel, level }) {
  const row = find('item', code);
  const own = abilities(row)
    .map(([power]) => powers.get(power))
    .flatMap((power, i) =>
      skillLevel[i] ? [[power.ability, power.ability_type, power[`level_value_${skillLevel[i]}`]]] : [],
    );
  return [...own, ...abilities(masters.get(row.master)).slice(0, level)];
}

const slots = kingdom => Math.floor(kingdom.boosted([AbilityCode.tresure_slot], 0));
const page = kingdom => kingdom.treasurePages[kingdom.treasurePage];
const worn = kingdom =>
  page(kingdom)
    .slice(0, slots(kingdom))
    .filter(Boolean)
    .map(code => record(kingdom, code));
const equipped = kingdom =>
  Array.from({ length: slots(kingdom) }, (_, slot) => {
    const code = page(kingdom)[slot];
    return code ? { slot, item: record(kingdom, code) } : { slot };
  });
const boosts = kingdom =>
  worn(kingdom)
    .flatMap(gives)
    .filter(([code]) => code <= LAST_ABILITY);

// The lord wears other treasures: their skills come and go. A skill that was used goes on resting, also
// while its treasure isn't worn.
function dress(kingdom) {
  const { skills, lent } = kingdom;
  const now = new Map();
  for (const [code, , level] of worn(kingdom).flatMap(gives))
    if (code > LAST_ABILITY) now.set(code, Math.max(level, now.get(code) || 0));
  for (const code of lent.keys()) if (!now.has(code)) skills.delete(code);
  for (const [code, level] of now) {
    if (!lent.has(code)) lent.set(code, { next: 0, end: 0 });
    skills.set(code, Object.assign(lent.get(code), { level }));
  }
  kingdom.refreshStats();
}

function tell(kingdom, code, delta) {
  kingdom.push('/item/update', { item: record(kingdom, code), delta });
  dress(kingdom);
}

// Gives the player a treasure. He needs only one of each: a second one falls to pieces.
function add(kingdom, code, amount) {
  if (amount < 1) return;
  const pieces = (kingdom.treasures.has(code) ? amount : amount - 1) * need(find('item', code), 0);
  if (!kingdom.treasures.has(code)) {
    kingdom.treasures.set(code, fresh(code));
    tell(kingdom, code, 1);
  }
  kingdom.give(pieceOf(code), pieces);
}

function pay(kingdom, code, level) {
  const price = need(find('item', code), level);
  if (kingdom.count(pieceOf(code)) < price) throw refuse('not_enough_pieces');
  kingdom.give(pieceOf(code), -price);
}

function make(kingdom, code) {
  if (!isTreasure(code) || !find('item', code)) throw refuse('no_treasure');
  if (kingdom.treasures.has(code)) throw refuse('has_treasure');
  pay(kingdom, code, 0);
  add(kingdom, code, 1);
}

const owned = (kingdom, id) => {
  const code = [...kingdom.treasures.keys()].find(code => record(kingdom, code)._id === id);
  if (!code) throw refuse('no_treasure');
  return code;
};

function raise(kingdom, id, power) {
  const code = owned(kingdom, id);
  const levels = kingdom.treasures.get(code);
  if (!(levels[power] < TOP)) throw refuse('max_level');
  pay(kingdom, code, levels[power]);
  levels[power]++;
  tell(kingdom, code, 0);
}

function wear(kingdom, id, on) {
  const code = owned(kingdom, id);
  const place = page(kingdom);
  const at = place.indexOf(code);
  if (on && at >= 0 && at < slots(kingdom)) return;
  if (at >= 0) place[at] = 0;
  if (on) {
    const free = equipped(kingdom).find(({ item }) => !item);
    if (!free) throw refuse(slots(kingdom) < PLACES ? 'full_treasure_slot' : 'full_treasure_house');
    place[free.slot] = code;
    kingdom.countAction('treasure', 1);
  }
  dress(kingdom);
}

function turn(kingdom, number) {
  if (!kingdom.treasurePages[number]) throw refuse('wrong_amount');
  if (number === kingdom.treasurePage) return;
  kingdom.treasurePage = number;
  dress(kingdom);
}

// Shards of a grade become pieces of any treasure of that grade that still needs some.
function exchange(kingdom, code, amount) {
  if (!kingdom.treasures.has(code)) throw refuse('no_treasure');
  if (kingdom.treasures.get(code).every(level => level === TOP)) throw refuse('max_level');
  const shard = SHARDS[find('item', code).grade];
  if (!tables.gain_route.find(row => row.code === pieceOf(code))?.piece)
    throw refuse('invalid_exchange_treasure');
  if (kingdom.count(shard) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code: shard, amount: amount - kingdom.count(shard) }],
    });
  kingdom.give(shard, -amount);
  kingdom.give(pieceOf(code), amount);
}

// The treasures that the player owns, and those of which he has pieces
const list = kingdom =>
  tables.item
    .filter(({ code }) => isTreasure(code) && (kingdom.treasures.has(code) || kingdom.count(pieceOf(code))))
    .map(({ code }) => record(kingdom, code));

// The treasures that a neighbour wears: the higher his level, the rarer they are.
function finery({ _id, level }) {
  const roll = dice(numberIn({ _id }));
  const best = Math.min(5, 1 + Math.floor(level / 6));
  const count = Math.min(6, 1 + Math.floor(level / 4));
  const chosen = new Set();
  const all = tables.item.filter(({ code, grade }) => isTreasure(code) && grade <= best && grade >= best - 1);
  while (chosen.size < count) chosen.add(all[roll(all.length)].code);
  return [...chosen].map((code, slot) => {
    const powers = Array.from({ length: Math.min(5, find('item', code).grade + 1) }, () =>
      Math.min(TOP, 1 + roll(2 + Math.floor(level / 4))),
    );
    return { slot, item: { ...show(`${_id}-${code}`, code, powers), piece: 0 } };
  });
}

const wornBy = person => (person.isNeighbour ? finery(person) : equipped(person));

itemStores.push({ owns: isTreasure, give: add, count: ({ treasures }, code) => Number(treasures.has(code)) });
on({
  kingdomCreated: kingdom =>
    Object.assign(kingdom, {
      treasures: new Map(),
      treasurePages: Array.from({ length: PAGES }, () => []),
      treasurePage: 0,
      skills: new Map(), // code: { level, next, end }
      lent: new Map(),
    }),
  boosts,
  storedItems: kingdom => list(kingdom).filter(({ amount }) => amount),
});

module.exports = {
  isTreasure,
  pieces,
  anySuch,
  list,
  gives,
  equipped,
  wornBy,
  boosts,
  add,
  make,
  raise,
  wear,
  turn,
  exchange,
};
