'use strict';
// Neighbours who come to a player: to fight, to look around or to help.
const { registerTimers } = require('../services/timers');
const { MarchType } = require('../content/codes');
const { growDaily, growAround } = require('../state/neighbour_growth');
const { on, emit } = require('../state/events');
const { friendsOf } = require('../social/neighbour_chat');
const { allTroops, troopsOfSize } = require('../state/neighbour_troops');
const { comers } = require('./alarms');
const { might, rival } = require('./armies');
const { takeTurns } = require('./peace_shield');
const { roomAt } = require('./setting_out');
const { MINUTE } = require('../services/durations');
const { distance } = require('../state/land');

const REACH = 100; // cells: from farther away, at war, they would come when it is over

const chance = sides => Math.floor(Math.random() * sides);

// Sends a neighbour to a player: a scout, a friend, or an enemy about as strong as he, if one lives here. Friends
// come though their own wars keep them busy.
function visit(player, marchType) {
  const { marshal } = player.land;
  const target = marshal.land.object(`fo-${player._id}`);
  const friend = marchType === MarchType.support;
  const strength = (might(player, player.troopsAtHome()) * (50 + marshal.roll(70))) / 100;
  const dares = one => marchType !== MarchType.battle || might(one, allTroops(one)) > strength;
  const isAlly = one => Boolean(one.allianceId) && one.allianceId === player.allianceId;
  const isComrade = one => Boolean(player.bf.status) && one.worldId === player.worldId; // at war
  const isFoe = one => !isAlly(one) && !isComrade(one) && !friendsOf(player).includes(one);
  const free = marshal.land.world
    .neighboursAtHome()
    .filter(one => (friend ? isAlly(one) && marshal.canMarch(one) : isFoe(one) && marshal.isFree(one)));
  const [room, there] = friend ? roomAt(player, target) : [];
  const way = ({ loc }) => distance(loc, player.loc);
  const around = free.filter(one => way(one) < REACH);
  const able = around.length ? around : free;
  const near = (able.some(dares) ? able.filter(dares) : able).sort((a, b) => way(a) - way(b)).slice(0, 8);
  if (!near.length || there >= room) return null;
  const visitor = near[marshal.roll(near.length)];
  const troops =
    marchType === MarchType.spy
      ? []
      : friend
        ? troopsOfSize(visitor, room - there)
        : rival(visitor, strength);
  return marshal.send(visitor, { marchType, target, troops, work: 1800 });
}

// Now and then somebody comes to a player who is there. New kingdoms see only scouts.
function expectVisitors(player) {
  const { game } = player;
  game.schedule(game.now() + (8 + chance(8)) * MINUTE, 'visitorComes', player);
}

on({
  gameOpened(kingdom) {
    if (!kingdom.expecting) expectVisitors(kingdom);
    kingdom.expecting = true;
  },
});
registerTimers({
  visitorComes(player) {
    const { game } = player;
    expectVisitors(player); // also when this one stumbles
    if (game.isActive(player)) {
      growAround(player);
      emit('stillOnline', player); // wars rest while he does
    }
    takeTurns(player.world);
    growDaily(player.world);
    if (game.isActive(player) && !game.isQuiet && !player.land.isAtPeace(player) && !comers(player).length)
      visit(
        player,
        player.level < 4 ? MarchType.spy : [MarchType.battle, MarchType.spy, MarchType.support][chance(3)],
      );
  },
});

module.exports = { visit };
