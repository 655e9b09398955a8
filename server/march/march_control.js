'use strict';
// Controls all marches on a map, of players and neighbours: starts their stages, calls troops back and brings them
// home. arrivals.js has what happens when they arrive.
const { isDeepStrictEqual } = require('util');
const dragons = require('../chain/dragons');
const { Persistent, registerClass } = require('../services/persistent');
const { registerTimers } = require('../services/timers');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState } = require('../content/codes');
const { markNeighbourSeen } = require('../state/last_seen');
const { on, emit } = require('../state/events');
const { pushAlarmCountsToTargetOwner } = require('./alarms');
const { strengthOf, travelTime } = require('./armies');
const { updateMarchTask } = require('./field_tasks');
const { refundAndMailEarlyReturn, refundAndMailRallyMembers, refundPoints } = require('./failed_marches');
const { newMarch } = require('../state/march');
const { orderWithDefaults } = require('./orders');

const STAY = 24 * 3600; // seconds after which the stage of supporting troops is renewed

// The actions that follow the end of a stage. The march's order stores their names; other modules add theirs.
const stageActions = {
  end: (marchControl, march) => marchControl.endMarch(march),
  goHome: (marchControl, march) => marchControl.returnHome(march),
  // Troops that support an ally or a site stay until their owner recalls them.
  stay: (marchControl, march) => marchControl.startStage(march, MarchState.working, STAY, 'stay'),
};

class MarchControl extends Persistent {
  constructor(land) {
    super();
    Object.assign(this, { land, game: land.game, orders: new Map() });
  }

  get roll() {
    return this.land.roll;
  }

  // --- queries

  // Neighbours who live on this map and have no peace shield can march.
  isUnshieldedNeighbourHere(person) {
    const { isNeighbour, loc } = person;
    return isNeighbour && loc?.[0] === this.land.world.id && !this.land.hasActiveShield(person);
  }
  isIdleNeighbour(person) {
    return !person.marching && this.isUnshieldedNeighbourHere(person);
  }
  marchesOf(person) {
    return this.land.marchesOf(person);
  }
  findMarch(id) {
    return this.land.marches.get(id);
  }
  orderOf(march) {
    return this.orders.get(march);
  }
  targetOf(march) {
    return this.orders.get(march).target;
  }
  // Whether the target still exists at the place to which the troops are marching
  targetExists(march) {
    const target = this.targetOf(march);
    return this.land.object(target._id) === target && String(target.loc) === String(march.toLoc);
  }
  // The marches that defend a site or are on their way to do so. Leaves out those whose side has lost the site.
  guardsHereAndOnTheWay(site) {
    const siege = this.land.siegeOf(site);
    return [...this.land.marches.values()].filter(
      march =>
        march.marchType === MarchType.support &&
        march.state !== MarchState.returning &&
        this.targetOf(march) === site &&
        (!siege || siege.isHeldBy(this.orderOf(march).person)),
    );
  }
  // All marches of a rally, the leader's first, also those that are still on their way to him
  rallyMarches(rally) {
    const { members = [], coming = [] } = this.orders.get(rally);
    return [rally, ...members, ...coming];
  }
  rallyTroopCount(rally) {
    return this.rallyMarches(rally).reduce((sum, { troops }) => sum + countTroops(troops), 0);
  }
  // The owner of a march, with the bonuses of the dragon that accompanies it
  ownerWithDragon(march, { person } = this.orders.get(march)) {
    return dragons.personWithDragonBonuses(person, march.drago?._id ? [march.drago] : []);
  }
  strengthOf(march) {
    return strengthOf(this.ownerWithDragon(march), march.troops);
  }

  // --- stages

  // Starts a march. `done`: the part of the way that counts as covered; `work`: seconds at the target; `paid`: action
  // points and items that were spent, see failed_marches.js. All other options become members of the march.
  sendMarch(person, { target, troops = [], done = 0, work, paid: refundableCosts, ...more }) {
    const march = newMarch(this.land, person, target, { troops, ...more });
    const way = travelTime(
      this.ownerWithDragon(march, { person }),
      troops,
      march.distance,
      march.marchType,
      target,
    );
    this.registerOrder(march, { person, target, way, work, paid: refundableCosts });
    this.startStage(march, MarchState.march, way, 'arrive', done);
    return march;
  }
  registerOrder(march, order) {
    const { person } = order;
    if (person.isNeighbour) person.marching = (person.marching || 0) + 1;
    this.orders.set(march, orderWithDefaults(order));
  }

  // Starts a stage that lasts so many seconds. `nextAction` is the name of the stage action that follows.
  startStage(march, state, seconds, nextAction, done = 0) {
    const time = Math.max(1, Math.round(seconds / this.game.fast));
    const start = this.game.now() - done * time * 1000;
    Object.assign(march, {
      state,
      time,
      startTime: new Date(start).toISOString(),
      endTime: new Date(start + time * 1000).toISOString(),
    });
    this.orders.get(march).nextAction = nextAction;
    this.scheduleStageEnd(march);
    this.pushMarchWithTasksAndAlarms(march);
  }
  scheduleStageEnd(march) {
    const turn = ++this.orders.get(march).turn;
    this.game.schedule(Date.parse(march.endTime), 'endMarchStage', this, march, turn);
  }
  // Ends the current stage, now or when its time is up, and runs the next action.
  endStage(march) {
    stageActions[this.orders.get(march).nextAction](this, march);
  }

  // Halves the remaining time of the way, but not that of a fight. `refundableCost`: the price, as [code, amount]
  doubleSpeed(march, refundableCost) {
    const order = this.orders.get(march);
    if (refundableCost && march.state === MarchState.march)
      order.paid = { ...order.paid, speed: [...(order.paid?.speed || []), refundableCost] };
    const { attackTime: fight, time } = march;
    const setOff = Date.parse(march.startTime) + fight * 1000;
    const from = Math.max(this.game.now(), setOff);
    const halfwayFromNow = moment => from + (moment - from) / 2;
    Object.assign(march, {
      time: fight + Math.max(1, Math.round((time - fight) / 2)),
      useBoost: true,
      startTime: new Date(halfwayFromNow(setOff) - fight * 1000).toISOString(),
      endTime: new Date(halfwayFromNow(Date.parse(march.endTime))).toISOString(),
    });
    this.scheduleStageEnd(march);
    this.pushMarchWithTasksAndAlarms(march);
  }

  // Stations troops at an ally's castle or at a site of the alliance. Players' troops stay until they are recalled.
  stationTroops(march, secondsForNeighbours = STAY) {
    const order = this.orders.get(march);
    order.paid = undefined;
    order.host = this.land.world.findPersonInAnyWorld(march.targetKingdomId);
    this.startStage(
      march,
      MarchState.working,
      secondsForNeighbours,
      order.person.isNeighbour ? 'goHome' : 'stay',
    );
    if (order.host) order.host.supports = [...(order.host.supports || []), march];
  }

  // --- returning

  // Recalls troops, also from a rally that hasn't started. Unless the owner did it himself, a mail tells him the
  // `reasonToMail` (the key of a text) and the person who caused it.
  recall(march, reasonToMail, recaller) {
    const order = this.orders.get(march);
    if (reasonToMail) refundAndMailEarlyReturn(this, march, reasonToMail, recaller);
    if (march.state === MarchState.rally) return this.endMarch(march);
    const walked = (this.game.now() - Date.parse(march.startTime)) / 1000 / march.time;
    const { rally } = order;
    if (rally) this.removeFromRally(rally, march);
    refundPoints(order);
    if (march.state === MarchState.march) {
      this.startStage(march, MarchState.returning, order.way, 'end', Math.max(0, 1 - walked));
      return rally ? undefined : this.notifyAllianceOfRallyChange(march);
    }
    return order.load ? this.endStage(march) : this.returnHome(march); // gatherers keep what they have gathered
  }

  // `fight`: seconds that a fight lasts before the troops leave
  returnHome(march, fight = 0) {
    const order = this.orders.get(march);
    const { way, host, rally } = order;
    if (host) host.supports = (host.supports || []).filter(other => other !== march);
    if (rally) this.removeFromRally(rally, march);
    if (!fight) refundPoints(order);
    march.attackTime = fight ? Math.max(1, Math.round(fight / this.game.fast)) : 0;
    this.startStage(march, MarchState.returning, fight + way, 'end');
  }

  // Brings troops home at once, wherever they are. The other marches of their rally return on their own.
  endMarch(march) {
    const order = this.orders.get(march);
    const { person, spoils, rally, members = [], coming = [] } = order;
    const isCancelled = march.state === MarchState.rally;
    if (rally) this.removeFromRally(rally, march);
    this.land.removeMarch(march);
    // The loot is added before the push that the troops are home.
    if (!person.isNeighbour) for (const [code, amount] of spoils) if (amount > 0) person.give(code, amount);
    updateMarchTask(this, march);
    for (const one of members) this.returnHome(one);
    for (const one of coming) this.recall(one);
    refundPoints(order);
    this.orders.delete(march);
    if (person.isNeighbour) person.marching--;
    markNeighbourSeen(person, this.game.now());
    this.land.neighbourMarches.replaceEndedMarch(march, person);
    if (isCancelled) this.notifyAllianceOfRallyChange(march);
  }

  removeFromRally(rally, march) {
    const order = this.orders.get(rally) || {}; // none if the rally is over
    const leaves = rally.state === MarchState.rally && this.rallyMarches(rally).includes(march);
    for (const list of ['members', 'coming']) order[list] = order[list]?.filter(other => other !== march);
    this.orders.get(march).rally = undefined;
    if (leaves) this.notifyAllianceOfRallyChange(rally);
  }

  // Brings all marches of a person home at once, with their loot: he leaves this map.
  endAllMarches(person, isWarOver = false) {
    for (const march of this.marchesOf(person)) {
      if (march.isRally && march.state !== MarchState.returning && !isWarOver)
        refundAndMailRallyMembers(this, march);
      if (march.state !== MarchState.returning) this.recall(march);
      if (this.findMarch(march._id)) this.endMarch(march);
    }
  }

  // --- pushes

  pushMarchWithTasksAndAlarms(march) {
    this.land.upsertMarch(march);
    for (const one of [march, ...(this.orders.get(march).members || [])]) updateMarchTask(this, one);
    pushAlarmCountsToTargetOwner(this.land, march);
  }
  // Updates the list of battles for members of the alliance who have it open.
  notifyAllianceOfRallyChange(march) {
    for (const one of this.land.world.allianceOf(march)?.members || [])
      if (!one.isNeighbour) one.push('/alliance/rally/update', { rallyMoId: march._id });
  }
  // Updates the owner's name, portrait and flag on his marches and on the fields where they gather.
  updateOwnerOnMarches(person) {
    const { allianceId } = person;
    const kingdom = this.land.world.personSummary(person);
    const look = ({ name, faceCode, alliance }) => [name, faceCode, alliance];
    for (const march of this.marchesOf(person)) {
      if (!isDeepStrictEqual(look(march.kingdom), look(kingdom)))
        this.land.upsertMarch(Object.assign(march, { allianceId, kingdom }));
      const field = this.land.object(this.targetOf(march)._id);
      if (field?.occupied?.moId === march._id)
        this.land.upsert({ ...field, occupied: { ...field.occupied, ...this.land.ownerRecord(person) } });
    }
    emit('marchesChanged', this.land); // battles may belong to another alliance now
  }
}

on({
  initLand(land) {
    land.marchControl = new MarchControl(land);
  },
  castleChanged: (person, { marchControl }) => marchControl.updateOwnerOnMarches(person),
  marchTargets: ({ marchControl }) => [...marchControl.orders.values()].map(({ target }) => target),
});

registerTimers({
  endMarchStage(marchControl, march, stageNumber) {
    if (marchControl.orderOf(march)?.turn === stageNumber) marchControl.endStage(march);
  },
});

registerClass(MarchControl);

module.exports = { MarchControl, stageActions };
