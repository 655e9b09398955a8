'use strict';
// Reads the tables of tables/. A table has a heading, which names its columns, and rows with as many cells:
//
//     exports.daily = table('kind target amount points pays', [
//       ['harvest', 'food', 5000, 15, { food_1k: 1, hourglass_5m: 1 }],
//
// `read` returns each row as an object, with codes in place of names, and refuses invalid cells. The name of a column
// determines which names its cells may contain: see CELLS.
const path = require('path');
const codes = require('./codes');
const { things, places, troops } = require('./names');

exports.table = (heading, rows) => ({ heading, rows });

// The edit distance: how many letters to change, add or remove to turn one word into the other
function editDistance(a, b) {
  let last = [...b, ''].map((_, i) => i);
  for (const [i, letter] of [...a].entries()) {
    const next = [i + 1];
    for (const [j, other] of [...b].entries())
      next.push(Math.min(last[j] + (letter !== other), last[j + 1] + 1, next[j] + 1));
    last = next;
  }
  return last.at(-1);
}

function lookUp(names, name, kind) {
  if (Object.hasOwn(names, name)) return names[name];
  const [near] = Object.keys(names)
    .map(known => [editDistance(known, String(name)), known])
    .sort(([a], [b]) => a - b)
    .filter(([changes, known]) => changes <= Math.max(2, known.length / 3));
  throw new Error(`there is no ${kind} "${name}"${near ? `: do you mean "${near[1]}"?` : ''}`);
}
const nameReader = (kind, names) => name => lookUp(names, name, kind);
const optional = readName => name => name && readName(name);

function listEntries(cell, convert) {
  if (Object.getPrototypeOf(cell) !== Object.prototype) throw new Error('{ name: amount } is missing');
  return Object.entries(cell).map(convert);
}

// { food_1k: 5 } becomes [[10101013, 5]].
const readThing = nameReader('thing', things);
const readAmounts = cell =>
  listEntries(cell, ([name, amount]) => {
    const code = readThing(name);
    if (!(amount > 0)) throw new Error(`${name} needs an amount`);
    return [code, amount];
  });

// '90s', '15m', '8h' or '3d' in seconds
const TIME = /^(\d+)([smhd])$/;
const UNITS = { s: 1, m: 60, h: 3600, d: 86400 };
function readTime(cell) {
  const [, count, unit] = TIME.exec(cell) || [];
  if (!unit) throw new Error(`"${cell}" is no time such as 90s, 15m, 8h or 3d`);
  return count * UNITS[unit];
}

// { troops_attack: '5%', march_size: 500, task_speedup: '5m', t2_infantry_unlock: true } becomes
// [[code, type, value], ...].
const readAbility = nameReader('ability', codes.AbilityCode);
function readBonusTypeAndValue(value) {
  const { plus, multi, unlock } = codes.AbilityType;
  if (value === true) return [unlock, 1];
  if (Number.isFinite(value)) return [plus, value];
  if (TIME.test(value)) return [plus, readTime(value)];
  if (/^-?[\d.]+%$/.test(value)) return [multi, Number(value.replace('%', 'e-2'))];
  throw new Error(`"${value}" is neither a number nor a share such as 5%`);
}
const readAbilities = cell =>
  listEntries(cell, ([name, value]) => [readAbility(name), ...readBonusTypeAndValue(value)]);

let researches = {};
// A target is the subject of a quest, such as a building or a monster, or a number. Researches have their names in
// their own table.
const readTargetCode = cell =>
  typeof cell === 'number'
    ? cell
    : lookUp({ ...things, ...places, ...troops, ...researches }, cell, 'target');

const readPlace = nameReader('building or place', places);
const readEvent = nameReader('event', codes.EventMastCode);

// Readers for columns of these names, also with a number behind them, as in `ability_1`. All other columns hold
// plain numbers and words.
const CELLS = {
  thing: readThing,
  skin: readThing,
  chest: readThing,
  coin: readThing,
  gift: optional(readThing),
  needs: readAmounts,
  pays: readAmounts,
  holds: readAmounts,
  once: readAmounts,
  ability: readAbility,
  gives: readAbilities,
  buff: readAbilities,
  at: readBonusTypeAndValue,
  each: readBonusTypeAndValue,
  building: readPlace,
  monster: readPlace,
  like: readPlace,
  site: readPlace,
  event: readEvent,
  market: readEvent,
  kind: nameReader('kind of quest', codes.QuestType),
  shelf: nameReader('shelf', codes.PkgType),
  skill: optional(nameReader('skill', codes.A_SkillCode)),
  title: nameReader('title', codes.ShrineTitleCode),
  target: readTargetCode,
  time: readTime,
  lasts: readTime,
  rests: readTime,
};

function readCell(column, cell, cellOfExpectedType) {
  if (cell === undefined || Number.isNaN(cell)) throw new Error('is empty');
  const kind = column.replace(/_\d+$/, '');
  if (Object.hasOwn(CELLS, kind)) return CELLS[kind](cell);
  if (typeof cell !== typeof cellOfExpectedType)
    throw new Error(`is a ${typeof cell} here, and a ${typeof cellOfExpectedType} above`);
  return cell;
}

// Refuses columns that the heading doesn't have.
const withColumnCheck = (row, name) =>
  new Proxy(row, {
    get(_, column) {
      if (typeof column === 'string' && column !== 'toJSON' && !(column in row))
        throw new Error(`${name}: there is no column "${column}"`);
      return row[column];
    },
  });

// Gives a table as a list of objects, and adds what doesn't fit to `faults`.
function readTable({ heading, rows }, name, faults) {
  const columns = heading.split(' ');
  return rows.map((row, i) => {
    const label = row.slice(0, 3).map(String).join(', ');
    const addFault = text => void faults.push(`${name}, row ${i + 1} (${label}): ${text}`);
    const cells = {};
    if (row.length !== columns.length)
      addFault(`has ${row.length} cells instead of the ${columns.length} of "${heading}"`);
    else
      for (const [c, column] of columns.entries())
        try {
          cells[column] = readCell(column, row[c], rows[0][c]);
        } catch (error) {
          addFault(`${column}: ${error.message}`);
        }
    return withColumnCheck(cells, name);
  });
}

const SHOWN = 20; // faults in the message
// Checks the tables of a file, and gives them by name.
exports.check = (file, tables) => {
  const faults = [];
  const checked = Object.entries(tables).map(([name, one]) => [
    name,
    one.heading ? readTable(one, `tables/${file}.js, ${name}`, faults) : one,
  ]);
  if (faults.length) throw new Error(faults.slice(0, SHOWN).join('\n'));
  return Object.fromEntries(checked);
};

const codesByName = tables =>
  Object.fromEntries(
    Object.values(tables)
      .flat()
      .filter(row => 'code' in row)
      .map(({ name, code }) => [name, code]),
  );

// read('quests') gives the tables of tables/quests.js: { daily: [{ kind, target, ... }, ...], ... }.
const known = new Map();
exports.read = file => {
  if (known.has(file)) return known.get(file);
  if (file !== 'research') researches = codesByName(exports.read('research'));
  const tables = exports.check(file, require(path.join(__dirname, 'tables', file)));
  known.set(file, tables);
  return tables;
};
