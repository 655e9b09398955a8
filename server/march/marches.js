'use strict';
// Troops outside the walls, of players and neighbours alike: they walk, gather, hunt, fight, scout, stand
// by their friends and come home. A player is told of each step, and of everybody who marches against
// him. How they fight stands in `fights.js`.
const { isDeepStrictEqual } = require('util');
const { AbilityCode, MarchType, MarchState, TaskCode } = require('../content/codes');
const dragons = require('../chain/dragons');
const { later } = require('../services/timers');
const battleReports = require('./battle_reports');
const { Kept, known } = require('../services/kept');
const { distance } = require('../state/land');
const { on, tell } = require('../state/news');
const actionPoints = require('../profile/action_points');
const { KINGDOM, isField, isShared, isBeast, isCharm, kindOf, rowOf, count } = require('../state/map_codes');
const { boosted, might, wayTime, garrison } = require('./armies');
const { fight } = require('./fights');
const { gather, leaveField, takeCharm } = require('./gathering');
const { scout } = require('./scouting');

const GONE = ['march_too_late'];
const [RUN, DONE] = [1, 3];
const FIGHT = 6; // seconds
const STOCK = 1200; // of each resource that a neighbour's level squared stands for
const STAY = 24 * 3600; // of neighbours with a friend, unless called back
const PRACTICE = 60; // what a dragon learns on a march, and for each level of a monster
const ALARM = {
  [MarchType.battle]: 'attack',
  [MarchType.monster_invade]: 'attack',
  [MarchType.spy]: 'spy',
  [MarchType.support]: 'support',
};

// The target as a march names it: from this the map knows at which edge of the object the march ends.
function aimAt({ code, _id, occupied, param }) {
  if (code === KINGDOM) return { targetKingdomId: occupied.id };
  if (isBeast({ code })) return { targetMonsterId: _id };
  if (param.building) return { targetBuildingId: _id };
  return param.shrineCode || param.shield ? { targetShrineId: _id } : {};
}

// What the lord of a march sees his troops do. `rally`: the one that they have joined
function taskOf({ state, marchType }, rally, isLeader) {
  switch (state) {
    case MarchState.returning:
    case MarchState.finished:
      return TaskCode.march_return;
    case MarchState.rally:
      return TaskCode.rally_joined;
    case MarchState.rally_joined:
      return [MarchState.march, MarchState.returning].includes(rally?.state)
        ? TaskCode.rally_march
        : TaskCode.rally_joined;
    case MarchState.working:
      return marchType === MarchType.gather ? TaskCode.gather : TaskCode.support;
    default:
      return isLeader ? TaskCode.rally_march : TaskCode.march;
  }
}

class Marshal extends Kept {
  constructor(land) {
    super();
    Object.assign(this, { land, game: land.game, orders: new Map() });
  }

  get roll() {
    return this.land.roll;
  }
  // Neighbours who live here and keep no peace
  canMarch(person) {
    const { isNeighbour, loc } = person;
    return isNeighbour && loc?.[0] === this.land.world.id && !this.land.holder(person).shield;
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
  distance(from, to) {
    return distance(from, to);
  }

  // --- marches on their way

  // A march as everybody sees it. `more`: its type, its troops and whatever else belongs to it
  outline(person, target, more) {
    return {
      _id: this.game.newId('march'),
      kingdomId: person._id,
      allianceId: person.allianceId,
      kingdom: this.land.world.brief(person),
      worldId: person.worldId,
      fromLoc: person.loc,
      toLoc: target.loc,
      distance: this.distance(person.loc, target.loc),
      param: {},
      isRally: false,
      attackTime: 0,
      ...aimAt(target),
      ...more,
    };
  }

  // `done`: how much of the way lies behind them; `work`: seconds at the target; `paid`: what the lord gave
  // for the way, see `refund`. All other members become part of the march.
  send(person, { target, troops = [], done = 0, work, paid, ...more }) {
    const march = this.outline(person, target, { troops, ...more });
    const way = wayTime(this.led(march, { person }), troops, march.distance, march.marchType, target);
    this.command(march, { person, target, way, work, paid });
    this.leg(march, MarchState.march, way, 'arrive', done);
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
    this.land.neighbourMarches.rest(march, person);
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

  // The lord calls his troops back.
  recall(march) {
    const order = this.orders.get(march);
    const walked = (this.game.now() - Date.parse(march.startTime)) / 1000 / march.time;
    const { rally } = order;
    if (rally) this.part(rally, march);
    this.refund(march);
    if (march.state === MarchState.march) {
      this.leg(march, MarchState.returning, order.way, 'end', Math.max(0, 1 - walked));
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
    if (march.marchType === MarchType.rally_join) return this.join(march);
    if (march.marchType === MarchType.gather && free)
      return isCharm(target) ? takeCharm(this, march) : gather(this, march);
    if (siege && march.marchType === MarchType.battle) return siege.arrive(march);
    if (march.marchType === MarchType.support && stands && (!siege || siege.isHeldBy(person)))
      return this.standBy(march, work);
    const scouts = march.marchType === MarchType.spy && stands && (!free || siege || target.param.building);
    const fights =
      stands &&
      [MarchType.attack_monster, MarchType.battle].includes(march.marchType) &&
      !target.occupied?.shield; // which may be new
    if (scouts) scout(this, person, target);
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
      battleReports.cameTooLate(this.orders.get(one).person, target, reason, this.repay(one));
  }
  // These troops come home before their time. Their lord reads why, and whose doing it was.
  explain(march, reason, { name } = {}) {
    const { person, target } = this.orders.get(march);
    battleReports.cameHome(person, target, [reason, name], this.repay(march));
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
  // A lord reads that the war has ended before his armies did anything: one letter for all of them. That comes
  // before anybody goes home, since friends who march together do.
  explainEnd(person) {
    const isUnderWay = march => {
      const { state, marchType } = this.orders.get(march).rally || march;
      const waits = state === MarchState.working && marchType === MarchType.battle; // before a site's walls
      return [MarchState.march, MarchState.rally].includes(state) || waits;
    };
    const marches = this.of(person).filter(isUnderWay);
    if (!marches.length) return;
    const back = marches.map(march => this.repay(march));
    battleReports.cameHome(person, this.target(marches[0]), ['march_home_over'], {
      points: back.reduce((sum, { points }) => sum + points, 0),
      speed: back.flatMap(({ speed }) => speed),
    });
  }
  // The text that says what keeps the troops from what they came for, and the lord who did it
  hindrance(march) {
    const { person, target, foe } = this.orders.get(march);
    const { id, name, shield } = target.occupied || {};
    if (!this.stands(march, target)) return target.code === KINGDOM ? ['march_too_late_moved', name] : GONE;
    if (march.marchType === MarchType.support) return ['march_too_late_lost'];
    if (id === person._id) return ['march_too_late_own'];
    if (march.marchType === MarchType.gather) return ['march_too_late_taken', name];
    if (shield) return ['march_too_late_shield', name];
    if (id) return ['march_too_late_friend', name];
    return foe ? ['march_too_late_left', foe] : GONE;
  }

  // Gives back the points that a lord and his dragons have paid, once, when it came to nothing.
  refund(march) {
    const order = this.orders.get(march);
    const { points = 0, dragons: theirs = 0 } = order.paid || {};
    order.paid = undefined;
    if (points) actionPoints.change(order.person, points);
    if (theirs) actionPoints.rouse(order.person, theirs);
  }
  // When others have spoilt his way, a lord also gets back what he gave for its speed. Returns what his letter
  // tells of that.
  repay(march) {
    const { person, paid: { points = 0, speed = [] } = {} } = this.orders.get(march);
    this.refund(march);
    for (const [code, amount] of speed) person.give(code, amount);
    return { points, speed };
  }

  goHome(march, fight = 0) {
    const { way, host, rally } = this.orders.get(march);
    if (host) host.supports = (host.supports || []).filter(other => other !== march);
    if (rally) this.part(rally, march);
    if (!fight) this.refund(march);
    march.attackTime = fight ? Math.max(1, Math.round(fight / this.game.fast)) : 0;
    this.leg(march, MarchState.returning, fight + way, 'end');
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

  leaveField(march, rob) {
    leaveField(this, march, rob);
  }

  // With a friend, or in what the alliance holds
  standBy(march, work = STAY) {
    const order = this.orders.get(march);
    order.paid = undefined;
    order.host = this.land.world.person(march.targetKingdomId);
    this.leg(march, MarchState.working, work, order.person.isNeighbour ? 'goHome' : 'stay');
    if (order.host) order.host.supports = [...(order.host.supports || []), march];
  }
  // A player's troops stand there until somebody calls them.
  stay(march) {
    this.leg(march, MarchState.working, STAY, 'stay');
  }

  // The marches that hold an alliance's building, or are on their way to help there
  guards(site) {
    return [...this.land.marches.values()].filter(
      march =>
        march.marchType === MarchType.support &&
        march.state !== MarchState.returning &&
        this.target(march) === site,
    );
  }

  // --- friends

  // The marches that are outside and can be called back. Monsters obey nobody, and don't count.
  out() {
    return [...this.land.marches.values()].filter(
      march => this.order(march) && march.state !== MarchState.returning,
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
  // Three members come to help at a site, with so many soldiers each. One of them is still on his way. When
  // too few are free, others send a second army: no site stands empty while its holders are at war.
  callFriends(site, alliance, soldiers) {
    if (!alliance || alliance.isNew || this.guards(site).length) return;
    alliance.members
      .filter(one => this.canMarch(one))
      .sort((a, b) => this.isFree(b) - this.isFree(a))
      .slice(0, 3)
      .forEach((friend, i) => {
        const troops = this.host(friend, soldiers);
        const march = this.send(friend, { marchType: MarchType.support, target: site, troops, done: 0.5 });
        if (i < 2) this.arrive(march);
      });
  }

  // Whoever leaves for good, or when a war is over, takes his troops along, with all that they have.
  disband(person, isWarOver = false) {
    for (const march of this.of(person)) {
      if (march.isRally && march.state !== MarchState.returning && !isWarOver) this.explainCancel(march);
      if (march.state === MarchState.rally) this.cancel(march);
      else if (march.state !== MarchState.returning) this.recall(march);
      if (this.find(march._id)) this.end(march);
    }
  }

  // --- fights

  atHome(person) {
    return person.isNeighbour ? garrison(person) : person.atHome();
  }

  // What somebody has in store; neighbours fill theirs anew every day.
  stock(person) {
    if (!person.isNeighbour) return person.resources;
    const day = this.game.today();
    if (person.stocked !== day)
      Object.assign(person, { stocked: day, stock: [1, 1, 1, 1].map(() => person.level ** 2 * STOCK) });
    return person.stock;
  }

  // A field or monster that is used up comes back somewhere near, a monster as strong as before: else only
  // those would be left that nobody can beat. Fields of an alliance don't, nor do monsters of a player's
  // quests, which `feed` puts there.
  renew({ _id, code, level, loc: [, x, y] }) {
    const isLast = isShared({ code }) || this.land.prey.has(this.land.object(_id));
    this.land.remove(_id);
    if (isLast) return;
    const [nx, ny] = this.land.nearby(x, y, code);
    this.land.put(
      isField({ code }) ? this.land.grow(nx, ny) : this.land.lurk(nx, ny, rowOf({ code, level })),
    );
  }

  // --- rallies: friends gather at the leader's castle and march together

  // Begins a rally. `minutes`: how long the leader waits; `old`: players aren't told of the rally, as
  // they know it already
  rally(leader, { target, minutes, message = '', most, paid, old, ...more }) {
    const march = this.outline(leader, target, { isRally: true, ...more });
    this.command(march, { person: leader, target, members: [], coming: [], message, most, paid, way: 0 });
    this.leg(march, MarchState.rally, minutes * 60, 'setOut');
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

  // A few neighbours of the alliance come along; with a player the strongest, whatever else they are doing.
  invite(rally) {
    const { person, most } = this.orders.get(rally);
    const comes = one => (person.isNeighbour ? this.isFree(one) : this.canMarch(one));
    const friends = this.land.world.allianceOf(person).members.filter(one => one !== person && comes(one));
    if (!person.isNeighbour) friends.sort((a, b) => b.level - a.level);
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
      marchType: MarchType.rally_join,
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
    if (rally?.state !== MarchState.rally) return this.goHome(march); // in a world that an older server kept
    leader.coming = leader.coming.filter(other => other !== march);
    leader.members.push(march);
    return this.leg(
      march,
      MarchState.rally_joined,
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
      battleReports.cameTooLate(friend, castle, ['march_too_late_left', person.name], this.repay(late));
      this.recall(late);
    }
    const slowest = Math.max(
      ...[rally, ...members].map(one =>
        wayTime(this.led(one), one.troops, rally.distance, rally.marchType, target),
      ),
    );
    order.way = Math.floor(slowest / (1 + boosted(person, [AbilityCode.troops_spd_when_rally], 0)));
    this.leg(rally, MarchState.march, order.way, 'arrive');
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
    const leaves = rally.state === MarchState.rally && this.members(rally).includes(march);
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
    const _id = `task-${march._id}`;
    const known = person.fieldTasks.some(task => task._id === _id);
    const timing = state === MarchState.rally_joined ? rally : { startTime, endTime, time };
    const task = {
      _id,
      code: taskOf(march, rally, Boolean(members)),
      status: state === MarchState.finished ? DONE : RUN,
      started: timing.startTime,
      expectedEnded: timing.endTime,
      time: timing.time,
      param: {
        moId: march._id,
        marchType: march.marchType,
        fromLoc: state === MarchState.rally_joined ? rally.fromLoc : fromLoc,
        toLoc: state === MarchState.rally_joined ? rally.toLoc : toLoc,
        foLoc: target.loc,
        foId: target._id,
        ...(members || state === MarchState.rally_joined ? { rallyMoId: (rally || march)._id } : {}),
        ...(isField(target) && march.marchType === MarchType.gather ? { gatherType: kindOf(target) } : {}),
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
        march.state === MarchState.march &&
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
  looksNew: (person, { marshal }) => marshal.refresh(person),
  targets: ({ marshal }) => [...marshal.orders.values()].map(({ target }) => target),
});

later({
  marchGoesOn(marshal, march, turn) {
    const order = marshal.order(march);
    if (order?.turn === turn) marshal[order.then](march);
  },
  marchFights(marshal, march) {
    if (marshal.find(march._id)) fight(marshal, march);
  },
  fireDies(world, victim) {
    if (world.game.now() < victim.burnsUntil) return; // set on fire once more
    victim.fireType = 0;
    world.refresh(victim);
  },
});

known(Marshal);

module.exports = {
  Marshal,
  FIGHT,
};
