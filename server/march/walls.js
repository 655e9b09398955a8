'use strict';
// The walls that enemies meet. A neighbour's is as high as his castle: whole, it counts in all that he has; what is
// broken of it he lacks in the next fight, and his masons mend it as fast as a player's can.
const { AbilityCode, BuildingCode } = require('../content/codes');
const own = require('../kingdom/wall');
const { abilitiesOf, findRow } = require('../state/tables');
const { SECOND } = require('../services/durations');
const { boosted } = require('./armies');

const MENDED = own.REPAIRED / (own.REPAIR_PAUSE * SECOND); // of the whole, in a millisecond

const gives = ({ level }, ...what) =>
  abilitiesOf(findRow('building', BuildingCode.wall, Math.min(30, level)))
    .filter(([code]) => what.includes(code))
    .reduce((sum, [, , value]) => sum + value, 0);

function look(game, person) {
  if (!person.isNeighbour) return own.look(person, game);
  const { lost, since } = person.breach || { lost: 0, since: 0 };
  const maxDurability = gives(person, AbilityCode.wall_durability);
  const left = Math.max(0, lost - maxDurability * MENDED * (game.now() - since));
  const durability = Math.max(0, Math.round(maxDurability - left));
  const share = durability / maxDurability;
  return {
    durability,
    maxDurability,
    atkBuf: gives(person, AbilityCode.wall_attack_buff) * share,
    defBuf: gives(person, AbilityCode.wall_defense_buff) * share,
  };
}

// Whoever wins breaks a part of the wall, a falling star as much as it can. Returns its state before and after.
function breach(game, person, damage) {
  if (!person.isNeighbour) return own.breach(person, damage);
  const { durability, maxDurability } = look(game, person);
  const after = Math.max(0, Math.round(durability - (damage ?? maxDurability * own.BREACH)));
  person.breach = { lost: maxDurability - after, since: game.now() };
  return [durability, after];
}

// How much the wall helps whoever fights behind it
function shelter(game, person) {
  if (!person.isNeighbour) return own.shelter(person);
  const { durability, maxDurability } = look(game, person);
  const whole = gives(person, AbilityCode.wall_attack_buff, AbilityCode.wall_defense_buff);
  return boosted(person, [AbilityCode.wall_defense_buff], 0) - whole * (1 - durability / maxDurability);
}

module.exports = { look, breach, shelter };
