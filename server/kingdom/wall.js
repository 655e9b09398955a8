'use strict';
// The wall, which fire eats and masons mend.
const { registerTimers } = require('../services/timers');
const { AbilityCode, FireType } = require('../content/codes');
const { refuse } = require('../services/refuse');

const BURNS = { [FireType.small_fire]: 1200, [FireType.big_fire]: 1800 }; // seconds
const REPAIR_PAUSE = 1800;
const [REPAIRED, BREACH] = [0.2, 0.05]; // of the whole, each time

const seconds = (game, since) => Math.max(0, Math.floor((game.now() - Date.parse(since)) / 1000));

// The wall as it is now. A fire whose time is over goes out here.
function look(kingdom, game) {
  const maxDurability = Math.floor(kingdom.boosted([AbilityCode.wall_durability], 0));
  const now = game.date();
  const wall = (kingdom.wall ||= {
    durability: maxDurability,
    maxDurability,
    lastRepairDate: new Date(game.now() - REPAIR_PAUSE * 1000).toISOString(),
    lastFireDate: now,
    lastCheckDate: now,
    fireType: FireType.none,
  });
  const burnt = Math.min(
    seconds(game, wall.lastCheckDate),
    Math.max(
      0,
      (BURNS[wall.fireType] || 0) - (Date.parse(wall.lastCheckDate) - Date.parse(wall.lastFireDate)) / 1000,
    ),
  );
  wall.durability = Math.max(
    0,
    Math.min(
      maxDurability,
      Math.round((wall.durability - burnt) * (maxDurability / (wall.maxDurability || maxDurability))),
    ),
  );
  wall.maxDurability = maxDurability; // higher than before, it is as whole as it was
  wall.lastCheckDate = now;
  if (wall.fireType && seconds(game, wall.lastFireDate) >= (BURNS[wall.fireType] || 0))
    wall.fireType = FireType.none;
  const share = maxDurability ? wall.durability / maxDurability : 0;
  return {
    ...wall,
    atkBuf: kingdom.boosted([AbilityCode.wall_attack_buff], 0) * share,
    defBuf: kingdom.boosted([AbilityCode.wall_defense_buff], 0) * share,
    costForExtinguish: 50,
    dmgByFire: 1,
    fireTime: BURNS[wall.fireType] || 0,
  };
}

// Enemies got in.
function catchFire(kingdom, game) {
  look(kingdom, game);
  Object.assign(kingdom.wall, { fireType: FireType.small_fire, lastFireDate: game.date() });
  updateWall(kingdom);
  game.schedule(game.now() + BURNS[FireType.small_fire] * 1000 + 1000, 'updateWall', kingdom);
}
// Puts out a fire whose time is over, and shows the wall to its lord and to whoever sees his castle.
function updateWall(kingdom) {
  kingdom.push('/wall/update', { wall: look(kingdom, kingdom.game) });
  kingdom.world.refreshCastle(kingdom);
}
registerTimers({ updateWall });

// Attackers who win damage the wall. Returns its state before and after.
function breach(kingdom, damage = look(kingdom, kingdom.game).maxDurability * BREACH) {
  const { durability } = look(kingdom, kingdom.game);
  kingdom.wall.durability = Math.max(0, Math.round(durability - damage));
  return [durability, kingdom.wall.durability];
}

// How much it helps whoever fights behind it
function shelter(kingdom) {
  const { atkBuf, defBuf } = look(kingdom, kingdom.game);
  return atkBuf + defBuf;
}

module.exports = {
  REPAIR_PAUSE,
  REPAIRED,
  BREACH,
  look,
  breach,
  shelter,
  catchFire,

  '/kingdom/wall/info': ({ kingdom, game }) => ({ wall: look(kingdom, game) }),

  '/kingdom/wall/repair'({ kingdom, game }) {
    const { maxDurability } = look(kingdom, game);
    if (seconds(game, kingdom.wall.lastRepairDate) < REPAIR_PAUSE) throw refuse('wall_repair_time');
    kingdom.wall.durability = Math.min(
      maxDurability,
      kingdom.wall.durability + Math.ceil(maxDurability * REPAIRED),
    );
    kingdom.wall.lastRepairDate = game.date();
    return { wall: look(kingdom, game) };
  },

  '/kingdom/wall/extinguish'({ kingdom, game }) {
    const wall = look(kingdom, game);
    if (wall.fireType < FireType.small_fire) throw refuse('no_fire');
    kingdom.spend(wall.costForExtinguish);
    kingdom.wall.fireType = FireType.none;
    const calm = look(kingdom, game);
    kingdom.world.refreshCastle(kingdom);
    kingdom.push('/wall/update', { wall: calm });
    return { wall: calm };
  },
};
