'use strict';
// Recalls or redirects marches when castles move or alliances change.
const { on } = require('../state/events');
const { isAllianceResource } = require('../state/map_codes');
const { MarchState, MarchType, FoCode } = require('../content/codes');
const { pushAlarmCounts } = require('./alarms');
const { travelTime } = require('./armies');
const battleReports = require('./battle_reports');
const {
  refundAndReportFailure,
  refundAndMailRecalledMembers,
  refundMarchAndGetAmounts,
} = require('./failed_marches');
const { ownerOrAllianceOf, isTargetFriendly } = require('./targets');
const { distance } = require('../state/land');

// Leaves out monsters, which have no order.
const allRecallableMarches = marchControl =>
  [...marchControl.land.marches.values()].filter(
    march => marchControl.orderOf(march) && march.state !== MarchState.returning,
  );

// Supporting troops move along with a castle and get a new way home.
function moveSupportAlongWithCastle(marchControl, castle) {
  const isStationedAtCastle = march =>
    march.state === MarchState.working && marchControl.targetOf(march) === castle;
  for (const march of allRecallableMarches(marchControl).filter(isStationedAtCastle)) {
    const order = marchControl.orders.get(march);
    const cells = distance(march.fromLoc, castle.loc);
    order.way = travelTime(marchControl.ownerWithDragon(march), march.troops, cells, march.marchType, castle);
    Object.assign(march, { toLoc: castle.loc, distance: cells });
    marchControl.pushMarchWithTasksAndAlarms(march);
  }
}

// When somebody leaves an alliance, he and its members recall the troops with which they support each other.
function refundAndRecallMutualHelpAndRallies(leaver, { _id: allianceId }, world) {
  const land = world.castleLandIfLoaded(leaver);
  if (!land) return;
  const { marchControl } = land;
  const isLeaverAndMember = (one, other) => one === leaver && other.allianceId === allianceId;
  for (const march of allRecallableMarches(marchControl)) {
    const { person: lord, target, rally } = marchControl.orderOf(march);
    const host = ownerOrAllianceOf(marchControl.land, target);
    const helps =
      [MarchType.support, MarchType.rally_join].includes(march.marchType) &&
      rally?.state !== MarchState.returning;
    if (
      (helps && (isLeaverAndMember(lord, host) || isLeaverAndMember(host, lord))) ||
      (lord === leaver && isAllianceResource(target))
    ) {
      if (march.marchType !== MarchType.gather || march.state === MarchState.march)
        refundAndMailRecalledMembers(marchControl, march, leaver);
      marchControl.recall(march);
    }
  }
  for (const march of marchControl
    .marchesOf(leaver)
    .filter(({ isRally, state }) => isRally && state !== MarchState.returning)) {
    refundAndMailRecalledMembers(marchControl, march, leaver);
    marchControl.recall(march);
  }
}

// Supporting troops return when the castle has left this world.
function recallSupport(marchControl, castle) {
  for (const march of allRecallableMarches(marchControl))
    if (march.marchType === MarchType.support && marchControl.targetOf(march) === castle)
      marchControl.recall(march, 'march_too_late_moved', castle.occupied);
}

// Recalls attackers and scouts whose target belongs to their own side now. Attackers of a shrine continue, and help to
// defend it.
function refundAndRecallAttacksOnFriends(marchControl) {
  for (const march of allRecallableMarches(marchControl)) {
    const { rally, target } = marchControl.orderOf(march);
    if (
      [MarchType.battle, MarchType.spy].includes(march.marchType) &&
      !rally &&
      !marchControl.land.siegeOf(target) &&
      isTargetFriendly(marchControl, march) &&
      [MarchState.rally, MarchState.march].includes(march.state)
    ) {
      refundAndReportFailure(marchControl, march);
      marchControl.recall(march);
    }
  }
}

function refundAndCancelRalliesAgainst(marchControl, target) {
  for (const rally of allRecallableMarches(marchControl))
    if (rally.state === MarchState.rally && marchControl.targetOf(rally) === target) {
      for (const order of marchControl.rallyMarches(rally).map(one => marchControl.orderOf(one)))
        battleReports.mailRallyCancelled(order.person, target, refundMarchAndGetAmounts(order));
      marchControl.recall(rally);
    }
}

function moveSupportAndCancelRalliesAgainst(castle, { marchControl, world }) {
  moveSupportAlongWithCastle(marchControl, castle);
  refundAndCancelRalliesAgainst(marchControl, castle);
  pushAlarmCounts(world.findPersonInAnyWorld(castle.occupied.id));
}

on({
  allianceJoined(person, world) {
    const land = world.castleLandIfLoaded(person);
    if (land) refundAndRecallAttacksOnFriends(land.marchControl);
  },
  allianceLeaving: refundAndRecallMutualHelpAndRallies,
  castleMoved: moveSupportAndCancelRalliesAgainst,
  objectRemoving(object, { marchControl }) {
    if (object.code === FoCode.kingdom) recallSupport(marchControl, object);
    refundAndCancelRalliesAgainst(marchControl, object);
  },
});
