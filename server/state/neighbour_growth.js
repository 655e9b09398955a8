'use strict';
// Neighbours grow with the players among whom they live, so that everybody always has his equals near him.
// Each has a pace of his own: some keep up, some fall behind, and half of them stay as they are, for those
// who come later.
const dice = require('../services/dice');
const { numberIn } = require('../services/ids');
const { distance } = require('./land');
const { powerOf } = require('./map_codes');

const NEAR = 40; // neighbours around a castle
const STEP = 1.1; // at once
const [SLOWEST, PACES] = [0.6, 11]; // 0.6, 0.65, ... 1.1 of what the player has
const HIGHEST = 30;

function paceOf(neighbour) {
  const roll = dice(numberIn(neighbour) * 31);
  return roll(2) ? SLOWEST + roll(PACES) / 20 : 0;
}

// The neighbour comes closer to what his pace makes of a player's figures. Returns whether others see it.
function follow(neighbour, { level, power, army }, step) {
  const pace = paceOf(neighbour);
  const reach = (own, theirs) => Math.max(own, Math.round(Math.min(own * step, theirs * pace)));
  if (!pace) return false;
  const before = neighbour.level;
  neighbour.power = reach(neighbour.power, power);
  neighbour.army = reach(neighbour.army, army);
  neighbour.level = Math.max(before, Math.min(before + 1, HIGHEST, level + Math.round(4 * pace - 4)));
  neighbour.kill = Math.round(neighbour.kill * (neighbour.level / before) ** 2);
  neighbour.lord.level = Math.min(50, 2 * neighbour.level);
  return neighbour.level > before;
}

// These neighbours take a step, or come as close as they ever will: a `step` of Infinity.
function grow(neighbours, player, step = STEP) {
  const figures = { level: player.level, power: player.power, army: powerOf(player.troopList()) };
  for (const one of neighbours) if (follow(one, figures, step)) player.game.world(one.worldId).refresh(one);
}

// So do those who live around a player while he plays.
function keepPace(player) {
  const { land } = player;
  const far = ({ loc }) => distance(loc, player.loc);
  const near = land.world.dwellers().sort((a, b) => far(a) - far(b));
  grow(near.slice(0, NEAR), player);
}

module.exports = { grow, keepPace };
