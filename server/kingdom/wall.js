'use strict';
// The city wall: durability, fire and repair.
const { registerTimers } = require('../services/timers');
const { AbilityCode, FireType } = require('../content/codes');
const { refuse } = require('../services/refuse');

const BURNS = { [FireType.small_fire]: 1200, [FireType.big_fire]: 1800 }; // seconds
const REPAIR_PAUSE = 1800;
const [REPAIRED, BREACH] = [0.2, 0.05]; // parts of the full durability: for each repair, and for each lost fight

const secondsSince = (game, since) => Math.max(0, Math.floor((game.now() - Date.parse(since)) / 1000));

// Computes the damage of a fire since the last call, and ends the fire when its time is up. Returns the wall's record.
function updateAndGetWall(kingdom, game) {
  const maxDurability = Math.floor(kingdom.boosted([AbilityCode.wall_durability], 0));
  const now = game.isoNow();
  const wall = (kingdom.wall ||= {
    durability: maxDurability,
    maxDurability,
    lastRepairDate: new Date(game.now() - REPAIR_PAUSE * 1000).toISOString(),
    lastFireDate: now,
    lastCheckDate: now,
    fireType: FireType.none,
  });
  const burnt = Math.min(
    secondsSince(game, wall.lastCheckDate),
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
  wall.maxDurability = maxDurability; // when it changes, the damage stays the same in proportion
  wall.lastCheckDate = now;
  if (wall.fireType && secondsSince(game, wall.lastFireDate) >= (BURNS[wall.fireType] || 0))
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

function setOnFire(kingdom, game) {
  updateAndGetWall(kingdom, game);
  Object.assign(kingdom.wall, { fireType: FireType.small_fire, lastFireDate: game.isoNow() });
  pushWallAndCastle(kingdom);
  game.schedule(game.now() + BURNS[FireType.small_fire] * 1000 + 1000, 'pushWallAndCastle', kingdom);
}
// Pushes the wall to its owner, and the castle to all who see it on the map.
function pushWallAndCastle(kingdom) {
  kingdom.push('/wall/update', { wall: updateAndGetWall(kingdom, kingdom.game) });
  kingdom.world.refreshCastle(kingdom);
}
registerTimers({ pushWallAndCastle });

// Returns the durability before and after.
function damageWallAndGetChange(
  kingdom,
  damage = updateAndGetWall(kingdom, kingdom.game).maxDurability * BREACH,
) {
  const { durability } = updateAndGetWall(kingdom, kingdom.game);
  kingdom.wall.durability = Math.max(0, Math.round(durability - damage));
  return [durability, kingdom.wall.durability];
}

// The factor that the wall adds to the defenders' strength
function defenceBonus(kingdom) {
  const { atkBuf, defBuf } = updateAndGetWall(kingdom, kingdom.game);
  return atkBuf + defBuf;
}

module.exports = {
  REPAIR_PAUSE,
  REPAIRED,
  BREACH,
  updateAndGetWall,
  damageWallAndGetChange,
  defenceBonus,
  setOnFire,

  '/kingdom/wall/info': ({ kingdom, game }) => ({ wall: updateAndGetWall(kingdom, game) }),

  '/kingdom/wall/repair'({ kingdom, game }) {
    const { maxDurability } = updateAndGetWall(kingdom, game);
    if (secondsSince(game, kingdom.wall.lastRepairDate) < REPAIR_PAUSE) throw refuse('wall_repair_time');
    kingdom.wall.durability = Math.min(
      maxDurability,
      kingdom.wall.durability + Math.ceil(maxDurability * REPAIRED),
    );
    kingdom.wall.lastRepairDate = game.isoNow();
    return { wall: updateAndGetWall(kingdom, game) };
  },

  '/kingdom/wall/extinguish'({ kingdom, game }) {
    const wall = updateAndGetWall(kingdom, game);
    if (wall.fireType < FireType.small_fire) throw refuse('no_fire');
    kingdom.spend(wall.costForExtinguish);
    kingdom.wall.fireType = FireType.none;
    const calm = updateAndGetWall(kingdom, game);
    kingdom.world.refreshCastle(kingdom);
    kingdom.push('/wall/update', { wall: calm });
    return { wall: calm };
  },
};
