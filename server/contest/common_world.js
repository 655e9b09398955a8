'use strict';
// A common world, to which people of several continents move with castle and troops for the time of a war.
// They keep their alliances and friends.
const { FoCode, BFStatus } = require('../content/codes');
const { sendNeighboursIfUnguarded } = require('../alliance/garrisons');
const { refundAndReportWarEnd } = require('../march/failed_marches');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { Land } = require('../state/land');
const { tables } = require('../state/tables');
const { refuse } = require('../services/refuse');

const rowsOfGroups = (rows, family, ...groups) =>
  rows.filter(({ code }) => groups.some(group => Math.floor(code / 100) === family * 1000 + group));

// Neighbours who can join a war: without a march, and not at another war
const neighboursFreeForWar = home =>
  [...home.neighbours.values()].filter(({ marching, loc }) => !marching && (!loc || loc[0] === home.id));

// Fields and monsters by the kind of common world: 207 for the war of the continents, 208 for battlefields
const kinds = Object.fromEntries(
  [207, 208].map(family => [
    family,
    {
      fields: rowsOfGroups(tables.bf_field_object, family, 6, 1).filter(({ production }) => production),
      beasts: rowsOfGroups(tables.bf_field_monster, family, 4),
      bosses: rowsOfGroups(tables.bf_field_monster, family, 5),
    },
  ]),
);
class CommonLand extends Land {
  get kinds() {
    return kinds[this.world.family];
  }
  // Empty, since a common world has no villages. The maps of wars and battlefields override them.
  placeInitialObjects() {}
  spawnInitialFieldsAndMonsters() {}
  // Bonuses of all sites that the person's side holds
  boosts(person) {
    return [...this.sieges.values()].flatMap(
      siege => (siege.isHeldBy(person) && siege.kindRules.holderBenefits?.(siege).siegeBonus) || [],
    );
  }
  spawnAreaWithoutPush(left, bottom, side, count) {
    return Array.from({ length: count }, () =>
      this.roll(2)
        ? this.spawnResourceFieldWithoutPush(left + this.roll(side), bottom + this.roll(side))
        : this.spawnMonsterWithoutPush(left + this.roll(side), bottom + this.roll(side)),
    );
  }
  spawnResourceFieldWithoutPush(x, y) {
    const row = this.pickUniformly(this.kinds.fields);
    return this.createWithoutPush(row.code, x, y, { level: row.level, param: { value: row.production } });
  }
  monsterRows() {
    return this.kinds.beasts;
  }
  rareMonsterRows() {
    return this.kinds.bosses;
  }
  spawnMonsterWithoutPush(x, y, row = this.pickMonsterRow(x, y)) {
    return this.createWithoutPush(row.code, x, y, { level: row.level, param: { value: row.hp } });
  }
}

// Finds alliances of several worlds, with the methods of a Map.
class AlliancesOfWorlds {
  constructor(worlds) {
    this.worlds = worlds;
  }
  get(allianceId) {
    return this.worlds.map(({ alliances }) => alliances.get(allianceId)).find(Boolean);
  }
  values() {
    return this.worlds.flatMap(({ alliances }) => [...alliances.values()]);
  }
}

class CommonWorld extends Persistent {
  // `continents`: ids of the worlds that meet here; `size` in cells; `heart`: the position that visitors see
  // first
  constructor(game, id, { continents, size, family, heart }) {
    super();
    Object.assign(this, { game, id, continents, size, family, heart, neighbours: new Map() });
    game.worlds.set(id, this);
  }
  get land() {
    return (this.loadedLand ||= this.createLand());
  }
  createLand() {
    return new CommonLand(this, this.size);
  }
  // Sites for the overview of the map
  overviewSites() {
    return [];
  }
  get homeWorlds() {
    return this.continents.map(id => this.game.world(id));
  }

  // --- people, with the same interface as World
  findPersonInAnyWorld(id) {
    return (
      this.neighbours.get(id) ||
      this.game.kingdoms.get(id) ||
      this.homeWorlds.map(home => home.neighbours.get(id)).find(Boolean)
    );
  }
  neighboursWithCastleHere() {
    return [...this.neighbours.values()];
  }
  playersAndNeighbours() {
    return [
      ...this.neighbours.values(),
      ...[...this.game.kingdoms.values()].filter(({ loc }) => loc[0] === this.id),
    ];
  }
  homeWorldOf({ worldId }) {
    return this.game.world(worldId);
  }
  personSummary(person) {
    return this.homeWorldOf(person).personSummary(person);
  }
  refreshCastle(person) {
    this.homeWorldOf(person).refreshCastle(person);
  }

  get alliances() {
    return new AlliancesOfWorlds(this.homeWorlds);
  }
  allianceOf({ allianceId }) {
    return this.alliances.get(allianceId);
  }
  allianceSummary(alliance) {
    return this.homeWorlds.find(({ alliances }) => alliances.has(alliance._id)).allianceSummary(alliance);
  }
  allianceRecord(alliance) {
    return this.homeWorlds.find(({ alliances }) => alliances.has(alliance._id)).allianceRecord(alliance);
  }
  leaderOf(allianceId) {
    return this.homeWorlds.map(home => home.leaderOf(allianceId)).find(Boolean);
  }

  // --- moving between the worlds; `enter` and `leave` return the castle

  enter(person, [x, y]) {
    const { land } = this;
    const own = `fo-${person._id}`;
    if (person.marches?.().length) throw refuse('teleport_in_march');
    this.homeWorldOf(person).loadedLand?.remove(own, true);
    if (person.isNeighbour) this.neighbours.set(person._id, person);
    else Object.assign(person, { homeLoc: person.loc, bf: { worldId: this.id, status: BFStatus.online } });
    if (person.homeLoc)
      // reserves the place of his castle at home
      this.homeWorldOf(person).land.occupyCells({ _id: own, code: FoCode.kingdom, loc: person.homeLoc });
    person.loc = land.findPlace(x, y, FoCode.kingdom);
    return this.addCastleAndRefreshStats(person, land);
  }

  // `isOver`: the war has ended. His troops return at once, instead of preventing the move.
  leave(person, isOver = false) {
    const { marchControl } = this.land;
    const home = this.homeWorldOf(person);
    const own = `fo-${person._id}`;
    if (!isOver && marchControl.marchesOf(person).length) throw refuse('teleport_in_march');
    marchControl.endAllMarches(person);
    this.land.remove(own, true);
    if (person.isNeighbour) {
      this.neighbours.delete(person._id);
      person.loc = undefined;
      return home.loadedLand?.placeReturning(person);
    }
    const { homeLoc } = person;
    const [, x, y] = homeLoc;
    home.land.releaseCells({ _id: own, code: FoCode.kingdom, loc: homeLoc });
    Object.assign(person, { bf: { worldId: 0, status: BFStatus.offline }, homeLoc: undefined });
    person.loc = home.land.isFree(x, y, FoCode.kingdom, own)
      ? [home.id, x, y]
      : home.land.findPlace(x, y, FoCode.kingdom);
    return this.addCastleAndRefreshStats(person, home.land);
  }

  // Fills a site without guards with neighbours' troops of the holding side.
  callNeighboursIfUnguarded({ site, side, rules }) {
    const members = this.neighboursWithCastleHere().filter(({ worldId }) => worldId === side);
    sendNeighboursIfUnguarded(this.land, site, { members }, rules.room / 20);
  }

  // Puts the castle on the map, and updates the bonuses, which depend on the world.
  addCastleAndRefreshStats(person, homeOrCommonLand) {
    const castle = homeOrCommonLand.upsert(homeOrCommonLand.castleRecord(person), { teleport: true });
    person.refreshStats?.();
    return castle;
  }

  // Sends everybody home, with his view of the map, and deletes the world.
  close() {
    const people = this.playersAndNeighbours();
    const { marchControl } = this.land;
    this.isClosing = true; // refuses new marches
    for (const person of people) refundAndReportWarEnd(marchControl, person);
    // first all marches end, since troops may be stationed with others who are moved before them
    for (const person of people) marchControl.endAllMarches(person, true);
    for (const person of people) this.leave(person, true);
    this.land.sieges.clear();
    this.game.worlds.delete(this.id);
    this.game.pushWorldClosed(this.id);
    for (const person of people) if (!person.isNeighbour) this.game.switchMapToCastleWorld(person);
  }
}

on({
  initKingdom(kingdom) {
    kingdom.bf = { worldId: 0, status: BFStatus.offline }; // the common world that he has entered
  },
  kingdomRecordPart: ({ bf }) => ({ bf }),
});

registerClass(CommonWorld, CommonLand);

module.exports = { CommonWorld, CommonLand, neighboursFreeForWar };
