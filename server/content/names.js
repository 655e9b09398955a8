'use strict';
// The names that the tables use, with their codes.
const codes = require('./codes');

const copyWithNewNames = (codesByName, rename, changeCode = code => code) =>
  Object.fromEntries(Object.entries(codesByName).map(([name, code]) => [rename(name), changeCode(code)]));

const { treasure } = codes.ItemGroup;
const treasures = Object.fromEntries(
  Object.entries(codes.ItemCode).filter(([, code]) => Math.floor(code / 1e5) === treasure),
);
const pieceOf = code => code + 1e5;

// Can be owned, paid and sold
const things = {
  ...codes.ResourceCode,
  ...codes.ItemCode,
  ...copyWithNewNames(treasures, name => `${name}_piece`, pieceOf),
  ...copyWithNewNames(codes.PieceCode, grade => `${grade}_shard`),
  ...copyWithNewNames(codes.AllyGiftCode, kind => `${kind}_gift`),
};

const KINDS = { infantry: 1, archers: 2, cavalry: 3 };
const TIERS = [1, 2, 3, 4, 5, 6, 7];
const troops = Object.fromEntries(
  Object.entries(KINDS).flatMap(([kind, type]) =>
    TIERS.map(tier => [`${kind}_${tier}`, codes.troopOf(type, tier)]),
  ),
);

module.exports = { things, places: { ...codes.BuildingCode, ...codes.FoCode }, troops, pieceOf };
