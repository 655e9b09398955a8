'use strict';
// Leads the troops outside the walls, of players and neighbours alike: on their way, at work and home again. What
// they do at the end of their way stands in arrivals.js.
const { isDeepStrictEqual } = require('util');
const dragons = require('../chain/dragons');
const { Persistent, registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState } = require('../content/codes');
const { markSeen } = require('../state/last_seen');
const { on, emit } = require('../state/events');
const { warnOf } = require('./alarms');
const { might, wayTime } = require('./armies');
const { tellLord } = require('./field_tasks');
const { explain, explainCancel, refund } = require('./in_vain');
const { marchOf, orderOf } = require('./orders');

const STAY = 24 * 3600; // of those who stand by a friend, unless called back

// What troops do after a leg of their way, by the name that their order keeps. Whoever gives them more to do adds
// it here.
const deeds = {
  end: (marshal, march) => marshal.end(march),
  goHome: (marshal, march) => marshal.goHome(march),
  // A player's troops stand there until somebody calls them.
  stay: (marshal, march) => marshal.leg(march, MarchState.working, STAY, 'stay'),
};

class Marshal extends Persistent {
  constructor(land) {
    super();
    Object.assign(this, { land, game: land.game, orders: new Map() });
  }

  get roll() {
    return this.land.roll;
  }

  // --- who is outside

  // Neighbours who live here and keep no peace
  canMarch(person) {
    const { isNeighbour, loc } = person;
    return isNeighbour && loc?.[0] === this.land.world.id && !this.land.isAtPeace(person);
  }
  // Those of them who have nothing to do
  isFree(person) {
    return !person.marching && this.canMarch(person);
  }
  of(person) {
    return this.land.marchesOf(person);
  }
  find(id) {
    return this.land.marches.get(id);
  }
  order(march) {
    return this.orders.get(march);
  }
  target(march) {
    return this.orders.get(march).target;
  }
  // Whether the target is where it was when the troops set out
  stands(march) {
    const target = this.target(march);
    return this.land.object(target._id) === target && String(target.loc) === String(march.toLoc);
  }
  // The marches that hold a site, or are on their way to help there. Some may still come to those who have lost it.
  guards(site) {
    const siege = this.land.siege(site);
    return [...this.land.marches.values()].filter(
      march =>
        march.marchType === MarchType.support &&
        march.state !== MarchState.returning &&
        this.target(march) === site &&
        (!siege || siege.isHeldBy(this.order(march).person)),
    );
  }
  // All marches of a rally, the leader's first. Some are still on their way to the leader.
  members(rally) {
    const { members = [], coming = [] } = this.orders.get(rally);
    return [rally, ...members, ...coming];
  }
  size(rally) {
    return this.members(rally).reduce((sum, { troops }) => sum + countTroops(troops), 0);
  }
  // The lord of a march, with the bonuses of the dragon that flies with his troops
  led(march, { person } = this.orders.get(march)) {
    return dragons.withDragonBonuses(person, march.drago?._id ? [march.drago] : []);
  }
  might(march) {
    return might(this.led(march), march.troops);
  }

  // --- on their way

  // `done`: how much of the way lies behind them; `work`: seconds at the target; `paid`: what the lord gave
  // for the way, see `refund`. All other members become part of the march.
  send(person, { target, troops = [], done = 0, work, paid, ...more }) {
    const march = marchOf(this.land, person, target, { troops, ...more });
    const way = wayTime(this.led(march, { person }), troops, march.distance, march.marchType, target);
    this.command(march, { person, target, way, work, paid });
    this.leg(march, MarchState.march, way, 'arrive', done);
    return march;
  }
  command(march, order) {
    const { person } = order;
    if (person.isNeighbour) person.marching = (person.marching || 0) + 1;
    this.orders.set(march, orderOf(order));
  }

  // `then`: which of the `deeds` follows after so many seconds
  leg(march, state, seconds, then, done = 0) {
    const time = Math.max(1, Math.round(seconds / this.game.fast));
    const start = this.game.now() - done * time * 1000;
    Object.assign(march, {
      state,
      time,
      startTime: new Date(start).toISOString(),
      endTime: new Date(start + time * 1000).toISOString(),
    });
    this.orders.get(march).then = then;
    this.wait(march);
    this.tell(march);
  }
  wait(march) {
    const turn = ++this.orders.get(march).turn;
    this.game.schedule(Date.parse(march.endTime), 'marchGoesOn', this, march, turn);
  }
  // This leg is over, also before its time.
  goOn(march) {
    deeds[this.orders.get(march).then](this, march);
  }

  // A march goes twice as fast from now on. A fight takes as long as before. `price`: what its lord gives for
  // that, if anything, as [code, amount]
  hurry(march, price) {
    const order = this.orders.get(march);
    if (price && march.state === MarchState.march)
      order.paid = { ...order.paid, speed: [...(order.paid?.speed || []), price] };
    const { attackTime: fight, time } = march;
    const setOff = Date.parse(march.startTime) + fight * 1000;
    const from = Math.max(this.game.now(), setOff);
    const half = moment => from + (moment - from) / 2;
    Object.assign(march, {
      time: fight + Math.max(1, Math.round((time - fight) / 2)),
      useBoost: true,
      startTime: new Date(half(setOff) - fight * 1000).toISOString(),
      endTime: new Date(half(Date.parse(march.endTime))).toISOString(),
    });
    this.wait(march);
    this.tell(march);
  }

  // With a friend, or in what the alliance holds
  standBy(march, work = STAY) {
    const order = this.orders.get(march);
    order.paid = undefined;
    order.host = this.land.world.person(march.targetKingdomId);
    this.leg(march, MarchState.working, work, order.person.isNeighbour ? 'goHome' : 'stay');
    if (order.host) order.host.supports = [...(order.host.supports || []), march];
  }

  // --- home again

  // Calls troops back, and off a rally that still gathers. Where that isn't their lord's own wish, he reads the
  // `reason`, a text, and `who` is behind it.
  recall(march, reason, who) {
    const order = this.orders.get(march);
    if (reason) explain(this, march, reason, who);
    if (march.state === MarchState.rally) return this.end(march);
    const walked = (this.game.now() - Date.parse(march.startTime)) / 1000 / march.time;
    const { rally } = order;
    if (rally) this.part(rally, march);
    refund(order);
    if (march.state === MarchState.march) {
      this.leg(march, MarchState.returning, order.way, 'end', Math.max(0, 1 - walked));
      return rally ? undefined : this.tellFriends(march);
    }
    return order.load ? this.goOn(march) : this.goHome(march); // gatherers take along what they have
  }

  // `fight`: seconds before they set off
  goHome(march, fight = 0) {
    const order = this.orders.get(march);
    const { way, host, rally } = order;
    if (host) host.supports = (host.supports || []).filter(other => other !== march);
    if (rally) this.part(rally, march);
    if (!fight) refund(order);
    march.attackTime = fight ? Math.max(1, Math.round(fight / this.game.fast)) : 0;
    this.leg(march, MarchState.returning, fight + way, 'end');
  }

  // The troops are at home, also from the middle of their way. Friends who march with them part there, and whoever
  // was still coming turns round.
  end(march) {
    const order = this.orders.get(march);
    const { person, spoils, rally, members = [], coming = [] } = order;
    const isCancelled = march.state === MarchState.rally;
    if (rally) this.part(rally, march);
    this.land.removeMarch(march);
    // The spoils come into the stores before the list says that the troops are home.
    if (!person.isNeighbour) for (const [code, amount] of spoils) if (amount > 0) person.give(code, amount);
    tellLord(this, march);
    for (const one of members) this.goHome(one);
    for (const one of coming) this.recall(one);
    refund(order);
    this.orders.delete(march);
    if (person.isNeighbour) person.marching--;
    markSeen(person, this.game.now());
    this.land.neighbourMarches.rest(march, person);
    if (isCancelled) this.tellFriends(march);
  }

  // Troops leave a rally.
  part(rally, march) {
    const order = this.orders.get(rally) || {}; // none: it is over
    const leaves = rally.state === MarchState.rally && this.members(rally).includes(march);
    for (const list of ['members', 'coming']) order[list] = order[list]?.filter(other => other !== march);
    this.orders.get(march).rally = undefined;
    if (leaves) this.tellFriends(rally);
  }

  // Whoever leaves for good, or when a war is over, takes his troops along, with all that they have.
  disband(person, isWarOver = false) {
    for (const march of this.of(person)) {
      if (march.isRally && march.state !== MarchState.returning && !isWarOver) explainCancel(this, march);
      if (march.state !== MarchState.returning) this.recall(march);
      if (this.find(march._id)) this.end(march);
    }
  }

  // --- what players hear

  tell(march) {
    this.land.updateMarch(march);
    for (const one of [march, ...(this.orders.get(march).members || [])]) tellLord(this, one);
    warnOf(this.land, march);
  }
  // Friends may be looking at the alliance's battles while somebody joins a rally or leaves it, or calls
  // his troops back.
  tellFriends(march) {
    for (const one of this.land.world.allianceOf(march)?.members || [])
      if (!one.isNeighbour) one.push('/alliance/rally/update', { rallyMoId: march._id });
  }
  // Updates a person's armies, and the fields where they gather: the map shows his name and banner there,
  // as on his castle.
  refresh(person) {
    const { allianceId } = person;
    const kingdom = this.land.world.summary(person);
    const look = ({ name, faceCode, alliance }) => [name, faceCode, alliance];
    for (const march of this.of(person)) {
      if (!isDeepStrictEqual(look(march.kingdom), look(kingdom)))
        this.land.updateMarch(Object.assign(march, { allianceId, kingdom }));
      const field = this.land.object(this.target(march)._id);
      if (field?.occupied?.moId === march._id)
        this.land.upsert({ ...field, occupied: { ...field.occupied, ...this.land.ownerRecord(person) } });
    }
    emit('marchesChanged', this.land); // whose wars these are may have changed
  }
}

on({
  landCreated(land) {
    land.marshal = new Marshal(land);
  },
  castleChanged: (person, { marshal }) => marshal.refresh(person),
  marchTargets: ({ marshal }) => [...marshal.orders.values()].map(({ target }) => target),
});

registerTimers({
  marchGoesOn(marshal, march, turn) {
    if (marshal.order(march)?.turn === turn) marshal.goOn(march);
  },
});

registerClass(Marshal);

module.exports = { Marshal, deeds };
