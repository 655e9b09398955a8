'use strict';
// The sites of the war of the continents: gates, fortresses and the temple, their values, and the map on
// which they stand.
const { CommonLand, CommonWorld } = require('./common_world');
const places = require('../data/war_places.json');
const { tables, numberedColumns, rewardsOf } = require('../state/tables');
const {
  AbilityCode,
  ResourceCode,
  ItemCode,
  ItemGroup,
  FoCode,
  ObjectType,
  AbilityType,
} = require('../content/codes');
const { registerClass } = require('../services/persistent');
const { itemList } = require('../social/mail_parts');

const GATES = [FoCode.cvc_gate_1, FoCode.cvc_gate_2, FoCode.cvc_gate_3, FoCode.cvc_gate_4, FoCode.cvc_gate_5];

// For each kind of site: `soldiers` that guard it at first, `room` in its garrison, points per `minute` and
// for its `conquest`, its `bonus`, and the prize of its `first` conqueror
const SITES = {
  gate: {
    soldiers: 300,
    room: 75000,
    minute: 60,
    conquest: 1000,
    bonus: [[AbilityCode.troops_speed, AbilityType.multi, 0.1]],
    first: [
      [ResourceCode.crystal, 5],
      [ItemCode.hourglass_1h, 5],
    ],
  },
  fortress: {
    soldiers: 3000,
    room: 150000,
    minute: 150,
    conquest: 3000,
    bonus: [[AbilityCode.troops_defense, AbilityType.multi, 0.1]],
    first: [
      [ResourceCode.crystal, 15],
      [ItemCode.gold_chest, 3],
    ],
  },
  temple: {
    soldiers: 12000,
    room: 300000,
    minute: 400,
    conquest: 10000,
    bonus: [[AbilityCode.troops_attack, AbilityType.multi, 0.15]],
    first: [
      [ResourceCode.crystal, 50],
      [ItemCode.gold_chest, 10],
      [ItemCode.platinum_chest, 1],
    ],
  },
};

const siteValuesOf = code =>
  SITES[code === FoCode.cvc_ancient_temple ? 'temple' : code < FoCode.cvc_fortress_1 ? 'gate' : 'fortress'];

const {
  cvc_continent_ranking_total: continentRanking,
  cvc_personal_ranking_total: personalRanking,
  bf_field_monster: monsters,
} = tables;

// Loot of the greatest monster. One piece of a treasure represents those of all treasures.
const isTreasurePiece = ([code]) => Math.floor(code / 100000) === ItemGroup.treasure_piece;
const monsterLoot = numberedColumns(
  monsters.findLast(({ code }) => code === FoCode.cvc_monster_magdar),
  'item_#',
  'count_#',
).filter((one, i, all) => !isTreasurePiece(one) || one === all.find(isTreasurePiece));

const PRIZES = [
  ...[FoCode.cvc_gate_1, FoCode.cvc_fortress_1, FoCode.cvc_fortress_2, FoCode.cvc_ancient_temple].map(
    code => [String(code), siteValuesOf(code).first],
  ),
  ...[1, 2, 3, 4].map(place => [`osva_continent_${place}`, rewardsOf(continentRanking[place - 1])]),
  ['osva_ranking', rewardsOf(personalRanking[0])],
  ['osva_magdar', monsterLoot],
];

const mapSymbol = code =>
  code === FoCode.cvc_ancient_temple
    ? ObjectType.cvc_ancient_temple
    : code === FoCode.cvc_fortress_1
      ? ObjectType.cvc_fortress_a
      : code === FoCode.cvc_fortress_2
        ? ObjectType.cvc_fortress_b
        : ObjectType.cvc_gate_1 + code - FoCode.cvc_gate_1;

class WarLand extends CommonLand {
  // The client's map of the war shows the sites at these positions.
  placeCastlesAndSites() {
    for (const [code, x, y] of places)
      this.addWithoutPush({ _id: `fo-${this.world.id}-${x}-${y}`, code, loc: [this.world.id, x, y] });
  }
}

class WarWorld extends CommonWorld {
  createLand() {
    return new WarLand(this, this.size);
  }
  overviewSites() {
    return [...this.land.sieges.values()].map(({ site, side, shield }) => ({
      type: mapSymbol(site.code),
      loc: site.loc,
      worldId: side || 0,
      open: shield,
    }));
  }
}

function holderBenefits({ site: { code } }) {
  const { minute, conquest, bonus, first } = siteValuesOf(code);
  return { point1: conquest, point2: minute, siegeBonus: bonus, firstRewards: itemList(first) };
}

registerClass(WarWorld, WarLand);

module.exports = { GATES, PRIZES, WarWorld, siteValuesOf, holderBenefits };
