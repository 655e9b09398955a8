'use strict';
// Neighbours grow with the players among whom they live, so that everybody always has his equals near him.
// Each has a pace of his own: some keep up, some fall behind, and half of them stay as they are, for those
// who come later.
const dice = require('./dice');
const { powerOf } = require('./reports');

const NEAR = 40; // neighbours around a castle
const STEP = 1.1; // at once
const [SLOWEST, PACES] = [0.6, 11]; // 0.6, 0.65, ... 1.1 of what the player has
const HIGHEST = 30;

const numberOf = ({ _id }) => Number(_id.replace(/\D/g, ''));
function paceOf(neighbour) {
  const roll = dice(numberOf(neighbour) * 31);
  return roll(2) ? SLOWEST + roll(PACES) / 20 : 0;
}

// The neighbour comes closer to what his pace makes of the player's power. Returns whether others see it.
function follow(neighbour, { level, power }, army, step = STEP) {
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

// Those who live around a player take a step.
function keepPace(player) {
  const { land } = player;
  const far = ({ loc }) => land.marshal.distance(loc, player.loc);
  const near = land.world
    .dwellers()
    .sort((a, b) => far(a) - far(b))
    .slice(0, NEAR);
  const [known, army] = [{ level: player.level, power: player.power }, powerOf(player.troopList())];
  for (const one of near) if (follow(one, known, army)) land.world.refresh(one);
}

module.exports = { keepPace, follow };
