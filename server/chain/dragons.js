'use strict';
// Dragons: born on the chain and kept in a wallet. In the nest they rest, guard the city or work. They
// also march with the troops, and learn on the way.
const chain = require('./chain');
const { on } = require('../state/news');
const { tables, find, abilities } = require('../state/tables');
const { AbilityCode, ItemCode, DragoLairStatus, BuildingCode } = require('../content/codes');
// By the last digit of their tokens: so they are drawn on their cards, too. `legends` are places in PARTS.
const FIRST = require('../data/first_dragons.json');

const NETWORKS = ['eth', 'polygon'];
const PARTS = ['horn', 'eye', 'head', 'body', 'wing', 'leg', 'tail'];
const SOULS = 30; // come with the first dragons
const GENESIS = 2; // so many of them are of the first generation
const isGenesis = ({ tokenId }) => tokenId > 10000 && tokenId <= 20000;
const RENTED = 8;

const round = value => Number(value.toFixed(4));

function first(kingdom) {
  kingdom.give(ItemCode.ds, SOULS);
  const row = 10 * (kingdom.id % 900);
  return [
    ...FIRST.map(({ xp, fusion, legends }, i) => ({
      tokenId: (i < GENESIS ? 10010 : 30000) + row + i,
      xp,
      fusion,
      legends,
      network: (i + 1) % 2,
      place: DragoLairStatus.none,
      isRented: i === RENTED,
    })),
    {
      tokenId: 50000 + row,
      isEgg: true,
      xp: 0,
      fusion: 0,
      legends: [],
      network: 1,
      place: DragoLairStatus.none,
    },
  ];
}

// All dragons of the player. Dragons in the nest stay there when the wallet is unlinked.
const all = kingdom =>
  chain.isLinked(kingdom) || kingdom.chain?.held.dragons
    ? chain
        .walletItems(kingdom, 'dragons', first)
        .filter(({ leaving }) => !kingdom.game.transactions.has(leaving))
    : [];
const idOf = (kingdom, { tokenId }) => `${kingdom._id}-dragon${tokenId}`;
const byId = (kingdom, id) => all(kingdom).find(dragon => idOf(kingdom, dragon) === id);
function placeOf(kingdom, dragon) {
  if (dragon.work) return DragoLairStatus.mint;
  return kingdom.marches().some(({ drago }) => drago?._id === idOf(kingdom, dragon))
    ? DragoLairStatus.march
    : dragon.place;
}
const inNest = kingdom => all(kingdom).filter(({ place }) => place);

// How many dragons may live in the nest, stand guard or work
function room(kingdom, ability) {
  const row = find('building', BuildingCode.dragonest, kingdom.best(BuildingCode.dragonest));
  return row ? abilities(row).find(([code]) => code === ability)[2] : 0;
}

const levelOf = ({ xp }) => tables.drago_level.findLast(row => (row.xp || 0) <= xp);
function gifts({ tokenId, legends, xp, fusion }) {
  const attr = tokenId % 5;
  const code = FIRST[tokenId % 10].design;
  const { bonus } = tables.drago_legendary_bonus[legends.length];
  const magic = tables.drago_fusion[fusion].bonus * levelOf({ xp }).stat;
  return PARTS.map((type, i) => {
    const [[ability, kind, base]] = abilities(
      tables.drago_stats.find(row => row.type === type && (row.attr || 0) === attr),
    );
    return {
      code,
      attr,
      grade: legends.includes(i) ? 2 : 1,
      ability: { code: ability, type: kind, value: round(base * magic) },
      legendsBonus: round(base * magic * (bonus || 0)),
    };
  });
}
const extras = ({ fusion }) =>
  abilities(tables.drago_fusion[fusion])
    .filter(([, , value]) => value)
    .map(([code, type, value]) => ({ code, type, value }));

function record(kingdom, dragon) {
  const { tokenId, isEgg, xp, fusion, legends, network, isRented, since } = dragon;
  const status = placeOf(kingdom, dragon);
  return {
    _id: idOf(kingdom, dragon),
    tokenId,
    owner: kingdom.user.publicKey || '',
    status: isEgg ? 0 : 2,
    breed: 0,
    parents: [],
    fusion,
    grade: legends.length,
    network,
    xp,
    level: levelOf(dragon).level,
    parts: isEgg ? [] : gifts(dragon),
    bonus: extras(dragon),
    lair: { status, lairId: status ? `${kingdom._id}-nest` : '', ...(since ? { joinDate: since } : {}) },
    rent: { status: Number(Boolean(isRented)) },
  };
}
const records = (kingdom, list) => list.map(dragon => record(kingdom, dragon));

// Gives a dragon experience. Returns what reports tell of that.
function teach(kingdom, { _id }, incXP) {
  const dragon = byId(kingdom, _id);
  if (!dragon) return undefined;
  const oldLevel = levelOf(dragon).level;
  dragon.xp += incXP;
  return { drago: record(kingdom, dragon), incXP, oldLevel, newLevel: levelOf(dragon).level };
}

// The lord as strong as these dragons make his troops
function beside(person, dragons) {
  if (person.isNeighbour || !dragons.length) return person;
  const more = dragons.flatMap(({ parts, bonus }) => [
    ...parts.map(({ ability, legendsBonus }) => ({ ...ability, value: ability.value + legendsBonus })),
    ...bonus,
  ]);
  return Object.create(person, {
    total: { value: [...person.total, ...more.map(({ code, type, value }) => [code, type, value])] },
  });
}
const guards = kingdom =>
  kingdom.isNeighbour
    ? []
    : records(
        kingdom,
        inNest(kingdom).filter(dragon => placeOf(kingdom, dragon) === DragoLairStatus.defense),
      );

chain.counters.drago = kingdom => all(kingdom).length;

on({ emoji: kingdom => (all(kingdom).some(isGenesis) ? ['drago'] : []) });

module.exports = {
  NETWORKS,
  ROOM: { nest: AbilityCode.nest_places, guard: AbilityCode.nest_guards, work: AbilityCode.nest_workers },
  isGenesis,
  all,
  byId,
  inNest,
  placeOf,
  room,
  levelOf,
  record,
  records,
  teach,
  beside,
  guards,
};
