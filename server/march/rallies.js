'use strict';
// Rallies: members of an alliance gather at their leader's castle and march together.
const battleReports = require('./battle_reports');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState, AbilityCode } = require('../content/codes');
const { allTroops, troopShare } = require('../state/neighbour_troops');
const { boosted, travelTime } = require('./armies');
const { refundMarchAndGetAmounts } = require('./failed_marches');
const { stageActions } = require('./march_control');
const { newMarch } = require('../state/march');
const { DAY } = require('../services/durations');

// `minutes`: time for others to join; `silent`: players get no push about the new rally
function startRally(marchControl, leader, { target, minutes, message = '', most, paid, silent, ...more }) {
  const { land } = marchControl;
  const rally = newMarch(land, leader, target, { isRally: true, ...more });
  marchControl.registerOrder(rally, {
    person: leader,
    target,
    members: [],
    coming: [],
    message,
    most,
    paid,
    way: 0,
  });
  marchControl.startStage(rally, MarchState.rally, minutes * 60, 'setOut');
  for (const one of land.world.allianceOf(leader)?.members || [])
    if (!silent && !one.isNeighbour && one !== leader && one.land === land)
      one.push('/alliance/rally/new', target); // only to those who are on the same map
  return rally;
}

// Up to three neighbours of the alliance join. A player gets the strongest, even if they have other marches.
function sendNeighboursToRally(marchControl, rally) {
  const { person, most } = marchControl.orderOf(rally);
  const canJoinRally = one =>
    person.isNeighbour ? marchControl.isIdleNeighbour(one) : marchControl.isUnshieldedNeighbourHere(one);
  const friends = marchControl.land.world
    .allianceOf(person)
    .members.filter(one => one !== person && canJoinRally(one));
  if (!person.isNeighbour) friends.sort((a, b) => b.level - a.level);
  const room = (most - marchControl.rallyTroopCount(rally)) / 4;
  for (const friend of friends.slice(0, 3)) {
    const troops = troopShare(friend, Math.min(0.5, room / countTroops(allTroops(friend))));
    sendToRally(marchControl, friend, rally, { troops, done: marchControl.roll(80) / 100 });
  }
}

function sendToRally(marchControl, person, rally, order) {
  const leader = marchControl.orderOf(rally);
  const target = marchControl.land.object(`fo-${leader.person._id}`);
  const march = marchControl.sendMarch(person, { marchType: MarchType.rally_join, target, ...order });
  marchControl.orderOf(march).rally = rally;
  leader.coming.push(march);
  marchControl.pushMarchWithTasksAndAlarms(march);
  marchControl.notifyAllianceOfRallyChange(rally);
  return march;
}

function addArrivedMarchToRally(marchControl, march) {
  const { rally } = marchControl.orderOf(march);
  const leader = marchControl.orderOf(rally);
  if (rally?.state !== MarchState.rally) return marchControl.returnHome(march); // possible in games that older versions saved
  leader.coming = leader.coming.filter(other => other !== march);
  leader.members.push(march);
  const { game } = marchControl;
  const left = ((Date.parse(rally.endTime) - game.now()) / 1000) * game.fast;
  return marchControl.startStage(march, MarchState.rally_joined, left + DAY / 1000, 'goHome');
}

// The rally starts. Members who are still on their way to the leader are refunded and return.
stageActions.setOut = (marchControl, rally) => {
  const order = marchControl.orderOf(rally);
  const { person, target, members, coming } = order;
  for (const late of coming) {
    const friend = marchControl.orderOf(late);
    const reason = ['march_too_late_left', person.name];
    battleReports.mailTooLate(friend.person, friend.target, reason, refundMarchAndGetAmounts(friend));
    marchControl.recall(late);
  }
  const ways = [rally, ...members].map(one =>
    travelTime(marchControl.ownerWithDragon(one), one.troops, rally.distance, rally.marchType, target),
  );
  order.way = Math.floor(Math.max(...ways) / (1 + boosted(person, [AbilityCode.troops_spd_when_rally], 0)));
  marchControl.startStage(rally, MarchState.march, order.way, 'arrive');
};

module.exports = { startRally, sendNeighboursToRally, sendToRally, addArrivedMarchToRally };
