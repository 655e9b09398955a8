'use strict';
// Dragons, which are tokens in the player's wallet. In the nest they rest, guard the city or pack resources;
// on a march they strengthen the troops and gain experience.
const chain = require('./chain');
const { on } = require('../state/events');
const { tables, findRow, abilitiesOf } = require('../state/tables');
const { AbilityCode, ItemCode, DragoLairStatus, BuildingCode } = require('../content/codes');
// The last digit of its token chooses a dragon's looks, in the client's pictures, too. `legends` are indexes
// of PARTS.
const FIRST = require('../data/first_dragons.json');

const NETWORKS = ['eth', 'polygon'];
const PARTS = ['horn', 'eye', 'head', 'body', 'wing', 'leg', 'tail'];
const FIRST_SOULS = 30; // soul items that come with the first dragons
const FIRST_GENESIS = 2; // how many of the first dragons are of the first generation
const isGenesis = ({ tokenId }) => tokenId > 10000 && tokenId <= 20000;
const RENTED_INDEX = 8;

const round = value => Number(value.toFixed(4));

function firstWalletDragons({ id }) {
  const row = 10 * (id % 900);
  return [
    ...FIRST.map(({ xp, fusion, legends }, i) => ({
      tokenId: (i < FIRST_GENESIS ? 10010 : 30000) + row + i,
      xp,
      fusion,
      legends,
      network: (i + 1) % 2,
      place: DragoLairStatus.none,
      isRented: i === RENTED_INDEX,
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

// The player's dragons, except those being given up. When he unlinks the wallet, dragons in the nest stay
// there.
const dragonsOf = kingdom =>
  chain.isLinked(kingdom) || kingdom.chain?.held.dragons
    ? chain
        .walletItems(kingdom, 'dragons', () => {
          kingdom.give(ItemCode.ds, FIRST_SOULS);
          return firstWalletDragons(kingdom);
        })
        .filter(({ leaving }) => !kingdom.game.transactions.has(leaving))
    : [];
const buildDragonId = (kingdom, { tokenId }) => `${kingdom._id}-dragon${tokenId}`;
const findById = (kingdom, id) => dragonsOf(kingdom).find(dragon => buildDragonId(kingdom, dragon) === id);
function statusOf(kingdom, dragon) {
  if (dragon.work) return DragoLairStatus.mint;
  return kingdom.marches().some(({ drago }) => drago?._id === buildDragonId(kingdom, dragon))
    ? DragoLairStatus.march
    : dragon.place;
}
const dragonsAssignedToNest = kingdom => dragonsOf(kingdom).filter(({ place }) => place);

// `purpose` is one of ROOM.
function nestCapacityFor(kingdom, purpose) {
  const row = findRow('building', BuildingCode.dragonest, kingdom.highestLevel(BuildingCode.dragonest));
  return row ? abilitiesOf(row).find(([code]) => code === purpose)[2] : 0;
}

const levelRow = ({ xp }) => tables.drago_level.findLast(row => (row.xp || 0) <= xp);
function partRecords({ tokenId, legends, xp, fusion }) {
  const attr = tokenId % 5;
  const code = FIRST[tokenId % 10].design;
  const { bonus } = tables.drago_legendary_bonus[legends.length];
  const magic = tables.drago_fusion[fusion].bonus * levelRow({ xp }).stat;
  return PARTS.map((type, i) => {
    const [[ability, kind, base]] = abilitiesOf(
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
const bonusRecords = ({ fusion }) =>
  abilitiesOf(tables.drago_fusion[fusion])
    .filter(([, , value]) => value)
    .map(([code, type, value]) => ({ code, type, value }));

function dragonRecord(kingdom, dragon) {
  const { tokenId, isEgg, xp, fusion, legends, network, isRented, since } = dragon;
  const status = statusOf(kingdom, dragon);
  return {
    _id: buildDragonId(kingdom, dragon),
    tokenId,
    owner: kingdom.user.publicKey || '',
    status: isEgg ? 0 : 2,
    breed: 0,
    parents: [],
    fusion,
    grade: legends.length,
    network,
    xp,
    level: levelRow(dragon).level,
    parts: isEgg ? [] : partRecords(dragon),
    bonus: bonusRecords(dragon),
    lair: { status, lairId: status ? `${kingdom._id}-nest` : '', ...(since ? { joinDate: since } : {}) },
    rent: { status: Number(Boolean(isRented)) },
  };
}
const dragonRecords = (kingdom, list) => list.map(dragon => dragonRecord(kingdom, dragon));

// Adds experience to a dragon. Returns the change for reports.
function addXpAndGetChange(kingdom, { _id }, incXP) {
  const dragon = findById(kingdom, _id);
  if (!dragon) return undefined;
  const oldLevel = levelRow(dragon).level;
  dragon.xp += incXP;
  return { drago: dragonRecord(kingdom, dragon), incXP, oldLevel, newLevel: levelRow(dragon).level };
}

// A copy of the person with the bonuses of these dragons in `totalBoosts`
function personWithDragonBonuses(person, dragons) {
  if (person.isNeighbour || !dragons.length) return person;
  const more = dragons.flatMap(({ parts, bonus }) => [
    ...parts.map(({ ability, legendsBonus }) => ({ ...ability, value: ability.value + legendsBonus })),
    ...bonus,
  ]);
  return Object.create(person, {
    totalBoosts: {
      value: [...person.totalBoosts, ...more.map(({ code, type, value }) => [code, type, value])],
    },
  });
}
const guardRecords = kingdom =>
  kingdom.isNeighbour
    ? []
    : dragonRecords(
        kingdom,
        dragonsAssignedToNest(kingdom).filter(
          dragon => statusOf(kingdom, dragon) === DragoLairStatus.defense,
        ),
      );

chain.counters.drago = kingdom => dragonsOf(kingdom).length;

on({ emojiSets: kingdom => (dragonsOf(kingdom).some(isGenesis) ? ['drago'] : []) });

module.exports = {
  NETWORKS,
  ROOM: { nest: AbilityCode.nest_places, guard: AbilityCode.nest_guards, work: AbilityCode.nest_workers },
  isGenesis,
  dragonsOf,
  findById,
  dragonsAssignedToNest,
  statusOf,
  nestCapacityFor,
  levelRow,
  dragonRecord,
  dragonRecords,
  addXpAndGetChange,
  personWithDragonBonuses,
  guardRecords,
};
