'use strict';
// Sends neighbours to players who are online: to attack, scout or support them.
const { registerTimers } = require('../services/timers');
const { MarchType } = require('../content/codes');
const { catchUpWeeklyGrowth, growAround } = require('../state/neighbour_growth');
const { on, emit } = require('../state/events');
const { twoFriendsOf } = require('../social/neighbour_chat');
const { allTroops, troopsOfSize } = require('../state/neighbour_troops');
const { incomingMarches } = require('./alarms');
const { strengthOf, troopsOfStrength } = require('./armies');
const { rotateNeighbourShields } = require('./peace_shield');
const { supportLimitAndCount } = require('./setting_out');
const { MINUTE } = require('../services/durations');
const { distance } = require('../state/land');

const REACH = 100; // cells; in common worlds, neighbours from farther away would arrive after the end

const randomBelow = sides => Math.floor(Math.random() * sides);

// Returns the march, or null if no neighbour can come. Attackers are about as strong as the player if possible.
function sendVisitor(player, marchType) {
  const { marchControl } = player.land;
  const target = marchControl.land.object(`fo-${player._id}`);
  const friend = marchType === MarchType.support;
  const strength = (strengthOf(player, player.troopsAtHome()) * (50 + marchControl.roll(70))) / 100;
  const isStrongEnough = one => marchType !== MarchType.battle || strengthOf(one, allTroops(one)) > strength;
  const isAlly = one => Boolean(one.allianceId) && one.allianceId === player.allianceId;
  const isOnPlayersSideAtWar = one => Boolean(player.bf.status) && one.worldId === player.worldId;
  const isFoe = one => !isAlly(one) && !isOnPlayersSideAtWar(one) && !twoFriendsOf(player).includes(one);
  const free = marchControl.land.world
    .neighboursWithCastleHere()
    .filter(one =>
      friend
        ? isAlly(one) && marchControl.isUnshieldedNeighbourHere(one)
        : isFoe(one) && marchControl.isIdleNeighbour(one),
    );
  const [room, there] = friend ? supportLimitAndCount(player, target) : [];
  const distanceFromPlayer = ({ loc }) => distance(loc, player.loc);
  const around = free.filter(one => distanceFromPlayer(one) < REACH);
  const able = around.length ? around : free;
  const near = (able.some(isStrongEnough) ? able.filter(isStrongEnough) : able)
    .sort((a, b) => distanceFromPlayer(a) - distanceFromPlayer(b))
    .slice(0, 8);
  if (!near.length || there >= room) return null;
  const visitor = near[marchControl.roll(near.length)];
  const troops =
    marchType === MarchType.spy
      ? []
      : friend
        ? troopsOfSize(visitor, room - there)
        : troopsOfStrength(visitor, strength);
  return marchControl.sendMarch(visitor, { marchType, target, troops, work: 1800 });
}

function scheduleVisitor(player) {
  const { game } = player;
  game.schedule(game.now() + (8 + randomBelow(8)) * MINUTE, 'repeatWorldUpdateAndVisit', player);
}

function startVisitorTimer(kingdom) {
  if (!kingdom.hasVisitorTimer) scheduleVisitor(kingdom);
  kingdom.hasVisitorTimer = true;
}

on({ gameOpened: startVisitorTimer });
registerTimers({
  repeatWorldUpdateAndVisit(player) {
    const { game } = player;
    scheduleVisitor(player); // first, so that an error below doesn't stop the series
    if (game.isOnlineAndActive(player)) {
      growAround(player);
      emit('stillOnline', player);
    }
    rotateNeighbourShields(player.world);
    catchUpWeeklyGrowth(player.world);
    if (
      game.isOnlineAndActive(player) &&
      !game.isQuiet &&
      !player.land.hasActiveShield(player) &&
      !incomingMarches(player).length
    )
      sendVisitor(
        player,
        player.level < 4
          ? MarchType.spy
          : [MarchType.battle, MarchType.spy, MarchType.support][randomBelow(3)],
      );
  },
});

module.exports = { sendVisitor };
