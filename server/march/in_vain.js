'use strict';
// Armies that went out for nothing. Their lords read why, and get back what they had paid: `points` of action, those
// of their `dragons`, and things that gave `speed`, as [code, amount].
const actionPoints = require('../profile/action_points');
const { MarchType, MarchState, FoCode } = require('../content/codes');
const battleReports = require('./battle_reports');

const GONE = ['march_too_late'];

// Gives back the points, once, when it came to nothing.
function refund(order) {
  const { points = 0, dragons = 0 } = order.paid || {};
  order.paid = undefined;
  if (points) actionPoints.changePoints(order.person, points);
  if (dragons) actionPoints.changeDragonPoints(order.person, dragons);
}
// When others have spoilt his way, a lord also gets back what he gave for its speed. Returns what his letter
// tells of that.
function repay(order) {
  const { person, paid: { points = 0, speed = [] } = {} } = order;
  refund(order);
  for (const [code, amount] of speed) person.give(code, amount);
  return { points, speed };
}

// The text that says what keeps the troops from what they came for, and the lord who did it
function hindrance(marshal, march) {
  const { person, target, foe } = marshal.order(march);
  const { id, name, shield } = target.occupied || {};
  const stands = marshal.stands(march);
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
// They have found nothing to do. So it is for all who march with them, or are to.
function consoleAll(marshal, march) {
  const { target } = marshal.order(march);
  const reason = hindrance(marshal, march);
  for (const order of marshal.members(march).map(one => marshal.order(one)))
    battleReports.cameTooLate(order.person, target, reason, repay(order));
}

// These troops come home before their time. Their lord reads why, and whose doing it was.
function explain(marshal, march, reason, { name } = {}) {
  const order = marshal.order(march);
  battleReports.cameHome(order.person, order.target, [reason, name], repay(order));
}
// His friends needn't wait for the leader of a rally any more.
function explainCancel(marshal, rally) {
  const { person } = marshal.order(rally);
  for (const one of marshal.members(rally).slice(1)) explain(marshal, one, 'march_home_cancelled', person);
}
// Who has left his alliance can't march with his friends, nor they for him.
function explainParting(marshal, march, who) {
  for (const one of marshal.members(march))
    marshal.order(one).person === who
      ? explain(marshal, one, 'march_home_left')
      : explain(marshal, one, 'march_home_parted', who);
}
// A lord reads that the war has ended before his armies did anything: one letter for all of them. That comes
// before anybody goes home, since friends who march together do.
function explainEnd(marshal, person) {
  const isUnderWay = march => {
    const { state, marchType } = marshal.order(march).rally || march;
    const waits = state === MarchState.working && marchType === MarchType.battle; // before a site's walls
    return [MarchState.march, MarchState.rally].includes(state) || waits;
  };
  const orders = marshal
    .of(person)
    .filter(isUnderWay)
    .map(march => marshal.order(march));
  if (!orders.length) return;
  const back = orders.map(repay);
  battleReports.cameHome(person, orders[0].target, ['march_home_over'], {
    points: back.reduce((sum, { points }) => sum + points, 0),
    speed: back.flatMap(({ speed }) => speed),
  });
}

module.exports = { refund, repay, consoleAll, explain, explainCancel, explainParting, explainEnd };
