'use strict';
// The growth of neighbours. Half of them grow with the players near them, each at his own pace, so that players have
// equal opponents; the others stay weak for later players. Strong ones also change each week, so that rankings change.
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { distance } = require('./land');
const { powerOf } = require('./map_codes');
const { powerOfLevel } = require('./neighbours');

const NEAR = 40; // neighbours nearest to a castle, who grow with its player
const STEP = 1.1; // maximal factor of one step
const [SLOWEST, PACES] = [0.6, 11]; // paces are 0.6, 0.65, ... 1.1 times the player's values
const HIGHEST = 30;
const [GREAT, WEEK, SEASON] = [15, 7, 42];

function growthPaceOf(neighbour) {
  const roll = dice(numberIn(neighbour) * 31);
  return roll(2) ? SLOWEST + roll(PACES) / 20 : 0;
}

// Moves a neighbour's values towards the player's values times his pace. Returns whether his castle has a new level.
function growOneStep(neighbour, { level: playerLevel, power: playerPower, army: playerArmy }, maxFactor) {
  const pace = growthPaceOf(neighbour);
  // Uses at least 1, since 0 would never grow, and 0 * Infinity is NaN.
  const grownValue = (own, theirs) =>
    Math.max(own, Math.round(Math.min(Math.max(1, own) * maxFactor, theirs * pace)));
  if (!pace) return false;
  const before = neighbour.level;
  neighbour.power = grownValue(neighbour.power, playerPower);
  neighbour.army = grownValue(neighbour.army, playerArmy);
  neighbour.level = Math.max(before, Math.min(before + 1, HIGHEST, playerLevel + Math.round(4 * pace - 4)));
  neighbour.kill = Math.round(neighbour.kill * (neighbour.level / before) ** 2);
  neighbour.gathered = Math.max(neighbour.gathered, 3 * neighbour.power);
  neighbour.lord.level = Math.min(50, 2 * neighbour.level);
  return neighbour.level > before;
}

// Changes a strong neighbour's power randomly, and sometimes his level. `mood` decides for 42 days whether he fights or
// gathers more. Returns whether his castle has a new level.
function simulateWeek(neighbour, day) {
  const roll = dice(numberIn(neighbour) * 7919 + day * 104729);
  const mood = dice(numberIn(neighbour) * 7919 + Math.floor(day / SEASON))(10) ** 2 / 100;
  const before = neighbour.level;
  if (roll(25) < HIGHEST - before) neighbour.level++;
  const power = Math.round(neighbour.power + (powerOfLevel(neighbour.level, roll(60)) - neighbour.power) / 4);
  Object.assign(neighbour, { power, army: (neighbour.army * power) / neighbour.power });
  neighbour.kill += Math.round(neighbour.level ** 2 * roll(400) * mood);
  neighbour.gathered += Math.round(power * roll(5) * (1 - mood));
  neighbour.lord.level = Math.min(50, 2 * neighbour.level);
  return neighbour.level > before;
}
// Each strong neighbour has his turn on one day of the week.
function catchUpWeeklyGrowth(world) {
  const today = world.game.dayNumber();
  for (world.lived ??= today; world.lived < today; world.lived++)
    for (const one of world.neighboursWithCastleHere())
      if (one.level >= GREAT && (numberIn(one) + world.lived) % WEEK === 0 && simulateWeek(one, world.lived))
        world.refreshCastle(one);
}

// One step for these neighbours; a `step` of Infinity brings them to their final values at once.
function growTowards(neighbours, player, step = STEP) {
  const figures = { level: player.level, power: player.power, army: powerOf(player.troopList()) };
  for (const one of neighbours)
    if (growOneStep(one, figures, step)) player.game.world(one.worldId).refreshCastle(one);
}

// One step for the neighbours nearest to a player
function growAround(player) {
  const { land } = player;
  const distanceFromPlayer = ({ loc }) => distance(loc, player.loc);
  const near = land.world
    .neighboursWithCastleHere()
    .sort((a, b) => distanceFromPlayer(a) - distanceFromPlayer(b));
  growTowards(near.slice(0, NEAR), player);
}

module.exports = { growTowards, growAround, catchUpWeeklyGrowth };
