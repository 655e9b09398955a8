'use strict';
// Troops outside the walls, of players and neighbours alike: they walk, gather, hunt, fight, scout, stand
// by their friends and come home. A player is told of each step, and of everybody who marches against
// him. How they fight stands in `fights.js`.
const { isDeepStrictEqual } = require('util');
const { tables, find, A, goodsGift } = require('../state/tables');
const { anySuch } = require('../profile/treasures');
const dragons = require('../chain/dragons');
const { hallsOf } = require('../alliance/alliance_research');
const { later } = require('../services/timers');
const heralds = require('./battle_reports');
const { Kept, known } = require('../services/kept');
const { distance } = require('../state/land');
const { on, tell } = require('../state/news');
const { keepPace } = require('../state/neighbour_growth');
const { takeTurns } = require('./peace_shield');
const vigor = require('../profile/action_points');
const { MAIL, PART } = require('../social/mail_parts');
const {
  TYPE,
  STATE,
  KINGDOM,
  GOODS,
  isField,
  isShared,
  isBeast,
  isCharm,
  kindOf,
  rowOf,
  count,
} = require('../state/map_codes');
const { boosted, might, load, wayTime, garrison } = require('./armies');
const { fight, helpers } = require('./fights');

const GONE = ['march_too_late'];
const TASK = { march: 2, gather: 4, home: 5, support: 7, joined: 10, rally: 11 };
const [RUN, DONE] = [1, 3];
const FIGHT = 6; // seconds
const STAY = 24 * 3600; // of neighbours with a friend, unless called back
const MINUTE = 60000;
const PLAIN_PIECE = 10601001; // of a treasure, which gatherers find now and then
const PRACTICE = 60; // what a dragon learns on a march, and for each level of a monster
const ALARM = {
  [TYPE.battle]: 'attack',
  [TYPE.invade]: 'attack',
  [TYPE.spy]: 'spy',
  [TYPE.support]: 'support',
};

// The target as a march names it: from this the map knows at which edge of the object the march ends.
function aimAt({ code, _id, occupied, param }) {
  if (code === KINGDOM) return { targetKingdomId: occupied.id };
  if (isBeast({ code })) return { targetMonsterId: _id };
  if (param.building) return { targetBuildingId: _id };
  return param.shrineCode || param.shield ? { targetShrineId: _id } : {};
}

class Marshal extends Kept {
  constructor(land) {
    super();
    Object.assign(this, { land, game: land.game, orders: new Map() });
  }

  get roll() {
    return this.land.roll;
  }
  // Neighbours who live here, have nothing to do, and keep no peace
  isFree(person) {
    const { isNeighbour, marching, loc } = person;
    return isNeighbour && !marching && loc?.[0] === this.land.world.id && !this.land.holder(person).shield;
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
  distance(from, to) {
    return distance(from, to);
  }

  // --- marches on their way

  // `done`: how much of the way lies behind them; `work`: seconds at the target; `paid`: what the lord gave
  // for the way, see `refund`. All other members become part of the march.
  send(person, { marchType, target, troops = [], done = 0, work, paid, ...more }) {
    const distance = this.distance(person.loc, target.loc);
    const march = {
      _id: this.game.newId('march'),
      kingdomId: person._id,
      allianceId: person.allianceId,
      kingdom: this.land.world.brief(person),
      worldId: person.worldId,
      fromLoc: person.loc,
      toLoc: target.loc,
      marchType,
      distance,
      troops,
      param: {},
      isRally: false,
      attackTime: 0,
      ...aimAt(target),
      ...more,
    };
    const way = wayTime(this.led(march, { person }), troops, distance, marchType, target);
    this.command(march, { person, target, way, work, paid });
    this.leg(march, STATE.march, way, 'arrive', done);
    return march;
  }

  command(march, order) {
    const { person } = order;
    if (person.isNeighbour) person.marching = (person.marching || 0) + 1;
    this.orders.set(march, { ...order, foe: order.target.occupied?.name, spoils: [], turn: 0 });
  }
  // The troops are at home.
  release(march) {
    const { person } = this.orders.get(march);
    this.refund(march);
    this.orders.delete(march);
    if (person.isNeighbour) person.marching--;
    this.land.bustle.rest(march, person);
  }

  // The lord of a march, with the bonuses of the dragon that flies with his troops
  led(march, { person } = this.orders.get(march)) {
    return dragons.beside(person, march.drago?._id ? [march.drago] : []);
  }
  might(march) {
    return might(this.led(march), march.troops);
  }
  // Dragons learn wherever they arrive, and most from monsters.
  practise(march) {
    const order = this.orders.get(march);
    const { person, target } = order;
    if (march.drago?._id && !person.isNeighbour)
      order.flight = dragons.teach(person, march.drago, PRACTICE * (isBeast(target) ? 1 + target.level : 1));
  }

  // `then`: what the marshal does with these troops after so many seconds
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
    this.game.at(Date.parse(march.endTime), 'marchGoesOn', this, march, turn);
  }

  // A march goes twice as fast from now on. A fight takes as long as before.
  hurry(march) {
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

  // The lord calls his troops back.
  recall(march) {
    const order = this.orders.get(march);
    const walked = (this.game.now() - Date.parse(march.startTime)) / 1000 / march.time;
    const { rally } = order;
    if (rally) this.part(rally, march);
    this.refund(march);
    if (march.state === STATE.march) {
      this.leg(march, STATE.returning, order.way, 'end', Math.max(0, 1 - walked));
      return rally ? undefined : this.tellFriends(march);
    }
    if (order.load) return this.leaveField(march);
    return this.goHome(march);
  }

  // Whether the target is where it was when the troops set out
  stands({ toLoc }, target) {
    return this.land.object(target._id) === target && String(target.loc) === String(toLoc);
  }

  arrive(march) {
    const { person, target, work } = this.orders.get(march);
    const stands = this.stands(march, target);
    const siege = stands && this.land.siege(target);
    const free = stands && !target.occupied?.id;
    this.practise(march);
    if (march.marchType === TYPE.join) return this.join(march);
    if (march.marchType === TYPE.gather && free)
      return isCharm(target) ? this.takeCharm(march) : this.gather(march);
    if (siege && march.marchType === TYPE.battle) return siege.arrive(march);
    if (march.marchType === TYPE.support && stands && (!siege || siege.isHeldBy(person)))
      return this.standBy(march, work);
    const scouts = march.marchType === TYPE.spy && stands && (!free || siege || target.param.building);
    const fights = stands && [TYPE.hunt, TYPE.battle].includes(march.marchType) && !target.occupied?.shield; // which may be new
    if (scouts) this.scout(person, target);
    else if (!fights) this.consoleAll(march);
    if (fights && this.comesInVain(march)) return this.goHome(march);
    if (fights) this.game.at(this.game.now() + (FIGHT * 1000) / this.game.fast, 'marchFights', this, march);
    return this.goHome(march, fights ? FIGHT : 0);
  }

  // Neighbours turn round when the player has left his game.
  comesInVain(march) {
    const victim = this.game.kingdoms.get(march.targetKingdomId);
    return this.orders.get(march).person.isNeighbour && victim && !this.game.isConnected(victim);
  }

  besiege(march) {
    const siege = this.land.siege(this.target(march));
    if (siege) return siege.arrive(march);
    this.consoleAll(march);
    return this.goHome(march);
  }

  // All troops of the march, or of a rally that gathers, go out for nothing. Their lords read why.
  consoleAll(march) {
    const { target } = this.orders.get(march);
    const reason = this.hindrance(march);
    for (const one of this.members(march))
      heralds.cameTooLate(this.orders.get(one).person, target, reason, this.refund(one));
  }
  // These troops come home before their time. Their lord reads why, and whose doing it was.
  explain(march, reason, { name } = {}) {
    const { person, target } = this.orders.get(march);
    heralds.cameHome(person, target, [reason, name], this.refund(march));
  }
  // His friends needn't wait for the leader of a rally any more.
  explainCancel(rally) {
    const { person } = this.orders.get(rally);
    for (const one of this.members(rally).slice(1)) this.explain(one, 'march_home_cancelled', person);
  }
  // Who has left his alliance can't march with his friends, nor they for him.
  explainParting(march, who) {
    for (const one of this.members(march))
      this.orders.get(one).person === who
        ? this.explain(one, 'march_home_left')
        : this.explain(one, 'march_home_parted', who);
  }
  // The text that says what keeps the troops from what they came for, and the lord who did it
  hindrance(march) {
    const { person, target, foe } = this.orders.get(march);
    const { id, name, shield } = target.occupied || {};
    if (!this.stands(march, target)) return target.code === KINGDOM ? ['march_too_late_moved', name] : GONE;
    if (march.marchType === TYPE.support) return ['march_too_late_lost'];
    if (id === person._id) return ['march_too_late_own'];
    if (march.marchType === TYPE.gather) return ['march_too_late_taken', name];
    if (shield) return ['march_too_late_shield', name];
    if (id) return ['march_too_late_friend', name];
    return foe ? ['march_too_late_left', foe] : GONE;
  }

  // Gives back the points that a lord and his dragons have paid, once, when it came to nothing. Returns the
  // lord's.
  refund(march) {
    const order = this.orders.get(march);
    const { points = 0, dragons: theirs = 0 } = order.paid || {};
    order.paid = undefined;
    if (points) vigor.change(order.person, points);
    if (theirs) vigor.rouse(order.person, theirs);
    return points;
  }

  goHome(march, fight = 0) {
    const { way, host, rally } = this.orders.get(march);
    if (host) host.supports = (host.supports || []).filter(other => other !== march);
    if (rally) this.part(rally, march);
    if (!fight) this.refund(march);
    march.attackTime = fight ? Math.max(1, Math.round(fight / this.game.fast)) : 0;
    this.leg(march, STATE.returning, fight + way, 'end');
  }

  // Ends a march: the troops are at home, also from the middle of their way.
  end(march) {
    const order = this.orders.get(march);
    const { person, spoils, rally, members = [] } = order;
    if (rally) this.part(rally, march);
    this.land.endMarch(march);
    // The spoils come into the stores before the list says that the troops are home.
    if (!person.isNeighbour) for (const [code, amount] of spoils) if (amount > 0) person.give(code, amount);
    this.tellOwner(march);
    for (const one of members) this.goHome(one); // they part at the leader's castle
    this.release(march);
  }

  // --- what troops do at their target

  gather(march) {
    const order = this.orders.get(march);
    const { person, target: field, work } = order;
    const row = rowOf(field);
    const speed =
      boosted(person, [A.gathering_speed, goodsGift(kindOf(field), 'gathering')], row.gathering) / 3600;
    order.paid = undefined;
    order.holder = field.occupied;
    order.load = Math.min(load(this.led(march), march.troops), Math.ceil(field.param.value / (work ? 2 : 1)));
    order.counted = 0;
    this.leg(march, STATE.working, work || order.load / speed, 'leaveField');
    if (!person.isNeighbour) this.countLater(march);
    this.land.put({
      ...field,
      occupied: {
        ...this.land.holder(person),
        moId: march._id,
        started: march.startTime,
        ended: march.endTime,
        targetValue: order.load,
      },
    });
    this.warn(person);
  }

  // How much of their time on the field is over
  share({ startTime, endTime }) {
    const [start, end] = [startTime, endTime].map(time => Date.parse(time));
    return Math.min(1, (this.game.now() - start) / Math.max(1, end - start));
  }

  // What a player's troops gather counts while it comes in, for he watches his quests. It is counted each
  // minute, and later each tenth of the time that they have been there.
  countGathered(march) {
    const order = this.orders.get(march);
    const { person, target } = order;
    const got = Math.floor(order.load * this.share(march) + 0.001);
    const more = got - (order.counted || 0);
    order.counted = got;
    if (!person.isNeighbour && more)
      for (const deed of ['gather', `gather${GOODS[kindOf(target)]}`]) person.did(deed, more);
    return got;
  }
  countLater(march) {
    const now = this.game.now();
    const pause = Math.max(MINUTE / this.game.fast, (now - Date.parse(march.startTime)) / 10);
    this.game.at(now + pause, 'gatherersCount', this, march, this.orders.get(march).turn);
  }

  // Troops leave a field with everything that they have gathered, but for what robbers take of so much. What
  // is left waits for others; an empty field grows anew somewhere near.
  leaveField(march, rob = () => 0) {
    const order = this.orders.get(march);
    const { person, target: field } = order;
    const share = this.share(march);
    const got = this.countGathered(march);
    const left = field.param.value - got;
    const alliance = isShared(field) && this.land.world.alliances.get(order.holder.allianceId);
    order.load = 0;
    if (alliance) hallsOf(alliance, this.game).fill(kindOf(field), got);
    if (this.land.object(field._id) === field) {
      if (left > 0)
        this.land.put({ ...field, occupied: order.holder, param: { ...field.param, value: left } });
      else this.renew(field);
    }
    this.warn(person);
    const found = share === 1 && !this.roll(2) ? [[anySuch(PLAIN_PIECE, this.roll), 2]] : [];
    const kept = got - rob(got);
    order.spoils.push(...found, [GOODS[kindOf(field)], kept]);
    if (!person.isNeighbour) {
      const home = heralds.won([[GOODS[kindOf(field)], kept], ...found]);
      if (!home.length && !got) home.push({ type: PART.emptyMine });
      if (home.length)
        person.mail(MAIL.gather, { fo: { code: field.code, level: field.level, loc: field.loc } }, home);
    }
    this.goHome(march);
  }

  takeCharm(march) {
    const { person, target } = this.orders.get(march);
    const row = tables.monster_buff.find(({ code }) => code === target.param.charmCode);
    this.land.remove(target._id);
    if (!person.isNeighbour && row)
      person.bless(
        row,
        3,
        { charmCode: row.code, foCode: target.code },
        this.game.now() + (row.duration * 1000) / this.game.fast,
      );
    this.goHome(march);
  }

  // With a friend, or in what the alliance holds
  standBy(march, work = STAY) {
    const order = this.orders.get(march);
    order.host = this.land.world.person(march.targetKingdomId);
    this.leg(march, STATE.working, work, order.person.isNeighbour ? 'goHome' : 'stay');
    if (order.host) order.host.supports = [...(order.host.supports || []), march];
  }
  // A player's troops stand there until somebody calls them.
  stay(march) {
    this.leg(march, STATE.working, STAY, 'stay');
  }

  // Friends who stand by a lord move with his castle, and have another way home. Whoever marches on the old
  // place alarms him no more, and nobody gathers for it any longer.
  moveAlong(castle) {
    const helps = march => march.state === STATE.working && this.target(march) === castle;
    for (const march of this.out().filter(helps)) {
      const order = this.orders.get(march);
      const distance = this.distance(march.fromLoc, castle.loc);
      order.way = wayTime(this.led(march), march.troops, distance, march.marchType, castle);
      Object.assign(march, { toLoc: castle.loc, distance });
      this.tell(march);
    }
    this.callOff(castle);
    this.warn(this.land.world.person(castle.occupied.id));
  }

  // The marches that hold an alliance's building, or are on their way to help there
  guards(site) {
    return [...this.land.marches.values()].filter(
      march =>
        march.marchType === TYPE.support && march.state !== STATE.returning && this.target(march) === site,
    );
  }

  // --- friends

  // The marches that are outside and can be called back. Monsters obey nobody, and don't count.
  out() {
    return [...this.land.marches.values()].filter(
      march => this.order(march) && march.state !== STATE.returning,
    );
  }
  // The person who holds an object: a castle, field or building
  holder({ occupied }) {
    return (occupied?.id && this.land.world.person(occupied.id)) || { allianceId: occupied?.allianceId };
  }
  isFriendly(march) {
    const { person, target } = this.order(march);
    const holder = this.holder(target);
    return holder === person || (Boolean(person.allianceId) && holder.allianceId === person.allianceId);
  }

  // When somebody leaves an alliance, his troops stop helping its members, and theirs stop helping him.
  withdraw(person, { _id }) {
    const parts = (one, other) => one === person && other.allianceId === _id;
    for (const march of this.out()) {
      const { person: lord, target, rally } = this.order(march);
      const host = this.holder(target);
      const helps = [TYPE.support, TYPE.join].includes(march.marchType) && rally?.state !== STATE.returning;
      if ((helps && (parts(lord, host) || parts(host, lord))) || (lord === person && isShared(target))) {
        if (march.marchType !== TYPE.gather || march.state === STATE.march)
          this.explainParting(march, person);
        this.recall(march);
      }
    }
    for (const march of this.of(person).filter(
      ({ isRally, state }) => isRally && state !== STATE.returning,
    )) {
      this.explainParting(march, person);
      this.giveUp(march);
    }
  }

  // A castle has left this world: friends who stood there, or were on their way, go home.
  disperse(castle) {
    for (const march of this.out())
      if (march.marchType === TYPE.support && this.target(march) === castle) {
        this.explain(march, 'march_too_late_moved', castle.occupied);
        this.recall(march);
      }
  }

  // Armies turn round when their target has become a friend, and their lords read why. When their own side has
  // got the shrine that they march on, they help to hold it.
  makePeace() {
    for (const march of this.out()) {
      const { rally, target } = this.order(march);
      if (
        [TYPE.battle, TYPE.spy].includes(march.marchType) &&
        !rally &&
        !this.land.siege(target) &&
        this.isFriendly(march) &&
        [STATE.rally, STATE.march].includes(march.state)
      ) {
        this.consoleAll(march);
        this.giveUp(march);
      }
    }
  }
  // What friends gather against isn't there any more. They read that nobody will march.
  callOff(target) {
    for (const rally of this.out())
      if (rally.state === STATE.rally && this.target(rally) === target) {
        for (const one of this.members(rally))
          heralds.calledOff(this.orders.get(one).person, target, this.refund(one));
        this.cancel(rally);
      }
  }
  giveUp(march) {
    if (march.state === STATE.rally) this.cancel(march);
    else this.recall(march);
  }

  // Updates a person's armies, and the fields where they gather: the map shows his name and banner there,
  // as on his castle.
  refresh(person) {
    const { allianceId } = person;
    const kingdom = this.land.world.brief(person);
    const look = ({ name, alliance }) => [name, alliance];
    for (const march of this.of(person)) {
      if (!isDeepStrictEqual(look(march.kingdom), look(kingdom)))
        this.land.march(Object.assign(march, { allianceId, kingdom }));
      const field = this.land.object(this.target(march)._id);
      if (field?.occupied?.moId === march._id)
        this.land.put({ ...field, occupied: { ...field.occupied, ...this.land.holder(person) } });
    }
    tell('marches', this.land); // whose wars these are may have changed
  }

  // Friends always hold what an old alliance has, and leave room for players.
  callGuards(site) {
    const { building, info } = site.param;
    this.callFriends(site, this.land.world.alliances.get(building.alliance._id), info.troops / 5);
  }
  // Three members come to help at a site, with so many soldiers each. One of them is still on his way.
  callFriends(site, alliance, soldiers) {
    if (!alliance || alliance.isNew || this.guards(site).length) return;
    alliance.members
      .filter(one => this.isFree(one))
      .slice(0, 3)
      .forEach((friend, i) => {
        const troops = this.host(friend, soldiers);
        const march = this.send(friend, { marchType: TYPE.support, target: site, troops, done: 0.5 });
        if (i < 2) this.arrive(march);
      });
  }

  // Whoever leaves for good, or when a war is over, takes his troops along, with all that they have.
  disband(person, isWarOver = false) {
    for (const march of this.of(person)) {
      if (march.isRally && march.state !== STATE.returning && !isWarOver) this.explainCancel(march);
      if (march.state === STATE.rally) this.cancel(march);
      else if (march.state !== STATE.returning) this.recall(march);
      if (this.find(march._id)) this.end(march);
    }
  }

  // --- fights

  atHome(person) {
    return person.isNeighbour ? garrison(person) : person.atHome();
  }

  stock(person) {
    return person.isNeighbour
      ? (person.stock ||= [1, 1, 1, 1].map(() => person.level ** 2 * 400))
      : person.resources;
  }

  // A field or monster that is used up comes back somewhere near. Fields of an alliance don't, nor do
  // monsters of a player's quests, which `feed` puts there.
  renew({ _id, code, loc: [, x, y] }) {
    const isLast = isShared({ code }) || this.land.prey.has(this.land.object(_id));
    this.land.remove(_id);
    if (isLast) return;
    const [, nx, ny] = this.land.spot(x + this.roll(9) - 4, y + this.roll(9) - 4, code);
    this.land.put(isField({ code }) ? this.land.grow(nx, ny) : this.land.lurk(nx, ny));
  }

  // --- rallies: friends gather at the leader's castle and march together

  // Begins a rally. `minutes`: how long the leader waits; `old`: players aren't told of the rally, as
  // they know it already
  rally(leader, { marchType, target, troops, minutes, message = '', most, paid, old, ...more }) {
    const march = {
      _id: this.game.newId('march'),
      kingdomId: leader._id,
      allianceId: leader.allianceId,
      kingdom: this.land.world.brief(leader),
      worldId: leader.worldId,
      fromLoc: leader.loc,
      toLoc: target.loc,
      marchType,
      distance: this.distance(leader.loc, target.loc),
      troops,
      param: {},
      isRally: true,
      attackTime: 0,
      ...aimAt(target),
      ...more,
    };
    this.command(march, { person: leader, target, members: [], coming: [], message, most, paid, way: 0 });
    this.leg(march, STATE.rally, minutes * 60, 'setOut');
    for (const one of this.land.world.allianceOf(leader)?.members || [])
      if (!old && !one.isNeighbour && one !== leader && one.land === this.land)
        one.push('/alliance/rally/new', target); // who is at war can't come
    return march;
  }

  // Friends may be looking at the alliance's battles while somebody joins a rally or leaves it, or calls
  // his troops back.
  tellFriends(march) {
    for (const one of this.land.world.allianceOf(march)?.members || [])
      if (!one.isNeighbour) one.push('/alliance/rally/update', { rallyMoId: march._id });
  }

  // A few neighbours of the alliance come along.
  invite(rally) {
    const { person, most } = this.orders.get(rally);
    const friends = this.land.world
      .allianceOf(person)
      .members.filter(one => one !== person && this.isFree(one));
    const room = (most - this.size(rally)) / 4;
    for (const friend of friends.slice(0, 3)) {
      const troops = this.party(friend, Math.min(0.5, room / count(garrison(friend))));
      this.reinforce(friend, rally, { troops, done: this.roll(80) / 100 });
    }
  }
  host(person, soldiers) {
    return this.party(person, Math.min(0.3, soldiers / count(garrison(person))));
  }
  // Troops of a neighbour, of this strength if he has so many
  rival(person, strength) {
    return this.party(person, Math.min(0.8, strength / might(person, garrison(person))));
  }
  party(person, share) {
    return garrison(person).map(({ code, amount }) => ({
      code,
      amount: Math.max(1, Math.floor(amount * share)),
    }));
  }

  reinforce(person, rally, order) {
    const leader = this.orders.get(rally);
    const march = this.send(person, {
      marchType: TYPE.join,
      target: this.land.object(`fo-${leader.person._id}`),
      ...order,
    });
    this.orders.get(march).rally = rally;
    leader.coming.push(march);
    this.tell(march);
    this.tellFriends(rally);
    return march;
  }
  size(rally) {
    return this.members(rally).reduce((sum, { troops }) => sum + count(troops), 0);
  }
  // All marches of a rally, the leader's first. Some are still on their way to the leader.
  members(rally) {
    const { members = [], coming = [] } = this.orders.get(rally);
    return [rally, ...members, ...coming];
  }

  join(march) {
    const { rally } = this.orders.get(march);
    const leader = this.orders.get(rally);
    if (rally?.state !== STATE.rally) return this.goHome(march); // in a world that an older server kept
    leader.coming = leader.coming.filter(other => other !== march);
    leader.members.push(march);
    return this.leg(
      march,
      STATE.joined,
      ((Date.parse(rally.endTime) - this.game.now()) / 1000) * this.game.fast + STAY,
      'goHome',
    );
  }

  // Friends who are still on their way would find nobody, and turn round.
  setOut(rally) {
    const order = this.orders.get(rally);
    const { person, target, members, coming } = order;
    for (const late of coming) {
      const { person: friend, target: castle } = this.orders.get(late);
      heralds.cameTooLate(friend, castle, ['march_too_late_left', person.name], this.refund(late));
      this.recall(late);
    }
    const slowest = Math.max(
      ...[rally, ...members].map(one =>
        wayTime(this.led(one), one.troops, rally.distance, rally.marchType, target),
      ),
    );
    order.way = Math.floor(slowest / (1 + boosted(person, [A.rally_speed], 0)));
    this.leg(rally, STATE.march, order.way, 'arrive');
  }

  cancel(rally) {
    const { members, coming } = this.orders.get(rally);
    this.land.endMarch(rally);
    this.tellOwner(rally);
    for (const one of members) this.goHome(one);
    for (const one of coming) this.recall(one);
    this.release(rally);
    this.tellFriends(rally);
  }
  part(rally, march) {
    const order = this.orders.get(rally) || {}; // none: it is over
    const leaves = rally.state === STATE.rally && this.members(rally).includes(march);
    for (const list of ['members', 'coming']) order[list] = order[list]?.filter(other => other !== march);
    this.orders.get(march).rally = undefined;
    if (leaves) this.tellFriends(rally);
  }

  // --- what players hear

  tell(march) {
    this.land.march(march);
    for (const one of [march, ...(this.orders.get(march).members || [])]) this.tellOwner(one);
    this.warn(this.land.world.person(this.victim(march)));
  }

  // Tells the lord of a march, who sees it among his tasks.
  tellOwner(march) {
    const { person, target, rally, members } = this.orders.get(march);
    if (person.isNeighbour) return;
    const { state, fromLoc, toLoc, startTime, endTime, time, drago } = march;
    const on = rally?.state === STATE.march || rally?.state === STATE.returning;
    const code = [STATE.returning, STATE.finished].includes(state)
      ? TASK.home
      : state === STATE.joined
        ? on
          ? TASK.rally
          : TASK.joined
        : state === STATE.rally
          ? TASK.joined
          : state === STATE.working
            ? march.marchType === TYPE.gather
              ? TASK.gather
              : TASK.support
            : members
              ? TASK.rally
              : TASK.march;
    const _id = `task-${march._id}`;
    const known = person.fieldTasks.some(task => task._id === _id);
    const timing = state === STATE.joined ? rally : { startTime, endTime, time };
    const task = {
      _id,
      code,
      status: state === STATE.finished ? DONE : RUN,
      started: timing.startTime,
      expectedEnded: timing.endTime,
      time: timing.time,
      param: {
        moId: march._id,
        marchType: march.marchType,
        fromLoc: state === STATE.joined ? rally.fromLoc : fromLoc,
        toLoc: state === STATE.joined ? rally.toLoc : toLoc,
        foLoc: target.loc,
        foId: target._id,
        ...(members || state === STATE.joined ? { rallyMoId: (rally || march)._id } : {}),
        ...(isField(target) && march.marchType === TYPE.gather ? { gatherType: kindOf(target) } : {}),
        ...(drago ? { drago: true } : {}),
      },
    };
    person.fieldTasks = [
      ...person.fieldTasks.filter(other => other._id !== _id),
      ...(task.status === RUN ? [task] : []),
    ];
    person.push(known ? '/task/update' : '/task/new', task);
  }

  // The person whom a march visits: in his castle, or at his troops in a field
  victim(march) {
    const target = this.orders.get(march)?.target;
    return march.targetKingdomId || (target && isField(target) ? target.occupied?.id : undefined);
  }
  comers(person) {
    const finds = ({ targetKingdomId, toLoc }) => !targetKingdomId || String(toLoc) === String(person.loc);
    return [...this.land.marches.values()].filter(
      march =>
        this.victim(march) === person._id &&
        march.state === STATE.march &&
        ALARM[march.marchType] &&
        finds(march),
    );
  }
  // Of those who march on him where his castle stands now
  warn(person) {
    if (!person || person.isNeighbour) return;
    const comers = person.land.marshal.comers(person);
    const kinds = Object.values(ALARM);
    const each = pick =>
      Object.fromEntries(
        kinds.map(kind => [kind, pick(comers.filter(({ marchType }) => ALARM[marchType] === kind))]),
      );
    person.push('/alarm/update', {
      count: each(list => list.length),
      beep: each(list => list.some(({ _id }) => !person.silenced.has(_id))),
    });
  }

  portrait(person) {
    const { level, loc } = person;
    return { ...this.land.world.brief(person), level, loc };
  }

  scout(person, place) {
    const siege = this.land.siege(place);
    if (siege) return siege.scout(person);
    const site = place.param.building; // of an alliance
    const victim = site
      ? this.land.world.lead(site.alliance._id)
      : this.land.world.person(place.occupied?.id);
    if (!victim) return undefined;
    if (site) this.callGuards(place);
    const inField = isField(place);
    const isHome = !site && !inField;
    const marches = site
      ? this.guards(place).filter(({ state }) => state === STATE.working)
      : inField
        ? [this.find(place.occupied.moId)].filter(Boolean)
        : helpers(this, victim);
    const [scout, kingdom] = [person, victim].map(one => this.portrait(one));
    if (!person.isNeighbour) {
      person.did('spy', 1);
      heralds.scouted(person, {
        victim,
        kingdom,
        place,
        troops: [...(isHome ? this.atHome(victim) : []), ...marches.flatMap(({ troops }) => troops)],
        dragos: [
          ...(isHome ? dragons.guards(victim) : []),
          ...marches.flatMap(({ drago }) => (drago?._id ? [drago] : [])),
        ],
        stock: isHome && this.stock(victim).map(Math.floor),
      });
    }
    return victim.isNeighbour
      ? undefined
      : heralds.noticed(victim, { enemy: scout, kingdom, place, inField });
  }

  // Sends a neighbour to a player: a scout, a friend, or an enemy about as strong as he, if one lives here.
  visit(player, marchType) {
    const target = this.land.object(`fo-${player._id}`);
    const friend = marchType === TYPE.support;
    const strength = (might(player, player.atHome()) * (50 + this.roll(70))) / 100;
    const dares = one => marchType !== TYPE.battle || might(one, garrison(one)) > strength;
    const isAlly = one => Boolean(one.allianceId) && one.allianceId === player.allianceId;
    const isComrade = one => Boolean(player.bf.status) && one.worldId === player.worldId; // at war
    const free = this.land.world
      .dwellers()
      .filter(one => this.isFree(one) && (friend ? isAlly(one) : !isAlly(one) && !isComrade(one)));
    const near = (free.some(dares) ? free.filter(dares) : free)
      .sort((a, b) => this.distance(a.loc, player.loc) - this.distance(b.loc, player.loc))
      .slice(0, 8);
    if (!near.length) return null;
    const visitor = near[this.roll(near.length)];
    const troops =
      marchType === TYPE.spy ? [] : friend ? this.party(visitor, 0.3) : this.rival(visitor, strength);
    return this.send(visitor, { marchType, target, troops, work: 1800 });
  }
}

on({
  newKingdom(kingdom) {
    kingdom.fieldTasks = []; // what his marches are doing
    kingdom.saved = [[], [], [], []]; // choices of troops
    kingdom.silenced = new Set(); // marches whose alarm he has heard
  },
  newLand(land) {
    land.marshal = new Marshal(land);
  },
  enters(kingdom) {
    if (!kingdom.expecting) expectVisitors(kingdom);
    kingdom.expecting = true;
  },
  joined: (person, world) => world.groundOf(person)?.marshal.makePeace(),
  leaves: (person, alliance, world) => world.groundOf(person)?.marshal.withdraw(person, alliance),
  looksNew: (person, { marshal }) => marshal.refresh(person),
  moved: (castle, { marshal }) => marshal.moveAlong(castle),
  vanishes(object, { marshal }) {
    if (object.code === KINGDOM) marshal.disperse(object);
    marshal.callOff(object);
  },
  targets: ({ marshal }) => [...marshal.orders.values()].map(({ target }) => target),
});

// Now and then somebody comes to a player who is there. New kingdoms see only scouts.
function expectVisitors(player) {
  const { game } = player;
  game.at(game.now() + (8 + chance(8)) * MINUTE, 'visitorComes', player);
}
const chance = sides => Math.floor(Math.random() * sides);

later({
  marchGoesOn(marshal, march, turn) {
    const order = marshal.order(march);
    if (order?.turn === turn) marshal[order.then](march);
  },
  gatherersCount(marshal, march, turn) {
    if (marshal.order(march)?.turn !== turn) return;
    marshal.countGathered(march);
    marshal.countLater(march);
  },
  marchFights(marshal, march) {
    if (marshal.find(march._id)) fight(marshal, march);
  },
  fireDies(world, victim) {
    if (world.game.now() < victim.burnsUntil) return; // set on fire once more
    victim.fireType = 0;
    world.refresh(victim);
  },
  visitorComes(player) {
    const { game } = player;
    expectVisitors(player); // also when this one stumbles
    const { marshal } = player.land;
    if (game.isThere(player)) {
      keepPace(player);
      tell('stays', player); // wars rest while he does
    }
    takeTurns(player.world);
    if (
      game.isThere(player) &&
      !game.isQuiet &&
      !player.land.holder(player).shield &&
      !marshal.comers(player).length
    )
      marshal.visit(player, player.level < 4 ? TYPE.spy : [TYPE.battle, TYPE.spy, TYPE.support][chance(3)]);
  },
});

known(Marshal);

module.exports = {
  Marshal,
  FIGHT,
};
