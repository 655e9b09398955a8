'use strict';
// A common world: people of several continents move there for the time of a war, with castle and troops,
// and go home when it ends. Their alliances and friends stay those of home.
const { FoCode, BFStatus } = require('../content/codes');
const { sendNeighbours } = require('../alliance/garrisons');
const { explainEnd } = require('../march/in_vain');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { Land } = require('../state/land');
const { tables } = require('../state/tables');
const { refuse } = require('../services/refuse');

const of = (rows, family, ...groups) =>
  rows.filter(({ code }) => groups.some(group => Math.floor(code / 100) === family * 1000 + group));

// Neighbours who can come to the war: all but those who have an army out, or are at another war
const atHome = ({ id, neighbours }) =>
  [...neighbours.values()].filter(({ marching, loc }) => !marching && (!loc || loc[0] === id));

// Each kind of common world has a family of fields and monsters: 207 for the war, 208 for battlefields.
const kinds = Object.fromEntries(
  [207, 208].map(family => [
    family,
    {
      fields: of(tables.bf_field_object, family, 6, 1).filter(({ production }) => production),
      beasts: of(tables.bf_field_monster, family, 4),
      bosses: of(tables.bf_field_monster, family, 5),
    },
  ]),
);
class CommonLand extends Land {
  get kinds() {
    return kinds[this.world.family];
  }
  settleAll() {}
  sow() {}
  // What the sites of this person's side give to everybody on that side
  boosts(person) {
    return [...this.sieges.values()].flatMap(
      siege => (siege.isHeldBy(person) && siege.kindRules.recordFields?.(siege).siegeBonus) || [],
    );
  }
  fill(left, bottom, side, count) {
    for (let i = 0; i < count; i++)
      this.roll(2)
        ? this.grow(left + this.roll(side), bottom + this.roll(side))
        : this.lurk(left + this.roll(side), bottom + this.roll(side));
  }
  grow(x, y) {
    const row = this.pick(this.kinds.fields);
    return this.build(row.code, x, y, { level: row.level, param: { value: row.production } });
  }
  beasts() {
    return this.kinds.beasts;
  }
  bosses() {
    return this.kinds.bosses;
  }
  lurk(x, y, row = this.prowler(x, y)) {
    return this.build(row.code, x, y, { level: row.level, param: { value: row.hp } });
  }
}

class CommonWorld extends Persistent {
  // `continents`: the worlds that meet here; `size`: in cells; `heart`: what visitors see first
  constructor(game, id, { continents, size, family, heart }) {
    super();
    Object.assign(this, { game, id, continents, size, family, heart, neighbours: new Map() });
    game.worlds.set(id, this);
  }
  get land() {
    return (this.ground ||= this.makeLand());
  }
  makeLand() {
    return new CommonLand(this, this.size);
  }
  // The sites of its overview
  overviewSites() {
    return [];
  }
  get homes() {
    return this.continents.map(id => this.game.world(id));
  }

  // --- people, as in any other world
  person(id) {
    return (
      this.neighbours.get(id) ||
      this.game.kingdoms.get(id) ||
      this.homes.map(home => home.neighbours.get(id)).find(Boolean)
    );
  }
  dwellers() {
    return [...this.neighbours.values()];
  }
  people() {
    return [
      ...this.neighbours.values(),
      ...[...this.game.kingdoms.values()].filter(({ loc }) => loc[0] === this.id),
    ];
  }
  homeOf({ worldId }) {
    return this.game.world(worldId);
  }
  brief(person) {
    return this.homeOf(person).brief(person);
  }
  refresh(person) {
    this.homeOf(person).refresh(person);
  }

  get alliances() {
    const { homes } = this;
    return {
      get: id => homes.map(({ alliances }) => alliances.get(id)).find(Boolean),
      values: () => homes.flatMap(({ alliances }) => [...alliances.values()]),
    };
  }
  allianceOf({ allianceId }) {
    return this.alliances.get(allianceId);
  }
  banner(alliance) {
    return this.homes.find(({ alliances }) => alliances.has(alliance._id)).banner(alliance);
  }
  record(alliance) {
    return this.homes.find(({ alliances }) => alliances.has(alliance._id)).record(alliance);
  }
  lead(allianceId) {
    return this.homes.map(home => home.lead(allianceId)).find(Boolean);
  }

  // --- coming and going; both functions return the castle

  enter(person, [x, y]) {
    const { land } = this;
    const own = `fo-${person._id}`;
    if (person.marches?.().length) throw refuse('teleport_in_march');
    this.homeOf(person).ground?.remove(own, true);
    if (person.isNeighbour) this.neighbours.set(person._id, person);
    else Object.assign(person, { homeLoc: person.loc, bf: { worldId: this.id, status: BFStatus.online } });
    if (person.homeLoc)
      this.homeOf(person).land.cover({ _id: own, code: FoCode.kingdom, loc: person.homeLoc }); // kept free
    person.loc = land.spot(x, y, FoCode.kingdom);
    return this.settle(person, land);
  }

  // `isOver`: the war has ended, and his troops come home at once.
  leave(person, isOver = false) {
    const { marshal } = this.land;
    const home = this.homeOf(person);
    const own = `fo-${person._id}`;
    if (!isOver && marshal.of(person).length) throw refuse('teleport_in_march');
    marshal.disband(person);
    this.land.remove(own, true);
    if (person.isNeighbour) {
      this.neighbours.delete(person._id);
      person.loc = undefined;
      return home.ground?.welcome(person);
    }
    const { homeLoc } = person;
    const [, x, y] = homeLoc;
    home.land.uncover({ _id: own, code: FoCode.kingdom, loc: homeLoc });
    Object.assign(person, { bf: { worldId: 0, status: BFStatus.offline }, homeLoc: undefined });
    person.loc = home.land.isFree(x, y, FoCode.kingdom, own)
      ? [home.id, x, y]
      : home.land.spot(x, y, FoCode.kingdom);
    return this.settle(person, home.land);
  }

  // Comrades hold what has no guards.
  guard({ site, side, rules }) {
    const members = this.dwellers().filter(({ worldId }) => worldId === side);
    sendNeighbours(this.land, site, { members }, rules.room / 20);
  }

  // In the new world the player has other bonuses.
  settle(person, land) {
    const castle = land.put(land.castle(person), { teleport: true });
    person.refreshStats?.();
    return castle;
  }

  // Everybody goes home, and the world is gone: no site opens there any more.
  close() {
    const people = this.people();
    const { marshal } = this.land;
    this.isClosing = true; // nobody sets out any more
    for (const person of people) explainEnd(marshal, person);
    for (const person of people) marshal.disband(person, true); // before anybody misses his friends
    for (const person of people) this.leave(person, true);
    this.land.sieges.clear();
    this.game.worlds.delete(this.id);
    this.game.closeWorldFor(this.id);
  }
}

on({
  kingdomCreated(kingdom) {
    kingdom.bf = { worldId: 0, status: BFStatus.offline }; // the common world in which he is
  },
  kingdomRecord: ({ bf }) => ({ bf }),
});

registerClass(CommonWorld, CommonLand);

module.exports = { CommonWorld, CommonLand, atHome };
