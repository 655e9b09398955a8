'use strict';
// Walls of players and neighbours in fights. A neighbour's wall has the level of his castle and is repaired as fast as
// a player's. Its full bonus is part of the neighbour's strength, so only the damage counts.
const { AbilityCode, BuildingCode } = require('../content/codes');
const own = require('../kingdom/wall');
const { abilitiesOf, findRow } = require('../state/tables');
const { SECOND } = require('../services/durations');
const { boosted } = require('./armies');

const MENDED = own.REPAIRED / (own.REPAIR_PAUSE * SECOND); // part of the wall that is repaired in a millisecond

const wallBonusAtLevel = ({ level }, ...abilityCodes) =>
  abilitiesOf(findRow('building', BuildingCode.wall, Math.min(30, level)))
    .filter(([code]) => abilityCodes.includes(code))
    .reduce((sum, [, , value]) => sum + value, 0);

function wallState(game, person) {
  if (!person.isNeighbour) return own.updateAndGetWall(person, game);
  const { lost, since } = person.breach || { lost: 0, since: 0 };
  const maxDurability = wallBonusAtLevel(person, AbilityCode.wall_durability);
  const left = Math.max(0, lost - maxDurability * MENDED * (game.now() - since));
  const durability = Math.max(0, Math.round(maxDurability - left));
  const share = durability / maxDurability;
  return {
    durability,
    maxDurability,
    atkBuf: wallBonusAtLevel(person, AbilityCode.wall_attack_buff) * share,
    defBuf: wallBonusAtLevel(person, AbilityCode.wall_defense_buff) * share,
  };
}

// Without `damage`, takes off the part that a lost fight costs. Returns the durability before and after.
function damageWallAndGetChange(game, person, damage) {
  if (!person.isNeighbour) return own.damageWallAndGetChange(person, damage);
  const { durability, maxDurability } = wallState(game, person);
  const after = Math.max(0, Math.round(durability - (damage ?? maxDurability * own.BREACH)));
  person.breach = { lost: maxDurability - after, since: game.now() };
  return [durability, after];
}

// The factor that the wall adds to the defenders' strength
function defenceBonus(game, person) {
  if (!person.isNeighbour) return own.defenceBonus(person);
  const { durability, maxDurability } = wallState(game, person);
  const whole = wallBonusAtLevel(person, AbilityCode.wall_attack_buff, AbilityCode.wall_defense_buff);
  return boosted(person, [AbilityCode.wall_defense_buff], 0) - whole * (1 - durability / maxDurability);
}

module.exports = { wallState, damageWallAndGetChange, defenceBonus };
