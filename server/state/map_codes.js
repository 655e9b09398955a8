'use strict';
// What stands on the map, and who marches there, by their codes.
const { find, tables } = require('./tables');
const { ResourceCode, ItemCode } = require('../content/codes');

const KINGDOM = 20300101;
const FORTRESS = 20100201; // of the monsters
const COUNCIL = 20400101;
const GOODS = [
  ResourceCode.food,
  ResourceCode.wood,
  ResourceCode.stone,
  ResourceCode.gold,
  ResourceCode.crystal,
  ItemCode.dsa,
];

const isField = ({ code }) => (code > 20100100 && code < 20100112) || isWarField(code);
const isWarField = code => [207006, 208001].includes(Math.floor(code / 100));
const isShared = ({ code }) => code > 20100106 && code < 20100112; // an alliance's own field
const isBeast = ({ code }) =>
  (code > 20200000 && code < 20300000) || [207004, 207005, 208004, 208005].includes(Math.floor(code / 100));
const isBoss = ({ code }) => [202002, 207005, 208005].includes(Math.floor(code / 100)); // too strong for one
const isCharm = ({ code }) => code > 20500100 && code < 20500200;
const kindOf = ({ code }) => (code % 100) - (isShared({ code }) ? 7 : 1); // which of the goods a field has
const rowOf = object =>
  [tables.field_object, tables.field_monster, tables.bf_field_object, tables.bf_field_monster].flatMap(
    rows => rows.find(({ code, level }) => code === object.code && level === object.level) || [],
  )[0];

const count = troops => troops.reduce((sum, { amount }) => sum + amount, 0);
const powerOf = troops =>
  troops.reduce((sum, { code, amount }) => sum + find('troop', code).power * amount, 0);

module.exports = {
  KINGDOM,
  FORTRESS,
  COUNCIL,
  GOODS,
  isField,
  isShared,
  isBeast,
  isBoss,
  isCharm,
  kindOf,
  rowOf,
  count,
  powerOf,
};
