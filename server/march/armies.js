'use strict';
// Strength, capacity and speed of troops with all bonuses of their owner.
const { isMonster, isField } = require('../state/map_codes');
const { troopsGift, aloneGift } = require('../content/abilities');
const { MarchType, AbilityCode, FoCode, TroopType } = require('../content/codes');
const { allTroops, troopShare } = require('../state/neighbour_troops');
const { findRow } = require('../state/tables');
const { boostNeighbourValue } = require('../profile/combat_boosts');

const SCOUT = 100; // speed of scouts

const boostedValue = (person, codes, base) =>
  person.boosted
    ? person.boosted(codes, base)
    : person.isNeighbour
      ? boostNeighbourValue(person, codes, base)
      : base;

// The sum of attack, defence and health
function strengthOf(person, troops) {
  return troops.reduce((sum, { code, amount }) => {
    const { type, attack, defense, hp } = findRow('troop', code);
    return (
      sum +
      (amount *
        (boostedValue(person, [AbilityCode.troops_attack, troopsGift(type, 'attack')], attack) +
          boostedValue(person, [AbilityCode.troops_defense, troopsGift(type, 'defense')], defense) +
          boostedValue(person, [AbilityCode.troops_hp, troopsGift(type, 'hp')], hp))) /
        4
    );
  }, 0);
}

// In single precision, as the client computes it
const carryCapacity = (person, troops) =>
  Math.floor(
    troops.reduce((sum, { code, amount }) => {
      const { type, carry } = findRow('troop', code);
      const each = boostedValue(person, [AbilityCode.troops_storage, troopsGift(type, 'storage')], carry);
      return Math.fround(sum + Math.fround(each * amount));
    }, 0),
  );

// Seconds for a distance at the speed of the slowest troops
function travelTime(person, troops, distance, marchType, target) {
  const kinds = new Set(troops.map(({ code }) => findRow('troop', code).type));
  const hostile =
    target.code === FoCode.kingdom &&
    (!person.allianceId || target.occupied?.allianceId !== person.allianceId);
  const speeds = troops.map(({ code }) => {
    const { type, speed } = findRow('troop', code);
    const codes = [AbilityCode.troops_speed, troopsGift(type, 'speed')];
    if (kinds.size === 1) codes.push(aloneGift(type));
    if (type === TroopType.cavalry && marchType === MarchType.battle && hostile)
      codes.push(AbilityCode.cav_spd_when_atkkingdom);
    if (
      type === TroopType.cavalry &&
      marchType === MarchType.battle &&
      isField(target) &&
      target.occupied?.id
    )
      codes.push(AbilityCode.cav_spd_when_atkgathering);
    if (isMonster(target)) codes.push(AbilityCode.troops_spd_when_monster);
    return boostedValue(person, codes, speed);
  });
  return Math.floor(
    Math.fround(distance / Math.fround(Math.min(troops.length ? 500 : SCOUT, ...speeds) / 100)),
  );
}

// Troops of a neighbour with this strength, but at most 80% of them
const troopsOfStrength = (person, strength) =>
  troopShare(person, Math.min(0.8, strength / strengthOf(person, allTroops(person))));

const troopsAtHome = person => (person.isNeighbour ? allTroops(person) : person.troopsAtHome());

module.exports = {
  boosted: boostedValue,
  strengthOf,
  carryCapacity,
  travelTime,
  troopsOfStrength,
  troopsAtHome,
};
