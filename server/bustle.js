'use strict';
// What the neighbours do while somebody looks: they gather, hunt, scout and fight all over the land.
const { tables } = require('./tables');

const TYPE = { gather: 1, battle: 2, hunt: 5, spy: 6, support: 7 };
const STATE = { march: 1, working: 2, returning: 3, finished: 99 };
const MOST = 30; // on their way at the same time
const FIGHT = 6;
const STEP = 4; // seconds for a cell
const REACH = 9;
const FIELDS = code => code > 20100100 && code < 20100107;
const BEASTS = code => code > 20200100 && code < 20200200;

class Bustle {
  constructor(land) { Object.assign(this, { land, game: land.game, roll: land.roll, count: 0, sought: new Set() }); }

  // Somebody came to look at these zones: the roads are busy at once.
  begin(zones) {
    const { neighbours } = this.land.world,
      near = [...neighbours.values()].filter(({ loc }) => zones.includes(this.land.zoneOf(loc)));
    for (let tries = 3 * MOST; near.length && this.count < Math.min(MOST, near.length / 2) && tries > 0; tries--) this.send(near[this.roll(near.length)], this.roll(90) / 100);
  }

  targets([, x, y], fits) {
    const found = [];
    for (let dx = -REACH; dx <= REACH; dx++)
      for (let dy = -REACH; dy <= REACH; dy++) {
        const object = this.land.at(x + dx, y + dy);
        if (object && object.loc[1] === x + dx && object.loc[2] === y + dy && Math.hypot(dx, dy) > 2 && fits(object)) found.push(object);
      }
    return found;
  }

  send(person, done = 0) {
    if (person.marching) return;
    const free = object => !object.occupied?.id && !this.sought.has(object),
      neighbour = ({ code, occupied }) => code === 20300101 && this.land.world.neighbours.has(occupied.id),
      ally = ({ occupied }) => Boolean(person.allianceId) && occupied.allianceId === person.allianceId,
      [marchType, fits, id] = [
        [TYPE.gather, object => FIELDS(object.code) && free(object)],
        [TYPE.gather, object => FIELDS(object.code) && free(object)],
        [TYPE.hunt, object => BEASTS(object.code) && free(object), 'targetMonsterId'],
        [TYPE.hunt, object => BEASTS(object.code) && free(object), 'targetMonsterId'],
        [TYPE.battle, object => neighbour(object) && !ally(object) && !object.occupied.shield, 'targetKingdomId'],
        [TYPE.spy, object => neighbour(object) && !ally(object), 'targetKingdomId'],
        [TYPE.support, object => neighbour(object) && ally(object), 'targetKingdomId'],
      ][this.roll(7)],
      choice = this.targets(person.loc, fits);
    if (!choice.length) return;
    const target = choice[this.roll(choice.length)],
      distance = Math.ceil(Math.hypot(target.loc[1] - person.loc[1], target.loc[2] - person.loc[2])),
      tier = Math.min(6, Math.floor(person.level / 5));
    const troops = [1, 2, 3].slice(0, marchType === TYPE.spy ? 0 : 1 + this.roll(3)).map(kind => ({ code: 50100001 + kind * 100 + tier, amount: 100 + this.roll(2000) }));
    const march = {
      _id: this.game.newId('march'), kingdomId: person._id, allianceId: person.allianceId, kingdom: this.land.world.brief(person), worldId: person.worldId,
      fromLoc: person.loc, toLoc: target.loc, marchType, distance, troops, param: {}, isRally: false, attackTime: 0, ...(id ? { [id]: target.occupied?.id || target._id } : {}),
    };
    person.marching = true;
    this.sought.add(target);
    this.count++;
    this.leg(march, STATE.march, distance * STEP, done);
    this.after(march, () => {
      this.sought.delete(target);
      this.arrive(march, person, target);
    });
  }

  leg(march, state, time, done = 0) {
    const seconds = Math.max(1, Math.round(time / this.game.fast)),
      start = this.game.now() - done * seconds * 1000;
    Object.assign(march, { state, time: seconds, startTime: new Date(start).toISOString(), endTime: new Date(start + seconds * 1000).toISOString() });
    this.land.march(march);
  }
  after(march, act) { this.game.at(Date.parse(march.endTime), act); }

  arrive(march, person, target) {
    const stands = this.land.object(target._id) === target;
    if (stands && march.marchType === TYPE.gather) return this.gather(march, person, target);
    const fights = stands && [TYPE.hunt, TYPE.battle].includes(march.marchType);
    if (fights) this.game.at(this.game.now() + (FIGHT * 1000) / this.game.fast, () => this.win(march, target));
    return this.goHome(march, person, fights ? FIGHT : 0);
  }

  gather(march, person, field) {
    const seconds = 40 + this.roll(80);
    this.leg(march, STATE.working, seconds);
    this.land.put({ ...field, occupied: { ...this.land.holder(person), moId: march._id, started: march.startTime, ended: march.endTime, targetValue: Math.ceil(field.param.value / 2) } });
    this.after(march, () => {
      const left = Math.floor(field.param.value / 2),
        row = tables.field_object.find(({ code, level }) => code === field.code && level === field.level);
      if (this.land.object(field._id) === field) {
        if (left > row.production / 6) this.land.put({ ...field, occupied: undefined, param: { ...field.param, value: left } });
        else this.renew(field);
      }
      this.goHome(march, person, 0);
    });
  }

  // A beast falls; a castle burns for a while.
  win({ marchType }, target) {
    if (this.land.object(target._id) !== target) return;
    if (marchType === TYPE.hunt) return this.renew(target);
    this.land.put({ ...target, fireType: 2 });
    this.game.at(this.game.now() + 60000, () => { if (this.land.object(target._id) === target) this.land.put({ ...target, fireType: 0 }); });
  }

  // What is used up comes back somewhere near.
  renew({ _id, code, loc: [, x, y] }) {
    this.land.remove(_id);
    const [, nx, ny] = this.land.spot(x + this.roll(9) - 4, y + this.roll(9) - 4, code);
    this.land.put(FIELDS(code) ? this.land.grow(nx, ny) : this.land.lurk(nx, ny));
  }

  goHome(march, person, fight) {
    march.attackTime = fight ? Math.max(1, Math.round(fight / this.game.fast)) : 0;
    this.leg(march, STATE.returning, fight + march.distance * STEP);
    this.after(march, () => {
      this.land.endMarch(march);
      person.marching = false;
      this.count--;
      if (this.game.isWatched(person.worldId, this.land.zoneOf(person.loc))) this.begin([this.land.zoneOf(person.loc)]);
    });
  }
}

module.exports = { Bustle, STATE };
