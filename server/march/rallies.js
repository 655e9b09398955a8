'use strict';
// Rallies: friends gather at their leader's castle and march together.
const battleReports = require('./battle_reports');
const { countTroops } = require('../state/map_codes');
const { MarchType, MarchState, AbilityCode } = require('../content/codes');
const { allTroops, troopShare } = require('../state/neighbour_troops');
const { boosted, wayTime } = require('./armies');
const { repay } = require('./in_vain');
const { deeds } = require('./marshal');
const { marchOf } = require('./orders');
const { DAY } = require('../services/durations');

// `minutes`: how long the leader waits; `old`: players aren't told of the rally, as they know it already
function begin(marshal, leader, { target, minutes, message = '', most, paid, old, ...more }) {
  const { land } = marshal;
  const rally = marchOf(land, leader, target, { isRally: true, ...more });
  marshal.command(rally, {
    person: leader,
    target,
    members: [],
    coming: [],
    message,
    most,
    paid,
    way: 0,
  });
  marshal.leg(rally, MarchState.rally, minutes * 60, 'setOut');
  for (const one of land.world.allianceOf(leader)?.members || [])
    if (!old && !one.isNeighbour && one !== leader && one.land === land)
      one.push('/alliance/rally/new', target); // who is at war can't come
  return rally;
}

// A few neighbours of the alliance come along; with a player the strongest, whatever else they are doing.
function invite(marshal, rally) {
  const { person, most } = marshal.order(rally);
  const comes = one => (person.isNeighbour ? marshal.isFree(one) : marshal.canMarch(one));
  const friends = marshal.land.world.allianceOf(person).members.filter(one => one !== person && comes(one));
  if (!person.isNeighbour) friends.sort((a, b) => b.level - a.level);
  const room = (most - marshal.size(rally)) / 4;
  for (const friend of friends.slice(0, 3)) {
    const troops = troopShare(friend, Math.min(0.5, room / countTroops(allTroops(friend))));
    reinforce(marshal, friend, rally, { troops, done: marshal.roll(80) / 100 });
  }
}

// Somebody's troops set out to the leader's castle.
function reinforce(marshal, person, rally, order) {
  const leader = marshal.order(rally);
  const target = marshal.land.object(`fo-${leader.person._id}`);
  const march = marshal.send(person, { marchType: MarchType.rally_join, target, ...order });
  marshal.order(march).rally = rally;
  leader.coming.push(march);
  marshal.tell(march);
  marshal.tellFriends(rally);
  return march;
}

// They have come there.
function join(marshal, march) {
  const { rally } = marshal.order(march);
  const leader = marshal.order(rally);
  if (rally?.state !== MarchState.rally) return marshal.goHome(march); // in a world that an older server kept
  leader.coming = leader.coming.filter(other => other !== march);
  leader.members.push(march);
  const { game } = marshal;
  const left = ((Date.parse(rally.endTime) - game.now()) / 1000) * game.fast;
  return marshal.leg(march, MarchState.rally_joined, left + DAY / 1000, 'goHome');
}

// Friends who are still on their way would find nobody, and turn round.
deeds.setOut = (marshal, rally) => {
  const order = marshal.order(rally);
  const { person, target, members, coming } = order;
  for (const late of coming) {
    const friend = marshal.order(late);
    const reason = ['march_too_late_left', person.name];
    battleReports.cameTooLate(friend.person, friend.target, reason, repay(friend));
    marshal.recall(late);
  }
  const ways = [rally, ...members].map(one =>
    wayTime(marshal.led(one), one.troops, rally.distance, rally.marchType, target),
  );
  order.way = Math.floor(Math.max(...ways) / (1 + boosted(person, [AbilityCode.troops_spd_when_rally], 0)));
  marshal.leg(rally, MarchState.march, order.way, 'arrive');
};

module.exports = { begin, invite, reinforce, join };
