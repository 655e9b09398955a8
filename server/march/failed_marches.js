'use strict';
// Marches that found nothing to do or were recalled by others. A mail tells the owner the reason, and he gets back what
// `order.paid` lists: action `points`, those of `dragons`, and items that gave `speed`, as [code, amount].
const actionPoints = require('../profile/action_points');
const { MarchType, MarchState, FoCode } = require('../content/codes');
const battleReports = require('./battle_reports');

const GONE = ['march_too_late'];

// Gives back the action points, once.
function refundPoints(order) {
  const { points = 0, dragons = 0 } = order.paid || {};
  order.paid = undefined;
  if (points) actionPoints.changePoints(order.person, points);
  if (dragons) actionPoints.changeDragonPoints(order.person, dragons);
}
// Gives back the items that gave speed, too. Returns what was given back, for the mail.
function refundMarchAndGetAmounts(order) {
  const { person, paid: { points = 0, speed = [] } = {} } = order;
  refundPoints(order);
  for (const [code, amount] of speed) person.give(code, amount);
  return { points, speed };
}

// The key of the text that explains why the troops can't do what they came for, and the name to fill in
function failureTextAndName(marchControl, march) {
  const { person, target, foe } = marchControl.orderOf(march);
  const { id, name, shield } = target.occupied || {};
  const stands = marchControl.targetExists(march);
  if (march.marchType === MarchType.spy)
    return [stands && id ? 'march_too_late_scout_friend' : 'march_too_late_scout', name || foe];
  if (!stands) return target.code === FoCode.kingdom ? ['march_too_late_moved', name] : GONE;
  if (march.marchType === MarchType.support) return ['march_too_late_lost'];
  if (id === person._id) return ['march_too_late_own'];
  if (march.marchType === MarchType.gather) return ['march_too_late_taken', name];
  if (shield) return ['march_too_late_shield', name];
  if (id) return ['march_too_late_friend', name];
  return foe ? ['march_too_late_left', foe] : GONE;
}
// Refunds and mails all members of a march that found nothing to do.
function refundAndReportFailure(marchControl, march) {
  const { target } = marchControl.orderOf(march);
  const reason = failureTextAndName(marchControl, march);
  for (const order of marchControl.rallyMarches(march).map(one => marchControl.orderOf(one)))
    battleReports.mailTooLate(order.person, target, reason, refundMarchAndGetAmounts(order));
}

// Refunds and mails the owner of troops that somebody else has sent home.
function refundAndMailEarlyReturn(marchControl, march, reason, { name: recallerName } = {}) {
  const order = marchControl.orderOf(march);
  battleReports.mailEarlyReturn(
    order.person,
    order.target,
    [reason, recallerName],
    refundMarchAndGetAmounts(order),
  );
}
function refundAndMailRallyMembers(marchControl, cancelledRally) {
  const { person } = marchControl.orderOf(cancelledRally);
  for (const one of marchControl.rallyMarches(cancelledRally).slice(1))
    refundAndMailEarlyReturn(marchControl, one, 'march_home_cancelled', person);
}
// Tells all members of a march that it ends because `allianceLeaver` has left the alliance.
function refundAndMailRecalledMembers(marchControl, march, allianceLeaver) {
  for (const one of marchControl.rallyMarches(march))
    marchControl.orderOf(one).person === allianceLeaver
      ? refundAndMailEarlyReturn(marchControl, one, 'march_home_left')
      : refundAndMailEarlyReturn(marchControl, one, 'march_home_parted', allianceLeaver);
}
// Mails a player once that the war has ended before his marches did anything. Called before any march ends, since the
// end of a rally's leader changes the states of its members.
function refundAndReportWarEnd(marchControl, person) {
  const hasNotActedYet = march => {
    const { state, marchType } = marchControl.orderOf(march).rally || march;
    const waits = state === MarchState.working && marchType === MarchType.battle; // for a site to open
    return [MarchState.march, MarchState.rally].includes(state) || waits;
  };
  const orders = marchControl
    .marchesOf(person)
    .filter(hasNotActedYet)
    .map(march => marchControl.orderOf(march));
  if (!orders.length) return;
  const back = orders.map(refundMarchAndGetAmounts);
  battleReports.mailEarlyReturn(person, orders[0].target, ['march_home_over'], {
    points: back.reduce((sum, { points }) => sum + points, 0),
    speed: back.flatMap(({ speed }) => speed),
  });
}

module.exports = {
  refundPoints,
  refundMarchAndGetAmounts,
  refundAndReportFailure,
  refundAndMailEarlyReturn,
  refundAndMailRallyMembers,
  refundAndMailRecalledMembers,
  refundAndReportWarEnd,
};
