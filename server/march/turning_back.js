'use strict';
// Armies turn round, or go elsewhere, when friends and enemies are no longer what they were, or no longer where
// they were. Their lords read why.
const { on } = require('../state/events');
const { isAllianceResource } = require('../state/map_codes');
const { MarchState, MarchType, FoCode } = require('../content/codes');
const { warn } = require('./alarms');
const { wayTime } = require('./armies');
const battleReports = require('./battle_reports');
const { consoleAll, explainParting, repay } = require('./in_vain');
const { holderOf, isFriendly } = require('./targets');
const { distance } = require('../state/land');

// The marches that can be called back. Monsters obey nobody, and don't count.
const out = marshal =>
  [...marshal.land.marches.values()].filter(
    march => marshal.order(march) && march.state !== MarchState.returning,
  );

// Friends who stand by a lord move with his castle, and have another way home. Whoever marches on the old
// place alarms him no more, and nobody gathers for it any longer.
function moveAlong(marshal, castle) {
  const helps = march => march.state === MarchState.working && marshal.target(march) === castle;
  for (const march of out(marshal).filter(helps)) {
    const order = marshal.orders.get(march);
    const cells = distance(march.fromLoc, castle.loc);
    order.way = wayTime(marshal.led(march), march.troops, cells, march.marchType, castle);
    Object.assign(march, { toLoc: castle.loc, distance: cells });
    marshal.tell(march);
  }
  callOff(marshal, castle);
  warn(marshal.land.world.person(castle.occupied.id));
}

// When somebody leaves an alliance, his troops stop helping its members, and theirs stop helping him.
function withdraw(marshal, person, { _id }) {
  const parts = (one, other) => one === person && other.allianceId === _id;
  for (const march of out(marshal)) {
    const { person: lord, target, rally } = marshal.order(march);
    const host = holderOf(marshal.land, target);
    const helps =
      [MarchType.support, MarchType.rally_join].includes(march.marchType) &&
      rally?.state !== MarchState.returning;
    if (
      (helps && (parts(lord, host) || parts(host, lord))) ||
      (lord === person && isAllianceResource(target))
    ) {
      if (march.marchType !== MarchType.gather || march.state === MarchState.march)
        explainParting(marshal, march, person);
      marshal.recall(march);
    }
  }
  for (const march of marshal
    .of(person)
    .filter(({ isRally, state }) => isRally && state !== MarchState.returning)) {
    explainParting(marshal, march, person);
    marshal.recall(march);
  }
}

// A castle has left this world: friends who stood there, or were on their way, go home.
function disperse(marshal, castle) {
  for (const march of out(marshal))
    if (march.marchType === MarchType.support && marshal.target(march) === castle)
      marshal.recall(march, 'march_too_late_moved', castle.occupied);
}

// Armies turn round when their target has become a friend, and their lords read why. When their own side has
// got the shrine that they march on, they help to hold it.
function makePeace(marshal) {
  for (const march of out(marshal)) {
    const { rally, target } = marshal.order(march);
    if (
      [MarchType.battle, MarchType.spy].includes(march.marchType) &&
      !rally &&
      !marshal.land.siege(target) &&
      isFriendly(marshal, march) &&
      [MarchState.rally, MarchState.march].includes(march.state)
    ) {
      consoleAll(marshal, march);
      marshal.recall(march);
    }
  }
}

// What friends gather against isn't there any more. They read that nobody will march.
function callOff(marshal, target) {
  for (const rally of out(marshal))
    if (rally.state === MarchState.rally && marshal.target(rally) === target) {
      for (const order of marshal.members(rally).map(one => marshal.order(one)))
        battleReports.calledOff(order.person, target, repay(order));
      marshal.recall(rally);
    }
}

on({
  allianceJoined(person, world) {
    const land = world.loadedLandOf(person);
    if (land) makePeace(land.marshal);
  },
  allianceLeaving(person, alliance, world) {
    const land = world.loadedLandOf(person);
    if (land) withdraw(land.marshal, person, alliance);
  },
  castleMoved: (castle, { marshal }) => moveAlong(marshal, castle),
  objectRemoving(object, { marshal }) {
    if (object.code === FoCode.kingdom) disperse(marshal, object);
    callOff(marshal, object);
  },
});
