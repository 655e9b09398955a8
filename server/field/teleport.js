'use strict';
// Moving the castle on its map: to a chosen place with an item or a skill, or to a random one with another item.
const { tables, abilitiesOf } = require('../state/tables');
const { AbilityCode, ItemCode, FoCode, A_SkillCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const wander = require('./random_teleport');
const { isInTerritory } = require('./territory');

// The items for teleports of type 0 and 4. Types 1 to 3 use the skill of that level.
const STONES = { 0: ItemCode.target_teleport, 4: ItemCode.alliance_teleport };
const WIDE = 600; // cells, for the random teleport

// Takes the item or uses the skill for a teleport, or refuses if it isn't possible.
function spendTeleportItemOrSkill(kingdom, type, [, x, y]) {
  const { game } = kingdom;
  if (type in STONES) {
    if (type === 0 && kingdom.boosted([AbilityCode.ban_teleport], 0) > 0)
      throw refuse('teleport_in_banteleport');
    if (!kingdom.count(STONES[type]))
      throw refuse('insufficient_items', { insufficientItems: [{ code: STONES[type], amount: 1 }] });
    const whole = [
      [x, y],
      [x + 1, y],
      [x, y + 1],
      [x + 1, y + 1],
    ];
    if (type === 4 && !whole.every(cell => isInTerritory(kingdom, ...cell))) throw refuse('cant_move');
    return void kingdom.give(STONES[type], -1);
  }
  const own = kingdom.skills.get(A_SkillCode.teleport);
  const row =
    own &&
    own.level >= type &&
    tables.askill.find(({ code, level }) => code === A_SkillCode.teleport && level === type);
  if (!row) throw refuse('no_skill');
  if (own.next > game.now()) throw refuse('not_cooltime_skill');
  if (Math.ceil(Math.hypot(x - kingdom.loc[1], y - kingdom.loc[2])) > abilitiesOf(row)[0][2])
    throw refuse('cant_move');
  Object.assign(own, { end: game.now(), next: game.now() + (row.cooltime * 1000) / game.fast });
}

function useRandomTeleport(kingdom) {
  if (!kingdom.count(ItemCode.random_teleport))
    throw refuse('insufficient_items', {
      insufficientItems: [{ code: ItemCode.random_teleport, amount: 1 }],
    });
  const fo = wander(kingdom, WIDE);
  kingdom.give(ItemCode.random_teleport, -1);
  return { fo };
}

module.exports = {
  '/field/teleport'({ kingdom, ask }) {
    const { loc, type = 0 } = ask;
    if (!loc) return useRandomTeleport(kingdom);
    if (loc[0] !== kingdom.loc[0]) throw refuse('cant_move');
    const { land } = kingdom;
    const own = `fo-${kingdom._id}`;
    if (!land.isFree(loc[1], loc[2], FoCode.kingdom, own)) throw refuse('cant_move');
    if (kingdom.marches().length) throw refuse('teleport_in_march');
    spendTeleportItemOrSkill(kingdom, type, loc);
    kingdom.loc = loc;
    const fo = land.upsert(land.castleRecord(kingdom), { teleport: true });
    kingdom.refreshStats(); // bonuses depend on the place
    return { fo };
  },
};
