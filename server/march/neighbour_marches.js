'use strict';
// Marches of neighbours on the part of the map that players are viewing.
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { isField } = require('../state/map_codes');
const { MarchType, FoCode, troopOf } = require('../content/codes');

const MOST = 30; // marches at the same time
const REACH = 9; // cells to each side
const isOrdinaryField = object => isField(object) && object.code <= FoCode.mine_dsa;
const isHuntable = ({ code }) => code >= FoCode.monster_1 && code < FoCode.rare_monster_1;

class NeighbourMarches extends Persistent {
  constructor(land) {
    super();
    Object.assign(this, { land, errands: new Map() }); // march → target
  }

  get roll() {
    return this.land.roll;
  }

  // Called when a player opens these zones. The marches start somewhere on their way, as if they had begun earlier.
  startMarches(zones) {
    const near = this.land.world
      .neighboursWithCastleHere()
      .filter(({ loc }) => zones.includes(this.land.zoneOf(loc)));
    for (
      let tries = 3 * MOST;
      near.length && this.errands.size < Math.min(MOST, near.length / 2) && tries > 0;
      tries--
    )
      this.sendToRandomTarget(near[this.roll(near.length)], this.roll(90) / 100);
  }

  // Starts marches again in all zones that are being viewed, after the machine has slept.
  startMarchesInWatchedZones() {
    const { zonesSeen, game, world } = this.land;
    this.startMarches([...zonesSeen.keys()].filter(zone => game.isZoneWatched(world.id, zone)));
  }

  findTargets([, x, y], fits) {
    const found = [];
    for (let dx = -REACH; dx <= REACH; dx++)
      for (let dy = -REACH; dy <= REACH; dy++) {
        const object = this.land.objectAt(x + dx, y + dy);
        if (
          object &&
          object.loc[1] === x + dx &&
          object.loc[2] === y + dy &&
          Math.hypot(dx, dy) > 2 &&
          fits(object)
        )
          found.push(object);
      }
    return found;
  }

  sendToRandomTarget(person, coveredRouteShare) {
    if (person.marching || this.land.game.isQuiet) return;
    const isFree = object =>
      !object.occupied?.id && !this.isTargeted(object) && !this.land.questMonsters.has(object);
    const isNeighbourCastle = ({ code, occupied }) =>
      code === FoCode.kingdom && this.land.world.neighbours.has(occupied.id);
    const isAllyOfSender = ({ occupied }) =>
      this.land.world.continents // in common worlds, all people of a continent are allies
        ? occupied.worldId === person.worldId
        : Boolean(person.allianceId) && occupied.allianceId === person.allianceId;
    const isForeignNeighbourCastle = object => isNeighbourCastle(object) && !isAllyOfSender(object);
    const isSenderShielded = this.land.hasActiveShield(person); // then he attacks nobody
    const [marchType, fits] = [
      [MarchType.gather, object => isOrdinaryField(object) && isFree(object)],
      [MarchType.gather, object => isOrdinaryField(object) && isFree(object)],
      [MarchType.attack_monster, object => isHuntable(object) && isFree(object)],
      [MarchType.attack_monster, object => isHuntable(object) && isFree(object)],
      [
        MarchType.battle,
        object => !isSenderShielded && isForeignNeighbourCastle(object) && !object.occupied.shield,
      ],
      [MarchType.spy, object => !isSenderShielded && isForeignNeighbourCastle(object)],
      [MarchType.support, object => isNeighbourCastle(object) && isAllyOfSender(object)],
    ][this.roll(7)];
    const choice = this.findTargets(person.loc, fits);
    if (!choice.length) return;
    const target = choice[this.roll(choice.length)];
    const tier = Math.min(7, 1 + Math.floor(person.level / 5));
    const troops = [1, 2, 3]
      .slice(0, marchType === MarchType.spy ? 0 : 1 + this.roll(3))
      .map(kind => ({ code: troopOf(kind, tier), amount: 100 + this.roll(2000) }));
    // One march in four has a dragon.
    const drago =
      troops.length && !this.roll(4) ? { drago: { parts: [{}, {}, { attr: this.roll(5) }] } } : {};
    const march = this.land.marchControl.sendMarch(person, {
      marchType,
      target,
      troops,
      done: coveredRouteShare,
      work: 40 + this.roll(80),
      ...drago,
    });
    this.errands.set(march, target);
  }
  isTargeted(object) {
    return [...this.errands.values()].includes(object);
  }

  // Starts another march if a player is still viewing the zone.
  replaceEndedMarch(march, { loc }) {
    if (!this.errands.delete(march)) return;
    const zone = this.land.zoneOf(loc);
    const { game, world } = this.land;
    if (!world.isClosing && game.isZoneWatched(world.id, zone)) this.startMarches([zone]);
  }
}

registerClass(NeighbourMarches);

const startNeighbourMarchesInWatchedZones = ({ neighbourMarches }) =>
  neighbourMarches.startMarchesInWatchedZones();

on({
  initLand(land) {
    land.neighbourMarches = new NeighbourMarches(land);
  },
  machineWoke: startNeighbourMarchesInWatchedZones,
  zonesOpened: ({ neighbourMarches }, zones) => neighbourMarches.startMarches(zones),
  neighbourTargets: ({ neighbourMarches }) => [...neighbourMarches.errands.values()],
});

module.exports = { NeighbourMarches };
