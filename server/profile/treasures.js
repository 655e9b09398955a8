'use strict';
// The lord's treasures. They are made from pieces, have powers that can be upgraded one by one, and are worn
// on one of four pages. Each power at its highest level is a star, with a bonus of its own.
const { itemStores } = require('../state/kingdom');
const { on } = require('../state/events');
const { tables, findRow, abilitiesOf } = require('../state/tables');
const { AbilityCode, PieceCode, ItemGroup, ItemCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');

const MAX_POWER_LEVEL = 5; // highest level of a power
const PAGES = 4;
const MAX_SLOTS = 6; // slots of a page at the highest level of the treasure house
const MAX_ABILITY_CODE = 10000; // higher codes are skills of the lord
const SHARDS = [0, PieceCode.normal, PieceCode.magic, PieceCode.epic, PieceCode.legendary, PieceCode.mythic]; // by grade
const FIRST_STARS = { [ItemCode.horn_of_plenty]: 2 }; // number of powers that start at the highest level

const mapByCode = rows => new Map(rows.map(row => [row.code, row]));
const [powerRows, starRows] = [mapByCode(tables.pskill), mapByCode(tables.master)];

const isTreasure = code => Math.floor(code / 100000) === ItemGroup.treasure;
const pieceCodeOf = code => (code % 100000) + ItemGroup.treasure_piece * 100000;
const pieceCodesOfGrade = grade =>
  tables.item.filter(row => isTreasure(row.code) && row.grade === grade).map(({ code }) => pieceCodeOf(code));
const replacePieceByRandomOne = (code, rollBelow) => {
  if (Math.floor(code / 100000) !== ItemGroup.treasure_piece) return code;
  const all = pieceCodesOfGrade(findRow('item', code).grade);
  return all[rollBelow(all.length)];
};
const piecePrice = ({ grade }, fromLevel) =>
  tables.upgrade.find(row => row.grade === grade)[`level_${fromLevel + 1}`];

function initialPowerLevels(treasureCode) {
  const levels = Array(Math.min(5, findRow('item', treasureCode).grade + 1)).fill(0);
  return FIRST_STARS[treasureCode]
    ? levels.fill(MAX_POWER_LEVEL, 0, FIRST_STARS[treasureCode])
    : levels.fill(1, 0, 1);
}

const treasureRecord = (_id, code, skillLevel) => ({
  _id,
  code,
  amount: 1,
  level: skillLevel.filter(level => level === MAX_POWER_LEVEL).length,
  skillLevel,
});

function treasureOrPiecesRecord(kingdom, code) {
  const piece = kingdom.count(pieceCodeOf(code));
  const skillLevel = kingdom.treasures.get(code);
  return skillLevel
    ? { ...treasureRecord(`${kingdom._id}-${code}`, code, skillLevel), piece }
    : { _id: '', code, amount: 0, level: 0, skillLevel: [], piece };
}

// The bonuses and skills of a treasure, as [ability or skill, type, value]
function treasureBonuses({ code, skillLevel, level }) {
  const row = findRow('item', code);
  const own = abilitiesOf(row)
    .map(([power]) => powerRows.get(power))
    .flatMap((power, i) =>
      skillLevel[i] ? [[power.ability, power.ability_type, power[`level_value_${skillLevel[i]}`]]] : [],
    );
  return [...own, ...abilitiesOf(starRows.get(row.master)).slice(0, level)];
}

const slotCount = kingdom => Math.floor(kingdom.boosted([AbilityCode.tresure_slot], 0));
const currentPage = kingdom => kingdom.treasurePages[kingdom.treasurePage];
const wornTreasures = kingdom =>
  currentPage(kingdom)
    .slice(0, slotCount(kingdom))
    .filter(Boolean)
    .map(code => treasureOrPiecesRecord(kingdom, code));
const slotRecords = kingdom =>
  Array.from({ length: slotCount(kingdom) }, (_, slot) => {
    const code = currentPage(kingdom)[slot];
    return code ? { slot, item: treasureOrPiecesRecord(kingdom, code) } : { slot };
  });
const wornBonusList = kingdom =>
  wornTreasures(kingdom)
    .flatMap(treasureBonuses)
    .filter(([code]) => code <= MAX_ABILITY_CODE);

// Updates the lord's skills to those of the worn treasures. `skillCooldowns` keeps those of skills whose
// treasure was taken off.
function updateSkillsAndStats(kingdom) {
  const { skills, skillCooldowns } = kingdom;
  const now = new Map();
  for (const [code, , level] of wornTreasures(kingdom).flatMap(treasureBonuses))
    if (code > MAX_ABILITY_CODE) now.set(code, Math.max(level, now.get(code) || 0));
  for (const code of skillCooldowns.keys()) if (!now.has(code)) skills.delete(code);
  for (const [code, level] of now) {
    if (!skillCooldowns.has(code)) skillCooldowns.set(code, { next: 0, end: 0 });
    skills.set(code, Object.assign(skillCooldowns.get(code), { level }));
  }
  kingdom.refreshStats();
}

function pushTreasure(kingdom, code, treasuresGained) {
  kingdom.push('/item/update', { item: treasureOrPiecesRecord(kingdom, code), delta: treasuresGained });
}

// Adds a treasure. The player can only have one of each kind, so others are turned into pieces.
function addTreasureOrPieces(kingdom, code, treasureCount) {
  if (treasureCount < 1) return;
  const pieces =
    (kingdom.treasures.has(code) ? treasureCount : treasureCount - 1) * piecePrice(findRow('item', code), 0);
  if (!kingdom.treasures.has(code)) {
    kingdom.treasures.set(code, initialPowerLevels(code));
    pushTreasure(kingdom, code, 1);
    updateSkillsAndStats(kingdom);
  }
  kingdom.give(pieceCodeOf(code), pieces);
}

function payPieces(kingdom, code, fromLevel) {
  const price = piecePrice(findRow('item', code), fromLevel);
  if (kingdom.count(pieceCodeOf(code)) < price) throw refuse('not_enough_pieces');
  kingdom.give(pieceCodeOf(code), -price);
}

function makeTreasureFromPieces(kingdom, code) {
  if (!isTreasure(code) || !findRow('item', code)) throw refuse('no_treasure');
  if (kingdom.treasures.has(code)) throw refuse('has_treasure');
  payPieces(kingdom, code, 0);
  addTreasureOrPieces(kingdom, code, 1);
}

const requireTreasureCode = (kingdom, id) => {
  const code = [...kingdom.treasures.keys()].find(code => treasureOrPiecesRecord(kingdom, code)._id === id);
  if (!code) throw refuse('no_treasure');
  return code;
};

function upgradePowerWithPieces(kingdom, treasureId, powerIndex) {
  const code = requireTreasureCode(kingdom, treasureId);
  const levels = kingdom.treasures.get(code);
  if (!(levels[powerIndex] < MAX_POWER_LEVEL)) throw refuse('max_level');
  payPieces(kingdom, code, levels[powerIndex]);
  levels[powerIndex]++;
  pushTreasure(kingdom, code, 0);
  updateSkillsAndStats(kingdom);
}

function setWorn(kingdom, id, on) {
  const code = requireTreasureCode(kingdom, id);
  const place = currentPage(kingdom);
  const at = place.indexOf(code);
  if (on && at >= 0 && at < slotCount(kingdom)) return;
  if (at >= 0) place[at] = 0;
  if (on) {
    const free = slotRecords(kingdom).find(({ item }) => !item);
    if (!free) throw refuse(slotCount(kingdom) < MAX_SLOTS ? 'full_treasure_slot' : 'full_treasure_house');
    place[free.slot] = code;
    kingdom.countAction('treasure', 1);
  }
  updateSkillsAndStats(kingdom);
}

function selectPage(kingdom, number) {
  if (!kingdom.treasurePages[number]) throw refuse('wrong_amount');
  if (number === kingdom.treasurePage) return;
  kingdom.treasurePage = number;
  updateSkillsAndStats(kingdom);
}

function missingPiecesForMaxLevel(kingdom, code) {
  const row = findRow('item', code);
  const needed = kingdom.treasures
    .get(code)
    .flatMap(level => Array.from({ length: MAX_POWER_LEVEL - level }, (_, i) => piecePrice(row, level + i)));
  return Math.max(0, needed.reduce((sum, pieces) => sum + pieces, 0) - kingdom.count(pieceCodeOf(code)));
}

// Exchanges shards for pieces of a treasure of the same grade, but no more than it needs.
function exchangeShardsForPieces(kingdom, treasureCode, amount) {
  if (!kingdom.treasures.has(treasureCode)) throw refuse('no_treasure');
  const most = missingPiecesForMaxLevel(kingdom, treasureCode);
  if (amount > most) throw refuse(most ? 'wrong_amount' : 'enough_pieces');
  const shard = SHARDS[findRow('item', treasureCode).grade];
  if (!tables.gain_route.find(row => row.code === pieceCodeOf(treasureCode))?.piece)
    throw refuse('invalid_exchange_treasure');
  if (kingdom.count(shard) < amount)
    throw refuse('insufficient_items', {
      insufficientItems: [{ code: shard, amount: amount - kingdom.count(shard) }],
    });
  kingdom.give(shard, -amount);
  kingdom.give(pieceCodeOf(treasureCode), amount);
}

// Treasures of which the player has only pieces are in the list, too.
const ownedOrStartedTreasures = kingdom =>
  tables.item
    .filter(
      ({ code }) => isTreasure(code) && (kingdom.treasures.has(code) || kingdom.count(pieceCodeOf(code))),
    )
    .map(({ code }) => treasureOrPiecesRecord(kingdom, code));

const ownedTreasures = kingdom => ownedOrStartedTreasures(kingdom).filter(({ amount }) => amount);

// The treasures of a neighbour, which follow from his id, and get rarer with his level
function neighbourTreasures({ _id, level }) {
  const roll = dice(numberIn({ _id }));
  const best = Math.min(5, 1 + Math.floor(level / 6));
  const count = Math.min(6, 1 + Math.floor(level / 4));
  const chosen = new Set();
  const all = tables.item.filter(({ code, grade }) => isTreasure(code) && grade <= best && grade >= best - 1);
  while (chosen.size < count) chosen.add(all[roll(all.length)].code);
  return [...chosen].map((code, slot) => {
    const powers = Array.from({ length: Math.min(5, findRow('item', code).grade + 1) }, () =>
      Math.min(MAX_POWER_LEVEL, 1 + roll(2 + Math.floor(level / 4))),
    );
    return { slot, item: { ...treasureRecord(`${_id}-${code}`, code, powers), piece: 0 } };
  });
}

const treasureSlotsOf = person => (person.isNeighbour ? neighbourTreasures(person) : slotRecords(person));

const countWholeTreasures = ({ treasures }, code) => Number(treasures.has(code));
itemStores.push({
  owns: isTreasure,
  give: addTreasureOrPieces,
  count: countWholeTreasures,
});
const startWithoutTreasures = kingdom =>
  Object.assign(kingdom, {
    treasures: new Map(),
    treasurePages: Array.from({ length: PAGES }, () => []),
    treasurePage: 0,
    skills: new Map(), // code: { level, next, end }
    skillCooldowns: new Map(),
  });
on({
  initKingdom: startWithoutTreasures,
  boosts: wornBonusList,
  storedItems: ownedTreasures,
});

module.exports = {
  isTreasure,
  pieceCodesOfGrade,
  replacePieceByRandomOne,
  ownedOrStartedTreasures,
  treasureBonuses,
  slotRecords,
  treasureSlotsOf,
  wornBonusList,
  addTreasureOrPieces,
  makeTreasureFromPieces,
  upgradePowerWithPieces,
  setWorn,
  selectPage,
  exchangeShardsForPieces,
};
